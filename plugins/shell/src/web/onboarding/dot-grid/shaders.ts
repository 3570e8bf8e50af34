/**
 * Holds the two GLSL sources of the dot grid. The vertex shader passes corners through, so the
 * fragment shader does the work: it drops pixels outside the visible area or far from a dot, asks
 * `pointerField` and `rippleField` about the dot's centre, and lets the stronger one set size and
 * colour. Asking at the centre keeps a dot in one colour. `u_trail` has eight places, as many as
 * `PointerTrail` has points, and its y is turned over because the shader counts upwards. The
 * colour leaves multiplied by alpha. `#version` must stay the very first characters of each
 * string.
 */
export const VERTEX_SHADER = `#version 300 es
in vec2 a_position;
void main() { gl_Position = vec4(a_position, 0.0, 1.0); }`;

/** Decides for each pixel which dot it belongs to, and how far pointer and ripples have lit that dot. */
export const FRAGMENT_SHADER = `#version 300 es
precision mediump float;

uniform vec2 u_resolution;
uniform float u_pixelRatio;
uniform vec3 u_colorFill, u_gradientColor0, u_gradientColor1, u_gradientColor2;
uniform float u_dotSize, u_gap, u_hoverRadius, u_neighborScale;
uniform float u_rippleTravelEase, u_rippleWidthStart, u_rippleWidthEnd;
uniform float u_rippleTailSpacing, u_rippleTailStrength, u_rippleFadeStart, u_rippleFadePower;
uniform vec2 u_clearHalfSize;
uniform float u_clearRadius, u_clearFalloff;
uniform vec2 u_trail[8];
uniform float u_hoverIntensity, u_rippleProgress;
uniform vec2 u_rippleOrigin;

out vec4 outColor;

float falloff(float distance, float radius) {
  float x = clamp(distance / radius, 0.0, 1.0);
  float rest = exp(-4.0);
  return (exp(-4.0 * x * x) - rest) / (1.0 - rest);
}

float distanceToSegment(vec2 point, vec2 start, vec2 end) {
  vec2 along = end - start;
  float length2 = dot(along, along);
  float t = length2 > 0.0 ? clamp(dot(point - start, along) / length2, 0.0, 1.0) : 0.0;
  return distance(point, start + along * t);
}

float ring(float distance, float radius, float width) {
  return radius < 0.0 ? 0.0 : 1.0 - smoothstep(0.0, width, abs(distance - radius));
}

// Everything but the dots is transparent: edges, the room for the words, and the space between.
float visibility(vec2 position, vec2 size) {
  vec2 toEdge = min(position, size - position) / size;
  float edge = smoothstep(0.0, 0.1, toEdge.x) * smoothstep(0.0, 0.1, toEdge.y);
  vec2 beyond = abs(position - size * 0.5) - u_clearHalfSize + u_clearRadius;
  float toClearing = length(max(beyond, 0.0)) + min(max(beyond.x, beyond.y), 0.0) - u_clearRadius;
  return edge * smoothstep(0.0, max(u_clearFalloff, 1.0), toClearing);
}

// x: how strongly the pointer's trail lights the dot; y: its place in the gradient.
vec2 pointerField(vec2 dotCentre, vec2 size) {
  if (u_hoverIntensity <= 0.001) return vec2(0.0, 1.0);
  float radius = max(u_hoverRadius, 1.0);
  vec2 points[8];
  for (int i = 0; i < 8; i++) points[i] = vec2(u_trail[i].x - size.x * 0.5, size.y * 0.5 - u_trail[i].y);
  float toHead = distance(dotCentre, points[0]);
  vec2 field = vec2(falloff(toHead, radius), clamp(toHead / radius, 0.0, 1.0));
  for (int k = 0; k < 7; k++) {
    float age = (float(k) + 0.5) / 7.0;
    float segmentRadius = max(radius * mix(0.42, 0.10, age), 1.0);
    float toSegment = distanceToSegment(dotCentre, points[k], points[k + 1]);
    float influence = falloff(toSegment, segmentRadius) * pow(1.0 - age, 1.65);
    if (influence > field.x) field = vec2(influence, clamp(toSegment / segmentRadius, 0.0, 1.0));
  }
  return vec2(field.x * u_hoverIntensity, field.y);
}

float rippleField(vec2 dotCentre, vec2 size) {
  if (u_rippleProgress >= 1.0) return 0.0;
  vec2 aspect = vec2(size.x / size.y, 1.0);
  vec2 place = dotCentre / size + 0.5;
  vec2 origin = clamp(u_rippleOrigin, 0.0, 1.0);
  float fromOrigin = length((place - origin) * aspect);
  float farthest = length(max(origin, 1.0 - origin) * aspect);
  float t = clamp(u_rippleProgress, 0.0, 1.0);
  float fadeStart = clamp(u_rippleFadeStart, 0.05, 0.98);
  float fadePower = max(u_rippleFadePower, 0.1);

  float travel = 1.0 - pow(1.0 - t, max(u_rippleTravelEase, 0.1));
  float energy = smoothstep(0.0, 0.055, t) * pow(1.0 - smoothstep(fadeStart, 1.0, t), fadePower);
  float tailEnergy = smoothstep(0.08, 0.28, t)
    * pow(1.0 - smoothstep(min(fadeStart + 0.02, 0.98), 1.0, t), max(0.86 * fadePower, 0.1));
  float head = (farthest + 0.16) * travel;
  float width = mix(max(u_rippleWidthStart, 0.001), max(u_rippleWidthEnd, 0.001), 1.0 - pow(1.0 - t, 3.0));
  float spacing = max(u_rippleTailSpacing, 0.01);

  float first = ring(fromOrigin, head, width) * (1.0 - 0.32 * t);
  float second = ring(fromOrigin, head - spacing, 1.2 * width) * u_rippleTailStrength * tailEnergy;
  float third = ring(fromOrigin, head - 2.0 * spacing, 1.45 * width) * u_rippleTailStrength * 0.52 * tailEnergy;
  return clamp(max(first, max(second, third)), 0.0, 1.0) * energy;
}

void main() {
  vec2 size = u_resolution / u_pixelRatio;
  vec2 position = gl_FragCoord.xy / u_pixelRatio;
  outColor = vec4(0.0);

  float visible = visibility(position, size);
  if (visible < 0.004) return;

  float gap = max(abs(u_gap), 0.001);
  vec2 cell = (position - size * 0.5) / gap;
  vec2 offset = (fract(cell) + 0.0001 - 0.499) * gap;
  float reach = max(abs(offset.x), abs(offset.y));
  if (reach > u_dotSize + u_neighborScale + 1.0) return;

  vec2 dotCentre = (floor(cell) + 0.5) * gap;
  vec2 field = pointerField(dotCentre, size);
  float ripple = rippleField(dotCentre, size);
  if (ripple > field.x) field = vec2(ripple, 1.0 - ripple);

  float halfSize = u_dotSize + field.x * u_neighborScale;
  float band = 1.2 / u_pixelRatio;
  float coverage = 1.0 - smoothstep(halfSize - band, halfSize + band, reach * 1.03);

  float tint = (1.0 - smoothstep(0.85, 1.0, field.y)) * max(u_hoverIntensity, ripple);
  vec3 gradient = field.y < 0.5
    ? mix(u_gradientColor0, u_gradientColor1, field.y * 2.0)
    : mix(u_gradientColor1, u_gradientColor2, field.y * 2.0 - 1.0);
  float alpha = coverage * visible;
  outColor = vec4(mix(u_colorFill, gradient, tint) * alpha, alpha);
}`;
