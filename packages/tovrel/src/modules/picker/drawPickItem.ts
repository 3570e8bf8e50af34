/*
 * Draws one item into the small window of the picker, with its number in place of a colour. The
 * kind of the item picks the vertex shader and the defines; then come the uniforms that all kinds
 * share, and at the end the drawing of triangles, lines or points. Depth test, culling and offset
 * are set anew for each item, because the one before may have left them otherwise.
 */
import type { DrawItem, FrameRecord } from '../../core/frame/FrameRecord';
import { drawKindOf } from '../../core/frame/orderItems';
import type { GlContext } from '../../core/gpu/GlContext';
import type { Program } from '../../core/gpu/ProgramCache';
import { determinantMat4, type Numbers } from '../../core/math';
import { drawLines, drawPoints, hasSprites } from '../../core/renderer/drawThin';
import { hookRecord } from '../../core/renderer/shaderHooks';
import {
  cutoutDefines,
  hookDefines,
  setCutoutUniforms,
  setDeformUniforms,
  setHookUniforms,
  setNormalMatrix,
  showsInsides,
  type Cutout,
} from '../../core/renderer/silhouette';
import { shaderSets, type DrawKind } from '../../shaders/assembleShader';
import { PICK_FRAGMENT } from '../../shaders/pickFragment';
import { PICK_WINDOW_SIZE } from './readHit';

/** The few pixels around a place, enlarged to a whole picture. */
export interface PickWindow {
  frame: FrameRecord;
  /**
   * Enlarged to the window, unlike the projection of frame.camera, which stays that of the whole
   * picture.
   */
  projection: Numbers;
  viewProjection: Numbers;
  /** Of the whole canvas: points that get smaller with distance are measured by it. */
  height: number;
  pixelRatio: number;
}

const NOTHING_HIGHLIGHTED = -2;

function shapeOf(item: DrawItem, kind: DrawKind): Cutout {
  if (kind === 'mesh') return cutoutDefines(item, true);
  const { material } = item;
  const hook = hookRecord(material);
  const pointDefines = [
    'POINTS',
    ...(material.sizeAttenuation ? ['SIZE_ATTENUATION'] : []),
    ...(material.map ? ['MAP'] : []),
    ...(hasSprites(item) ? ['SPRITES'] : []),
  ];
  // Lines take just the defines of a hook; holes of a cutout are a matter of meshes.
  return { defines: [...(kind === 'points' ? pointDefines : []), ...hookDefines(hook, false)], hook, holes: false };
}

export function drawPickItem(context: GlContext, item: DrawItem, id: number, area: PickWindow): void {
  const { gl, programs, resources } = context;
  const { frame, pixelRatio } = area;
  const { material, worldMatrix } = item;
  const kind = drawKindOf(item.node);
  const { defines, hook, holes } = shapeOf(item, kind);
  const sources = [shaderSets[kind][0], PICK_FRAGMENT] as const;
  const program = programs.ready(`pick-${kind}`, ['PICK', ...defines], sources, hook?.source);
  // An item whose program failed leaves no number, so whatever lies behind it is found.
  if (program.failed !== null) return;
  programs.use(program);
  program.set('uView', frame.camera.view);
  program.set('uProjection', area.projection);
  program.set('uViewProjection', area.viewProjection);
  program.set('uResolution', [PICK_WINDOW_SIZE, PICK_WINDOW_SIZE]);
  program.set('uNear', frame.camera.near);
  // Taken from the camera's own projection and the whole height, so points are not enlarged with
  // the window: a factor of 2 and a height of 600 give 600.
  program.set('uScale', (frame.camera.projection[5]! * area.height) / 2);
  program.set('uHighlightIndex', NOTHING_HIGHLIGHTED);
  program.set('uPickId', id);
  program.model(worldMatrix);
  setDeformUniforms(program, item, resources);
  if (hook) setHookUniforms(program, material, frame.time, frame.camera.position, resources);
  if (material.depthTest) gl.enable(gl.DEPTH_TEST);
  else gl.disable(gl.DEPTH_TEST);
  if (kind === 'mesh') return drawMesh(context, program, item, holes);
  gl.disable(gl.CULL_FACE);
  gl.disable(gl.POLYGON_OFFSET_FILL);
  if (kind === 'lines') drawLines(program, item, pixelRatio, resources);
  else drawPoints(program, item, frame.camera.view, pixelRatio, resources);
}

function drawMesh({ gl, resources }: GlContext, program: Program, item: DrawItem, holes: boolean): void {
  const { worldMatrix, clip, geometry, instances } = item;
  setNormalMatrix(program, worldMatrix);
  setCutoutUniforms(program, item, holes, resources);
  // A mirrored item, say with a scale of (−1, 1, 1), has a negative determinant and its triangles
  // turn the other way round; without this its front would be culled.
  gl.frontFace(determinantMat4(worldMatrix) < 0 ? gl.CW : gl.CCW);
  gl.cullFace(gl.BACK);
  // The inside of a cut thing is seen as its cap.
  if (showsInsides(item) || clip?.cap) gl.disable(gl.CULL_FACE);
  else gl.enable(gl.CULL_FACE);
  // As in the picture: lines that lie on a surface are in front of it.
  gl.enable(gl.POLYGON_OFFSET_FILL);
  // Pushes triangles slightly back in depth. Lines and points are drawn with the offset off, so
  // they win on the same surface.
  gl.polygonOffset(1, 2);
  resources.drawTriangles(geometry, instances);
}
