// What a material's own lines can call. Numbers are mixed as whole numbers, so that all devices agree on them. Names that
// begin with "tovrel" are the library's own.

const HASHING = `
uint tovrelMix(uint h) {
  h ^= h >> 16;
  h *= 0x7feb352du;
  h ^= h >> 15;
  h *= 0x846ca68bu;
  h ^= h >> 16;
  return h;
}
float tovrelUnit(uint h) {
  return float(h >> 8) / 16777216.0;
}
uint tovrelCell(ivec3 c) {
  uvec3 bits = uvec3(c) * uvec3(0x8da6b343u, 0xd8163841u, 0xcb1ab31fu);
  return tovrelMix(bits.x ^ bits.y ^ bits.z);
}
float hash(float x) {
  return tovrelUnit(tovrelMix(floatBitsToUint(x)));
}
float hash(vec2 p) {
  uvec2 b = floatBitsToUint(p);
  return tovrelUnit(tovrelMix(b.x ^ tovrelMix(b.y + 0x9e3779b9u)));
}
float hash(vec3 p) {
  uvec3 b = floatBitsToUint(p);
  return tovrelUnit(tovrelMix(b.x ^ tovrelMix(b.y ^ tovrelMix(b.z + 0x9e3779b9u))));
}
`;

/**
 * Hashes the eight corners of a unit cell and blends them along z, then y, then x. The blend curve
 * is flat at both ends in slope and curvature, so no creases show between cells, and it gives 0.5
 * at 0.5. Flooring comes before the cast, because a cast alone rounds towards zero and would put
 * -0.3 and 0.3 into one cell. In two dimensions z is 0, so the far four corners weigh nothing.
 */
const VALUE_NOISE = `
float vnoise(vec3 p) {
  ivec3 i = ivec3(floor(p));
  vec3 f = p - floor(p);
  vec3 s = f * f * f * (f * (6.0 * f - 15.0) + 10.0);
  vec4 near = vec4(tovrelUnit(tovrelCell(i)), tovrelUnit(tovrelCell(i + ivec3(1, 0, 0))),
    tovrelUnit(tovrelCell(i + ivec3(0, 1, 0))), tovrelUnit(tovrelCell(i + ivec3(1, 1, 0))));
  vec4 far = vec4(tovrelUnit(tovrelCell(i + ivec3(0, 0, 1))), tovrelUnit(tovrelCell(i + ivec3(1, 0, 1))),
    tovrelUnit(tovrelCell(i + ivec3(0, 1, 1))), tovrelUnit(tovrelCell(i + ivec3(1, 1, 1))));
  vec4 z = mix(near, far, s.z);
  vec2 y = mix(z.xy, z.zw, s.y);
  return mix(y.x, y.y, s.x);
}
float vnoise(vec2 p) {
  return vnoise(vec3(p, 0.0));
}
`;

/**
 * Skews the point to find its cell, then adds up the corners of the triangle or tetrahedron around
 * it. In three dimensions the corners follow the order of the coordinates: (0.5, 0.3, 0.1) steps
 * first to (1, 0, 0), then to (1, 1, 0). A corner adds t⁴ times g·x and fades out where t reaches
 * 0. The slope is the exact derivative of that, as t changes by -2x. Value and slope must keep the
 * same factor, 35 or 16, or they no longer belong together.
 */
