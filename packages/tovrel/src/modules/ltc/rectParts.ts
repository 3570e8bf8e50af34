/*
 * Holds the GLSL that lights a surface from rectangular panels. The first part declares the panel
 * uniforms and the functions that integrate over a panel's four edges; the second is the loop that
 * calls them and adds to the surface's colour, coat and sheen. The two lookup textures bend the
 * panel's corners to suit roughness and viewing angle, and scale the reflection.
 */
import { translucencyLightBlock } from '../../shaders/lighting';

/**
 * The including shader must define NUM_RECT. ltcIntegral turns the corners into a frame around the
 * normal, applies the matrix and sums the four edges; when the view runs along the normal it picks
 * another tangent, as normalizing a zero vector would fail. Its last line stands in for clipping
 * the panel at the horizon. ltcPlace maps 0..1 onto texel centres: 0 gives 0.5/64 and 1 gives
 * 63.5/64, so both ends hit a table entry exactly.
 */
const uniforms = `
uniform vec3 uRectPosition[NUM_RECT];
uniform vec3 uRectColor[NUM_RECT];
uniform vec3 uRectHalfWidth[NUM_RECT];
uniform vec3 uRectHalfHeight[NUM_RECT];
uniform sampler2D uLtcMatrix;
uniform sampler2D uLtcAmplitude;
#ifdef SPOT_SHADOWS
uniform float uRectShadow[NUM_RECT];
#endif
// What one edge of a panel adds, between the directions to its ends.
vec3 ltcEdge(vec3 a, vec3 b) {
  float x = dot(a, b);
  float y = abs(x);
  float t = (0.8543985 + (0.4965155 + 0.0145206 * y) * y) / (3.4175940 + (4.1616724 + y) * y);
  return cross(a, b) * (x > 0.0 ? t : 0.5 / sqrt(max(1.0 - x * x, 1e-7)) - t);
}
// How much of what a surface sees is the panel, bent as the surface reflects.
float ltcIntegral(vec3 n, vec3 v, mat3 m, vec3 corners[4]) {
  vec3 t = v - n * dot(v, n);
  if (dot(t, t) > 1e-8) t = normalize(t);
  else t = normalize(cross(n, abs(n.z) < 0.9 ? vec3(0.0, 0.0, 1.0) : vec3(1.0, 0.0, 0.0)));
  mat3 turned = m * transpose(mat3(t, -cross(n, t), n));
  vec3 seen[4];
  for (int i = 0; i < 4; i++) seen[i] = normalize(turned * corners[i]);
  vec3 f = ltcEdge(seen[0], seen[1]) + ltcEdge(seen[1], seen[2]) + ltcEdge(seen[2], seen[3]) + ltcEdge(seen[3], seen[0]);
  float l = length(f);
  return max((l * l + f.z) / (l + 1.0), 0.0);
}
vec2 ltcPlace(float roughness, vec3 n, vec3 v) {
  return vec2(roughness, sqrt(1.0 - clamp(dot(n, v), 0.0, 1.0))) * (63.0 / 64.0) + 0.5 / 64.0;
}
mat3 ltcTransform(vec2 place) {
  vec4 m = textureLod(uLtcMatrix, place, 0.0);
  return mat3(vec3(m.x, 0.0, m.y), vec3(0.0, 1.0, 0.0), vec3(m.z, 0.0, m.w));
}
`;

/**
 * Expects n, v, roughness, f0, f90, diffuse and color from the surrounding shader. A panel lights
 * one side, towards cross(hh, hw): with hw along x and hh along y that is -z, so a surface at z =
 * -2 is lit by a panel at the origin. Toon, sheen and translucency use asPoint, the panel shrunk
 * to a point: half sides 1 and 0.5, seen straight on from 2 away, give 2 / PI / 4, about 0.16. A
 * negative tile means no shadow.
 */
const lights = `
  vec2 glossyPlace = ltcPlace(roughness, n, v);
  mat3 glossy = ltcTransform(glossyPlace);
  vec2 glossyFit = textureLod(uLtcAmplitude, glossyPlace, 0.0).rg;
  vec3 glossyWeight = f0 * glossyFit.x + (f90 - f0) * glossyFit.y;
#ifdef CLEARCOAT
  vec2 coatPlace = ltcPlace(coatRoughness, coatNormal, v);
  mat3 coatGlossy = ltcTransform(coatPlace);
  vec2 coatFit = textureLod(uLtcAmplitude, coatPlace, 0.0).rg;
  float coatWeight = 0.04 * coatFit.x + 0.96 * coatFit.y;
#endif
  for (int i = 0; i < NUM_RECT; i++) {
    vec3 toCentre = uRectPosition[i] - vWorldPosition;
    vec3 hw = uRectHalfWidth[i];
    vec3 hh = uRectHalfHeight[i];
    vec3 corners[4];
    corners[0] = toCentre + hw - hh;
    corners[1] = toCentre - hw - hh;
    corners[2] = toCentre - hw + hh;
    corners[3] = toCentre + hw + hh;
    vec3 facing = normalize(cross(hh, hw));
    vec3 emitted = dot(toCentre, facing) < 0.0 ? uRectColor[i] : vec3(0.0);
    vec3 radiance = emitted;
    float d = max(length(toCentre), 0.0001);
    vec3 l = toCentre / d;
#ifdef SPOT_SHADOWS
    float tile = uRectShadow[i];
    if (tile >= 0.0) {
      radiance *= spotShadow(int(tile), surfaceNormal, d);
#ifdef CAUSTICS
      if (tile == uCausticTile) radiance += emitted * causticBent();
#endif
    }
#endif
    float asPoint = 4.0 * length(hw) * length(hh) / PI * max(-dot(l, facing), 0.0) / max(d * d, 0.0001);
#ifdef TOON
    color += shade(n, v, l, radiance * asPoint, diffuse, f0, f90, a);
#else
    color += radiance * (diffuse * (1.0 - glossyWeight) * ltcIntegral(n, v, mat3(1.0), corners) +
      glossyWeight * ltcIntegral(n, v, glossy, corners));
#endif
#ifdef CLEARCOAT
    coat += radiance * coatWeight * ltcIntegral(coatNormal, v, coatGlossy, corners);
#endif
#ifdef SHEEN
    sheen += sheenShade(n, v, l, radiance * asPoint, sheenRoughness * sheenRoughness);
#endif
${translucencyLightBlock(`vec3 light = emitted * asPoint;
#ifdef SPOT_SHADOWS
        if (tile >= 0.0) light *= spotShadow(int(tile), -surfaceNormal, d);
#endif`)}
  }
`;

/**
 * The uniforms part has to stand before the lights part in a shader, because GLSL needs functions
 * declared before they are called.
 */
export const RECT_PARTS: Readonly<Record<string, string>> = { 'rect-uniforms': uniforms, 'rect-lights': lights };
