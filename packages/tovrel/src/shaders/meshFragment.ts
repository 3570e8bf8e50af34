/*
 * Assembles the fragment shader of meshes from chunks, with defines choosing what each program
 * keeps. In main, a pixel is clipped, gets its base colour, passes the alpha test and finds its
 * normal; it is then lit, tone mapped, highlighted, fogged and encoded. SURFACE, LIGHT_LOOPS and
 * SURROUNDING_LIGHT are statements that share the locals of main, so their order is fixed: the
 * first declares the layers, the second adds lights to them, the third lays sheen and then
 * clearcoat over the colour. Tone mapping comes before the lit hook and the highlight, so neither
 * is tone mapped. Without LIT, the result is base plus emissive.
 */
import { SLOT_KEYS, slotDefine, slotUniform } from '../core/materials/materialOptions';
import { CLIP_CHUNK, COLOR_CHUNK, FOG_CHUNK, MAP_SAMPLING_CHUNK, PRECISION, samplerAlias } from './chunks';
import {
  ENVIRONMENT_CHUNK,
  LIGHT_LOOPS,
  LIGHT_UNIFORMS_CHUNK,
  SHADE_CHUNK,
  SHADOWS_CHUNK,
  SURROUNDINGS_CHUNK,
} from './lighting';
import { TONE_CHUNK } from './toneMapping';

/**
 * Gives each slot a sampler only when its define is set, so that empty slots take up no texture
 * unit. A slot that shares a picture becomes a macro for the other sampler's name, and one unit
 * then serves both. The macro replaces whole names only: the Uv matrix and the Coord of a slot are
 * names of their own, so two slots can read one picture with different transforms. The result has
 * to stand in the shader before the functions that read the samplers. Each piece ends in a line
 * break, because the next one opens with a directive.
 */
const MAP_SAMPLERS = SLOT_KEYS.map((slot) => {
  // These two skip the alias, so a _FROM define for them would change nothing here. The slot map
  // keeps a real uMap, the same plain declaration that CUTOUT_CHUNK makes for passes without
  // colour. The slot matcap has no Uv, Coord or Texel macros either: matcapAt works out its place
  // in the picture from the normal and the view direction instead of from texture coordinates.
  const own = slot === 'map' || slot === 'matcap';
  const sampler = own ? `uniform sampler2D ${slotUniform(slot)};\n` : samplerAlias(slot, slotDefine(slot));
  return `#ifdef ${slotDefine(slot)}\n${sampler}#endif\n`;
}).join('');

/**
 * Must come before the lighting chunks, as ENVIRONMENT_CHUNK reads uEnvStrength. uSpecular is used
 * as it is when no specular picture is set; uSpecularParts keeps colour and intensity apart,
 * because the colour times its texel is capped at 1 before intensity is applied. Colour 1.5, texel
 * 0.8 and intensity 0.5 give min(1.2, 1) * 0.5 = 0.5, where multiplying all three would give 0.6.
 * uIridescence holds the amount in x and the film's thickness in z to w, with w alone used without
 * a thickness picture. uTranslucency tints the light from behind with rgb, and its alpha is the
 * share taken from diffuse.
 */
const MATERIAL_UNIFORMS = `
uniform vec3 uColor;
uniform float uOpacity;
uniform vec3 uEmissive;
uniform vec4 uHighlight;
#ifdef ALPHA_TEST
uniform float uAlphaTest;
#endif
#ifdef LIT
uniform float uRoughness;
uniform float uMetalness;
uniform float uEnvStrength;
uniform vec4 uSpecular;
uniform vec3 uCameraPosition;
uniform float uNormalScale;
uniform float uBumpScale;
uniform float uAoMapIntensity;
uniform float uLightMapIntensity;
uniform vec4 uSpecularParts;
uniform float uTransmission;
uniform float uClearcoat;
uniform float uClearcoatRoughness;
uniform float uClearcoatNormalScale;
uniform vec3 uSheenColor;
uniform float uSheenRoughness;
uniform vec4 uIridescence;
uniform float uAnisotropy;
uniform vec2 uAnisotropyDirection;
uniform vec4 uTranslucency;
uniform float uToon;
#ifdef MATCAP
uniform mat4 uView;
#endif
#ifdef SSAO
uniform sampler2D uSsao;
uniform vec2 uSsaoScale;
uniform vec4 uSsaoViewZ;
#endif
#ifdef REFRACTION
uniform sampler2D uBehind;
uniform vec4 uRefraction;
uniform vec4 uAttenuation;
uniform float uSpectrum;
uniform mat4 uViewProjection;
in float vThicknessScale;
#ifdef GLASS_SELF
uniform sampler2D uGlassSelf;
#endif
#endif
#endif
`;

