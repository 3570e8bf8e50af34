import type { Node } from './Node';
import type { Scene } from './Scene';
import type { Texture } from '../materials/Texture';

/** A texture that is drawn: what a camera sees of a scene. */
export interface RenderTexture extends Texture {
  readonly isRenderTexture: true;
  width: number;
  height: number;
  /** In each frame, when its version changes, or every so many frames. */
  update: 'frame' | 'manual' | number;
  camera: Node;
  /** Without one, the scene in which it is seen. */
  scene?: Scene | null;
}

export function isRenderTexture(texture: Texture): texture is RenderTexture {
  return 'isRenderTexture' in texture && texture.isRenderTexture === true;
}
