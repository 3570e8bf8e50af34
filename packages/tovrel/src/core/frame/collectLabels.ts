/*
 * Turns label nodes and the per-point labels of drawables into entries of `frame.labels`, each
 * with its place in the world and on the screen. Both collectors push straight into the frame and
 * return nothing, and both go through `projectLabel`, so the camera's matrices have to be filled
 * in before they run. Entries of points are told apart by a node ordinal kept in module state,
 * which lets their keys stay equal from one frame to the next.
 */
import { transformMat4Vec3, Vec3, type Numbers } from '../math';
import { InstancedMesh, isHiddenInstance, type Drawable, type InstanceLabels, type Label } from '../scene';
import type { FrameLabel, FrameRecord } from './FrameRecord';

/**
 * Held weakly, so a node that is dropped can be collected. Its ordinal is not given out again,
 * since the counter only rises.
 */
const ordinals = new WeakMap<Drawable, number>();
let lastOrdinal = 0;

/** The same number for the same node in each frame. */
function ordinalOf(node: Drawable): number {
  const known = ordinals.get(node);
  if (known !== undefined) return known;
  lastOrdinal += 1;
  ordinals.set(node, lastOrdinal);
  return lastOrdinal;
}

/** Where a point of the world shows up. */
export function projectLabel(
  point: Numbers,
  { view, projection, viewProjection: m }: FrameRecord['camera'],
): Pick<FrameLabel, 'ndc' | 'depth' | 'visible' | 'scale'> {
  const [x, y, z] = [point[0]!, point[1]!, point[2]!];
  // Matrices are column by column, so one output coordinate takes every fourth number; row 3 gives
  // the w to divide by.
  const along = (row: number) => m[row]! * x + m[4 + row]! * y + m[8 + row]! * z + m[12 + row]!;
  const w = along(3);
  const placed = [along(0) / w, along(1) / w, along(2) / w] as const;
  return {
    ndc: [placed[0], placed[1]],
    depth: -(view[2]! * x + view[6]! * y + view[10]! * z + view[14]!),
    visible: w > 0 && placed.every((part) => part >= -1 && part <= 1),
    scale: w > 0 ? projection[5]! / w : 0,
  };
}

/** Whether the view, so many CSS pixels high, is too far away for a label. */
export function isZoomedOut({ style, scale }: FrameLabel, height: number): boolean {
  // Half the height times `scale` is the pixels that one world unit takes there: 0.2 at a height
  // of 800 gives 80, too small for a `minScale` of 100. Points behind the camera have scale 0.
  return style.minScale > 0 && (scale * height) / 2 < style.minScale;
}

export function collectLabel(label: Label, frame: FrameRecord): void {
  const position = label.worldPosition;
  frame.labels.push({
    key: label,
    node: label,
    index: null,
    text: label.text,
    content: label.content,
    style: label,
    position,
    ...projectLabel(position, frame.camera),
  });
}

/** The labels of the instances of a mesh, or of the points of another node. */
export function collectDrawableLabels(node: Drawable, frame: FrameRecord): void {
  const labels = 'labels' in node ? (node.labels as InstanceLabels | InstanceLabels[] | null) : null;
  if (!labels) return;
  [labels].flat().forEach((style, spec) => collectSpec(node, style, spec, frame));
}

function collectSpec(node: Drawable, style: InstanceLabels, spec: number, frame: FrameRecord): void {
  const { geometry, worldMatrix, data } = node;
  const instanced = node instanceof InstancedMesh ? node : null;
  const count = instanced ? instanced.count : geometry.drawnVertices;
  const anchor = geometry.bounds.getCenter();
  if (style.at === 'top') anchor.y = geometry.bounds.max.y;
  for (let index = 0; index < count; index++) {
    // Skipping leaves the index of the later instances alone, so their keys and data do not shift.
    if (instanced && isHiddenInstance(instanced.instanceMatrices, index)) continue;
    const datum: unknown = Array.isArray(data) ? ((data as unknown[])[index] ?? null) : null;
    const text = style.text(datum, index);
    // The loose comparison drops undefined too, while the number 0 passes and is shown as "0".
    if (text == null || text === '') continue;
    const position = new Vec3();
    if (instanced) {
      transformMat4Vec3(position, anchor, instanced.instanceMatrices.subarray(index * 16, index * 16 + 16));
    } else {
      position.set(geometry.positions.subarray(index * 3, index * 3 + 3));
    }
    position.applyMatrix4(worldMatrix);
    const { priority } = style;
    // For ordinal 3 and index 5 the key is "3:5" from the first style and "3:5:1" from the second.
    frame.labels.push({
      key: `${ordinalOf(node)}:${index}${spec === 0 ? '' : `:${spec}`}`,
      node,
      index,
      text: String(text),
      style: typeof priority === 'function' ? { ...style, priority: priority(datum, index) } : style,
      position,
      ...projectLabel(position, frame.camera),
    });
  }
}
