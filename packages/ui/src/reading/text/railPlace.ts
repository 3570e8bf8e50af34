import { blockExtent, blockIndexAt, blockIndexOfNode, type ReadingBlock, readingBlocks } from './readingBlocks';

/** What is read from where the rail stands. */
export interface RailTarget {
  surface: HTMLElement;
  block: ReadingBlock;
  /** Among the blocks of the surface. */
  index: number;
}

interface Box {
  top: number;
  left: number;
}

export interface RailPlace extends Box {
  /** Lets the pointer travel from the words to the rail without leaving either. */
  bridge?: Box & { width: number; height: number };
}

export interface RailOptions {
  surfaceSelector: string;
  /** `outside` stands beside the host, where there is room. */
  placement: 'inside' | 'outside';
}

const RAIL_SIZE = 38;
const ROOM_BESIDE_HOST = 40;
/** From the top of a paragraph to the middle of the rail. */
const FIRST_LINE = 20;

/** The paragraph under the pointer, or the one nearest to its height in the same text. */
export function railTargetAt(host: Element, element: Element, y: number, selector: string): RailTarget | undefined {
  const surface = element.closest<HTMLElement>(selector);
  if (!surface || !host.contains(surface)) return undefined;
  const blocks = readingBlocks(surface);
  const under = blockIndexOfNode(blocks, element);
  const index = under >= 0 ? under : blockIndexAt(blocks, y);
  const block = blocks[index];
  return block && { surface, block, index };
}

/** For a pointer on the rail itself: the paragraph nearest to its height in all texts. */
export function railTargetNear(host: Element, y: number, selector: string): RailTarget | undefined {
  const all = [...host.querySelectorAll<HTMLElement>(selector)].flatMap((surface) =>
    readingBlocks(surface).map((block, index) => ({ surface, block, index })),
  );
  return all[
    blockIndexAt(
      all.map(({ block }) => block),
      y,
    )
  ];
}

/** What can be seen of the host, between top and bottom. */
function visibleBand(host: HTMLElement): { top: number; bottom: number } {
  let [top, bottom] = [0, innerHeight];
  for (let element: HTMLElement | null = host; element; element = element.parentElement) {
    if (!/auto|scroll|hidden|clip/.test(getComputedStyle(element).overflowY)) continue;
    const box = element.getBoundingClientRect();
    top = Math.max(top, box.top);
    bottom = Math.min(bottom, box.bottom);
  }
  return { top, bottom };
}

/** Small buttons and links could not be clicked under the rail, such as the one that copies code: it stands below them. */
const topBelowControls = (block: ReadingBlock, { top, left }: Box): number =>
  block
    .flatMap((element) => [...element.querySelectorAll('a, button')])
    .map((control) => control.getBoundingClientRect())
    .filter(({ width, left: start, right }) => width <= RAIL_SIZE && right > left && start < left + RAIL_SIZE)
    .reduce((free, box) => (box.bottom > free && box.top < free + RAIL_SIZE ? box.bottom : free), top);

/** Where the rail stands in its host. Undefined when it has no place beside what is seen of the paragraph. */
export function railPlaceFor(
  host: HTMLElement,
  { surface, block }: RailTarget,
  placement: RailOptions['placement'],
): RailPlace | undefined {
  const band = visibleBand(host);
  const extent = blockExtent(block);
  const [seenTop, seenBottom] = [Math.max(band.top, extent.top), Math.min(band.bottom, extent.bottom)];
  if (seenBottom <= seenTop) return undefined;
  const box = host.getBoundingClientRect();
  const parentRight = host.parentElement?.getBoundingClientRect().right ?? box.right;
  const isOutside = placement === 'outside' && parentRight - box.right >= ROOM_BESIDE_HOST;

  const left = isOutside ? box.right + 3 : box.right - 43;
  const firstTop = seenTop + Math.min((seenBottom - seenTop) / 2, FIRST_LINE) - RAIL_SIZE / 2;
  const top = topBelowControls(block, { top: firstTop, left });
  if (top + RAIL_SIZE / 2 > seenBottom) return undefined;
  const inHost = (x: number, y: number) => ({
    left: x - box.left - host.clientLeft + host.scrollLeft,
    top: y - box.top - host.clientTop + host.scrollTop,
  });
  const place = inHost(left, top);
  const bridgeLeft = Math.min(surface.getBoundingClientRect().right, box.right) - 2;
  if (left <= bridgeLeft) return place;
  const bridgeTop = Math.min(top, seenTop);
  const height = Math.max(top + RAIL_SIZE, seenBottom) - bridgeTop;
  return { ...place, bridge: { ...inHost(bridgeLeft, bridgeTop), width: left + RAIL_SIZE - bridgeLeft, height } };
}

/** Whether the difference is worth a new picture. */
export function isSamePlace(one: RailPlace | undefined, other: RailPlace | undefined): boolean {
  if (!one || !other) return one === other;
  const numbersOf = ({ bridge, ...place }: RailPlace) => [...Object.values(place), ...Object.values(bridge ?? {})];
  const [before, after] = [numbersOf(one), numbersOf(other)];
  return before.length === after.length && before.every((value, index) => Math.abs(value - (after[index] ?? 0)) < 0.5);
}
