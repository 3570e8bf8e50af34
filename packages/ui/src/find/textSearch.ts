import { foldFindQuery, type FoldedText, foldText, offsetOf } from './foldText';

/** What find leaves out: hidden from assistive technology, the find bar itself, words for screen readers only. */
const ignoredSelector = "[aria-hidden='true'], [data-find-ignore], .sr-only";

export const findIgnoreSelector = '[data-find-ignore]';

/**
 * Words that stand for content far from the view, until that is drawn. They are found like any others, but nobody asks
 * how they look: the browser would lay out all of them for an answer.
 */
export const isDistant = (element: Element | null): boolean => element?.hasAttribute('data-find-distant') === true;

/** Whether some of the content still comes into the page: elements that stand in its place say so. */
export const hasMissingContent = (root: Element | null): boolean => root?.querySelector('[data-find-missing]') != null;

/** Elements that do not part the text around them. */
const inlineTags = new Set(
  'A ABBR B BDI BDO CITE CODE DATA DEL DFN EM I INS KBD MARK Q S SAMP SMALL SPAN STRONG SUB SUP TIME U VAR'.split(' '),
);

/** A run of text within which a match may lie: the text nodes of one block that follow each other. */
interface TextSegment {
  text: string;
  nodes: Text[];
  /** For each node: where its part begins in `text`. */
  starts: number[];
  folded: FoldedText[];
}

function isSearchable(element: Element): boolean {
  // What leaves the page during a search counts, so that whoever searches knows of it.
  if (isDistant(element) || !element.isConnected) return true;
  return (
    element.tagName !== 'SCRIPT' &&
    element.tagName !== 'STYLE' &&
    !element.closest(ignoredSelector) &&
    element.checkVisibility({ visibilityProperty: true })
  );
}

function* searchableTextNodes(root: Element): Generator<Text> {
  const verdicts = new Map<Element, boolean>();
  const nodes: Text[] = [];
  const walker = document.createTreeWalker(root, NodeFilter.SHOW_TEXT);
  // All at once: no way leads on from a text that leaves the page meanwhile.
  while (walker.nextNode()) nodes.push(walker.currentNode as Text);
  for (const node of nodes) {
    const parent = node.parentElement;
    if (!parent || node.data === '') continue;
    const verdict = verdicts.get(parent) ?? isSearchable(parent);
    verdicts.set(parent, verdict);
    if (verdict) yield node;
  }
}

function blockOf(node: Text): Element | null {
  let element = node.parentElement;
  while (element && inlineTags.has(element.tagName)) element = element.parentElement;
  return element;
}

function* textSegments(root: Element, caseSensitive: boolean): Generator<TextSegment> {
  let block: Element | null | undefined;
  let segment: TextSegment = { text: '', nodes: [], starts: [], folded: [] };
  let afterSpace = true;

  for (const node of searchableTextNodes(root)) {
    const nodeBlock = blockOf(node);
    if (nodeBlock !== block) {
      yield segment;
      block = nodeBlock;
      segment = { text: '', nodes: [], starts: [], folded: [] };
      afterSpace = true;
    }
    const folded = foldText(node.data, caseSensitive, afterSpace);
    afterSpace = folded.endsInSpace;
    segment.nodes.push(node);
    segment.starts.push(segment.text.length);
    segment.folded.push(folded);
    segment.text += folded.text;
  }
  yield segment;
}

/** Where a unit of the segment's text stands in the document, and the next one begins, looked for from `fromNode` on. */
function locate(
  segment: TextSegment,
  position: number,
  fromNode: number,
): { index: number; node: Text; offset: number; end: number } {
  let index = fromNode;
  while ((segment.starts[index + 1] ?? Infinity) <= position) index++;
  const unit = position - (segment.starts[index] ?? 0);
  const folded = segment.folded[index] as FoldedText;
  const [offset, end] = [offsetOf(folded, unit), offsetOf(folded, unit + 1)];
  return { index, node: segment.nodes[index] as Text, offset, end };
}

function segmentRanges(segment: TextSegment, query: string): StaticRange[] {
  const ranges: StaticRange[] = [];
  let fromNode = 0;
  let position = segment.text.indexOf(query);
  while (position >= 0) {
    const first = locate(segment, position, fromNode);
    const last = locate(segment, position + query.length - 1, first.index);
    ranges.push(
      new StaticRange({
        startContainer: first.node,
        startOffset: first.offset,
        endContainer: last.node,
        endOffset: last.end,
      }),
    );
    fromNode = first.index;
    position = segment.text.indexOf(query, position + query.length);
  }
  return ranges;
}

