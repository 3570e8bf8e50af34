import { attribute } from './attributes';
import { COLOR_CHUNK, FOG_CHUNK, PRECISION } from './chunks';

/** A quad for each segment, as many pixels wide near and far, with heads at its ends when it has arrows. */
export const LINES_VERTEX = `${PRECISION}
${COLOR_CHUNK}
${attribute('vec3', 'segmentStart')}
${attribute('vec3', 'segmentEnd')}
${attribute('vec3', 'segmentInfo')}
#ifdef VERTEX_COLORS
${attribute('vec3', 'segmentColorStart')}
${attribute('vec3', 'segmentColorEnd')}
#endif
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

void main() {
  vec3 start = segmentStart;
  vec3 end = segmentEnd;
#ifdef HOOK_VERTEX
  start = moved(start, 0.0, gl_InstanceID);
  end = moved(end, 1.0, gl_InstanceID);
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
  vec2 halfSize = uResolution * 0.5;
  vec2 across = cb.xy / cb.w * halfSize - ca.xy / ca.w * halfSize;
  vec2 dir = length(across) > 0.0 ? normalize(across) : vec2(1.0, 0.0);
  vec2 normal = vec2(-dir.y, dir.x);
  bool arrowStart = (uArrows & 1) != 0 && segmentInfo.y > 0.5;
  bool arrowEnd = (uArrows & 2) != 0 && segmentInfo.z > 0.5;
  bool head = gl_VertexID >= 6;
  float along;
  vec2 offset;
  if (!head) {
    int corner = gl_VertexID == 3 ? 2 : gl_VertexID == 4 ? 1 : gl_VertexID == 5 ? 3 : gl_VertexID;
    along = float(corner >> 1);
    float side = (corner & 1) == 1 ? 1.0 : -1.0;
    // The body ends inside a head, or half a width beyond its point.
    float startOut = arrowStart ? -0.8 * uArrowSize : uWidth * 0.5;
    float endOut = arrowEnd ? -0.8 * uArrowSize : uWidth * 0.5;
    offset = normal * side * uWidth * 0.5 + dir * (along > 0.5 ? endOut : -startOut);
  } else {
    int corner = (gl_VertexID - 6) % 3;
    along = gl_VertexID >= 9 ? 1.0 : 0.0;
    if (along > 0.5 ? !arrowEnd : !arrowStart) {
      gl_Position = NOWHERE;
      return;
    }
    vec2 d = along > 0.5 ? dir : -dir;
    float wing = corner == 1 ? 0.45 : -0.45;
    offset = corner == 0 ? vec2(0.0) : (normal * wing - d) * uArrowSize;
  }
  vec4 clip = mix(ca, cb, along);
  clip.xy += offset / halfSize * clip.w;
  gl_Position = clip;
#if defined(DASHED) || defined(HOOK_FRAGMENT)
  // A body ends before its head, or beyond its point: the dashes must not be stretched by that.
  float beyond = head ? 0.0 : dot(offset, dir) / max(length(across), 0.0001);
  vDistance = segmentInfo.x + length(end - start) * (along + beyond);
#endif
#ifdef HOOK_FRAGMENT
  vSegment = gl_InstanceID;
#endif
#ifdef DASHED
  vArrow = head ? 1.0 : 0.0;
#endif
#ifdef PICK
  vPickElement = uint(gl_InstanceID);
#endif
#ifdef FOG
  vFogDepth = -mix(a.z, b.z, along);
#endif
#ifdef VERTEX_COLORS
  vColor = srgbToLinear(mix(segmentColorStart, segmentColorEnd, along));
#else
  vColor = vec3(1.0);
#endif
}
`;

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
