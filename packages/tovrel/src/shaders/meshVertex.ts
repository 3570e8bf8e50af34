import { attribute } from './attributes';
import { COLOR_CHUNK, PRECISION } from './chunks';

/** The vertex stage of everything made of triangles. All passes share it, so that their depths are the same. */
export const MESH_VERTEX = `${PRECISION}
${COLOR_CHUNK}
${attribute('vec3', 'position')}
${attribute('vec3', 'normal')}
${attribute('vec2', 'uv')}
uniform mat4 uModel;
uniform mat3 uNormalMatrix;
uniform mat4 uViewProjection;
uniform int uHighlightIndex;
invariant gl_Position;
out vec3 vWorldPosition;
out vec3 vNormal;
out vec2 vUv;
out vec3 vColor;
flat out float vHighlight;
#ifdef VERTEX_COLORS
${attribute('vec3', 'color')}
#endif
#ifdef INSTANCED
${attribute('mat4', 'instanceMatrix')}
${attribute('vec3', 'instanceColor')}
#endif
#ifdef UV2
${attribute('vec2', 'uv2')}
out vec2 vUv2;
#endif
#ifdef ANISOTROPY
${attribute('vec4', 'tangent')}
out vec4 vTangent;
#endif
#ifdef SKINNED
${attribute('vec4', 'joints')}
${attribute('vec4', 'weights')}
uniform sampler2D uJoints;
mat4 jointMatrix(float joint) {
  int row = int(joint + 0.5);
  return mat4(texelFetch(uJoints, ivec2(0, row), 0), texelFetch(uJoints, ivec2(1, row), 0),
    texelFetch(uJoints, ivec2(2, row), 0), texelFetch(uJoints, ivec2(3, row), 0));
}
#endif
#ifdef MORPH
uniform sampler2D uMorphs;
uniform float uMorphWeights[MORPH];
uniform int uMorphVertices;
vec3 morphTexel(int i) {
  int width = textureSize(uMorphs, 0).x;
  return texelFetch(uMorphs, ivec2(i % width, i / width), 0).xyz;
}
#endif
#ifdef TRIPLANAR
out vec3 vObjectPosition;
out vec3 vObjectNormal;
out mat3 vObjectToWorld;
#endif
#ifdef REFRACTION
out float vThicknessScale;
#endif
#if defined(FOG) || defined(MATCAP)
uniform mat4 uView;
#endif
#ifdef FOG
out float vFogDepth;
#endif
#ifdef PICK
flat out uint vPickElement;
#endif
//@hook uniforms

void main() {
  vColor = vec3(1.0);
  vHighlight = uHighlightIndex == -1 ? 1.0 : 0.0;
  vec3 local = position;
  vec3 n = normal;
#ifdef MORPH
  for (int t = 0; t < MORPH; t++) {
    float w = uMorphWeights[t];
    if (w == 0.0) continue;
    int at = (t * uMorphVertices + gl_VertexID) * MORPH_STRIDE;
    local += w * morphTexel(at);
#if MORPH_STRIDE > 1
    n += w * morphTexel(at + 1);
#endif
  }
#endif
#ifdef SKINNED
  mat4 skin = weights.x * jointMatrix(joints.x) + weights.y * jointMatrix(joints.y) +
    weights.z * jointMatrix(joints.z) + weights.w * jointMatrix(joints.w);
  local = (skin * vec4(local, 1.0)).xyz;
  n = mat3(skin) * n;
#endif
#ifdef HOOK_VERTEX
  {
#ifdef INSTANCED
    int index = gl_InstanceID;
#else
    int index = 0;
#endif
//@hook vertex
  }
#endif
#ifdef INSTANCED
  mat3 m = mat3(instanceMatrix);
  // The columns' cross products turn normals rightly under any scale; a mirrored instance needs the other sign.
  mat3 instanceNormal = mat3(cross(m[1], m[2]), cross(m[2], m[0]), cross(m[0], m[1])) * sign(determinant(m));
  vec4 placed = instanceMatrix * vec4(local, 1.0);
  vec3 placedNormal = instanceNormal * n;
  vColor *= instanceColor;
  if (gl_InstanceID == uHighlightIndex) vHighlight = 1.0;
#else
  vec4 placed = vec4(local, 1.0);
  vec3 placedNormal = n;
#endif
#ifdef VERTEX_COLORS
  vColor *= srgbToLinear(color);
#endif
  vec4 world = uModel * placed;
  vWorldPosition = world.xyz;
  vNormal = uNormalMatrix * placedNormal;
#ifdef REFRACTION
#ifdef INSTANCED
  vThicknessScale = length(mat3(uModel) * m[0]);
#else
  vThicknessScale = length(uModel[0].xyz);
#endif
#endif
  vUv = uv;
#ifdef UV2
  vUv2 = uv2;
#endif
#ifdef ANISOTROPY
  vec3 along = tangent.xyz;
#ifdef SKINNED
  along = mat3(skin) * along;
#endif
#ifdef INSTANCED
  along = m * along;
#endif
  vTangent = vec4(mat3(uModel) * along, tangent.w);
#endif
#ifdef TRIPLANAR
  vObjectPosition = local;
  vObjectNormal = n;
#ifdef INSTANCED
  vObjectToWorld = uNormalMatrix * instanceNormal;
#else
  vObjectToWorld = uNormalMatrix;
#endif
#endif
  gl_Position = uViewProjection * world;
#ifdef FOG
  vFogDepth = -(uView * world).z;
#endif
#ifdef PICK
  vPickElement = uint(gl_InstanceID);
#endif
}
`;
