import { COLOR_CHUNK, PRECISION } from '../../shaders/chunks';
import { TONE_CHUNK } from '../../shaders/toneMapping';

/** How far light above the threshold is pressed together. */
const HIGHLIGHT_RANGE = '4.0';

/** The light behind a colour that the tone curve has shown. */
const UNTONE_CHUNK = `
vec3 untone(vec3 c) {
  c = max(c, 0.0);
  float top = max(c.r, max(c.g, c.b));
  if (top <= 0.0) return c;
  if (uToneMapping == 1) {
    if (abs(top - 1.0) < 0.001 || top >= ACES_TOP) return c;
    float a = min(ACES_C * top - ACES_A, -0.0001);
    float b = ACES_D * top - ACES_B;
    float k = ACES_E * top;
    float x = (-b - sqrt(max(b * b - 4.0 * a * k, 0.0))) / (2.0 * a);
    return c * min(x, TONE_PEAK) / top;
  }
  if (uToneMapping != 2 || top >= 0.999) return c;
  float d = 1.0 - NEUTRAL_START;
  if (top > NEUTRAL_START) c *= min(NEUTRAL_START - d + d * d / (1.0 - top), TONE_PEAK) / top;
  float y = min(c.r, min(c.g, c.b));
  return c + (y < NEUTRAL_TOE ? 2.0 * sqrt(NEUTRAL_TOE * y) - y : NEUTRAL_TOE);
}
`;

/** A level from the one above it. The first takes only what is bright. */
export const BLOOM_DOWN_FRAGMENT = `${PRECISION}
${COLOR_CHUNK}
${TONE_CHUNK}
${UNTONE_CHUNK}
in vec2 vUv;
uniform sampler2D uSource;
uniform vec2 uTexel;
uniform float uThreshold;
out vec4 fragColor;
float topOf(vec3 c) {
  return max(c.r, max(c.g, c.b));
}
vec3 brightPart() {
  ivec2 last = textureSize(uSource, 0) - 1;
  ivec2 first = ivec2(gl_FragCoord.xy) * 2 - 1;
  float knee = uThreshold * 0.5 + 0.0001;
  // Most of a picture is not bright. There the light behind one grey texel, as bright as the brightest, says enough.
  float top = 0.0;
  for (int i = 0; i < 16; i++) {
    vec4 c = texelFetch(uSource, clamp(first + ivec2(i & 3, i >> 2), ivec2(0), last), 0);
    if (c.a > 0.0) top = max(top, topOf(c.rgb) / c.a);
  }
  if (topOf(untone(inputColor(vec4(vec3(top), 1.0)))) <= uThreshold - knee) return vec3(0.0);
  vec3 sum = vec3(0.0);
  for (int y = 0; y < 4; y++) {
    for (int x = 0; x < 4; x++) {
      vec4 c = texelFetch(uSource, clamp(first + ivec2(x, y), ivec2(0), last), 0);
      sum += untone(inputColor(c)) * c.a;
    }
  }
  vec3 color = sum / 16.0;
  float bright = topOf(color);
  float soft = clamp(bright - uThreshold + knee, 0.0, 2.0 * knee);
  float past = max(soft * soft / (4.0 * knee), bright - uThreshold);
  return color * past / (1.0 + past / ${HIGHLIGHT_RANGE}) / max(bright, 0.0001);
}
void main() {
  vec3 color;
  if (uThreshold >= 0.0) {
    color = brightPart();
  } else {
    color = 0.25 * (texture(uSource, vUv + uTexel).rgb + texture(uSource, vUv - uTexel).rgb +
      texture(uSource, vUv + vec2(uTexel.x, -uTexel.y)).rgb + texture(uSource, vUv + vec2(-uTexel.x, uTexel.y)).rgb);
  }
  fragColor = vec4(color, 1.0);
}
`;

/** A level spread out, to be added to the one above it. */
export const BLOOM_UP_FRAGMENT = `${PRECISION}
in vec2 vUv;
uniform sampler2D uSource;
uniform vec2 uTexel;
uniform float uWeight;
out vec4 fragColor;
void main() {
  vec3 sum = vec3(0.0);
  for (int y = -1; y <= 1; y++) {
    for (int x = -1; x <= 1; x++) {
      float weight = float((2 - abs(x)) * (2 - abs(y)));
      sum += weight * texture(uSource, vUv + vec2(x, y) * uTexel).rgb;
    }
  }
  fragColor = vec4(sum / 16.0 * uWeight, 1.0);
}
`;

/** The picture with its glow, as the tone curve would have shown so much more light. */
export const BLOOM_COMPOSITE_FRAGMENT = `${PRECISION}
${COLOR_CHUNK}
${TONE_CHUNK}
${UNTONE_CHUNK}
in vec2 vUv;
uniform sampler2D uSource;
uniform sampler2D uGlow;
uniform float uStrength;
out vec4 fragColor;
void main() {
  vec4 scene = texture(uSource, vUv);
  vec3 added = texture(uGlow, vUv).rgb * uStrength;
  // Less than any screen can show.
  if (max(added.r, max(added.g, added.b)) < 0.0001) {
    fragColor = scene;
    return;
  }
  vec3 light = untone(inputColor(scene));
  vec3 glow = max(toneCurve(light + added) - toneCurve(light), 0.0);
#ifdef LINEAR_INPUT
  vec3 shown = linearToSrgb(inputColor(scene)) * scene.a;
#else
  vec3 shown = scene.rgb;
#endif
  vec3 c = linearToSrgb(srgbToLinear(shown) + glow);
  // Glow shows over a transparent canvas too.
  float a = clamp(max(scene.a, max(c.r, max(c.g, c.b))), 0.0, 1.0);
#ifdef LINEAR_INPUT
  fragColor = a > 0.0 ? vec4(srgbToLinear(c / a) * a, a) : vec4(0.0);
#else
  fragColor = vec4(c, a);
#endif
}
`;
