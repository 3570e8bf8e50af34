/*
 * Builds the GLSL that works out how much light reaches a point of a mesh and what the surface
 * sends on to the eye. The chunks hold declarations and functions, while the light loops are bare
 * statements for the inside of main. GLSL wants names declared before use, so uniforms come first,
 * then shading, surroundings and shadows, and the loops last. The including shader supplies
 * vWorldPosition and uEnvStrength ahead of the functions, and locals such as n, v, diffuse and
 * color ahead of the loops. There a light becomes radiance, is dimmed by shadow, and goes through
 * shade into color.
 */
import { EQUIRECT_CHUNK } from './chunks';

// The light in a mesh: what the lights of a frame send, and how a surface answers.

export const LIGHT_UNIFORMS_CHUNK = `
uniform vec3 uAmbient;
uniform vec3 uHemisphereSky;
uniform vec3 uHemisphereGround;
#if NUM_DIRECTIONAL > 0
uniform vec3 uDirectionalDirection[NUM_DIRECTIONAL];
uniform vec3 uDirectionalColor[NUM_DIRECTIONAL];
#endif
#if NUM_PUNCTUAL > 0
uniform vec3 uPunctualPosition[NUM_PUNCTUAL];
uniform vec3 uPunctualColor[NUM_PUNCTUAL];
uniform float uPunctualRange[NUM_PUNCTUAL];
uniform vec3 uPunctualDirection[NUM_PUNCTUAL];
uniform vec2 uPunctualCone[NUM_PUNCTUAL];
#ifdef SPOT_SHADOWS
uniform float uPunctualShadow[NUM_PUNCTUAL];
#endif
#endif
#if NUM_RECT > 0
#pragma part rect-uniforms
#endif
`;

/** Uniforms of shadows, caustics and the picture around. */
export const SURROUNDINGS_CHUNK = `
${EQUIRECT_CHUNK}
#ifdef ENV_MAP
uniform sampler2D uEnvMap;
uniform float uEnvMaxLod;
uniform vec3 uEnvSH[9];
#endif
#if defined(ENV_MAP) || defined(STUDIO)
uniform float uEnvIntensity;
#endif
#if defined(SHADOW_SOFT) || defined(SPOT_SHADOWS_SOFT) || defined(POINT_SHADOW_SOFT)
uniform sampler2D uBlueNoise;
uniform ivec2 uBlueNoiseShift;
#endif
#ifdef SHADOW
uniform sampler2DShadow uShadowMap;
uniform mat4 uShadowMatrix;
uniform float uShadowTexel;
uniform float uShadowBias;
#ifdef SHADOW_SOFT
uniform sampler2D uShadowDepth;
uniform vec3 uShadowSoft;
#endif
#ifdef SHADOW_GLASS
uniform sampler2D uShadowGlass;
#endif
#endif
#ifdef SPOT_SHADOWS
uniform sampler2DShadow uSpotShadowMap;
uniform mat4 uSpotShadowMatrix[4];
uniform vec4 uSpotShadowTile[4];
uniform float uSpotShadowBias[4];
uniform float uSpotShadowTexel;
#ifdef SPOT_SHADOWS_SOFT
uniform sampler2D uSpotShadowDepth;
uniform vec4 uSpotShadowSoft[4];
uniform vec4 uSpotShadowShape[4];
#endif
#ifdef SPOT_SHADOWS_GLASS
uniform sampler2D uSpotShadowGlass;
#endif
#endif
#ifdef POINT_SHADOW
uniform samplerCubeShadow uPointShadowMap;
uniform float uPointShadowIndex;
uniform vec2 uPointShadowNearFar;
uniform float uPointShadowTexel;
uniform float uPointShadowBias;
#ifdef POINT_SHADOW_SOFT
uniform samplerCube uPointShadowDepth;
uniform float uPointShadowSoft;
#endif
#endif
#ifdef CAUSTICS
uniform sampler2D uCaustics;
uniform sampler2D uCausticLanding;
uniform sampler2D uCausticCover;
uniform mat4 uCausticMatrix;
uniform float uCausticTile;
uniform vec4 uCausticFrom;
uniform vec3 uCausticDirection;
uniform float uCausticTolerance;
#endif
`;