/** From pictures of normals and heights to the normal that light meets. */
const NORMAL_CHUNK = `
vec3 flatNormal() {
  return normalize(cross(dFdx(vWorldPosition), dFdy(vWorldPosition)));
}
vec3 facingNormal() {
#ifdef FLAT_SHADING
  return flatNormal();
#else
  vec3 n = normalize(vNormal);
#ifdef DOUBLE_SIDED
  if (!gl_FrontFacing) n = -n;
#endif
  return n;
#endif
}
#ifdef LIT
// The frame of the texture comes from how it changes across the screen: no tangents are stored.
vec3 perturbNormal(vec3 n, vec3 m, vec2 uv) {
  vec3 dp1 = dFdx(vWorldPosition);
  vec3 dp2 = dFdy(vWorldPosition);
  vec2 duv1 = dFdx(uv);
  vec2 duv2 = dFdy(uv);
  vec3 dp2perp = cross(dp2, n);
  vec3 dp1perp = cross(n, dp1);
  vec3 t = dp2perp * duv1.x + dp1perp * duv2.x;
  vec3 b = dp2perp * duv1.y + dp1perp * duv2.y;
  float s = inversesqrt(max(max(dot(t, t), dot(b, b)), 1e-20));
  return normalize(mat3(t * s, -b * s, n) * m);
}
#ifdef BUMP_MAP
vec3 bumpNormal(vec3 n) {
  float h = uBumpMapTexel.r * uBumpScale;
  vec2 dh = vec2(dFdx(h), dFdy(h));
  vec3 sx = dFdx(vWorldPosition);
  vec3 sy = dFdy(vWorldPosition);
  vec3 r1 = cross(sy, n);
  vec3 r2 = cross(n, sx);
  float det = dot(sx, r1);
  vec3 grad = sign(det) * (dh.x * r1 + dh.y * r2);
  return normalize(abs(det) * n - grad);
}
#endif
#if defined(TRIPLANAR) && defined(NORMAL_MAP)
vec3 triplanarNormal(float strength) {
  vec3 nObj = normalize(vObjectNormal);
  vec3 p = vObjectPosition * uTriplanar;
  vec3 w = triplanarWeights(nObj);
  vec3 scale = vec3(strength, strength, 1.0);
  vec3 tx = (texture(uNormalMap, projected(p.zy, uNormalMapUv)).xyz * 2.0 - 1.0) * scale;
  vec3 ty = (texture(uNormalMap, projected(p.xz, uNormalMapUv)).xyz * 2.0 - 1.0) * scale;
  vec3 tz = (texture(uNormalMap, projected(p.xy, uNormalMapUv)).xyz * 2.0 - 1.0) * scale;
  tx = vec3(tx.x + nObj.z, tx.y + nObj.y, abs(tx.z) * nObj.x);
  ty = vec3(ty.x + nObj.x, ty.y + nObj.z, abs(ty.z) * nObj.y);
  tz = vec3(tz.x + nObj.x, tz.y + nObj.y, abs(tz.z) * nObj.z);
  return normalize(vObjectToWorld * normalize(tx.zyx * w.x + ty.xzy * w.y + tz * w.z));
}
#endif
#ifdef ANISOTROPY
vec3 brushDirection(vec3 n, vec2 turn) {
  vec3 t = vTangent.xyz - n * dot(n, vTangent.xyz);
  vec3 up = abs(n.y) < 0.999 ? vec3(0.0, 1.0, 0.0) : vec3(1.0, 0.0, 0.0);
  t = length(t) > 0.000001 ? normalize(t) : normalize(cross(up, n));
  return t * turn.x + cross(n, t) * (vTangent.w < 0.0 ? -1.0 : 1.0) * turn.y;
}
#endif
#ifdef MATCAP
vec3 matcapAt(vec3 n, vec3 v) {
  vec3 nv = normalize(mat3(uView) * n);
  vec3 vv = normalize(mat3(uView) * v);
  vec3 x = normalize(vec3(vv.z, 0.0, -vv.x));
  vec3 y = cross(vv, x);
  vec2 uv = vec2(dot(x, nv), dot(y, nv)) * 0.495 + 0.5;
  return texture(uMatcap, vec2(uv.x, 1.0 - uv.y)).rgb;
}
#endif
#ifdef SSAO
float screenOcclusion() {
  vec2 uv = gl_FragCoord.xy * uSsaoScale;
#ifdef SSAO_DEPTH
  // The small picture of the occlusion belongs to several depths: only texels near this one's count.
  float z = -dot(uSsaoViewZ, vec4(vWorldPosition, 1.0));
  ivec2 size = textureSize(uSsao, 0);
  vec2 p = uv * vec2(size) - 0.5;
  vec2 i0 = floor(p);
  vec2 f = p - i0;
  vec2 sum = vec2(0.0);
  for (int k = 0; k < 4; k++) {
    ivec2 o = ivec2(k & 1, k >> 1);
    vec2 texel = texelFetch(uSsao, clamp(ivec2(i0) + o, ivec2(0), size - 1), 0).rg;
    vec2 side = mix(1.0 - f, f, vec2(o));
    float weight = (side.x * side.y + 0.001) / (0.001 + abs(texel.g - z) / max(z, 0.0001));
    sum += vec2(texel.r * weight, weight);
  }
  return sum.x / sum.y;
#else
  return texture(uSsao, uv).r;
#endif
}
#endif
#endif
`;

