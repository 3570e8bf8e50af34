/*
 * Draws segments as quads of a fixed width in pixels, with triangular heads and dashes where asked
 * for. No vertex attributes are read: gl_VertexID gives the segment and the corner, and the points
 * come from a texture. The vertex shader cuts a segment at the near plane before it projects,
 * because dividing by w behind the eye would throw the points to wrong places, and then moves each
 * corner in pixels. Vertices 0 to 5 are the body, 6 to 8 the head at the start, 9 to 11 the one at
 * the end. Both shaders need the same defines, since these decide which values pass between them.
 */
import { COLOR_CHUNK, FOG_CHUNK, PRECISION } from './chunks';

/** Two texels for the points of a segment and two for its colours, in rows that every device can have. */
export const TEXELS_PER_SEGMENT = 4;
/**
 * A row is 512 * 4 = 2048 texels wide, and segment 1000 begins in row 1 at column 488 * 4 = 1952.
 * Whatever fills the texture must use the same two numbers. Texel 0 holds the start, with the
 * distance along the line so far in w; texel 1 holds the end, with bits in w: 1 when the line
 * begins here, 2 when it stops here. Where a bit is missing, the shader reads the segment before
 * or after to join them, so that neighbour must exist. Texels 2 and 3 hold sRGB colours and are
 * read only with VERTEX_COLORS.
 */
export const SEGMENTS_PER_ROW = 512;

/** A quad for each segment, as many pixels wide near and far, with heads at its ends when it has arrows. */
export const LINES_VERTEX = `${PRECISION}
${COLOR_CHUNK}
uniform sampler2D uSegments;
uniform int uSegmentVertices;
uniform mat4 uModel;
uniform mat4 uView;
uniform mat4 uProjection;
uniform vec2 uResolution;
uniform float uWidth;
uniform float uNear;
uniform int uArrows;
uniform float uArrowSize;
out vec3 vColor;
#if defined(DASHED) || defined(HOOK_FRAGMENT)
out float vDistance;
#endif
#ifdef HOOK_FRAGMENT
flat out int vSegment;
#endif
#ifdef DASHED
flat out float vArrow;
#endif
#ifdef PICK
flat out uint vPickElement;
#endif
#ifdef FOG
out float vFogDepth;
#endif
const vec4 NOWHERE = vec4(2.0, 2.0, 2.0, 1.0);
//@hook uniforms
#ifdef HOOK_VERTEX
vec3 moved(vec3 local, float along, int index) {
//@hook vertex
  return local;
}
#endif

vec4 segmentTexel(int segment, int i) {
  int column = segment % ${SEGMENTS_PER_ROW} * ${TEXELS_PER_SEGMENT} + i;
  return texelFetch(uSegments, ivec2(column, segment / ${SEGMENTS_PER_ROW}), 0);
}
vec2 pixelsOf(vec4 clip) {
  return clip.xy / clip.w * uResolution * 0.5;
}
vec2 unit(vec2 v) {
  return length(v) > 0.0 ? normalize(v) : vec2(1.0, 0.0);
}

void main() {
  int segment = gl_VertexID / uSegmentVertices;
  int vertex = gl_VertexID - segment * uSegmentVertices;
  vec4 first = segmentTexel(segment, 0);
  vec4 last = segmentTexel(segment, 1);
  int ends = int(last.w);
  int heads = uArrows & ends;
  bool arrowStart = (heads & 1) != 0;
  bool arrowEnd = (heads & 2) != 0;
  bool head = vertex >= 6;
  if (head && (vertex >= 9 ? !arrowEnd : !arrowStart)) {
    gl_Position = NOWHERE;
    return;
  }
  vec3 start = first.xyz;
  vec3 end = last.xyz;
#ifdef HOOK_VERTEX
  start = moved(start, 0.0, segment);
  end = moved(end, 1.0, segment);
#endif
  vec4 a = uView * uModel * vec4(start, 1.0);
  vec4 b = uView * uModel * vec4(end, 1.0);
  float clipZ = -uNear;
  if (a.z > clipZ && b.z > clipZ) {
    gl_Position = NOWHERE;
    return;
  }
  if (a.z > clipZ) a = mix(a, b, (clipZ - a.z) / (b.z - a.z));
  else if (b.z > clipZ) b = mix(b, a, (clipZ - b.z) / (a.z - b.z));
  vec4 ca = uProjection * a;
  vec4 cb = uProjection * b;
  vec2 across = pixelsOf(cb) - pixelsOf(ca);
  vec2 dir = unit(across);
  vec2 normal = vec2(-dir.y, dir.x);
  float along;
  vec2 offset;
  if (!head) {
    int corner = vertex == 3 ? 2 : vertex == 4 ? 1 : vertex == 5 ? 3 : vertex;
    along = float(corner >> 1);
    float side = (corner & 1) == 1 ? 1.0 : -1.0;
    // The body ends inside a head, or half a width beyond its point.
    float inHead = -min(0.8 * uArrowSize, length(across));
    float startOut = arrowStart ? inHead : uWidth * 0.5;
    float endOut = arrowEnd ? inHead : uWidth * 0.5;
    offset = normal * side * uWidth * 0.5 + dir * (along > 0.5 ? endOut : -startOut);
    // Where the line goes on, both segments end at one slanted edge: a translucent line would show where they overlap.
    int way = along > 0.5 ? 1 : -1;
    if ((ends & (along > 0.5 ? 2 : 1)) == 0) {
      vec3 next = segmentTexel(segment + way, corner >> 1).xyz;
#ifdef HOOK_VERTEX
      next = moved(next, along, segment + way);
#endif
      vec4 c = uView * uModel * vec4(next, 1.0);
      vec2 other = unit((pixelsOf(uProjection * c) - pixelsOf(along > 0.5 ? cb : ca)) * float(way));
      float turn = dot(dir, other);
      // After a sharp turn that edge would reach far out.
      if (c.z <= clipZ && turn > -0.5) {
        vec2 between = unit(dir + other);
        offset = vec2(-between.y, between.x) * side * uWidth * 0.5 * sqrt(2.0 / (1.0 + turn));
      }
    }
  } else {
    int corner = (vertex - 6) % 3;
    along = vertex >= 9 ? 1.0 : 0.0;
    vec2 d = along > 0.5 ? dir : -dir;
    float wing = corner == 1 ? 0.45 : -0.45;
    offset = corner == 0 ? vec2(0.0) : (normal * wing - d) * uArrowSize;
  }
  vec4 clip = mix(ca, cb, along);
  clip.xy += offset / uResolution * 2.0 * clip.w;
  gl_Position = clip;
#if defined(DASHED) || defined(HOOK_FRAGMENT)
  // A body ends before its head, or beyond its point: the dashes must not be stretched by that.
  float beyond = head ? 0.0 : dot(offset, dir) / max(length(across), 0.0001);
  vDistance = first.w + length(end - start) * (along + beyond);
#endif
#ifdef HOOK_FRAGMENT
  vSegment = segment;
#endif
#ifdef DASHED
  vArrow = head ? 1.0 : 0.0;
#endif
#ifdef PICK
  vPickElement = uint(segment);
#endif
#ifdef FOG
  vFogDepth = -mix(a.z, b.z, along);
#endif
#ifdef VERTEX_COLORS
  vColor = srgbToLinear(mix(segmentTexel(segment, 2).rgb, segmentTexel(segment, 3).rgb, along));
#else
  vColor = vec3(1.0);
#endif
}
`;

