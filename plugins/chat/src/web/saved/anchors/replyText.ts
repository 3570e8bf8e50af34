import type { SavedItem } from '@vorn/plugin-work-sessions/contracts';
import { parseSavedTextAnchor, SAVED_TEXT_SOURCE } from './savedAnchors';
import { locateTextQuote, quoteText, type TextQuote } from './textQuotes';

/** The words of elements in one text, with the place of each text node in it. */
export interface FlatText {
  text: string;
  slices: readonly { node: Text; start: number }[];
}

type Roots = Element | readonly Element[];
type Point = readonly [node: Text, offset: number];

/** What stands in a reply and is not said by it: the head of a block of code, a diagram, names for screen readers. */
export const NOT_SAID = '.aui-code-header-root, [data-not-said], .sr-only, style';

export function flattenText(roots: Roots): FlatText {
  const slices: { node: Text; start: number }[] = [];
  let text = '';
  for (const root of Array.isArray(roots) ? (roots as readonly Element[]) : [roots as Element]) {
    const walker = document.createTreeWalker(root, NodeFilter.SHOW_ELEMENT | NodeFilter.SHOW_TEXT, (node) => {
      if (node instanceof Text) return node.data === '' ? NodeFilter.FILTER_REJECT : NodeFilter.FILTER_ACCEPT;
      return (node as Element).matches(NOT_SAID) ? NodeFilter.FILTER_REJECT : NodeFilter.FILTER_SKIP;
    });
    while (walker.nextNode()) {
      const node = walker.currentNode as Text;
      slices.push({ node, start: text.length });
      text += node.data;
    }
  }
  return { text, slices };
}

/** A point beside the words counts as the end of the words before it. */
export function textOffsetOfPoint({ slices }: FlatText, node: Node, offset: number): number {
  const slice = slices.find((one) => one.node === node);
  if (slice) return slice.start + offset;
  const point = document.createRange();
  point.setStart(node, offset);
  const before = slices.findLast((one) => point.comparePoint(one.node, 0) < 0);
  return before ? before.start + before.node.length : 0;
}

/** Between two nodes a passage begins in the second, and ends in the first. */
export function pointAtTextOffset({ slices }: FlatText, offset: number, isStart: boolean): Point | null {
  const slice =
    slices.find(({ node, start }) => {
      const end = start + node.length;
      return offset < end || (!isStart && offset === end);
    }) ?? slices.at(-1);
  if (!slice || offset < slice.start) return null;
  return [slice.node, Math.min(offset - slice.start, slice.node.length)];
}

export function rangeFromOffsets(flat: FlatText, start: number, end: number): Range | null {
  const from = pointAtTextOffset(flat, start, true);
  const to = pointAtTextOffset(flat, end, false);
  if (!from || !to) return null;
  const range = document.createRange();
  range.setStart(...from);
  range.setEnd(...to);
  return range;
}

export function rangeInFlatText(flat: FlatText, quote: TextQuote): Range | null {
  const place = locateTextQuote(flat.text, quote);
  return place && rangeFromOffsets(flat, place.start, place.end);
}

export const rangeOfTextQuote = (roots: Roots, quote: TextQuote): Range | null =>
  rangeInFlatText(flattenText(roots), quote);

const surfaceOf = (surfaces: readonly Element[], node: Node) => surfaces.find((surface) => surface.contains(node));

/** What a range holds of a reply's words, or null. */
export function clipRangeToSurfaces(range: Range, surfaces: readonly Element[]): Range | null {
  const [startsInside, endsInside] = [range.startContainer, range.endContainer].map((node) =>
    Boolean(surfaceOf(surfaces, node)),
  );
  if (startsInside && endsInside) return range;
  const crossed = surfaces.filter((surface) => range.intersectsNode(surface));
  const [first, last] = [crossed[0], crossed.at(-1)];
  if ((!startsInside && !endsInside) || !first || !last) return null;
  const clipped = range.cloneRange();
  if (!startsInside) clipped.setStart(first, 0);
  if (!endsInside) clipped.setEnd(last, last.childNodes.length);
  return clipped.collapsed ? null : clipped;
}

/** The passage that a range within the surfaces holds, or null when that says nothing. */
export function selectorFromRange(surfaces: readonly Element[], range: Range): TextQuote | null {
  if (!surfaceOf(surfaces, range.startContainer) || !surfaceOf(surfaces, range.endContainer)) return null;
  const flat = flattenText(surfaces);
  const start = textOffsetOfPoint(flat, range.startContainer, range.startOffset);
  const end = textOffsetOfPoint(flat, range.endContainer, range.endOffset);
  return quoteText(flat.text, start, end);
}

/** The first of the saved passages that a click has hit. */
export function savedItemAtCaret(
  surfaces: readonly Element[],
  messageId: string,
  caret: Range,
  items: readonly SavedItem[],
): SavedItem | null {
  const flat = flattenText(surfaces);
  const isHit = ({ source, anchor: stored }: SavedItem) => {
    const anchor = source === SAVED_TEXT_SOURCE ? parseSavedTextAnchor(stored) : null;
    const range = anchor?.messageId === messageId && rangeInFlatText(flat, anchor.selector);
    return range && range.isPointInRange(caret.startContainer, caret.startOffset);
  };
  return items.find(isHit) ?? null;
}

/** Where a saved passage stands on the screen. */
export function savedItemRect(surfaces: readonly Element[], { anchor: stored }: SavedItem): DOMRect | null {
  const anchor = parseSavedTextAnchor(stored);
  return (anchor && rangeOfTextQuote(surfaces, anchor.selector)?.getBoundingClientRect()) ?? null;
}

export const clearTextSelection = (): void => getSelection()?.removeAllRanges();
