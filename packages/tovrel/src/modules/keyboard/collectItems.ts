/*
 * Lists what keys can reach in a scene and turns an item into the hit that a pointer would give.
 * collectItems walks the tree once, passing down whether something above is interactive and which
 * node stands for its whole subtree. Depending on the drawable, one item is made per instance, per
 * row of data, or for the node itself. hitOf later reads the position from the current geometry
 * and matrices, so an item must still fit its node by then.
 */
import { Vec3, type Numbers } from '../../core/math';
import { Drawable, InstancedMesh, isHiddenInstance, type Hit, type Node, type Scene } from '../../core/scene';

/** Something that keys can go to. */
export interface KeyboardItem {
  node: Drawable;
  /** The instance, point, vertex or segment. */
  index: number | null;
  /** The node for whose whole subtree this stands. */
  whole: Node | null;
}

export const isSameItem = (a: KeyboardItem, b: KeyboardItem) => a.node === b.node && a.index === b.index;

/**
 * Either of the two lowest bits of pointerBits is enough, and higher bits do not count.
 */
const isInteractive = (node: Node) =>
  Boolean(node.tooltip || node.onDrag || node.highlight) || (node.pointerBits & 3) !== 0;

/** `viewWide`: the view itself answers for whatever is hovered or clicked. Lines come last. */
export function collectItems(scene: Scene, viewWide: boolean): KeyboardItem[] {
  const items: KeyboardItem[] = [];
  const lines: KeyboardItem[] = [];
  // Nodes that already have their item. The first wanted drawable below such a node stands for all
  // the others.
  const wholes = new Set<Node>();

  const addDrawable = (node: Drawable, interactive: boolean, whole: Node | null) => {
    const wanted = interactive || viewWide;
    const rows = Array.isArray(node.data) ? node.data.length : 0;
    const addRows = (list: KeyboardItem[]) => {
      for (let index = 0; wanted && index < rows; index++) list.push({ node, index, whole: null });
    };
    if (whole) {
      // Comes before the other cases, so instances and rows inside such a subtree are not listed
      // one by one.
      if (!wanted || wholes.has(whole)) return;
      wholes.add(whole);
      items.push({ node, index: null, whole });
    } else if (node instanceof InstancedMesh) {
      for (let index = 0; index < node.count; index++) {
        // Hidden instances are skipped without renumbering: if 1 of 3 is hidden, the indices are 0
        // and 2.
        if (isHiddenInstance(node.instanceMatrices, index)) continue;
        if (interactive || (viewWide && node.datumAt(index) !== null)) items.push({ node, index, whole: null });
      }
    } else if (rows > 0 && node.drawMode === 'lines') {
      addRows(lines);
    } else if (rows > 0 && (node.drawMode === 'points' || rows === node.geometry.vertexCount)) {
      // On triangles, rows belong to vertices only if there are equally many. 8 rows on a mesh of
      // 24 vertices fall through to the node as a whole.
      addRows(items);
    } else if (isInteractive(node) || (wanted && (node.name !== '' || node.datumAt(null) !== null))) {
      // A drawable that is wanted only because of something above it, or because of the view,
      // needs a name or a datum to be listed.
      items.push({ node, index: null, whole: null });
    }
  };
  const visit = (node: Node, interactiveAbove: boolean, wholeAbove: Node | null) => {
    // Returns before the children, so an invisible or unpickable node hides everything below it.
    if (!node.visible || !node.pickable) return;
    const interactive = interactiveAbove || isInteractive(node);
    // Of nested nodes with highlightWhole, the innermost one stands for the drawable.
    const whole = node.highlightWhole ? node : wholeAbove;
    if (node instanceof Drawable) addDrawable(node, interactive, whole);
    for (const child of node.children) visit(child, interactive, whole);
  };
  visit(scene, false, null);
  return [...items, ...lines];
}

function pointOf({ node, index, whole }: KeyboardItem): Vec3 {
  // These bounds are used as they are, while the points found below still go through the node's
  // worldMatrix.
  if (index === null) return (whole ?? node).bounds.getCenter();
  const { geometry, worldMatrix } = node;
  const { positions, indices } = geometry;
  const vertex = (i: number): Numbers => positions.subarray(i * 3, i * 3 + 3);
  const point = new Vec3();
  if (node instanceof InstancedMesh) {
    // 16 numbers per instance. This matrix is applied first and the node's worldMatrix after it.
    const matrix = node.instanceMatrices.subarray(index * 16, index * 16 + 16);
    point.copy(geometry.bounds.getCenter()).applyMatrix4(matrix);
  } else if (node.drawMode === 'lines') {
    const end = (place: number) => vertex(indices ? indices[place]! : place);
    // The middle of the segment: number 3 joins places 6 and 7, looked up in the indices where
    // there are any.
    point.copy(end(index * 2)).lerp(end(index * 2 + 1), 0.5);
  } else {
    point.copy(vertex(index));
  }
  return point.applyMatrix4(worldMatrix);
}

/** The item as if the pointer were over its middle. */
export function hitOf(item: KeyboardItem): Hit {
  const { node, index } = item;
  const instanced = node instanceof InstancedMesh;
  // On plain triangles the index means a vertex, not a face. So face stays null, and the datum is
  // read straight from the rows.
  const isVertex = index !== null && !instanced && node.drawMode === 'triangles';
  return {
    node,
    point: pointOf(item),
    distance: 0,
    normal: null,
    face: instanced || isVertex ? null : index,
    instance: instanced ? index : null,
    uv: null,
    datum: isVertex ? ((node.data as unknown[])[index] ?? null) : node.datumAt(index),
  };
}
