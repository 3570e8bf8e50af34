// How much of a light reaches a point: what the maps of shadows say, for the shader of meshes.
//
// Soft shadows look for what stands in the way first. The farther it is from the surface, the wider the edge is blurred: so
// shadows are sharp where things touch. The reads lie on a spiral that is turned differently at each pixel.

const soft = `
const int SEARCH_TAPS = 32;
const int MOST_TAPS = 64;
const float LEAST_RADIUS = 1.5;
const float LARGEST_RADIUS = 160.0;
int filterTaps(float texels) {
  return texels > 40.0 ? MOST_TAPS : texels > 12.0 ? 48 : 32;
}
vec2 diskTap(int i, int n, float spin) {
  float angle = float(i) * 2.39996323 + spin;
  return sqrt((float(i) + 0.5) / float(n)) * vec2(cos(angle), sin(angle));
}
vec2 searchTap(int i, float reach, float spin) {
  return i == SEARCH_TAPS ? vec2(0.0) : diskTap(i, SEARCH_TAPS, spin) * reach;
}
float pixelSpin() {
  ivec2 at = (ivec2(gl_FragCoord.xy) + uBlueNoiseShift) & 63;
  return 6.28318531 * texelFetch(uBlueNoise, at, 0).r;
}
// How far in front of the surface things stand, from 33 reads; nearer ones count more.
float blockerGap(float gaps[33]) {
  float sum = 0.0;
  float total = 0.0;
  for (int i = 0; i < SEARCH_TAPS; i++) {
    if (gaps[i] <= 0.0) continue;
    float w = 1.0 - (float(i) + 0.5) / 32.0;
    sum += w * gaps[i];
    total += w;
  }
  if (total == 0.0) return gaps[SEARCH_TAPS];
  float soften = 0.25 * sum / total;
  sum = 0.0;
  total = 0.0;
  for (int i = 0; i < SEARCH_TAPS; i++) {
    if (gaps[i] <= 0.0) continue;
    float w = (1.0 - (float(i) + 0.5) / 32.0) / (gaps[i] + soften);
    sum += w * gaps[i];
    total += w;
  }
  return sum / total;
}
float linearDepth(float d, float near, float far) {
  return near * far / (far - d * (far - near));
}
vec3 acrossNormal(vec3 n) {
  return normalize(cross(n, abs(n.y) < 0.99 ? vec3(0.0, 1.0, 0.0) : vec3(1.0, 0.0, 0.0)));
}
// How the depth of a sloped surface changes across the map: without it wide reads would shade the surface with itself.
vec2 planeSlope(vec3 n, vec3 a, vec3 b, vec3 g, float limit) {
  vec3 e1 = acrossNormal(n);
  vec3 e2 = cross(n, e1);
  mat2 m = mat2(dot(a, e1), dot(b, e1), dot(a, e2), dot(b, e2));
  if (abs(determinant(m)) < 1e-14) return vec2(0.0);
  vec2 slope = inverse(transpose(m)) * vec2(dot(g, e1), dot(g, e2));
  float size = length(slope);
  return size > limit ? slope * limit / size : slope;
}
`;

/**
 * Gives the share of sunlight at a point, from 0 to 1; what lies outside the map counts as lit.
 * The point is pushed along its normal, by the whole bias at grazing light and half of it when
 * facing the sun. The soft way pushes only a quarter as far, because planeSlope already follows
 * the surface. It searches for blockers, turns their gap into a radius of 1.5 to 160 texels and
 * averages 32, 48 or 64 reads: a radius of 20 texels takes 48. Without a blocker it falls through
 * to nine reads, 1.5 texels apart.
 */
