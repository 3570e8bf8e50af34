/*
 * Holds the GLSL of the screen effects and of the ground shadow, as pairs of vertex and fragment
 * source. For the ground, GROUND_DARKNESS averages depths into red for solids and green for glass,
 * GROUND_BLUR softens both channels, and GROUND lays them on the floor. OCCLUSION likewise writes
 * light to red and distance to green, and OCCLUSION_BLUR carries the green along so that its
 * second direction can still tell edges by it. The names of uniforms and of the GLASS and DEPTH
 * switches are a contract with the code that sets them.
 */
import { PRECISION } from '../../shaders/chunks';
import { FULLSCREEN_VERTEX } from '../../shaders/fullscreen';
import type { ShaderSources } from '../../shaders/assembleShader';

/**
 * Puts the precision header, the input vUv and the output fragColor before the given code, so that
 * code must not declare them again. GROUND is written out in full instead, because it places its
 * own corners in the world and needs another vertex shader.
 */
const fullscreen = (code: string): ShaderSources => [
  FULLSCREEN_VERTEX,
  `${PRECISION}
in vec2 vUv;
out vec4 fragColor;
${code}`,
];

/** How much of the light from all around is kept from a point by what stands near it. Its depth is written beside. */
export const OCCLUSION = fullscreen(`
uniform sampler2D uDepth;
uniform sampler2D uNormals;
uniform mat4 uInverseProjection;
uniform vec2 uSize;
uniform float uRadius;
uniform float uPixels;
uniform float uPerspective;
uniform float uStrength;
// The target holds half floats. Where they end is infinity, and from there the blur would make its neighbours black.
const float FARTHEST = 6.0e4;
vec3 viewPosition(vec2 uv, float d) {
  vec4 p = uInverseProjection * vec4(vec3(uv, d) * 2.0 - 1.0, 1.0);
  return p.xyz / p.w;
}
uint mixed(uint v) {
  v ^= v >> 16;
  v *= 0x7feb352du;
  v ^= v >> 15;
  v *= 0x846ca68bu;
  v ^= v >> 16;
  return v;
}
void main() {
  float d = textureLod(uDepth, vUv, 0.0).r;
  if (d >= 1.0) {
    fragColor = vec4(1.0, FARTHEST, 0.0, 1.0);
    return;
  }
  vec3 p = viewPosition(vUv, d);
  vec3 n = normalize(textureLod(uNormals, vUv, 0.0).xyz * 2.0 - 1.0);
  float depth = min(-p.z, FARTHEST);
  float px = min(uRadius * uPixels / (uPerspective > 0.5 ? -p.z : 1.0), uSize.y * 0.25);
  if (px < 1.0) {
    fragColor = vec4(1.0, depth, 0.0, 1.0);
    return;
  }
  uvec2 at = uvec2(gl_FragCoord.xy);
  uint cell = (at.x & 3u) * 4u + (at.y & 3u);
  cell = ((cell & 1u) << 3) | ((cell & 2u) << 1) | ((cell & 4u) >> 1) | ((cell & 8u) >> 3);
  float spin = (float(cell) + float(mixed(at.x + mixed(at.y)) >> 24) / 256.0) * 0.39269908;
  float sum = 0.0;
  for (int i = 0; i < 16; i++) {
    float a = (float(i) + 0.5) / 16.0;
    float angle = a * 43.982297 + spin;
    vec2 uv = vUv + a * px * vec2(cos(angle), sin(angle)) / uSize;
    if (uv.x < 0.0 || uv.y < 0.0 || uv.x > 1.0 || uv.y > 1.0) continue;
    float there = textureLod(uDepth, uv, 0.0).r;
    if (there >= 1.0) continue;
    vec3 v = (viewPosition(uv, there) - p) / uRadius;
    float far2 = dot(v, v);
    if (far2 >= 1.0 || far2 < 1.0e-6) continue;
    sum += max(dot(v, n) / sqrt(far2) - 0.1, 0.0) * (1.0 - far2);
  }
  fragColor = vec4(clamp(1.0 - sum * uStrength * 4.0 / 16.0, 0.0, 1.0), depth, 0.0, 1.0);
}
`);

/** Blurs it, but not over the edges of things. */
export const OCCLUSION_BLUR = fullscreen(`
uniform sampler2D uSource;
uniform vec2 uStep;
void main() {
  ivec2 at = ivec2(gl_FragCoord.xy);
  ivec2 last = textureSize(uSource, 0) - 1;
  vec2 centre = texelFetch(uSource, at, 0).rg;
  float sum = centre.r;
  float total = 1.0;
  for (int i = -4; i <= 4; i++) {
    if (i == 0) continue;
    vec2 s = texelFetch(uSource, clamp(at + i * ivec2(uStep), ivec2(0), last), 0).rg;
    float w = exp(-float(i * i) / 8.0);
#ifdef DEPTH
    w *= max(0.0, 1.0 - abs(s.g - centre.g) / (centre.g * 0.05 + 0.0001));
#endif
    sum += s.r * w;
    total += w;
  }
  fragColor = vec4(sum / total, centre.g, 0.0, 1.0);
}
`);

/** From depths over the ground to how dark the ground is. */
export const GROUND_DARKNESS = fullscreen(`
uniform sampler2D uDepth;
#ifdef GLASS
uniform sampler2D uGlass;
uniform vec2 uGlassShadow;
#endif
void main() {
  ivec2 at = ivec2(gl_FragCoord.xy) * 2;
  vec2 sum = vec2(0.0);
  for (int i = 0; i < 4; i++) {
    ivec2 texel = at + ivec2(i & 1, i >> 1);
    float d = texelFetch(uDepth, texel, 0).r;
    if (d < 1.0) sum.x += 1.0 - d;
#ifdef GLASS
    vec4 g = textureLod(uGlass, (vec2(texel) + 0.5) / vec2(textureSize(uDepth, 0)), 0.0);
    float light = dot(g.rgb, vec3(0.2126, 0.7152, 0.0722));
    if (g.a < 1.0) sum.y += (1.0 - g.a) * mix(uGlassShadow.y, uGlassShadow.x, light);
#endif
  }
  fragColor = vec4(sum / 4.0, 0.0, 1.0);
}
`);