/** How a surface answers light: small mirrors (GGX) over a matt ground. A white one facing a light of 1 shows 1. */
export const SHADE_CHUNK = `
const float PI = 3.14159265359;

float D_GGX(float NoH, float a) {
  float a2 = a * a;
  float f = (NoH * a2 - NoH) * NoH + 1.0;
  return a2 / (PI * f * f);
}
float V_SmithGGXCorrelated(float NoV, float NoL, float a) {
  float a2 = a * a;
  float gv = NoL * sqrt(NoV * NoV * (1.0 - a2) + a2);
  float gl = NoV * sqrt(NoL * NoL * (1.0 - a2) + a2);
  return 0.5 / max(gv + gl, 0.00001);
}
vec3 F_Schlick(float VoH, vec3 f0, float f90) {
  return f0 + (f90 - f0) * pow(1.0 - VoH, 5.0);
}
#ifdef IRIDESCENCE
#pragma part iridescence
#endif
#ifdef ANISOTROPY
#pragma part anisotropy
#endif
#ifdef TOON
#pragma part toon
#endif
vec3 shade(vec3 n, vec3 v, vec3 l, vec3 radiance, vec3 diffuse, vec3 f0, float f90, float a) {
#ifdef TOON
  return toonShade(n, v, l, radiance, diffuse, a);
#else
  float NoL = clamp(dot(n, l), 0.0, 1.0);
  if (NoL <= 0.0) return vec3(0.0);
  vec3 h = normalize(l + v);
  float NoV = clamp(abs(dot(n, v)), 0.0001, 1.0);
  float NoH = clamp(dot(n, h), 0.0, 1.0);
  vec3 F = F_Schlick(clamp(dot(v, h), 0.0, 1.0), f0, f90);
#ifdef ANISOTROPY
  vec3 specular = anisotropicDV(v, l, h, NoV, NoL, NoH) * F * PI;
#else
  vec3 specular = D_GGX(NoH, a) * V_SmithGGXCorrelated(NoV, NoL, a) * F * PI;
#endif
  return (diffuse * (1.0 - F) + specular) * radiance * NoL;
#endif
}
#ifdef SHEEN
vec3 sheenTint;
#endif
#ifdef SHEEN
#pragma part sheen
#endif
#ifdef CLEARCOAT
#pragma part clearcoat
#endif
`;

/** What comes from all around: ambient light, the sky, a picture or the built-in studio. */
export const ENVIRONMENT_CHUNK = `
vec3 studio(vec3 d) {
  float up = d.y * 0.5 + 0.5;
  vec3 sky = mix(vec3(0.35, 0.36, 0.38), vec3(1.0), smoothstep(0.55, 0.95, up));
  return mix(vec3(0.18, 0.17, 0.16), sky, smoothstep(0.35, 0.55, up));
}
#ifdef ENV_MAP
vec3 envIrradiance(vec3 n) {
  return uEnvSH[0] + uEnvSH[1] * n.y + uEnvSH[2] * n.z + uEnvSH[3] * n.x + uEnvSH[4] * n.x * n.y +
    uEnvSH[5] * n.y * n.z + uEnvSH[6] * (3.0 * n.z * n.z - 1.0) + uEnvSH[7] * n.x * n.z +
    uEnvSH[8] * (n.x * n.x - n.y * n.y);
}
#endif
vec3 irradianceAt(vec3 n) {
  vec3 light = uAmbient + mix(uHemisphereGround, uHemisphereSky, n.y * 0.5 + 0.5);
#if defined(ENV_MAP)
  light += envIrradiance(n) * uEnvIntensity * uEnvStrength;
#elif defined(STUDIO)
  light += studio(n) * 0.35 * uEnvIntensity * uEnvStrength;
#endif
  return light;
}
vec3 reflected(vec3 r, vec3 n, float roughness, vec3 irradiance) {
#if defined(ENV_MAP)
  return textureLod(uEnvMap, equirectUv(r), roughness * uEnvMaxLod).rgb * uEnvIntensity * uEnvStrength;
#elif defined(STUDIO)
  return mix(studio(r), studio(n), roughness * roughness) * uEnvIntensity * uEnvStrength;
#else
  return irradiance * 0.5;
#endif
}
// Scale and bias of the light that a surface mirrors from all around, fitted to the integral over its small mirrors.
vec2 envDFG(float roughness, float NoV) {
  float nv = max(NoV, 0.02);
  float s5 = pow(1.0 - nv, 5.0);
  float r = roughness;
  vec4 p = vec4(r, r * r, r * r * r, r * r * r * r);
  float a0 = 0.5636025 + dot(vec4(9.187616, -37.45804, 51.13772, -22.76864), p);
  float a1 = 0.9774128 + dot(vec4(-20.94024, 85.81773, -121.6232, 55.26735), p);
  float a2 = -0.5279158 + dot(vec4(11.45833, -46.13463, 64.98938, -29.63646), p);
  float a3 = -0.6946747 + dot(vec4(-7.561519, 41.74985, -61.31875, 28.11502), p);
  float a4 = 2.984214 + dot(vec4(-55.89252, 178.5631, -206.5873, 80.33595), p);
  float b0 = 0.03651629 + dot(vec4(-3.870119, 18.43356, -27.28380, 12.78031), p);
  float b1 = -0.07513286 + dot(vec4(9.221263, -43.97966, 65.16304, -30.55959), p);
  float b2 = 0.03828718 + dot(vec4(-5.432348, 25.94300, -38.47334, 18.06021), p);
  float b3 = 1.138728 + dot(vec4(0.3014856, -14.54671, 25.92790, -12.88104), p);
  float b4 = -1.166610 + dot(vec4(40.37988, -156.4034, 207.3543, -90.66280), p);
  float x = a0 + a1 * nv + a2 * nv * nv + a3 * s5 + a4 * s5 * nv;
  float y = b0 + b1 * nv + b2 * nv * nv + b3 * s5 + b4 * s5 * nv;
  return clamp(vec2(x, y), 0.0, 1.0);
}
vec3 envBRDF(vec3 f0, float f90, float roughness, float NoV) {
  vec2 dfg = envDFG(roughness, NoV);
  return f0 * dfg.x + f90 * dfg.y;
}
// Light that is thrown from mirror to mirror before it leaves.
vec3 multiScatter(vec3 single, vec2 dfg, vec3 f0) {
  float lost = 1.0 - dfg.x - dfg.y;
  vec3 average = f0 + (1.0 - f0) * 0.047619;
  return single * average / (1.0 - lost * average) * lost;
}
`;