const sun = `
float shadowAt(vec3 n, vec3 l) {
  vec3 p = vWorldPosition + n * uShadowBias * (1.0 - 0.5 * clamp(dot(n, l), 0.0, 1.0));
  vec4 projected = uShadowMatrix * vec4(p, 1.0);
  vec3 c = projected.xyz / projected.w;
  if (c.x <= 0.0 || c.y <= 0.0 || c.x >= 1.0 || c.y >= 1.0 || c.z >= 1.0) return 1.0;
  float t = uShadowTexel;
#ifdef SHADOW_SOFT
  vec3 s = (uShadowMatrix * vec4(mix(vWorldPosition, p, 0.25), 1.0)).xyz;
  mat3 rows = transpose(mat3(uShadowMatrix));
  vec2 slope = planeSlope(n, rows[0], rows[1], rows[2], 6.0 / (uShadowSoft.y * uShadowSoft.z));
  float spin = pixelSpin();
  float reach = clamp(s.z * uShadowSoft.y * uShadowSoft.x * uShadowSoft.z, LEAST_RADIUS * t, LARGEST_RADIUS * t);
  float threshold = 2.5 * t / uShadowSoft.z;
  float gaps[33];
  for (int i = 0; i <= SEARCH_TAPS; i++) {
    vec2 o = searchTap(i, reach, spin);
    float gap = (s.z + dot(slope, o) - textureLod(uShadowDepth, s.xy + o, 0.0).r) * uShadowSoft.y;
    gaps[i] = gap > threshold ? gap : 0.0;
  }
  float gap = blockerGap(gaps);
  if (gap > 0.0) {
    float radius = clamp(gap * uShadowSoft.x * uShadowSoft.z, LEAST_RADIUS * t, LARGEST_RADIUS * t);
    int taps = filterTaps(radius / t);
    float lit = 0.0;
    for (int i = 0; i < MOST_TAPS; i++) {
      if (i >= taps) break;
      vec2 o = diskTap(i, taps, spin + 1.7) * radius;
      lit += textureLod(uShadowMap, vec3(s.xy + o, s.z + dot(slope, o)), 0.0);
    }
    return lit / float(taps);
  }
#endif
  float lit = 0.0;
  for (int i = -1; i <= 1; i++) {
    for (int j = -1; j <= 1; j++) lit += textureLod(uShadowMap, vec3(c.xy + vec2(i, j) * 1.5 * t, c.z), 0.0);
  }
  return lit / 9.0;
}
`;

/**
 * Works like the sun's, but in perspective and inside one tile of a shared map. Points behind the
 * lamp or outside the tile count as lit, and reads are clamped one texel within the tile so that
 * they do not take in a neighbour's depths. Stored depths are not linear, so gaps are measured
 * after linearDepth: with near 1 and far 101, a depth of 0.5 is only 1.98 units away. A positive
 * how.x is the spread itself; a negative one is divided by the distance of the blocker, so −0.1
 * with a blocker at 4 gives 0.025. Zero means hard edges.
 */
const spot = `
float spotShadowAt(int k, vec3 n, float distance) {
  vec3 p = vWorldPosition + n * uSpotShadowBias[k] * distance;
  vec4 s = uSpotShadowMatrix[k] * vec4(p, 1.0);
  if (s.w <= 0.0) return 1.0;
  vec3 c = s.xyz / s.w;
  vec4 tile = uSpotShadowTile[k];
  if (c.x <= tile.x || c.y <= tile.y || c.x >= tile.z || c.y >= tile.w || c.z >= 1.0) return 1.0;
  float t = uSpotShadowTexel;
  vec2 lo = tile.xy + t;
  vec2 hi = tile.zw - t;
#ifdef SPOT_SHADOWS_SOFT
  vec4 how = uSpotShadowSoft[k];
  if (how.x != 0.0) {
    s = uSpotShadowMatrix[k] * vec4(mix(vWorldPosition, p, 0.25), 1.0);
    vec3 q = s.xyz / s.w;
    float near = how.y;
    float far = how.z;
    float here = linearDepth(q.z, near, far);
    vec4 shape = uSpotShadowShape[k];
    mat2 stretch = mat2(shape.xy * shape.z, vec2(-shape.y, shape.x) * shape.w);
    mat4 rows = transpose(uSpotShadowMatrix[k]);
    vec3 r3 = rows[3].xyz;
    float perUnit = near * far / ((far - near) * here * here);
    vec2 slope = planeSlope(n, (rows[0].xyz - q.x * r3) / s.w, (rows[1].xyz - q.y * r3) / s.w,
      (rows[2].xyz - q.z * r3) / s.w, 6.0 * perUnit * here / how.w);
    float spin = pixelSpin();
    float widest = how.x > 0.0 ? how.x : -how.x / near;
    float reach = clamp(widest * max(here - near, 0.0) * how.w / here, LEAST_RADIUS * t, LARGEST_RADIUS * t);
    float threshold = 2.5 * t * here / how.w;
    float gaps[33];
    for (int i = 0; i <= SEARCH_TAPS; i++) {
      vec2 o = stretch * searchTap(i, reach, spin);
      float z = q.z + dot(slope, o);
      float d = textureLod(uSpotShadowDepth, clamp(q.xy + o, lo, hi), 0.0).r;
      float gap = d < z ? linearDepth(z, near, far) - linearDepth(d, near, far) : 0.0;
      gaps[i] = gap > threshold ? gap : 0.0;
    }
    float gap = blockerGap(gaps);
    if (gap > 0.0) {
      float spread = how.x > 0.0 ? how.x : -how.x / max(here - gap, 0.001);
      float radius = clamp(gap * spread * how.w / here, LEAST_RADIUS * t, LARGEST_RADIUS * t);
      int taps = filterTaps(radius / t);
      float lit = 0.0;
      for (int i = 0; i < MOST_TAPS; i++) {
        if (i >= taps) break;
        vec2 o = stretch * diskTap(i, taps, spin + 1.7) * radius;
        lit += textureLod(uSpotShadowMap, vec3(clamp(q.xy + o, lo, hi), q.z + dot(slope, o)), 0.0);
      }
      return lit / float(taps);
    }
  }
#endif
  float lit = 0.0;
  for (int i = -1; i <= 1; i++) {
    for (int j = -1; j <= 1; j++) {
      lit += textureLod(uSpotShadowMap, vec3(clamp(c.xy + vec2(i, j) * 1.5 * t, lo, hi), c.z), 0.0);
    }
  }
  return lit / 9.0;
}
`;