/** The parameters of a lit surface after its pictures. */
const SURFACE = `
  float roughness = uRoughness;
  float metalness = uMetalness;
  vec4 surfaceSpecular = uSpecular;
#ifdef ROUGHNESS_MAP
  roughness *= uRoughnessMapTexel.g;
#endif
#ifdef METALNESS_MAP
  metalness *= uMetalnessMapTexel.b;
#endif
#if defined(SPECULAR_INTENSITY_MAP) || defined(SPECULAR_COLOR_MAP)
  surfaceSpecular = uSpecularParts;
#ifdef SPECULAR_COLOR_MAP
  surfaceSpecular.rgb *= uSpecularColorMapTexel.rgb;
#endif
#ifdef SPECULAR_INTENSITY_MAP
  surfaceSpecular.a *= uSpecularIntensityMapTexel.a;
#endif
  surfaceSpecular.rgb = min(surfaceSpecular.rgb, 1.0) * surfaceSpecular.a;
#endif
  roughness = clamp(roughness, 0.04, 1.0);
  float a = roughness * roughness;
  vec3 diffuse = base.rgb * (1.0 - metalness);
  vec3 f0 = mix(surfaceSpecular.rgb, base.rgb, metalness);
  float f90 = mix(surfaceSpecular.a, 1.0, metalness);
#ifdef TOON
  diffuse = base.rgb;
  toonHighlight = mix(vec3(surfaceSpecular.a), base.rgb, metalness) * (1.0 - roughness);
#endif
#ifdef IRIDESCENCE
  {
    float filmAmount = uIridescence.x;
#ifdef IRIDESCENCE_MAP
    filmAmount *= uIridescenceMapTexel.r;
#endif
    float filmThickness = uIridescence.w;
#ifdef IRIDESCENCE_THICKNESS_MAP
    filmThickness = mix(uIridescence.z, uIridescence.w, uIridescenceThicknessMapTexel.g);
#endif
    float c = clamp(abs(dot(n, v)), 0.0001, 1.0);
    f0 = mix(f0, filmF0(filmFresnel(uIridescence.y, c, filmThickness, f0), f90, c), filmAmount);
  }
#endif
#ifdef TRANSMISSION
  float transmitted = uTransmission;
#ifdef TRANSMISSION_MAP
  transmitted *= uTransmissionMapTexel.r;
#endif
  diffuse *= 1.0 - transmitted;
#endif
#ifdef CLEARCOAT
  float coatAmount = uClearcoat;
  float coatRoughness = uClearcoatRoughness;
#ifdef CLEARCOAT_MAP
  coatAmount *= uClearcoatMapTexel.r;
#endif
#ifdef CLEARCOAT_ROUGHNESS_MAP
  coatRoughness *= uClearcoatRoughnessMapTexel.g;
#endif
  coatRoughness = clamp(coatRoughness, 0.04, 1.0);
  float coatA = coatRoughness * coatRoughness;
  vec3 coat = vec3(0.0);
#endif
#ifdef SHEEN
  sheenTint = uSheenColor;
  float sheenRoughness = uSheenRoughness;
#ifdef SHEEN_COLOR_MAP
  sheenTint *= uSheenColorMapTexel.rgb;
#endif
#ifdef SHEEN_ROUGHNESS_MAP
  sheenRoughness *= uSheenRoughnessMapTexel.a;
#endif
  sheenRoughness = clamp(sheenRoughness, 0.07, 1.0);
  vec3 sheen = vec3(0.0);
#endif
#ifdef ANISOTROPY
  float brushStrength = uAnisotropy;
  vec2 turn = uAnisotropyDirection;
#ifdef ANISOTROPY_MAP
  {
    vec3 texel = uAnisotropyMapTexel.rgb;
    vec2 d = texel.rg * 2.0 - 1.0;
    d = length(d) > 0.0001 ? normalize(d) : vec2(1.0, 0.0);
    turn = vec2(turn.x * d.x - turn.y * d.y, turn.y * d.x + turn.x * d.y);
    brushStrength *= texel.b;
  }
#endif
  brushT = brushDirection(n, turn);
  brushB = cross(n, brushT);
  brushAT = mix(a, 1.0, brushStrength * brushStrength);
  brushAB = max(a, 0.001);
#endif
#ifdef TRANSLUCENCY
  vec4 throughTint = uTranslucency;
#ifdef TRANSLUCENCY_COLOR_MAP
  throughTint.rgb *= uTranslucencyColorMapTexel.rgb;
#endif
#ifdef TRANSLUCENCY_MAP
  throughTint *= uTranslucencyMapTexel.a;
#endif
  vec3 through = diffuse * throughTint.rgb;
  diffuse *= 1.0 - throughTint.a;
#endif
`;

