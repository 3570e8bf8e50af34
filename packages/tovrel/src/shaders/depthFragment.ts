import { CLIP_CHUNK, CUTOUT_CHUNK, MAP_SAMPLING_CHUNK, PRECISION } from './chunks';

/** For passes that draw no picture: depth alone, normals, or what glass does to light. */
export const DEPTH_FRAGMENT = `${PRECISION}
#if defined(HOOK_FRAGMENT) || defined(NORMALS) || defined(CAUSTIC_GLASS) || defined(GLASS_FILTER)
#define NEEDS_NORMAL
#endif
#if defined(ALPHA_TEST) && defined(MAP)
#define HAS_MAP
#endif
in vec3 vWorldPosition;
#if defined(ALPHA_TEST) || defined(HOOK_FRAGMENT) || defined(THICKNESS_MAP) || defined(GLASS_MAP)
in vec2 vUv;
#endif
#ifdef NEEDS_NORMAL
in vec3 vNormal;
#endif
#ifdef HOOK_FRAGMENT
in vec3 vColor;
#endif
${CUTOUT_CHUNK}
${CLIP_CHUNK}
#if (defined(THICKNESS_MAP) || defined(GLASS_MAP)) && !defined(HAS_MAP)
${MAP_SAMPLING_CHUNK}
#endif
#ifdef NORMALS
uniform mat4 uView;
#endif
#ifdef THICKNESS_MAP
uniform sampler2D uThicknessMap;
#endif
#if defined(GLASS_MAP) && !defined(HAS_MAP)
uniform sampler2D uMap;
#endif
#if defined(GLASS_FILTER) || defined(CAUSTIC_GLASS)
uniform vec4 uGlassThrough;
uniform vec4 uGlassBody;
// The colour with which glass passes light that enters and leaves it.
vec3 glassTint(float thickness, float facing, vec3 colour) {
  float ior = uGlassBody.a;
  float f0 = pow((ior - 1.0) / (ior + 1.0), 2.0);
  float passed = 1.0 - (f0 + (1.0 - f0) * pow(1.0 - clamp(facing, 0.0, 1.0), 5.0));
  vec3 body = pow(max(uGlassBody.rgb, 1e-20), vec3(thickness));
  return uGlassThrough.a + uGlassThrough.rgb * colour * body * passed * passed;
}
#endif
#ifdef GLASS_FILTER
uniform mat4 uViewProjection;
uniform mat4 uLightInverse;
#endif
layout(location = 0) out vec4 fragColor;
#ifdef CAUSTIC_GLASS
uniform vec3 uCausticGlass;
uniform vec4 uCausticFrom;
uniform vec3 uCausticDirection;
layout(location = 1) out vec4 fragGlass;
layout(location = 2) out vec4 fragTint;
layout(location = 3) out vec4 fragCover;
#endif
#ifdef HOOK_FRAGMENT
//@hook uniforms
#endif

void main() {
  clipAway(vWorldPosition);
#ifdef NEEDS_NORMAL
#if defined(FLAT_SHADING) && (defined(NORMALS) || defined(CAUSTIC_GLASS) || defined(GLASS_FILTER))
  vec3 normal = normalize(cross(dFdx(vWorldPosition), dFdy(vWorldPosition)));
#else
  vec3 normal = normalize(vNormal);
#if defined(NORMALS) && defined(DOUBLE_SIDED)
  if (!gl_FrontFacing) normal = -normal;
#endif
#endif
#endif
#ifdef HOOK_FRAGMENT
  vec4 base = vec4(vColor, 1.0);
  vec3 emissive = vec3(0.0);
  {
//@hook fragment
  }
  if (base.a <= 0.0) discard;
#endif
  cutOut();
#if defined(GLASS_FILTER) || defined(CAUSTIC_GLASS)
#ifdef THICKNESS_MAP
  float thick = uThicknessMapTexel.g;
#else
  float thick = 1.0;
#endif
#ifdef GLASS_MAP
  vec3 colour = uMapTexel.rgb;
#else
  vec3 colour = vec3(1.0);
#endif
#endif
#if defined(NORMALS)
  fragColor = vec4(normalize(mat3(uView) * normal) * 0.5 + 0.5, 1.0);
#elif defined(GLASS_FILTER)
  vec4 clip = uViewProjection * vec4(vWorldPosition, 1.0);
  vec4 nearer = uLightInverse * vec4(clip.xy / clip.w, -1.0, 1.0);
  vec4 further = uLightInverse * vec4(clip.xy / clip.w, 1.0, 1.0);
  float facing = abs(dot(normal, normalize(further.xyz / further.w - nearer.xyz / nearer.w)));
  fragColor = vec4(glassTint(thick, facing, colour), gl_FragCoord.z);
#elif defined(CAUSTIC_GLASS)
#ifdef THICKNESS_MAP
  if (thick < 0.2) discard;
#endif
  bool placed = uCausticFrom.w > 0.5;
  vec3 way = vWorldPosition - uCausticFrom.xyz;
  vec3 toward = placed ? normalize(way) : uCausticDirection;
  float along = placed ? length(way) : dot(way, uCausticDirection);
  fragColor = vec4(normal, 1.0);
  fragGlass = vec4(uCausticGlass.x * thick, uCausticGlass.yz, 1.0);
  fragTint = vec4(glassTint(thick, abs(dot(normal, toward)), colour), 1.0);
  fragCover = vec4(1.0, along, 0.0, 1.0);
#else
  fragColor = vec4(1.0);
#endif
}
`;