/**
 * A cube map stores depth along the axis of each face, so the distance compared is the largest of
 * the three components and not the length. cubeDepth turns it into the stored range: near gives 0,
 * far gives 1, and with near 1 and far 3 a distance of 1.5 gives 0.5. Reads are spread along two
 * directions across the ray; the helper axis changes when the ray is almost vertical, as the cross
 * product would vanish. For soft edges each ray gets the depth at which it meets the plane of the
 * surface, held between half and twice the original.
 */
const point = `
float cubeDepth(float z) {
  float near = uPointShadowNearFar.x;
  float far = uPointShadowNearFar.y;
  return 0.5 * ((far + near) / (far - near) - 2.0 * far * near / ((far - near) * z)) + 0.5;
}
float pointShadowAt(vec3 position, vec3 n, float distance) {
  vec3 d = vWorldPosition + n * uPointShadowBias * distance - position;
  float z = max(abs(d.x), max(abs(d.y), abs(d.z)));
  if (z >= uPointShadowNearFar.y) return 1.0;
  float t = uPointShadowTexel;
  vec3 dir = normalize(d);
  vec3 u = normalize(cross(dir, abs(dir.y) < 0.99 ? vec3(0.0, 1.0, 0.0) : vec3(1.0, 0.0, 0.0)));
  vec3 v = cross(dir, u);
#ifdef POINT_SHADOW_SOFT
  {
    vec3 sd = vWorldPosition + n * uPointShadowBias * distance * 0.25 - position;
    float sz = max(abs(sd.x), max(abs(sd.y), abs(sd.z)));
    vec3 sdir = normalize(sd);
    vec3 su = normalize(cross(sdir, abs(sdir.y) < 0.99 ? vec3(0.0, 1.0, 0.0) : vec3(1.0, 0.0, 0.0)));
    vec3 sv = cross(sdir, su);
    float near = uPointShadowNearFar.x;
    float facing = dot(n, sdir);
    float spin = pixelSpin();
    float reach = clamp(uPointShadowSoft * max(sz - near, 0.0) / sz, LEAST_RADIUS * t, LARGEST_RADIUS * t);
    float threshold = 2.5 * t * sz;
    float gaps[33];
    for (int i = 0; i <= SEARCH_TAPS; i++) {
      vec2 o = searchTap(i, reach, spin);
      vec3 ray = sdir + su * o.x + sv * o.y;
      float zt = sz * clamp(facing / dot(n, normalize(ray)), 0.5, 2.0);
      float gap = zt - linearDepth(textureLod(uPointShadowDepth, ray, 0.0).r, near, uPointShadowNearFar.y);
      gaps[i] = gap > threshold ? gap : 0.0;
    }
    float gap = blockerGap(gaps);
    if (gap > 0.0) {
      float radius = clamp(gap * uPointShadowSoft / sz, LEAST_RADIUS * t, LARGEST_RADIUS * t);
      int taps = filterTaps(radius / t);
      float lit = 0.0;
      for (int i = 0; i < MOST_TAPS; i++) {
        if (i >= taps) break;
        vec2 o = diskTap(i, taps, spin + 1.7) * radius;
        vec3 ray = sdir + su * o.x + sv * o.y;
        float zt = sz * clamp(facing / dot(n, normalize(ray)), 0.5, 2.0);
        lit += texture(uPointShadowMap, vec4(ray, cubeDepth(zt)));
      }
      return lit / float(taps);
    }
  }
#endif
  float depth = cubeDepth(z);
  float lit = 0.0;
  for (int i = -1; i <= 1; i++) {
    for (int j = -1; j <= 1; j++) {
      lit += texture(uPointShadowMap, vec4(dir + (u * float(i) + v * float(j)) * 1.5 * t, depth));
    }
  }
  return lit / 9.0;
}
`;

