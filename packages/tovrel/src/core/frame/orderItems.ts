/*
 * Sorts the frame's opaque and transparent lists in place. Opaque items are gathered into groups
 * by material and draw kind; the groups outlive the frame and are brought up to date by its stamp,
 * which is what makes comparing whole programs cheap while sorting.
 */
import type { DrawKind } from '../../shaders/assembleShader';
import type { Material } from '../materials';
import type { Drawable } from '../scene';
import type { DrawItem, FrameRecord } from './FrameRecord';
import { frameVariantBits, variantName } from './materialFeatures';

/** The items of one material that are drawn alike. */
interface Group {
  stamp: number;
  kind: DrawKind;
  variant: number;
  material: number;
  /** How near the nearest of them is. */
  near: number;
}

const groups = new WeakMap<Material, Group[]>();
const materialOrdinals = new WeakMap<Material, number>();
const variantOrdinals = new Map<string, number>();
let materialCount = 0;

export function drawKindOf({ drawMode }: Drawable): DrawKind {
  return drawMode === 'triangles' ? 'mesh' : drawMode;
}

function groupOf({ node, material, depth }: DrawItem, stamp: number): Group {
  const kind = drawKindOf(node);
  const known = groups.get(material) ?? [];
  if (known.length === 0) groups.set(material, known);
  let group = known.find((other) => other.kind === kind);
  if (!group) {
    const ordinal = materialOrdinals.get(material) ?? materialCount++;
    materialOrdinals.set(material, ordinal);
    group = { stamp: -1, kind, variant: 0, material: ordinal, near: 0 };
    known.push(group);
  }
  // The first item of a frame starts `near` afresh; without this the nearest depth of an earlier
  // frame would linger.
  if (group.stamp !== stamp) {
    const name = variantName(frameVariantBits(material, kind, stamp), kind, material.shader !== null);
    let variant = variantOrdinals.get(name);
    // The size is read before the entry goes in, so the first name gets 0, the next 1.
    if (variant === undefined) variantOrdinals.set(name, (variant = variantOrdinals.size));
    group.stamp = stamp;
    group.variant = variant;
    group.near = depth;
  }
  group.near = Math.min(group.near, depth);
  return group;
}

/** Solid things near ones first, those of one program together; the others far ones first. */
export function orderItems(frame: FrameRecord): void {
  const { opaque, transparent, stamp } = frame;
  // All groups must be formed before sorting starts, since `near` is final only after the last
  // item.
  const grouped = opaque.map((item) => ({ item, group: groupOf(item, stamp), order: item.node.renderOrder }));
  grouped.sort((a, b) => {
    if (a.order !== b.order) return a.order - b.order;
    if (a.group !== b.group) {
      // The material number breaks ties, so two equally near materials do not get mixed item by
      // item.
      const between =
        a.group.variant - b.group.variant || a.group.near - b.group.near || a.group.material - b.group.material;
      if (between !== 0) return between;
    }
    return a.item.depth - b.item.depth;
  });
  grouped.forEach(({ item }, i) => (opaque[i] = item));
  transparent.sort((a, b) => a.node.renderOrder - b.node.renderOrder || b.depth - a.depth);
}
