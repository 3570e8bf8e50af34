/** A thin film over a surface, whose colours shift with the angle: the model of glTF's iridescence extension. */
const iridescence = `
const mat3 XYZ_TO_REC709 = mat3(3.2404542, -0.9692660, 0.0556434,
  -1.5371385, 1.8760108, -0.2040259, -0.4985314, 0.0415560, 1.0572252);
vec3 filmSchlick(vec3 f0, float c) {
  return f0 + (1.0 - f0) * pow(1.0 - c, 5.0);
}
vec3 filmSensitivity(float opd, vec3 shift) {
  float phase = 2.0 * PI * opd * 1.0e-9;
  vec3 val = vec3(5.4856e-13, 4.4201e-13, 5.2481e-13);
  vec3 pos = vec3(1.6810e+06, 1.7953e+06, 2.2084e+06);
  vec3 spread = vec3(4.3278e+09, 9.3046e+09, 6.6121e+09);
  vec3 xyz = val * sqrt(2.0 * PI * spread) * cos(pos * phase + shift) * exp(-phase * phase * spread);
  xyz.x += 9.7470e-14 * sqrt(2.0 * PI * 4.5282e+09) * cos(2.2399e+06 * phase + shift.x) *
    exp(-4.5282e+09 * phase * phase);
  return XYZ_TO_REC709 * (xyz / 1.0685e-7);
}
vec3 filmFresnel(float filmIor, float cos1, float thickness, vec3 baseF0) {
  float eta = mix(1.0, filmIor, smoothstep(0.0, 0.03, thickness));
  float sin2 = (1.0 - cos1 * cos1) / (eta * eta);
  if (1.0 - sin2 < 0.0) return vec3(1.0);
  float cos2 = sqrt(1.0 - sin2);
  float r12 = filmSchlick(vec3(pow((eta - 1.0) / (eta + 1.0), 2.0)), cos1).x;
  float t121 = 1.0 - r12;
  float phi12 = eta < 1.0 ? PI : 0.0;
  float phi21 = PI - phi12;
  vec3 s = sqrt(clamp(baseF0, 0.0, 0.9999));
  vec3 baseIor = (1.0 + s) / (1.0 - s);
  vec3 r1 = pow((baseIor - eta) / (baseIor + eta), vec3(2.0));
  vec3 r23 = filmSchlick(r1, cos2);
  vec3 phi23 = mix(vec3(0.0), vec3(PI), lessThan(baseIor, vec3(eta)));
  float opd = 2.0 * eta * thickness * cos2;
  vec3 phi = phi21 + phi23;
  vec3 r123 = clamp(r12 * r23, 0.00001, 0.9999);
  vec3 rs = t121 * t121 * r23 / (1.0 - r123);
  vec3 result = r12 + rs;
  vec3 cm = rs - t121;
  for (int m = 1; m <= 2; m++) {
    cm *= sqrt(r123);
    result += cm * 2.0 * filmSensitivity(float(m) * opd, float(m) * phi);
  }
  return max(result, 0.0);
}
// What a surface must mirror when looked at straight, to mirror this much at this angle.
vec3 filmF0(vec3 f, float f90, float c) {
  float x5 = clamp(pow(clamp(1.0 - c, 0.0, 1.0), 5.0), 0.0, 0.9999);
  return clamp((f - f90 * x5) / (1.0 - x5), 0.0, 1.0);
}
`;

/** Brushed metal: small mirrors that are stretched along the brush. */
const anisotropy = `
vec3 brushT;
vec3 brushB;
float brushAT;
float brushAB;
float anisotropicDV(vec3 v, vec3 l, vec3 h, float NoV, float NoL, float NoH) {
  float a2 = brushAT * brushAB;
  vec3 f = vec3(brushAB * dot(brushT, h), brushAT * dot(brushB, h), a2 * NoH);
  float w2 = a2 / dot(f, f);
  float gv = NoL * length(vec3(brushAT * dot(brushT, v), brushAB * dot(brushB, v), NoV));
  float gl = NoV * length(vec3(brushAT * dot(brushT, l), brushAB * dot(brushB, l), NoL));
  return a2 * w2 * w2 / PI * 0.5 / max(gv + gl, 0.00001);
}
`;