/** Shadows with the colour that glass gives them, and the light that glass bends. */
export const SHADOWS_CHUNK = `
#if defined(SHADOW_SOFT) || defined(SPOT_SHADOWS_SOFT) || defined(POINT_SHADOW_SOFT)
#pragma part shadow-soft
#endif
#ifdef SHADOW
#pragma part shadow
#endif
#ifdef SPOT_SHADOWS
#pragma part spot-shadows
#endif
#ifdef POINT_SHADOW
#pragma part point-shadow
#endif
#if defined(SHADOW_GLASS) || defined(SPOT_SHADOWS_GLASS)
vec3 glassLayer(sampler2D layer, vec3 c, vec4 tile) {
  if (c.x <= tile.x || c.y <= tile.y || c.x >= tile.z || c.y >= tile.w || c.z >= 1.0) return vec3(1.0);
  vec4 g = textureLod(layer, c.xy, 0.0);
  return c.z > g.a + 0.004 ? g.rgb : vec3(1.0);
}
#endif
#ifdef CAUSTICS
vec2 causticCoord() {
  vec4 p = uCausticMatrix * vec4(vWorldPosition, 1.0);
  return p.w <= 0.0 ? vec2(-1.0) : p.xy / p.w;
}
bool insideCaustics(vec2 p) {
  return p.x > 0.0 && p.y > 0.0 && p.x < 1.0 && p.y < 1.0;
}
float alongCaustics() {
  vec3 p = vWorldPosition - uCausticFrom.xyz;
  return uCausticFrom.w > 0.5 ? length(p) : dot(p, uCausticDirection);
}
float causticStraight() {
  vec2 p = causticCoord();
  if (!insideCaustics(p)) return 1.0;
  vec2 cover = textureLod(uCausticCover, p, 0.0).xy;
  if (cover.x < 0.001) return 1.0;
  return cover.y / cover.x < alongCaustics() - uCausticTolerance * 0.25 ? 1.0 - min(cover.x, 1.0) : 1.0;
}
vec3 causticBent() {
  vec2 p = causticCoord();
  if (!insideCaustics(p)) return vec3(0.0);
  vec2 landed = textureLod(uCausticLanding, p, 0.0).xy;
  if (landed.y < 0.0001) return vec3(0.0);
  float off = abs(landed.x / landed.y - alongCaustics());
  return textureLod(uCaustics, p, 0.0).rgb * (1.0 - smoothstep(uCausticTolerance, 2.0 * uCausticTolerance, off));
}
#endif
#ifdef SHADOW
vec3 sunShadow(vec3 n, vec3 l) {
  vec3 s = vec3(shadowAt(n, l));
#ifdef SHADOW_GLASS
  vec4 c = uShadowMatrix * vec4(vWorldPosition + n * uShadowBias, 1.0);
  s *= glassLayer(uShadowGlass, c.xyz / c.w, vec4(0.0, 0.0, 1.0, 1.0));
#endif
#ifdef CAUSTICS
  if (uCausticTile < 0.0) s *= causticStraight();
#endif
  return s;
}
#endif
#ifdef SPOT_SHADOWS
vec3 spotShadow(int k, vec3 n, float distance) {
  vec3 s = vec3(spotShadowAt(k, n, distance));
#ifdef SPOT_SHADOWS_GLASS
  vec4 c = uSpotShadowMatrix[k] * vec4(vWorldPosition + n * uSpotShadowBias[k] * distance, 1.0);
  if (c.w > 0.0) s *= glassLayer(uSpotShadowGlass, c.xyz / c.w, uSpotShadowTile[k]);
#endif
#ifdef CAUSTICS
  if (float(k) == uCausticTile) s *= causticStraight();
#endif
  return s;
}
#endif
#ifdef DEBUG_SHADOW_TEXELS
#pragma part shadow-texels
#endif
`;

