import { COLOR_CHUNK, PRECISION } from './chunks';

/** One triangle over the whole viewport, made of nothing but its three numbers. */
export const FULLSCREEN_VERTEX = `${PRECISION}
out vec2 vUv;
void main() {
  vec2 p = vec2(float((gl_VertexID & 1) * 2), float(gl_VertexID & 2));
  vUv = p;
  gl_Position = vec4(2.0 * p - 1.0, 0.0, 1.0);
}
`;

/** Linear to sRGB, for pictures that were drawn in linear light. */
export const ENCODE_FRAGMENT = `${PRECISION}
${COLOR_CHUNK}
in vec2 vUv;
uniform sampler2D uSource;
out vec4 fragColor;
void main() {
  vec4 c = texture(uSource, vUv);
  fragColor = c.a > 0.0 ? vec4(linearToSrgb(c.rgb / c.a) * c.a, c.a) : vec4(0.0);
}
`;

export const ACCUMULATE_FRAGMENT = `${PRECISION}
${COLOR_CHUNK}
in vec2 vUv;
uniform sampler2D uSource;
out vec4 fragColor;
void main() {
  vec4 c = texture(uSource, vUv);
#ifdef LINEAR_INPUT
  fragColor = c;
#else
  fragColor = vec4(inputColor(c) * c.a, c.a);
#endif
}
`;

/** A level of the picture behind glass, from the one above it. */
export const BEHIND_DOWN_FRAGMENT = `${PRECISION}
in vec2 vUv;
uniform sampler2D uSource;
uniform vec2 uTexel;
out vec4 fragColor;
void main() {
  vec2 d = uTexel * 0.75;
  fragColor = 0.25 * (texture(uSource, vUv + d) + texture(uSource, vUv - d) +
    texture(uSource, vUv + vec2(d.x, -d.y)) + texture(uSource, vUv + vec2(-d.x, d.y)));
}
`;
