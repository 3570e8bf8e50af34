import type { DrawItem } from '../frame/FrameRecord';
import type { GpuResources } from '../gpu/GpuResources';
import type { Program } from '../gpu/ProgramCache';
import { multiplyMat4, type Numbers } from '../math';
import { Lines, type Drawable } from '../scene';

// Lines and points are as large on the screen near and far: every pass that draws them needs the ratio of pixels.

/** A node of points says how they are drawn. */
interface PointsNode extends Drawable {
  /** As quads, each with its own size, opacity and angle. */
  drawsSprites?: boolean;
  /** The far ones first. */
  sort?: boolean;
}

const BODY_VERTICES = 6;
const BODY_AND_HEADS_VERTICES = 12;
const sortMatrix = new Float32Array(16);

export function hasSprites({ node }: DrawItem): boolean {
  return node.drawMode === 'points' && Boolean((node as PointsNode).drawsSprites);
}

export function drawLines(program: Program, item: DrawItem, pixelRatio: number, resources: GpuResources): void {
  const { node, material, geometry } = item;
  const lines = node instanceof Lines ? node : null;
  const arrows = lines?.arrowBits ?? 0;
  program.set('uWidth', material.width * pixelRatio);
  program.set('uArrows', arrows);
  program.set('uArrowSize', lines ? lines.arrowPixels(material.width) * pixelRatio : 0);
  resources.drawSegments(program, geometry, arrows === 0 ? BODY_VERTICES : BODY_AND_HEADS_VERTICES);
}

export function drawPoints(
  program: Program,
  item: DrawItem,
  view: Numbers,
  pixelRatio: number,
  resources: GpuResources,
): void {
  const { node, material, geometry, worldMatrix } = item;
  program.set('uSize', material.size * (material.sizeAttenuation ? 1 : pixelRatio));
  if (!hasSprites(item)) return resources.drawPoints(geometry);
  const sorted = (node as PointsNode).sort;
  resources.drawSprites(geometry, sorted ? multiplyMat4(sortMatrix, view, worldMatrix) : null);
}
