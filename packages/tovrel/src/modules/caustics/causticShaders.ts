/*
 * Traces a grid of light points through glass, draws the moved grid cells as light, and smooths
 * the result. The landing pass bends a ray at the front of the glass, then marches it in steps,
 * through to the back face if there is one or else through the given thickness, until it passes
 * the surface depth. The splat pass drops a triangle if one of its corners has a negative
 * strength. Its brightness follows the change in area: a cell landing at half its width and height
 * is four times as bright, with a limit of 32.
 */
import type { ShaderSources } from '../../shaders/assembleShader';
import { PRECISION } from '../../shaders/chunks';
import { FULLSCREEN_VERTEX } from '../../shaders/fullscreen';

/** Follows the light that enters the glass at each point of a grid to where it lands. A strength below 0 is no light. */
export const LANDING: ShaderSources = [
  FULLSCREEN_VERTEX,
  `${PRECISION}
uniform sampler2D uSurfaceDepth;
uniform sampler2D uGlassDepth;
uniform sampler2D uGlassNormal;
uniform sampler2D uGlassInfo;
uniform sampler2D uBackDepth;
uniform sampler2D uBackNormal;
uniform mat4 uLight;
uniform mat4 uLightInverse;
uniform vec4 uCausticFrom;
uniform vec3 uCausticDirection;
uniform vec2 uCone;
uniform float uReach;
uniform float uShift;
uniform float uGrid;
out vec4 fragColor;
const int STEPS = 24;

vec3 toLight(vec3 p) {
  vec4 c = uLight * vec4(p, 1.0);
  return c.xyz / c.w * 0.5 + 0.5;
}
bool isOutside(vec3 c) {
  return c.x < 0.0 || c.y < 0.0 || c.x > 1.0 || c.y > 1.0 || c.z > 1.0;
}
float surfaceAt(vec2 at) {
  return textureLod(uSurfaceDepth, at, 0.0).r;
}
// Between a place in front of the surfaces and one behind them.
vec3 refined(vec3 from, vec3 to) {
  for (int i = 0; i < 6; i++) {
    vec3 middle = (from + to) * 0.5;
    vec3 c = toLight(middle);
    if (c.z >= surfaceAt(c.xy)) to = middle;
    else from = middle;
  }
  return to;
}
bool march(vec3 from, vec3 ray, float reach, out vec3 landed) {
  vec3 before = from;
  for (int i = 1; i <= STEPS; i++) {
    vec3 p = from + ray * reach * float(i) / float(STEPS);
    vec3 c = toLight(p);
    if (isOutside(c)) return false;
    if (c.z >= surfaceAt(c.xy)) {
      landed = refined(before, p);
      return true;
    }
    before = p;
  }
  return false;
}
// Through a body with a back: inside it, out at the back, and on.
bool throughBody(vec3 p, vec3 ray, float ior, out vec3 landed) {
  vec3 before = p;
  for (int i = 1; i <= STEPS; i++) {
    vec3 q = p + ray * uReach * float(i) / float(STEPS);
    vec3 c = toLight(q);
    if (isOutside(c)) return false;
    if (c.z >= surfaceAt(c.xy)) {
      landed = refined(before, q);
      return true;
    }
    if (c.z > textureLod(uBackDepth, c.xy, 0.0).r) {
      vec3 from = before;
      vec3 to = q;
      for (int k = 0; k < 6; k++) {
        vec3 middle = (from + to) * 0.5;
        vec3 m = toLight(middle);
        if (m.z > textureLod(uBackDepth, m.xy, 0.0).r) to = middle;
        else from = middle;
      }
      vec4 back = textureLod(uBackNormal, toLight(to).xy, 0.0);
      vec3 n = back.w < 0.5 ? -ray : normalize(back.xyz);
      if (dot(n, ray) > 0.0) n = -n;
      vec3 out_ = refract(ray, n, ior);
      if (dot(out_, out_) == 0.0) return false;
      return march(to + out_ * 0.0001, out_, uReach, landed);
    }
    before = q;
  }
  return false;
}
void main() {
  vec2 at = floor(gl_FragCoord.xy) / (uGrid - 1.0);
  vec4 normal = textureLod(uGlassNormal, at, 0.0);
  fragColor = vec4(at, 0.0, -1.0);
  if (normal.w < 0.5) return;
  float depth = textureLod(uGlassDepth, at, 0.0).r;
  vec2 size = vec2(textureSize(uGlassDepth, 0));
  vec2 centre = (floor(min(at * size, size - 1.0)) + 0.5) / size;
  vec4 unprojected = uLightInverse * vec4(vec3(centre, depth) * 2.0 - 1.0, 1.0);
  vec3 p = unprojected.xyz / unprojected.w;

  // Glass that lies half behind something solid gets half the light.
  float open_ = 0.0;
  float total = 0.0;
  for (int x = -2; x <= 2; x++) {
    for (int y = -2; y <= 2; y++) {
      vec2 o = at + vec2(x, y) / size;
      float w = exp(-float(x * x + y * y) / 4.0);
      total += w;
      if (textureLod(uGlassDepth, o, 0.0).r <= surfaceAt(o) + 0.0001) open_ += w;
    }
  }
  vec3 l = uCausticFrom.w > 0.5 ? normalize(p - uCausticFrom.xyz) : uCausticDirection;
  float strength = smoothstep(uCone.x, uCone.y, dot(l, uCausticDirection)) * open_ / total;

  vec3 n = normalize(normal.xyz);
  if (dot(n, l) > 0.0) n = -n;
  vec3 info = textureLod(uGlassInfo, at, 0.0).xyz;
  float ior = max(info.y + uShift * info.z, 1.0);
  vec3 ray = refract(l, n, 1.0 / ior);
  if (dot(ray, ray) == 0.0) ray = l;
  vec3 landed = vec3(0.0);
  bool lands;
  if (textureLod(uBackDepth, at, 0.0).r > depth + 0.00001) {
    lands = throughBody(p, ray, ior, landed);
  } else {
    lands = march(p, ray, max(info.x, 0.0001), landed);
    if (!lands) {
      vec3 m = n - 2.0 * dot(n, l) * l;
      vec3 out_ = refract(ray, -m, ior);
      if (dot(out_, out_) == 0.0) out_ = ray;
      lands = march(p + ray * info.x, out_, uReach, landed);
    }
  }
  if (!lands) return;
  float along = uCausticFrom.w > 0.5 ? distance(landed, uCausticFrom.xyz) : dot(landed - uCausticFrom.xyz, uCausticDirection);
  fragColor = vec4(toLight(landed).xy, along, strength);
}
`,
];

