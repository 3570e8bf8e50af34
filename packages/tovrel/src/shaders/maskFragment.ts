import { CLIP_CHUNK, CUTOUT_CHUNK, PRECISION } from './chunks';

/** Writes where a thing with an outline is seen; with SMOOTH also how much of each pixel it covers. */
export const MASK_FRAGMENT = `${PRECISION}
in vec3 vWorldPosition;
in vec2 vUv;
${CLIP_CHUNK}
${CUTOUT_CHUNK}
uniform vec4 uMask;
#ifdef OCCLUDE
uniform sampler2D uSceneDepth;
#endif
layout(location = 0) out vec4 fragColor;
#ifdef SMOOTH
layout(location = 1) out vec4 fragCover;
#endif
void main() {
  clipAway(vWorldPosition);
  cutOut();
#ifdef OCCLUDE
  if (gl_FragCoord.z > texelFetch(uSceneDepth, ivec2(gl_FragCoord.xy), 0).r) discard;
#endif
  fragColor = uMask;
#ifdef SMOOTH
  fragCover = vec4(uMask.a > 0.0 ? 1.0 : 0.0, 1.0, 0.0, 1.0);
#endif
}
`;
