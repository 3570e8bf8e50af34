/*
 * Redraws the render textures found on the materials of a frame. An entry in the GPU resources
 * remembers the version last drawn and how many frames have shown the texture since, and from
 * these it is decided whether a texture is due. One that is due gets a frame record of its own,
 * seen from its own camera, which the caller's function draws.
 */
import { collectFrame } from '../frame/collectFrame';
import type { DrawItem, FrameCamera, FrameRecord } from '../frame/FrameRecord';
import type { GlContext } from '../gpu/GlContext';
import type { RenderTextureEntry } from '../gpu/GpuTextures';
import { blitRenderTarget, SCRATCH_TEXTURE_UNIT, type RenderTarget } from '../gpu/renderTargets';
import type { Material } from '../materials';
import { isRenderTexture, type RenderTexture } from '../scene/renderTexture';

/**
 * A null version means never drawn, so the first time is always due. The count already includes
 * the current frame: with an update of 3, the texture is redrawn on every third frame that shows
 * it.
 */
function isDue({ update, version }: RenderTexture, entry: RenderTextureEntry): boolean {
  if (entry.version === null || update === 'frame') return true;
  return update === 'manual' ? entry.version !== version : entry.frames >= update;
}

/** What the texture sees. It never sees itself. */
function collectPicture(texture: RenderTexture, frame: FrameRecord): FrameRecord {
  const scene = texture.scene ?? frame.scene;
  // The frame's own scene isn't updated again here, just one that belongs to the texture.
  if (texture.scene) scene.updateWorld();
  const camera = texture.camera as FrameCamera;
  // Written to the texture's own camera: 512 x 256 gives 2.
  camera.aspect = texture.width / texture.height;
  const picture = collectFrame(scene, camera, { display: false });
  const showsItself = (material: Material) => material.mapEntries.some(([, map]) => map === texture);
  const without = (items: DrawItem[]) => items.filter(({ material }) => !showsItself(material));
  picture.opaque = without(picture.opaque);
  picture.transparent = without(picture.transparent);
  // Solids are a separate list, which the bounds and the ground shadow are taken from, so they
  // need the same filter.
  picture.solids = picture.solids.filter(([node]) => !showsItself(node.material));
  if (scene === frame.scene && picture.lights.length === 0) picture.lights = frame.lights;
  picture.time = frame.time;
  return picture;
}

/** Draws the textures that a frame shows and that are due. Returns how many. */
export function drawRenderTextures(
  context: GlContext,
  frame: FrameRecord,
  draw: (picture: FrameRecord, target: RenderTarget) => void,
): number {
  const { gl, resources, targets, antialias } = context;
  // A set, so that a texture on several materials is counted and drawn once per frame.
  const shown = new Set<RenderTexture>();
  for (const { material } of [...frame.opaque, ...frame.transparent]) {
    for (const [, texture] of material.mapEntries) if (isRenderTexture(texture)) shown.add(texture);
  }
  let count = 0;
  for (const texture of shown) {
    const entry = resources.renderTexture(texture, antialias ? targets.samples : 0);
    entry.frames += 1;
    if (!isDue(texture, entry)) continue;
    draw(collectPicture(texture, frame), entry.drawn);
    // The two differ when drawing goes to a separate target. The copy has to come before the
    // mipmaps, which are made from the picture.
    if (entry.drawn !== entry.picture) blitRenderTarget(gl, entry.drawn, entry.picture);
    if (entry.levels > 1) {
      gl.activeTexture(gl.TEXTURE0 + SCRATCH_TEXTURE_UNIT);
      gl.bindTexture(gl.TEXTURE_2D, entry.picture.texture);
      gl.generateMipmap(gl.TEXTURE_2D);
    }
    entry.frames = 0;
    entry.version = texture.version;
    count += 1;
  }
  return count;
}