/** Light in a few flat tones, with a hard highlight. */
const toon = `
vec3 toonHighlight;
float toonTone(float x) {
  float steps = uToon - 1.0;
  float b = x * steps + 0.6;
  return min(floor(b) + smoothstep(1.0 - fwidth(b), 1.0, fract(b)), steps) / steps;
}
vec3 toonShade(vec3 n, vec3 v, vec3 l, vec3 radiance, vec3 diffuse, float a) {
  float lit = toonTone(clamp(dot(n, l), 0.0, 1.0));
  float s = D_GGX(clamp(dot(n, normalize(l + v)), 0.0, 1.0), a) * PI * a * a;
  float w = fwidth(s);
  float spot = lit >= 0.001 ? smoothstep(0.5 - w, 0.5 + w, s) : 0.0;
  return (diffuse * lit + toonHighlight * spot) * radiance;
}
`;

/** The soft shine of cloth, as in glTF's sheen extension. */
const sheen = `
vec3 sheenShade(vec3 n, vec3 v, vec3 l, vec3 radiance, float a) {
  float NoL = clamp(dot(n, l), 0.0, 1.0);
  if (NoL <= 0.0) return vec3(0.0);
  float NoV = clamp(abs(dot(n, v)), 0.0001, 1.0);
  float NoH = clamp(dot(n, normalize(l + v)), 0.0, 1.0);
  float sin2 = max(1.0 - NoH * NoH, 0.0078125);
  float D = (2.0 + 1.0 / a) * pow(sin2, 0.5 / a) / (2.0 * PI);
  float V = clamp(1.0 / (4.0 * (NoL + NoV - NoL * NoV)), 0.0, 1.0);
  return sheenTint * D * V * PI * radiance * NoL;
}
float sheenEnvironment(float NoV, float r) {
  bool smooth_ = r < 0.25;
  float a = smooth_ ? (-339.2 * r + 161.4) * r - 25.9 : (-8.48 * r + 14.3) * r - 9.95;
  float b = smooth_ ? (44.0 * r - 23.7) * r + 3.26 : (1.97 * r - 3.27) * r + 0.72;
  return min(exp(a * NoV + b) + (smooth_ ? 0.0 : 0.1 * (r - 0.25)), PI);
}
`;

/** A clear layer of lacquer on top. */
const clearcoat = `
vec3 coatShade(vec3 n, vec3 v, vec3 l, vec3 radiance, float a) {
  float NoL = clamp(dot(n, l), 0.0, 1.0);
  if (NoL <= 0.0) return vec3(0.0);
  vec3 h = normalize(l + v);
  float NoV = clamp(abs(dot(n, v)), 0.0001, 1.0);
  float NoH = clamp(dot(n, h), 0.0, 1.0);
  vec3 F = F_Schlick(clamp(dot(v, h), 0.0, 1.0), vec3(0.04), 1.0);
  return D_GGX(NoH, a) * V_SmithGGXCorrelated(NoV, NoL, a) * F * PI * radiance * NoL;
}
`;

