/*
 * Paints saved passages as a CSS highlight, which colours ranges without touching the elements
 * React owns. Saved items become quotes grouped by message, each quote is looked up in the text as
 * drawn, and the ranges found go to a painter. All painters share one map, from which the single
 * registered highlight is built anew. A mutation observer collects the messages that changed, and
 * later runs look only those up again.
 */
import type { SavedItem } from '@vorn/plugin-work-sessions/contracts';
import { useEffect } from 'react';
import { messageInPage, replySurfaces } from '../../common/replyBlocks';
import { flattenText, rangeInFlatText } from '../anchors/replyText';
import { parseSavedTextAnchor, SAVED_TEXT_SOURCE } from '../anchors/savedAnchors';
import type { TextQuote } from '../anchors/textQuotes';
import './savedHighlights.css';

const HIGHLIGHT = 'vorn-saved';
const REPAINT_INTERVAL_MS = 150;
/** What a frame may spend on looking for passages. The rest waits for the next one. */
const FRAME_BUDGET_MS = 6;

/** The chat and the reader may both mark passages: one highlight has the ranges of all. */
const painted = new Map<object, readonly Range[]>();

function repaint(): void {
  // Where the browser has no CSS highlights, passages stay unmarked and nothing throws.
  if (!('highlights' in CSS)) return;
  const ranges = [...painted.values()].flat();
  if (ranges.length === 0) return void CSS.highlights.delete(HIGHLIGHT);
  const highlight = new Highlight(...ranges);
  // What find has found lies above it.
  highlight.priority = -1;
  CSS.highlights.set(HIGHLIGHT, highlight);
}

/**
 * The painter is its own key in the map, so it replaces or removes only its own ranges. An empty
 * list from a painter that had none changes nothing and skips the repaint.
 */
export function createSavedHighlightPainter() {
  const painter = {
    paint(ranges: readonly Range[]): void {
      if (ranges.length > 0) painted.set(painter, ranges);
      else if (!painted.delete(painter)) return;
      repaint();
    },
    dispose: (): void => painter.paint([]),
  };
  return painter;
}

function quotesByMessage(items: readonly SavedItem[]): Map<string, TextQuote[]> {
  const quotes = new Map<string, TextQuote[]>();
  for (const item of items) {
    // Items from other sources, and anchors that can't be parsed, have no text to mark and are
    // left out.
    const anchor = item.source === SAVED_TEXT_SOURCE ? parseSavedTextAnchor(item.anchor) : null;
    if (anchor) quotes.set(anchor.messageId, [...(quotes.get(anchor.messageId) ?? []), anchor.selector]);
  }
  return quotes;
}

/**
 * The text is flattened once for all quotes of a message. A quote that isn't found adds no range,
 * and a message that isn't drawn gives an empty list.
 */
function findPassages(root: Element, messageId: string, quotes: readonly TextQuote[]): Range[] {
  const message = messageInPage(root, messageId);
  const surfaces = message ? replySurfaces(message) : [];
  if (surfaces.length === 0) return [];
  const flat = flattenText(surfaces);
  return quotes.flatMap((quote) => rangeInFlatText(flat, quote) ?? []);
}

/** The messages that a change in the document concerns. */
function changedMessages({ target, addedNodes, removedNodes }: MutationRecord): (string | undefined)[] {
  const element = target instanceof Element ? target : target.parentElement;
  const around = element?.closest<HTMLElement>('[data-message-id]');
  if (around) return [around.dataset.messageId];
  // Outside a message, whole messages may have come or gone. Removed ones count too, so that their
  // old ranges are dropped.
  return [...addedNodes, ...removedNodes].flatMap((node) =>
    node instanceof HTMLElement
      ? [node, ...node.querySelectorAll<HTMLElement>('[data-message-id]')].map(({ dataset }) => dataset.messageId)
      : [],
  );
}

/** Marks the passages that are drawn below an element, and follows what is drawn there. Answers what ends that. */
function markSavedPassages(root: Element, items: readonly SavedItem[]): () => void {
  const quotes = quotesByMessage(items);
  if (quotes.size === 0) return () => {};
  const painter = createSavedHighlightPainter();
  const found = new Map<string, Range[]>();
  const changed = new Set(quotes.keys());
  let lastRun = -Infinity;
  let frame = 0;
  let timer: ReturnType<typeof setTimeout> | undefined;

  function run(): void {
    frame = 0;
    lastRun = performance.now();
    for (const messageId of changed) {
      // Checked before the message leaves the set, so what doesn't fit stays for the next frame.
      // One long message can still exceed the budget, as the lookup isn't interrupted.
      if (performance.now() - lastRun > FRAME_BUDGET_MS) break;
      changed.delete(messageId);
      found.set(messageId, findPassages(root, messageId, quotes.get(messageId) ?? []));
    }
    painter.paint([...found.values()].flat());
    if (changed.size > 0) frame = requestAnimationFrame(run);
  }
  // One pending run is enough, as it takes whatever is in the set by then. If the last run was 40
  // ms ago, the next waits 110 ms and then for a frame; after 200 ms it asks for a frame at once.
  function schedule(): void {
    if (frame !== 0 || timer !== undefined) return;
    const wait = REPAINT_INTERVAL_MS - (performance.now() - lastRun);
    const request = () => {
      timer = undefined;
      frame = requestAnimationFrame(run);
    };
    if (wait > 0) timer = setTimeout(request, wait);
    else request();
  }

  const observer = new MutationObserver((records) => {
    for (const id of records.flatMap(changedMessages)) if (id !== undefined && quotes.has(id)) changed.add(id);
    if (changed.size > 0) schedule();
  });
  observer.observe(root, { subtree: true, childList: true, characterData: true });
  run();
  return () => {
    observer.disconnect();
    cancelAnimationFrame(frame);
    clearTimeout(timer);
    painter.dispose();
  };
}

export function useSavedHighlights(root: Element | null, items: readonly SavedItem[]): void {
  // A new list ends the marking and starts it over, so callers should keep the same list while its
  // items are unchanged.
  useEffect(() => (root ? markSavedPassages(root, items) : undefined), [root, items]);
}