/** Light from all around, and the layers over the surface. */
const SURROUNDING_LIGHT = `
  vec3 irradiance = irradianceAt(n);
  float NoV = clamp(abs(dot(n, v)), 0.0001, 1.0);
  vec2 dfg = envDFG(roughness, NoV);
  vec3 brdf = f0 * dfg.x + f90 * dfg.y;
  vec3 scattered = multiScatter(brdf, dfg, f0);
  // What the mirrors on top keep from the ground below.
  vec3 coated = surfaceSpecular.rgb * dfg.x + surfaceSpecular.a * dfg.y;
  coated += multiScatter(coated, dfg, surfaceSpecular.rgb);
#ifdef ANISOTROPY
  vec3 bent = cross(cross(brushB, v), brushB);
  vec3 r = reflect(-v, normalize(mix(bent, n, pow(1.0 - brushStrength * (1.0 - roughness), 4.0))));
#else
  vec3 r = reflect(-v, n);
#endif
#ifdef TOON
  vec3 up = vec3(0.0, 1.0, 0.0);
  vec3 indirect = diffuse * 0.5 * (irradianceAt(up) + irradianceAt(-up));
#else
  vec3 indirect = diffuse * (1.0 - coated) * irradiance + reflected(r, n, roughness, irradiance) * brdf +
    scattered * irradiance;
#endif
#ifdef TRANSLUCENCY
  indirect += through * irradianceAt(-n);
#endif
#ifdef LIGHT_MAP
  indirect += diffuse * uLightMapTexel.rgb * uLightMapIntensity;
#endif
#ifdef AO_MAP
  indirect *= mix(1.0, uAoMapTexel.r, uAoMapIntensity);
#endif
#ifdef SSAO
  indirect *= screenOcclusion();
#endif
  color += indirect + emissive;
#ifdef SHEEN
  sheen += irradiance * sheenTint * sheenEnvironment(NoV, sheenRoughness);
  color = color * (1.0 - 0.157 * max(sheenTint.r, max(sheenTint.g, sheenTint.b))) + sheen;
#endif
#ifdef CLEARCOAT
  float coatNoV = clamp(abs(dot(coatNormal, v)), 0.0001, 1.0);
  coat += reflected(reflect(-v, coatNormal), coatNormal, coatRoughness, irradiance) *
    envBRDF(vec3(0.04), 1.0, coatRoughness, coatNoV);
  color = color * (1.0 - coatAmount * F_Schlick(coatNoV, vec3(0.04), 1.0)) + coat * coatAmount;
#endif
#ifdef TRANSMISSION
  coverage *= mix(1.0, clamp(max(brdf.r, max(brdf.g, brdf.b)), 0.0, 1.0), transmitted);
#endif
#ifdef REFRACTION
  behind = behindGlass(n, v, roughness);
  glassTint = base.rgb * bodyTint(n, v);
#endif
#ifdef DEBUG_SHADOW_TEXELS
  color = shadowTexels(color);
#endif
`;