interface FindOptions {
  caseSensitive?: boolean;
}

/**
 * Every place where the query stands, in document order, a block of text at a time: a long chat takes longer than a
 * frame. A match never reaches from one block into the next. Live ranges would be moved with every change of the
 * document: with 20,000 of them a long chat stands still for 20 seconds.
 */
export function* findInBlocks(
  root: Element,
  query: string,
  { caseSensitive = false }: FindOptions = {},
): Generator<StaticRange[]> {
  const folded = foldFindQuery(query, caseSensitive);
  if (folded === '' || folded === ' ') return;
  for (const segment of textSegments(root, caseSensitive)) yield segmentRanges(segment, folded);
}

export const findTextRanges = (root: Element, query: string, options?: FindOptions): StaticRange[] =>
  [...findInBlocks(root, query, options)].flat();

export function liveRange({ startContainer, startOffset, endContainer, endOffset }: AbstractRange): Range {
  const range = document.createRange();
  const within = (node: Node, offset: number) =>
    Math.min(offset, node instanceof CharacterData ? node.length : node.childNodes.length);
  range.setStart(startContainer, within(startContainer, startOffset));
  range.setEnd(endContainer, within(endContainer, endOffset));
  return range;
}

/** The first match at or after the anchor, else the first of all; -1 without matches. */
export function pickActiveMatch(matches: readonly AbstractRange[], anchor: AbstractRange | null): number {
  if (matches.length === 0) return -1;
  if (!anchor) return 0;
  const start = liveRange(anchor);
  start.collapse(true);
  const isBefore = ({ startContainer, startOffset }: AbstractRange) => {
    try {
      return start.comparePoint(startContainer, startOffset) < 0;
    } catch {
      // The anchor's text has left the document.
      return false;
    }
  };
  let [first, end] = [0, matches.length];
  while (first < end) {
    const middle = (first + end) >> 1;
    if (isBefore(matches[middle] as AbstractRange)) first = middle + 1;
    else end = middle;
  }
  return first % matches.length;
}

const scrollingOverflow = new Set(['auto', 'scroll']);

function scrolls(element: Element): boolean {
  const { overflowX, overflowY } = getComputedStyle(element);
  return (
    (scrollingOverflow.has(overflowY) && element.scrollHeight > element.clientHeight) ||
    (scrollingOverflow.has(overflowX) && element.scrollWidth > element.clientWidth)
  );
}

/** Centres the range in every box that scrolls around it; sideways only where it is cut. */
export function scrollRangeIntoView(match: AbstractRange): void {
  const range = liveRange(match);
  const { width, height } = range.getBoundingClientRect();
  if (width === 0 && height === 0) return;
  for (let element = range.startContainer.parentElement; element; element = element.parentElement) {
    if (!scrolls(element)) continue;
    const box = element.getBoundingClientRect();
    const target = range.getBoundingClientRect();
    element.scrollTop += target.top - box.top - (element.clientHeight - target.height) / 2;
    if (target.left < box.left || target.right > box.left + element.clientWidth) {
      element.scrollLeft += target.left - box.left - (element.clientWidth - target.width) / 2;
    }
  }
}

/** Moves what floats over the range below it. What stands at the top of a pane can't be scrolled out from under it. */
export function makeWay(bar: HTMLElement, match: AbstractRange): void {
  const { top, right, bottom, left } = liveRange(match).getBoundingClientRect();
  const { offsetTop, offsetLeft, offsetWidth, offsetHeight, offsetParent } = bar;
  const pane = offsetParent?.getBoundingClientRect() ?? { top: 0, left: 0 };
  const [barTop, barLeft] = [pane.top + offsetTop, pane.left + offsetLeft];
  const isCovered = bottom > barTop && top < barTop + offsetHeight && right > barLeft && left < barLeft + offsetWidth;
  bar.style.translate = isCovered ? `0 ${bottom - barTop + 8}px` : '';
}

const longestSeed = 200;

/** The selected words, when they lie under `root` in one line. */
export function readSelectionSeed(root: Element | null): { text: string; range: Range } | null {
  const selection = getSelection();
  if (!root || !selection || selection.rangeCount === 0 || selection.isCollapsed) return null;
  const range = selection.getRangeAt(0);
  const ancestor = range.commonAncestorContainer;
  const element = ancestor instanceof Element ? ancestor : ancestor.parentElement;
  if (!root.contains(ancestor) || element?.closest(findIgnoreSelector)) return null;
  const text = range.toString().trim();
  return text === '' || text.length > longestSeed || text.includes('\n') ? null : { text, range };
}