/** What is seen through glass: bent by it, coloured by it, and blurred where it is rough. */
const refraction = `
float glassPath(vec3 r, vec3 n) {
  float t = uRefraction.y * vThicknessScale;
#ifdef THICKNESS_MAP
  t *= uThicknessMapTexel.g;
#endif
  return uRefraction.w > 0.5 ? t / max(abs(dot(r, n)), 0.25) : t;
}
vec2 bentTo(vec3 n, vec3 v, float ior) {
  // Not bent at all: exactly the pixel behind, without the small errors of the way round.
  if (ior == 1.0) return gl_FragCoord.xy / vec2(textureSize(uBehind, 0));
  vec3 r = refract(-v, n, 1.0 / ior);
  vec4 p = uViewProjection * vec4(vWorldPosition + r * glassPath(r, n), 1.0);
  return clamp(p.xy / p.w * 0.5 + 0.5, 0.0, 1.0);
}
// Four reads between texels make one smooth read of sixteen.
vec4 behindLevel(vec2 uv, float level) {
  vec2 size = vec2(textureSize(uBehind, int(level)));
  vec2 p = uv * size - 0.5;
  vec2 i = floor(p);
  vec2 f = p - i;
  vec2 w0 = f * (f * (3.0 - f) - 3.0) + 1.0;
  vec2 w1 = f * f * (3.0 * f - 6.0) + 4.0;
  vec2 w2 = f * (f * (3.0 - 3.0 * f) + 3.0) + 1.0;
  vec2 w3 = f * f * f;
  vec2 g0 = w0 + w1;
  vec2 g1 = w2 + w3;
  vec2 a = (i - 0.5 + w1 / g0) / size;
  vec2 b = (i + 1.5 + w3 / g1) / size;
  g0 /= 6.0;
  g1 /= 6.0;
  return g0.y * (g0.x * textureLod(uBehind, a, level) + g1.x * textureLod(uBehind, vec2(b.x, a.y), level)) +
    g1.y * (g0.x * textureLod(uBehind, vec2(a.x, b.y), level) + g1.x * textureLod(uBehind, b, level));
}
vec4 behindAt(vec2 uv, float lod) {
  if (lod <= 0.0) return textureLod(uBehind, uv, 0.0);
  ivec2 size = textureSize(uBehind, 0);
  float top = floor(log2(float(max(size.x, size.y))));
  lod = min(lod, top);
  float low = min(floor(lod), top - 1.0);
  return mix(behindLevel(uv, low), behindLevel(uv, low + 1.0), lod - low);
}
vec4 behindGlass(vec3 n, vec3 v, float roughness) {
  float ior = uRefraction.x;
  float lod = log2(float(textureSize(uBehind, 0).x)) * roughness * clamp(2.0 * ior - 2.0, 0.0, 1.0);
  vec4 behind = behindAt(bentTo(n, v, ior), lod);
  float spread = uRefraction.z * uSpectrum;
  if (spread > 0.0) {
    behind.r = behindAt(bentTo(n, v, ior - spread), lod).r;
    behind.b = behindAt(bentTo(n, v, ior + spread), lod).b;
  }
  return behind;
}
vec3 bodyTint(vec3 n, vec3 v) {
  if (uAttenuation.w <= 0.0) return vec3(1.0);
  float path = glassPath(refract(-v, n, 1.0 / uRefraction.x), n);
  return pow(max(uAttenuation.rgb, 0.0001), vec3(path / uAttenuation.w));
}
vec3 throughGlass(vec4 behind, vec3 tint) {
  if (behind.a <= 0.0) return vec3(0.0);
#ifdef LINEAR_OUTPUT
  return behind.rgb * tint;
#else
  return linearToSrgb(srgbToLinear(behind.rgb / behind.a) * tint) * behind.a;
#endif
}
`;

/**
 * The keys are the constants' own names, so renaming one changes what it is looked up by. The
 * pieces are not whole shaders: they lean on names from the shader around them, such as PI, D_GGX,
 * uBehind and sheenTint, which must be declared above them. Globals like brushT, brushAT and
 * toonHighlight must be filled in before the functions that read them run. In the glass, blur
 * follows roughness and bending: 1024 pixels across, roughness 0.5 and an index of 1.5 read level
 * 10 · 0.5 · 1 = 5, while an index of 1 stays at level 0.
 */
export const MATERIAL_PARTS: Readonly<Record<string, string>> = {
  iridescence,
  anisotropy,
  toon,
  sheen,
  clearcoat,
  refraction,
};