/** Gathers a surface, lights it, and writes it as it is shown. */
export const MESH_FRAGMENT = `${PRECISION}
#if defined(LIT) && !defined(MATCAP)
#define LIGHTED
#if defined(FOG) && !defined(FOG_ADD) && !defined(FOG_MULTIPLY)
#define FOG_IN_LIGHT
#endif
#endif
${COLOR_CHUNK}
in vec3 vWorldPosition;
in vec3 vNormal;
in vec2 vUv;
in vec3 vColor;
flat in float vHighlight;
#ifdef ANISOTROPY
in vec4 vTangent;
#endif
out vec4 fragColor;
${MATERIAL_UNIFORMS}
${MAP_SAMPLERS}
${MAP_SAMPLING_CHUNK}
${CLIP_CHUNK}
${FOG_CHUNK}
//@hook uniforms
${NORMAL_CHUNK}
#ifdef LIGHTED
${TONE_CHUNK}
${LIGHT_UNIFORMS_CHUNK}
${SURROUNDINGS_CHUNK}
${SHADE_CHUNK}
${ENVIRONMENT_CHUNK}
${SHADOWS_CHUNK}
#ifdef REFRACTION
#pragma part refraction
#endif
#endif

void main() {
  clipAway(vWorldPosition);
#ifdef GLASS_SELF
  float ownDepth = texelFetch(uGlassSelf, ivec2(gl_FragCoord.xy), 0).r;
  bool hidden = gl_FragCoord.z - ownDepth > fwidth(gl_FragCoord.z) + 0.000001;
#endif
  vec4 base = vec4(uColor * vColor, uOpacity);
#ifdef MAP
  base *= uMapTexel;
#endif
  vec3 emissive = uEmissive;
#ifdef EMISSIVE_MAP
  emissive *= uEmissiveMapTexel.rgb;
#endif
#ifdef HOOK_FRAGMENT
  vec3 normal = facingNormal();
  {
//@hook fragment
  }
#endif
#ifdef ALPHA_TEST
  if (base.a < uAlphaTest) discard;
  base.a = 1.0;
#endif
  float coverage = base.a;
  vec3 color = vec3(0.0);
#ifdef REFRACTION
  vec4 behind = vec4(0.0);
  vec3 glassTint = vec3(1.0);
#endif
#ifdef LIT
#ifdef HOOK_FRAGMENT
  vec3 n = normalize(normal);
#else
  vec3 n = facingNormal();
#endif
  vec3 surfaceNormal = n;
#ifdef CLEARCOAT
  vec3 coatNormal = surfaceNormal;
#ifdef CLEARCOAT_NORMAL_MAP
  vec3 coatTexel = texture(uClearcoatNormalMap, uClearcoatNormalMapCoord).xyz * 2.0 - 1.0;
  coatTexel.xy *= uClearcoatNormalScale;
  coatNormal = perturbNormal(surfaceNormal, coatTexel, uClearcoatNormalMapCoord);
#endif
#endif
#ifdef NORMAL_MAP
#ifdef TRIPLANAR
  n = triplanarNormal(uNormalScale);
#ifdef DOUBLE_SIDED
  if (!gl_FrontFacing) n = -n;
#endif
#else
  vec3 normalTexel = uNormalMapTexel.xyz * 2.0 - 1.0;
  normalTexel.xy *= uNormalScale;
  n = perturbNormal(n, normalTexel, uNormalMapCoord);
#endif
#endif
#ifdef BUMP_MAP
  n = bumpNormal(n);
#endif
  vec3 v = normalize(uCameraPosition - vWorldPosition);
#endif
#if defined(LIGHTED)
${SURFACE}
${LIGHT_LOOPS}
${SURROUNDING_LIGHT}
#ifdef FOG_IN_LIGHT
  float f = fogAmount();
  vec3 inFog = toneMap(mix(color, uFogLight, f));
  color = toneMap(color);
  vec3 unfogged = color;
#else
  color = toneMap(color);
#endif
#elif defined(MATCAP) && defined(LIT)
  color = base.rgb * matcapAt(n, v) + emissive;
#else
  color = base.rgb + emissive;
#endif
#ifdef HOOK_LIT
  float before = max(base.a, 0.00001);
  {
//@hook lit
  }
  coverage *= clamp(base.a / before, 0.0, 1.0);
#endif
  float k = vHighlight * uHighlight.a;
  color = mix(color, uHighlight.rgb, k);
  coverage = mix(coverage, base.a, k);
#ifdef FOG_IN_LIGHT
  // Full fog is exactly its colour; what a hook or the highlight changed is fogged with the rest.
  color = inFog + (color - unfogged) * (1.0 - f);
#else
  color = fogged(color);
#endif
  fragColor = outputColor(color, base.a, coverage);
#if defined(REFRACTION) && defined(LIGHTED)
  float shows = 1.0 - coverage;
  fragColor = vec4(fragColor.rgb + throughGlass(behind, glassTint) * shows, coverage + behind.a * shows);
#endif
#ifdef GLASS_SELF
  if (hidden) fragColor = vec4(0.0);
#endif
}
`;
