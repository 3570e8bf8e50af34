import { CLIP_CHUNK, COLOR_CHUNK, CUTOUT_CHUNK, PRECISION } from './chunks';

/** Writes which thing covers a pixel, which element of it, and how deep it lies there. */
export const PICK_FRAGMENT = `${PRECISION}
${COLOR_CHUNK}
flat in uint vPickElement;
#if defined(SPRITES) || defined(HOOK_FRAGMENT) || defined(ALPHA_TEST)
in vec2 vUv;
#endif
#if defined(CLIP) || defined(HOOK_FRAGMENT)
in vec3 vWorldPosition;
#endif
#ifdef HOOK_FRAGMENT
in vec3 vNormal;
in vec3 vColor;
#endif
${CLIP_CHUNK}
${CUTOUT_CHUNK}
uniform uint uPickId;
layout(location = 0) out uvec4 pickOut;
#ifdef HOOK_FRAGMENT
//@hook uniforms
#endif

void main() {
#ifdef CLIP
  clipAway(vWorldPosition);
#endif
#ifdef HOOK_FRAGMENT
  {
    vec4 base = vec4(vColor, 1.0);
    vec3 emissive = vec3(0.0);
    vec3 normal = normalize(vNormal);
//@hook fragment
    if (base.a <= 0.0) discard;
  }
#endif
  cutOut();
#if defined(POINTS) && !defined(MAP)
#ifdef SPRITES
  vec2 p = vUv * 2.0 - 1.0;
#else
  vec2 p = gl_PointCoord * 2.0 - 1.0;
#endif
  if (dot(p, p) > 1.0) discard;
#endif
  pickOut = uvec4(uPickId, vPickElement, floatBitsToUint(gl_FragCoord.z), 1u);
}
`;
