import { SLOT_KEYS, slotUniform, type SlotKey } from '../core/materials/materialOptions';

// Pieces that several shaders are made of. Each does nothing when what it is for is not defined, so that its functions
// can always be called.

export const PRECISION = `
precision highp float;
precision highp int;
precision highp sampler2D;
precision highp samplerCube;
precision highp sampler2DShadow;
precision highp samplerCubeShadow;
`;

/** Between linear light, in which shaders count, and sRGB, in which colours are given and shown. */
export const COLOR_CHUNK = `
vec3 srgbToLinear(vec3 c) {
  return mix(pow((c + 0.055) / 1.055, vec3(2.4)), c / 12.92, lessThan(c, vec3(0.04045)));
}
vec3 linearToSrgb(vec3 c) {
  c = max(c, 0.0);
  return mix(1.055 * pow(c, vec3(1.0 / 2.4)) - 0.055, 12.92 * c, lessThan(c, vec3(0.0031308)));
}
// Encoded first and multiplied by alpha after.
vec4 outputColor(vec3 color, float alpha, float coverage) {
#ifdef LINEAR_OUTPUT
  return vec4(color * alpha, coverage);
#else
  return vec4(linearToSrgb(color) * alpha, coverage);
#endif
}
vec3 inputColor(vec4 c) {
  if (c.a <= 0.0) return vec3(0.0);
#ifdef LINEAR_INPUT
  return c.rgb / c.a;
#else
  return srgbToLinear(c.rgb / c.a);
#endif
}
`;

/** Pictures of everything around: across the horizon, from top to bottom. */
export const EQUIRECT_CHUNK = `
vec2 equirectUv(vec3 d) {
  return vec2(atan(d.z, d.x) * 0.15915494 + 0.5, acos(clamp(d.y, -1.0, 1.0)) * 0.31830989);
}
vec3 equirectDirection(vec2 uv) {
  float phi = (uv.x - 0.5) * 6.28318531;
  float theta = uv.y * 3.14159265;
  return vec3(cos(phi) * sin(theta), cos(theta), sin(phi) * sin(theta));
}
`;

export const CLIP_CHUNK = `
#ifdef CLIP
uniform vec4 uClipPlane;
void clipAway(vec3 p) {
  if (dot(uClipPlane.xyz, p) + uClipPlane.w > 0.0) discard;
}
#else
void clipAway(vec3 p) {}
#endif
`;

export const FOG_CHUNK = `
#ifdef FOG
uniform vec3 uFogColor;
uniform vec3 uFogLight;
uniform vec2 uFogRange;
uniform float uFogDensity;
in float vFogDepth;
float fogAmount() {
#ifdef FOG_LINEAR
  return clamp((vFogDepth - uFogRange.x) / max(uFogRange.y - uFogRange.x, 0.0001), 0.0, 1.0);
#else
  float d = uFogDensity * vFogDepth;
  return 1.0 - exp(-d * d);
#endif
}
vec3 fogged(vec3 c) {
  float f = fogAmount();
#if defined(FOG_ADD)
  return c * (1.0 - f);
#elif defined(FOG_MULTIPLY)
  return mix(c, vec3(1.0), f);
#else
  return mix(c, uFogColor, f);
#endif
}
#else
vec3 fogged(vec3 c) {
  return c;
}
#endif
`;

/** A slot may hold the same picture as an earlier one, which is then read in its place. */
export function samplerAlias(slot: SlotKey, define: string): string {
  const uniform = slotUniform(slot);
  return `#ifdef ${define}_FROM\n#define ${uniform} ${define}_FROM\n#else\nuniform sampler2D ${uniform};\n#endif\n`;
}

const mappedSlots = SLOT_KEYS.filter((slot) => slot !== 'matcap').map(slotUniform);

/** `uMapTexel` is the texel of the slot `map` here, `uMapCoord` the place in its picture. */
export const MAP_SAMPLING_CHUNK = `
#ifdef UV2
in vec2 vUv2;
#endif
#ifdef TRIPLANAR
in vec3 vObjectPosition;
in vec3 vObjectNormal;
in mat3 vObjectToWorld;
uniform float uTriplanar;
vec2 projected(vec2 p, mat3 t) {
  return (t * vec3(p, 1.0)).xy;
}
vec3 triplanarWeights(vec3 n) {
  vec3 w = n * n * n * n;
  return w / (w.x + w.y + w.z);
}
vec4 triplanar(sampler2D picture, mat3 t) {
  vec3 p = vObjectPosition * uTriplanar;
  vec3 w = triplanarWeights(normalize(vObjectNormal));
  return texture(picture, projected(p.zy, t)) * w.x + texture(picture, projected(p.xz, t)) * w.y +
    texture(picture, projected(p.xy, t)) * w.z;
}
#endif
${mappedSlots
  .map(
    (uniform) => `uniform mat3 ${uniform}Uv;
#ifndef ${uniform}Set
#define ${uniform}Set vUv
#endif
#define ${uniform}Coord ((${uniform}Uv * vec3(${uniform}Set, 1.0)).xy)
#ifdef TRIPLANAR
#define ${uniform}Texel triplanar(${uniform}, ${uniform}Uv)
#else
#define ${uniform}Texel texture(${uniform}, ${uniform}Coord)
#endif
`,
  )
  .join('')}`;

/** Holes that a picture's alpha cuts, for passes that draw no colour. */
export const CUTOUT_CHUNK = `
#ifdef ALPHA_TEST
uniform float uOpacity;
uniform float uAlphaTest;
#ifdef MAP
uniform sampler2D uMap;
${MAP_SAMPLING_CHUNK}
#endif
#endif
void cutOut() {
#ifdef ALPHA_TEST
  float alpha = uOpacity;
#ifdef MAP
  alpha *= uMapTexel.a;
#endif
  if (alpha < uAlphaTest) discard;
#endif
}
`;
