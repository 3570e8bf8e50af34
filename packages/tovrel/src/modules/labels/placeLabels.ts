import type { LabelPlacement } from '../../core/scene';

/** Where a label wants to be, in CSS pixels from the view's left top. */
export interface LabelBox {
  left: number;
  top: number;
  width: number;
  height: number;
  /** The point that it belongs to. */
  anchor: readonly [x: number, y: number];
  edge: LabelPlacement['edge'];
  overlap: LabelPlacement['overlap'];
  priority: number;
  depth: number;
  /** It was shown in the last picture. */
  sticky: boolean;
  /** Something solid stands in front of the point. */
  covered: boolean;
}
export type LabelDecision = 'show' | 'dim' | 'hide';

const ANCHOR_GAP = 6;
const EDGE_MARGIN = 16;
const STACK_GAP = 4;
const CELL = 64;
/** How much of the smaller label may be covered. One that was there already is not given up so soon: nothing flickers. */
const TOLERANCE = 0.2;
const STICKY_TOLERANCE = 0.5;

export function placeLabel(
  [x, y]: readonly [x: number, y: number],
  width: number,
  height: number,
  { place, offset: [dx, dy], edge }: Pick<LabelPlacement, 'place' | 'offset' | 'edge'>,
  viewWidth: number,
): { left: number; top: number } {
  const centred = { left: x - width / 2 + dx, top: y - height / 2 + dy };
  if (edge) return { ...centred, left: (edge === 'left' ? EDGE_MARGIN : viewWidth - EDGE_MARGIN - width) + dx };
  if (place === 'above') return { ...centred, top: y - height - ANCHOR_GAP + dy };
  if (place === 'below') return { ...centred, top: y + ANCHOR_GAP + dy };
  if (place === 'left') return { ...centred, left: x - width - ANCHOR_GAP + dx };
  if (place === 'right') return { ...centred, left: x + ANCHOR_GAP + dx };
  return centred;
}

/** Labels at one edge are all as wide as the widest, and stand below each other, as near to their points as they can. */
export function stackEdges(boxes: readonly LabelBox[], viewHeight: number): void {
  for (const edge of ['left', 'right'] as const) {
    const side = boxes.filter((box) => box.edge === edge);
    const widest = Math.max(...side.map(({ width }) => width));
    for (const box of side) {
      if (edge === 'right') box.left -= widest - box.width;
      box.width = widest;
    }
    stack(side, viewHeight);
  }
}

interface Stack {
  boxes: LabelBox[];
  top: number;
  height: number;
}

function stack(side: readonly LabelBox[], viewHeight: number): void {
  const stacks: Stack[] = [];
  for (const box of side.toSorted((a, b) => a.top - b.top)) {
    let last: Stack = { boxes: [box], top: box.top, height: box.height };
    for (let above = stacks.at(-1); above && above.top + above.height + STACK_GAP > last.top; above = stacks.at(-1)) {
      stacks.pop();
      const joined = [...above.boxes, ...last.boxes];
      const height = above.height + STACK_GAP + last.height;
      let offset = 0;
      let wanted = 0;
      for (const member of joined) {
        wanted += member.top - offset;
        offset += member.height + STACK_GAP;
      }
      const top = Math.min(Math.max(0, viewHeight - height), Math.max(0, wanted / joined.length));
      last = { boxes: joined, top, height };
    }
    stacks.push(last);
  }
  for (const { boxes, top } of stacks) {
    let next = top;
    for (const box of boxes) {
      box.top = next;
      next += box.height + STACK_GAP;
    }
  }
}

/** The covered part of the smaller of two labels, in the direction in which less is covered. */
function overlapOf(a: LabelBox, b: LabelBox): number {
  const width = Math.min(a.left + a.width, b.left + b.width) - Math.max(a.left, b.left);
  const height = Math.min(a.top + a.height, b.top + b.height) - Math.max(a.top, b.top);
  if (width <= 0 || height <= 0) return 0;
  const part = (covered: number, one: number, other: number) => covered / Math.max(1, Math.min(one, other));
  return Math.min(part(width, a.width, b.width), part(height, a.height, b.height));
}

function* cellsOf({ left, top, width, height }: LabelBox): Generator<string> {
  for (let x = Math.floor(left / CELL); x <= Math.floor((left + width) / CELL); x++) {
    for (let y = Math.floor(top / CELL); y <= Math.floor((top + height) / CELL); y++) yield `${x} ${y}`;
  }
}

/** Which labels show where they cover each other. The answers stand as the boxes do. */
export function decideOverlaps(boxes: readonly LabelBox[]): LabelDecision[] {
  const always = ({ overlap }: LabelBox) => (overlap === 'show' ? 1 : 0);
  const order = boxes
    .map((box, index) => ({ box, index }))
    .toSorted(
      ({ box: a }, { box: b }) =>
        always(b) - always(a) || b.priority - a.priority || Number(b.sticky) - Number(a.sticky) || a.depth - b.depth,
    );
  const placed = new Map<string, LabelBox[]>();
  const decisions = boxes.map((): LabelDecision => 'hide');
  for (const { box, index } of order) {
    const cells = [...cellsOf(box)];
    const tolerance = box.sticky ? STICKY_TOLERANCE : TOLERANCE;
    const isBlocked = () =>
      box.covered || cells.some((cell) => placed.get(cell)?.some((other) => overlapOf(box, other) > tolerance));
    if (box.overlap !== 'show' && isBlocked()) {
      if (box.overlap === 'dim') decisions[index] = 'dim';
      continue;
    }
    decisions[index] = 'show';
    for (const cell of cells) placed.set(cell, [...(placed.get(cell) ?? []), box]);
  }
  return decisions;
}