const SIMPLEX_NOISE = `
const vec3 TOVREL_EDGES[12] = vec3[12](
  vec3(1.0, 1.0, 0.0), vec3(-1.0, 1.0, 0.0), vec3(1.0, -1.0, 0.0), vec3(-1.0, -1.0, 0.0),
  vec3(1.0, 0.0, 1.0), vec3(-1.0, 0.0, 1.0), vec3(1.0, 0.0, -1.0), vec3(-1.0, 0.0, -1.0),
  vec3(0.0, 1.0, 1.0), vec3(0.0, -1.0, 1.0), vec3(0.0, 1.0, -1.0), vec3(0.0, -1.0, -1.0));
vec2 tovrelGrad2(ivec2 c) {
  float angle = tovrelUnit(tovrelCell(ivec3(c, 7))) * 6.28318530718;
  return vec2(cos(angle), sin(angle));
}
void tovrelCorner2(vec2 x, ivec2 c, inout float n, inout vec2 d) {
  float t = 0.5 - dot(x, x);
  if (t <= 0.0) return;
  vec2 g = tovrelGrad2(c);
  float gx = dot(g, x);
  n += t * t * t * t * gx;
  d += t * t * t * t * g - 8.0 * t * t * t * gx * x;
}
vec3 snoised(vec2 p) {
  const float F = 0.366025403784;
  const float G = 0.211324865405;
  vec2 i = floor(p + (p.x + p.y) * F);
  vec2 x0 = p - i + (i.x + i.y) * G;
  vec2 o = x0.x > x0.y ? vec2(1.0, 0.0) : vec2(0.0, 1.0);
  float n = 0.0;
  vec2 d = vec2(0.0);
  ivec2 c = ivec2(i);
  tovrelCorner2(x0, c, n, d);
  tovrelCorner2(x0 - o + G, c + ivec2(o), n, d);
  tovrelCorner2(x0 - 1.0 + 2.0 * G, c + 1, n, d);
  return vec3(0.5 + 35.0 * n, 35.0 * d);
}
void tovrelCorner3(vec3 x, ivec3 c, inout float n, inout vec3 d) {
  float t = 0.6 - dot(x, x);
  if (t <= 0.0) return;
  vec3 g = TOVREL_EDGES[int(tovrelCell(c) % 12u)];
  float gx = dot(g, x);
  n += t * t * t * t * gx;
  d += t * t * t * t * g - 8.0 * t * t * t * gx * x;
}
vec4 snoised(vec3 p) {
  const float F = 1.0 / 3.0;
  const float G = 1.0 / 6.0;
  vec3 i = floor(p + (p.x + p.y + p.z) * F);
  vec3 x0 = p - i + (i.x + i.y + i.z) * G;
  vec3 g = step(x0.yzx, x0.xyz);
  vec3 l = 1.0 - g;
  vec3 i1 = min(g, l.zxy);
  vec3 i2 = max(g, l.zxy);
  float n = 0.0;
  vec3 d = vec3(0.0);
  ivec3 c = ivec3(i);
  tovrelCorner3(x0, c, n, d);
  tovrelCorner3(x0 - i1 + G, c + ivec3(i1), n, d);
  tovrelCorner3(x0 - i2 + 2.0 * G, c + ivec3(i2), n, d);
  tovrelCorner3(x0 - 1.0 + 3.0 * G, c + 1, n, d);
  return vec4(0.5 + 16.0 * n, 16.0 * d);
}
float snoise(vec2 p) {
  return snoised(p).x;
}
float snoise(vec3 p) {
  return snoised(p).x;
}
`;

/**
 * Pure rotations, written column by column: each column has length one and stands square to the
 * others. They do not change the scale, so the factor 2.03 beside them alone sets how much finer
 * each step gets.
 */
const TURNS = `
const mat2 TOVREL_TURN2 = mat2(0.8, 0.6, -0.6, 0.8);
const mat3 TOVREL_TURN3 = mat3(0.0, 0.8, 0.6, -0.8, 0.36, -0.48, -0.6, -0.48, 0.64);
`;

/** The sum of a noise at finer and finer steps, each turned so that they do not lie on each other. */
function fractalSum(name: string, noise: string, dimensions: 2 | 3): string {
  const vector = `vec${dimensions}`;
  // Dividing by the summed amplitudes keeps the result in the range of a single noise: three
  // octaves weigh 0.5, 0.25 and 0.125, and are divided by 0.875. At least one octave is forced,
  // since none would divide zero by zero. The shift by 17 moves the origin, which would otherwise
  // stay in place at every octave.
  return `
float ${name}(${vector} p, int octaves) {
  float value = 0.0;
  float sum = 0.0;
  float amplitude = 0.5;
  for (int i = 0; i < clamp(octaves, 1, 12); i++) {
    value += amplitude * ${noise}(p);
    sum += amplitude;
    p = TOVREL_TURN${dimensions} * p * 2.03 + 17.0;
    amplitude *= 0.5;
  }
  return value / sum;
}
float ${name}(${vector} p) {
  return ${name}(p, 5);
}
`;
}