/**
 * With a dash of 3, a gap of 2 and no offset, distance 7 leaves 2 and is drawn, while 8.5 leaves
 * 3.5 and is discarded. The mod of GLSL rounds down, so the pattern also holds for the negative
 * distances of a body that starts half a width early; dash and gap together must be above 0. Heads
 * skip the test, or a gap could cut them away. The first hook changes base before fog, and an
 * alpha of 0 then drops the pixel. The lit hook runs after fog, so its changes to color are not
 * fogged, but they are still in linear light.
 */
export const LINES_FRAGMENT = `${PRECISION}
${COLOR_CHUNK}
${FOG_CHUNK}
in vec3 vColor;
#if defined(DASHED) || defined(HOOK_FRAGMENT)
in float vDistance;
#endif
#ifdef HOOK_FRAGMENT
flat in int vSegment;
#endif
#ifdef DASHED
flat in float vArrow;
uniform float uDash;
uniform float uGap;
uniform float uDashOffset;
#endif
uniform vec3 uColor;
uniform float uOpacity;
out vec4 fragColor;
//@hook uniforms

void main() {
#ifdef DASHED
  if (vArrow < 0.5 && mod(vDistance - uDashOffset, uDash + uGap) >= uDash) discard;
#endif
  vec4 base = vec4(uColor * vColor, uOpacity);
#ifdef HOOK_FRAGMENT
  {
    float distance = vDistance;
    int index = vSegment;
//@hook fragment
  }
  if (base.a <= 0.0) discard;
#endif
  vec3 color = fogged(base.rgb);
#ifdef HOOK_LIT
  {
//@hook lit
  }
#endif
  fragColor = outputColor(color, base.a, base.a);
}
`;