/** Light that comes through from behind a thin surface. `light` is code that works out a vec3 of that name. */
export function translucencyLightBlock(light: string): string {
  // The braces give behind and light a scope of their own, so the block can stand in several loops
  // without clashing names. With dot(n, l) at -0.6, behind is 0.6, and a light of 2 through a tint
  // of 0.5 adds 0.6; with the light in front, behind is 0 and the code handed in is skipped,
  // shadow lookups included. The caller must have n, l, through and color in scope, and its code
  // must declare light. That code may end in an #endif, so the line break after it has to stay: a
  // directive needs its line to itself.
  return `
#ifdef TRANSLUCENCY
    {
      float behind = clamp(-dot(n, l), 0.0, 1.0);
      if (behind > 0.0) {
        ${light}
        color += through * light * behind;
      }
    }
#endif
`;
}

/** What each light adds to the layers of a surface. */
const ADD_LIGHT = `
    color += shade(n, v, l, radiance, diffuse, f0, f90, a);
#ifdef CLEARCOAT
    coat += coatShade(coatNormal, v, l, radiance, coatA);
#endif
#ifdef SHEEN
    sheen += sheenShade(n, v, l, radiance, sheenRoughness * sheenRoughness);
#endif
`;

/**
 * Only directional light 0 has the sun's shadow. Bent light is added after the shadow is
 * multiplied in, since it lands where the shadow is dark; a negative uCausticTile gives it to the
 * sun, any other value to the spot light with that tile. A range of 0 leaves plain inverse-square
 * falloff. With range 10 and distance 5, within is 1 - 0.0625 = 0.9375, so 0.04 becomes about
 * 0.035, and at 10 it reaches 0. Shadows take surfaceNormal, not the n that pictures have bent,
 * and translucency negates it to look up the shadow from the far side.
 */
export const LIGHT_LOOPS = `
#if NUM_DIRECTIONAL > 0
  for (int i = 0; i < NUM_DIRECTIONAL; i++) {
    vec3 l = uDirectionalDirection[i];
    vec3 radiance = uDirectionalColor[i];
#ifdef SHADOW
    if (i == 0) {
      radiance *= sunShadow(surfaceNormal, l);
#ifdef CAUSTICS
      if (uCausticTile < 0.0) radiance += uDirectionalColor[0] * causticBent();
#endif
    }
#endif
${ADD_LIGHT}
${translucencyLightBlock(`vec3 light = uDirectionalColor[i];
#ifdef SHADOW
        if (i == 0) light *= sunShadow(-surfaceNormal, l);
#endif`)}
  }
#endif
#if NUM_PUNCTUAL > 0
  for (int i = 0; i < NUM_PUNCTUAL; i++) {
    vec3 toLight = uPunctualPosition[i] - vWorldPosition;
    float d = length(toLight);
    vec3 l = toLight / max(d, 0.0001);
    float falloff = 1.0 / max(d * d, 0.0001);
    float range = uPunctualRange[i];
    if (range > 0.0) {
      float within = clamp(1.0 - pow(d / range, 4.0), 0.0, 1.0);
      falloff *= within * within;
    }
    vec2 edge = uPunctualCone[i];
    float cone = smoothstep(edge.x, edge.y, dot(-l, uPunctualDirection[i]));
    vec3 radiance = uPunctualColor[i] * falloff * cone;
#ifdef SPOT_SHADOWS
    float tile = uPunctualShadow[i];
    if (tile >= 0.0 && cone > 0.0) radiance *= spotShadow(int(tile), surfaceNormal, d);
#ifdef CAUSTICS
    if (tile >= 0.0 && tile == uCausticTile) radiance += uPunctualColor[i] * falloff * causticBent();
#endif
#endif
#ifdef POINT_SHADOW
    if (float(i) == uPointShadowIndex) radiance *= pointShadowAt(uPunctualPosition[i], surfaceNormal, d);
#endif
${ADD_LIGHT}
${translucencyLightBlock(`vec3 light = uPunctualColor[i] * falloff * cone;
#ifdef SPOT_SHADOWS
        if (tile >= 0.0 && cone > 0.0) light *= spotShadow(int(tile), -surfaceNormal, d);
#endif
#ifdef POINT_SHADOW
        if (float(i) == uPointShadowIndex) light *= pointShadowAt(uPunctualPosition[i], -surfaceNormal, d);
#endif`)}
  }
#endif
#if NUM_RECT > 0
#pragma part rect-lights
#endif
`;