/** Draws the cells of the grid where their light lands: the smaller they have become, the brighter. */
export const SPLAT: ShaderSources = [
  `${PRECISION}
uniform sampler2D uLanded;
uniform sampler2D uTint;
uniform int uGrid;
out vec2 vGrid;
out float vAlong;
out vec3 vLight;
ivec2 cornerOf(int k) {
  return k == 0 ? ivec2(0, 0) : k == 1 || k == 4 ? ivec2(1, 0) : k == 2 || k == 3 ? ivec2(0, 1) : ivec2(1, 1);
}
void main() {
  int cells = uGrid - 1;
  int cell = gl_VertexID / 6;
  int k = gl_VertexID % 6;
  ivec2 first = ivec2(cell % cells, cell / cells);
  int start = k < 3 ? 0 : 3;
  bool dark = false;
  for (int i = 0; i < 3; i++) dark = dark || texelFetch(uLanded, first + cornerOf(start + i), 0).w < 0.0;
  ivec2 at = first + cornerOf(k);
  vec4 landed = texelFetch(uLanded, at, 0);
  vGrid = vec2(at) / float(cells);
  vAlong = landed.z;
  vLight = textureLod(uTint, vGrid, 0.0).rgb * max(landed.w, 0.0);
  gl_Position = dark ? vec4(2.0, 2.0, 2.0, 1.0) : vec4(landed.xy * 2.0 - 1.0, 0.0, 1.0);
}
`,
  `${PRECISION}
in vec2 vGrid;
in float vAlong;
in vec3 vLight;
uniform vec3 uChannel;
uniform float uTexels;
layout(location = 0) out vec4 fragLight;
layout(location = 1) out vec4 fragLanding;
void main() {
  vec2 dx = dFdx(vGrid);
  vec2 dy = dFdy(vGrid);
  float concentration = min(abs(dx.x * dy.y - dx.y * dy.x) * uTexels * uTexels, 32.0);
  float amount = concentration * dot(uChannel, vec3(1.0 / 3.0)) * max(vLight.r, max(vLight.g, vLight.b));
  fragLight = vec4(uChannel * vLight * concentration, 1.0);
  fragLanding = vec4(vAlong * amount, amount, 0.0, 1.0);
}
`,
];

/**
 * Blurs light and landing along one axis, so it has to run once for each. The loop has fixed ends,
 * and a radius above 24 reaches no further than 24 texels. With a radius of 4 sigma is 2, and the
 * outermost texel weighs about 0.135 against 1 in the middle. A radius of 0 copies the texel.
 * Dividing by the total keeps the brightness, and at the border the last texel is repeated. The
 * landing holds distance times amount beside the amount; both get the same weights, so their
 * quotient remains a mean distance weighted by light.
 */
export const CAUSTIC_BLUR: ShaderSources = [
  FULLSCREEN_VERTEX,
  `${PRECISION}
uniform sampler2D uSource;
uniform sampler2D uLanding;
uniform vec2 uStep;
uniform float uRadius;
layout(location = 0) out vec4 fragLight;
layout(location = 1) out vec4 fragLanding;
void main() {
  ivec2 at = ivec2(gl_FragCoord.xy);
  ivec2 last = textureSize(uSource, 0) - 1;
  int radius = int(ceil(uRadius));
  float sigma = max(uRadius * 0.5, 0.5);
  vec4 light = vec4(0.0);
  vec4 landing = vec4(0.0);
  float total = 0.0;
  for (int i = -24; i <= 24; i++) {
    if (abs(i) > radius) continue;
    float w = exp(-float(i * i) / (2.0 * sigma * sigma));
    ivec2 o = clamp(at + i * ivec2(uStep), ivec2(0), last);
    light += w * texelFetch(uSource, o, 0);
    landing += w * texelFetch(uLanding, o, 0);
    total += w;
  }
  fragLight = vec4(light.rgb / total, 1.0);
  fragLanding = vec4(landing.rg / total, 0.0, 1.0);
}
`,
];