/** The same with how it changes along each axis. */
function fractalSlope(dimensions: 2 | 3): string {
  // The result is one wider than the point: the value comes first, then a slope for each axis.
  const [vector, matrix, result] = [`vec${dimensions}`, `mat${dimensions}`, `vec${dimensions + 1}`];
  // Where the slope sits in what snoised returns.
  const slope = dimensions === 2 ? 'yz' : 'yzw';
  // Each octave measures its slope in its own turned and scaled space. The matrix m gathers those
  // turns and scales, and its transpose brings the slope back to the space of the caller's p; the
  // shift by 17 drops out. It starts as identity and must be updated after use, in step with p.
  // The second octave has half the weight but 2.03 times the steepness, so it adds about as much
  // slope as the first.
  return `
${result} sfbmd(${vector} p, int octaves) {
  float value = 0.0;
  ${vector} d = ${vector}(0.0);
  float sum = 0.0;
  float amplitude = 0.5;
  ${matrix} m = ${matrix}(1.0);
  for (int i = 0; i < clamp(octaves, 1, 12); i++) {
    ${result} n = snoised(p);
    value += amplitude * n.x;
    d += amplitude * (transpose(m) * n.${slope});
    sum += amplitude;
    p = TOVREL_TURN${dimensions} * p * 2.03 + 17.0;
    m = TOVREL_TURN${dimensions} * m * 2.03;
    amplitude *= 0.5;
  }
  return ${result}(value, d) / sum;
}
${result} sfbmd(${vector} p) {
  return sfbmd(p, 5);
}
`;
}

/**
 * Gives the distance to the nearest point, that to the second nearest, and a random number that
 * belongs to the nearest. Every cell holds one point, and the cell and its neighbours are
 * searched. Squares are compared and the roots taken once at the end. A new nearest pushes the old
 * one to second place: squares of 0.5, 0.2 and 0.3 leave 0.2 and 0.3. The starting 8 is more than
 * the two nearest can reach, so it does not survive. The 11 gives flat cells other hashes than the
 * flat noises, which use 0 and 7.
 */
const CELLS = `
vec3 voronoi(vec2 p) {
  ivec2 i = ivec2(floor(p));
  vec2 f = p - floor(p);
  vec3 found = vec3(8.0, 8.0, 0.0);
  for (int y = -1; y <= 1; y++) {
    for (int x = -1; x <= 1; x++) {
      uint h = tovrelCell(ivec3(i + ivec2(x, y), 11));
      vec2 o = vec2(x, y) + vec2(tovrelUnit(h), tovrelUnit(tovrelMix(h ^ 0x68e31da4u))) - f;
      float d = dot(o, o);
      if (d < found.x) found = vec3(d, found.x, tovrelUnit(tovrelMix(h + 0x1b56c4e9u)));
      else if (d < found.y) found.y = d;
    }
  }
  return vec3(sqrt(found.xy), found.z);
}
vec3 voronoi(vec3 p) {
  ivec3 i = ivec3(floor(p));
  vec3 f = p - floor(p);
  vec3 found = vec3(8.0, 8.0, 0.0);
  for (int z = -1; z <= 1; z++) {
    for (int y = -1; y <= 1; y++) {
      for (int x = -1; x <= 1; x++) {
        uint h = tovrelMix(tovrelCell(i + ivec3(x, y, z)) ^ 0x2545f491u);
        vec3 place = vec3(tovrelUnit(h), tovrelUnit(tovrelMix(h ^ 0x68e31da4u)), tovrelUnit(tovrelMix(h ^ 0xb5297a4du)));
        vec3 o = vec3(x, y, z) + place - f;
        float d = dot(o, o);
        if (d < found.x) found = vec3(d, found.x, tovrelUnit(tovrelMix(h + 0x1b56c4e9u)));
        else if (d < found.y) found.y = d;
      }
    }
  }
  return vec3(sqrt(found.xy), found.z);
}
`;

