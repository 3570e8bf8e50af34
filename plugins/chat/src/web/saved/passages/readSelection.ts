import type { SavedItem } from '@vorn/plugin-work-sessions/contracts';
import { replySurfaces } from '../../common/replyBlocks';
import { clipRangeToSurfaces, savedItemAtCaret, savedItemRect, selectorFromRange } from '../anchors/replyText';
import type { TextQuote } from '../anchors/textQuotes';

/** What the selection menu is for, and where it belongs. */
export type SelectionChoice =
  | { mode: 'save'; rect: DOMRect; messageId: string; quote: TextQuote }
  | { mode: 'remove'; rect: DOMRect; item: SavedItem };

/** The words that are selected in a reply, or the saved passage that was clicked. */
export function readSelection(root: Element, items: readonly SavedItem[], isClick: boolean): SelectionChoice | null {
  const selection = getSelection();
  if (!selection || selection.rangeCount === 0) return null;
  const range = selection.getRangeAt(0);
  const start = range.startContainer;
  // The selection counts for the message in which it begins.
  const message = (start instanceof Element ? start : start.parentElement)?.closest<HTMLElement>('[data-message-id]');
  const messageId = message?.dataset.messageId;
  if (!message || !messageId || !root.contains(message)) return null;
  const surfaces = replySurfaces(message);

  if (selection.isCollapsed) {
    const item = isClick ? savedItemAtCaret(surfaces, messageId, range, items) : null;
    const rect = item && savedItemRect(surfaces, item);
    return rect && { mode: 'remove', rect, item };
  }
  const clipped = clipRangeToSurfaces(range, surfaces);
  const quote = clipped && selectorFromRange(surfaces, clipped);
  return quote && { mode: 'save', rect: clipped.getBoundingClientRect(), messageId, quote };
}