/**
 * Paints the texels of a shadow map over the colour as a checkerboard. The first map that holds
 * the point wins: the sun, then the spots in order, then the point light. Texel (3, 4) has the odd
 * sum 7 and turns orange, (3, 5) turns blue, and both keep the lightness of the colour beneath.
 * The pattern is strongest while a texel spans at least about 4.5 pixels and is gone below about
 * 2.8, where it would flicker. fwidth has to stand before the early return, since derivatives are
 * undefined once neighbouring pixels take different ways.
 */
const texels = `
vec3 shadowTexels(vec3 color) {
  vec2 at = vec2(-1.0);
  bool found = false;
#ifdef SHADOW
  vec4 s = uShadowMatrix * vec4(vWorldPosition, 1.0);
  vec3 c = s.xyz / s.w;
  if (c.x > 0.0 && c.y > 0.0 && c.x < 1.0 && c.y < 1.0 && c.z < 1.0) {
    at = c.xy / uShadowTexel;
    found = true;
  }
#endif
#ifdef SPOT_SHADOWS
  for (int k = 0; k < 4; k++) {
    vec4 p = uSpotShadowMatrix[k] * vec4(vWorldPosition, 1.0);
    vec4 tile = uSpotShadowTile[k];
    vec2 q = p.xy / p.w;
    if (found || p.w <= 0.0 || q.x <= tile.x || q.y <= tile.y || q.x >= tile.z || q.y >= tile.w) continue;
    at = q / uSpotShadowTexel;
    found = true;
  }
#endif
#if defined(POINT_SHADOW) && NUM_PUNCTUAL > 0
  if (!found && uPointShadowIndex >= 0.0) {
    vec3 d = vWorldPosition - uPunctualPosition[int(uPointShadowIndex)];
    vec3 m = abs(d);
    int face = m.x >= m.y && m.x >= m.z ? 0 : m.y >= m.z ? 1 : 2;
    vec2 q = face == 0 ? d.yz / m.x : face == 1 ? d.xz / m.y : d.xy / m.z;
    at = (q * 0.5 + 0.5) * 2.0 / uPointShadowTexel + float(face) * 4096.0;
    found = true;
  }
#endif
  vec2 change = fwidth(at);
  float shown = 1.0 - smoothstep(0.22, 0.36, max(change.x, change.y));
  if (!found || shown <= 0.0) return color;
  bool odd = mod(floor(at.x) + floor(at.y), 2.0) > 0.5;
  vec3 square = odd ? vec3(1.0, 0.5, 0.1) * 1.25 : vec3(0.1, 0.4, 1.0) * 0.8;
  float tone = dot(color, vec3(0.2126, 0.7152, 0.0722));
  return mix(color, square * (1.5 * tone + 0.05), 0.8 * shown);
}
`;

/**
 * The three soft branches call pixelSpin, blockerGap and filterTaps, which only 'shadow-soft'
 * defines, and GLSL wants a function declared before its use. That part must therefore come first
 * wherever a soft define is set; the hard ways do without it. The uniforms are declared in none of
 * these texts. In the shared search, read 32 goes straight to the point and counts only when the
 * other 32 find nothing. Near blockers weigh more: gaps of 1 and 3 with equal place weights give
 * 1.6, not the mean of 2.
 */
export const SHADOW_PARTS: Readonly<Record<string, string>> = {
  'shadow-soft': soft,
  shadow: sun,
  'spot-shadows': spot,
  'point-shadow': point,
  'shadow-texels': texels,
};