/**
 * Colours from hsv2rgb and palette pass through srgb, so they come out linear and must not be
 * decoded again. Hue goes round once from 0 to 1 and repeats: hue 0 at full saturation and value
 * gives (1, 0, 0). The fresnel helper takes the dot product without its sign, so both sides of a
 * surface act alike, and it needs cameraPosition in the shader around it. The axis of rotate3 may
 * have any length but zero, as it is normalized.
 */
const COLORS_AND_TURNS = `
vec3 srgb(vec3 c) {
  return mix(pow((c + 0.055) / 1.055, vec3(2.4)), c / 12.92, lessThan(c, vec3(0.04045)));
}
vec3 hsv2rgb(vec3 hsv) {
  vec3 k = clamp(abs(mod(hsv.x * 6.0 + vec3(0.0, 4.0, 2.0), 6.0) - 3.0) - 1.0, 0.0, 1.0);
  return srgb(hsv.z * mix(vec3(1.0), k, hsv.y));
}
vec3 hsv2rgb(float h, float s, float v) {
  return hsv2rgb(vec3(h, s, v));
}
vec3 palette(float t, vec3 a, vec3 b, vec3 c, vec3 d) {
  return srgb(clamp(a + b * cos(6.28318530718 * (c * t + d)), 0.0, 1.0));
}
float fresnel(vec3 normal, vec3 position, float power) {
  return pow(1.0 - clamp(abs(dot(normalize(normal), normalize(cameraPosition - position))), 0.0, 1.0), power);
}
mat2 rotate2(float a) {
  return mat2(cos(a), sin(a), -sin(a), cos(a));
}
mat3 rotate3(vec3 axis, float a) {
  vec3 u = normalize(axis);
  float s = sin(a);
  float c = cos(a);
  float t = 1.0 - c;
  return mat3(t * u.x * u.x + c, t * u.x * u.y + s * u.z, t * u.x * u.z - s * u.y,
    t * u.x * u.y - s * u.z, t * u.y * u.y + c, t * u.y * u.z + s * u.x,
    t * u.x * u.z + s * u.y, t * u.y * u.z - s * u.x, t * u.z * u.z + c);
}
`;

/**
 * GLSL has no generics, so the same body is written out once for each type as an overload.
 */
const forTypes = (types: readonly string[], code: (type: string) => string) => types.map(code).join('');

/**
 * A remap is linear and does not stop at the ends: 5 from 0..10 to 100..200 gives 150, and 15
 * gives 250. The ends a and b must differ, or it divides by zero.
 */
const RANGES =
  forTypes(
    ['float', 'vec2', 'vec3'],
    (type) => `
${type} remap(${type} x, float a, float b, float c, float d) {
  return c + (x - a) * (d - c) / (b - a);
}`,
  ) +
  forTypes(
    ['float', 'vec2', 'vec3', 'vec4'],
    (type) => `
${type} saturate(${type} x) {
  return clamp(x, 0.0, 1.0);
}`,
  );

/**
 * The order matters, because GLSL wants a function declared before it is called: the hashes come
 * before the noises, and the noises and turns before the sums built on them.
 */
export const HOOK_PARTS: Readonly<Record<string, string>> = {
  'hook-helpers': [
    HASHING,
    VALUE_NOISE,
    SIMPLEX_NOISE,
    TURNS,
    fractalSum('vfbm', 'vnoise', 2),
    fractalSum('vfbm', 'vnoise', 3),
    fractalSum('sfbm', 'snoise', 2),
    fractalSum('sfbm', 'snoise', 3),
    fractalSlope(2),
    fractalSlope(3),
    CELLS,
    COLORS_AND_TURNS,
    RANGES,
  ].join(''),
};
