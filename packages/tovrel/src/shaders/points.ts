/*
 * Draws a set of points in two GLSL stages, either as native points sized by `gl_PointSize` or,
 * with SPRITES, as quads whose corners are turned and pushed out from the point's centre. Defines
 * choose the varyings, so both stages need the same ones. The vertex hook stands before the
 * projection, so changes to `local` and `size` still take effect. With SIZE_ATTENUATION a sprite
 * grows in view space and shrinks with distance; otherwise its offset is multiplied by w to cancel
 * the perspective division, so a width of 10 at a `uResolution` of 200 covers a twentieth of the
 * view at any depth.
 */
import { attribute } from './attributes';
import { COLOR_CHUNK, FOG_CHUNK, PRECISION } from './chunks';

/** Points as discs or pictures; with SPRITES each has a size, an opacity and an angle of its own. */
export const POINTS_VERTEX = `${PRECISION}
${COLOR_CHUNK}
${attribute('vec3', 'position')}
#ifdef VERTEX_COLORS
${attribute('vec3', 'color')}
#endif
uniform mat4 uModel;
uniform mat4 uView;
uniform mat4 uProjection;
uniform float uSize;
uniform float uScale;
uniform int uHighlightIndex;
out vec3 vColor;
flat out float vHighlight;
#ifdef SPRITES
${attribute('vec2', 'corner')}
${attribute('float', 'pointSize')}
${attribute('float', 'pointOpacity')}
${attribute('float', 'pointAngle')}
${attribute('float', 'pointIndex')}
uniform vec2 uResolution;
out vec2 vUv;
out float vOpacity;
#endif
#ifdef HOOK_FRAGMENT
flat out int vPointIndex;
#endif
#ifdef PICK
flat out uint vPickElement;
#endif
#ifdef FOG
out float vFogDepth;
#endif
//@hook uniforms

void main() {
  vec3 local = position;
#ifdef SPRITES
  int self = int(pointIndex + 0.5);
  float size = pointSize;
#else
  int self = gl_VertexID;
  float size = 1.0;
#endif
#ifdef HOOK_VERTEX
  {
    int index = self;
//@hook vertex
  }
#endif
#ifdef HOOK_FRAGMENT
  vPointIndex = self;
#endif
  vec4 viewPosition = uView * uModel * vec4(local, 1.0);
#ifdef SPRITES
  vec2 c = vec2(corner.x * 2.0 - 1.0, corner.y);
  float sine = sin(pointAngle);
  float cosine = cos(pointAngle);
  vec2 turned = vec2(c.x * cosine - c.y * sine, c.x * sine + c.y * cosine);
  float across = uSize * size;
#ifdef SIZE_ATTENUATION
  viewPosition.xy += turned * across * 0.5;
  gl_Position = uProjection * viewPosition;
#else
  gl_Position = uProjection * viewPosition;
  gl_Position.xy += turned * across / uResolution * gl_Position.w;
#endif
  vUv = vec2(c.x * 0.5 + 0.5, 0.5 - c.y * 0.5);
  vOpacity = pointOpacity;
#else
  gl_Position = uProjection * viewPosition;
#ifdef SIZE_ATTENUATION
  float depth = uProjection[3][3] == 1.0 ? 1.0 : max(-viewPosition.z, 0.0001);
  gl_PointSize = uSize * size * uScale / depth;
#else
  gl_PointSize = uSize * size;
#endif
#endif
#ifdef FOG
  vFogDepth = -viewPosition.z;
#endif
#ifdef VERTEX_COLORS
  vColor = srgbToLinear(color);
#else
  vColor = vec3(1.0);
#endif
  vHighlight = uHighlightIndex == -1 || uHighlightIndex == self ? 1.0 : 0.0;
#ifdef PICK
  vPickElement = uint(self);
#endif
}
`;

/**
 * Without MAP the disc comes from `r`, the squared distance from the centre, which is 1 at the
 * rim. Alpha fades over the last `fwidth(r)`: with 0.2 there, `r` = 0.9 keeps half of it, and from
 * 1 outwards nothing is left. The discard follows the fragment hook, so alpha set there counts
 * too, and dropped pixels write no depth. The highlight is mixed in before `fogged`, so it goes
 * through the fog with the rest.
 */
export const POINTS_FRAGMENT = `${PRECISION}
${COLOR_CHUNK}
${FOG_CHUNK}
in vec3 vColor;
flat in float vHighlight;
#ifdef SPRITES
in vec2 vUv;
in float vOpacity;
#endif
#ifdef HOOK_FRAGMENT
flat in int vPointIndex;
#endif
uniform vec4 uHighlight;
uniform vec3 uColor;
uniform float uOpacity;
#ifdef MAP
uniform sampler2D uMap;
uniform mat3 uMapUv;
#endif
out vec4 fragColor;
//@hook uniforms

void main() {
#ifdef SPRITES
  vec2 at = vUv;
  vec4 base = vec4(uColor * vColor, uOpacity * vOpacity);
#else
  vec2 at = gl_PointCoord;
  vec4 base = vec4(uColor * vColor, uOpacity);
#endif
#ifdef MAP
  base *= texture(uMap, (uMapUv * vec3(at, 1.0)).xy);
#else
  vec2 p = at * 2.0 - 1.0;
  float r = dot(p, p);
  base.a *= 1.0 - smoothstep(1.0 - fwidth(r), 1.0, r);
#endif
#ifdef HOOK_FRAGMENT
  {
    vec2 pointUv = at;
    int index = vPointIndex;
//@hook fragment
  }
#endif
  if (base.a <= 0.0) discard;
  vec3 color = fogged(mix(base.rgb, uHighlight.rgb, vHighlight * uHighlight.a));
#ifdef HOOK_LIT
  {
//@hook lit
  }
#endif
  fragColor = outputColor(color, base.a, base.a);
}
`;