/**
 * Blurs along one direction only, so it has to run twice, with uStep [1, 0] and then [0, 1].
 * Weights fall off as a bell curve whose sigma is half the radius, but at least 0.5. With radius 1
 * a neighbour weighs exp(-2) = 0.135 and the total is 1.27, so a lone texel of 1 keeps 0.79 and
 * gives 0.11 to each side. Dividing by the total leaves even areas as they were, and reads past
 * the border repeat the last texel.
 */
export const GROUND_BLUR = fullscreen(`
uniform sampler2D uSource;
uniform vec2 uStep;
uniform int uRadius;
void main() {
  ivec2 at = ivec2(gl_FragCoord.xy);
  ivec2 last = textureSize(uSource, 0) - 1;
  float sigma = max(float(uRadius) * 0.5, 0.5);
  vec2 sum = texelFetch(uSource, at, 0).rg;
  float total = 1.0;
  for (int i = 1; i <= 32; i++) {
    if (i > uRadius) break;
    float w = exp(-float(i * i) / (2.0 * sigma * sigma));
    ivec2 o = i * ivec2(uStep);
    sum += w * texelFetch(uSource, clamp(at + o, ivec2(0), last), 0).rg;
    sum += w * texelFetch(uSource, clamp(at - o, ivec2(0), last), 0).rg;
    total += 2.0 * w;
  }
  fragColor = vec4(sum / total, 0.0, 1.0);
}
`);

/**
 * Needs no vertex buffer: gl_VertexID 0 to 3 gives the corners (0,0), (1,0), (0,1) and (1,1) of a
 * strip, spread around the centre in uRect.xy by the half side in uRect.z. The outer tenth on each
 * side fades out, so the square shows no hard border. The darker of solid and glass wins rather
 * than their sum. The output is black with alpha as darkness: 0.8 at opacity 0.5 gives 0.4 in the
 * middle, and blending leaves 60% of the floor's colour.
 */
export const GROUND: ShaderSources = [
  `${PRECISION}
uniform mat4 uViewProjection;
uniform vec4 uRect;
out vec2 vUv;
void main() {
  vUv = vec2(gl_VertexID & 1, (gl_VertexID >> 1) & 1);
  vec2 at = uRect.xy + (2.0 * vUv - 1.0) * uRect.z;
  gl_Position = uViewProjection * vec4(at.x, uRect.w, at.y, 1.0);
}
`,
  `${PRECISION}
in vec2 vUv;
uniform sampler2D uShadow;
uniform float uOpacity;
#ifdef GLASS
uniform sampler2D uGlass;
#endif
out vec4 fragColor;
void main() {
  vec2 edge = smoothstep(0.0, 0.1, min(vUv, 1.0 - vUv));
  vec2 shadow = texture(uShadow, vUv).rg;
  float dark = shadow.r;
#ifdef GLASS
  // Glass that stands on the ground colours nothing right under itself.
  float a = textureLod(uGlass, vUv, 0.0).a;
  vec2 texel = 3.0 / vec2(textureSize(uGlass, 0));
  for (int k = 0; k < 8; k++) {
    float angle = float(k) * 0.78539816;
    a = max(a, textureLod(uGlass, vUv + vec2(cos(angle), sin(angle)) * texel, 0.0).a);
  }
  dark = max(dark, shadow.g * smoothstep(0.015, 0.035, a));
#endif
  fragColor = vec4(0.0, 0.0, 0.0, dark * uOpacity * edge.x * edge.y);
}
`,
];

/** Softens steps along edges in a finished picture. */
export const FXAA = fullscreen(`
uniform sampler2D uSource;
uniform vec2 uTexel;
float luma(vec4 c) {
  return dot(c.rgb, vec3(0.299, 0.587, 0.114));
}
void main() {
  float m = luma(textureLod(uSource, vUv, 0.0));
  float nw = luma(textureLod(uSource, vUv + vec2(-1.0, -1.0) * uTexel, 0.0));
  float ne = luma(textureLod(uSource, vUv + vec2(1.0, -1.0) * uTexel, 0.0));
  float sw = luma(textureLod(uSource, vUv + vec2(-1.0, 1.0) * uTexel, 0.0));
  float se = luma(textureLod(uSource, vUv + uTexel, 0.0));
  float lo = min(m, min(min(nw, ne), min(sw, se)));
  float hi = max(m, max(max(nw, ne), max(sw, se)));
  vec2 dir = vec2(-((nw + ne) - (sw + se)), (nw + sw) - (ne + se));
  float reduce = max((nw + ne + sw + se) * 0.03125, 1.0 / 128.0);
  dir = clamp(dir / (min(abs(dir.x), abs(dir.y)) + reduce), -8.0, 8.0) * uTexel;
  vec4 a = 0.5 * (textureLod(uSource, vUv - dir / 6.0, 0.0) + textureLod(uSource, vUv + dir / 6.0, 0.0));
  vec4 b = a * 0.5 + 0.25 * (textureLod(uSource, vUv - dir * 0.5, 0.0) + textureLod(uSource, vUv + dir * 0.5, 0.0));
  float lb = luma(b);
  fragColor = lb < lo || lb > hi ? a : b;
}
`);
