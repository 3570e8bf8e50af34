/*
 * Scrolls a transcript to its end or to a saved passage and answers how close it came: 'exact',
 * 'message' when only the message was found, or 'unavailable'. Messages may appear or be drawn in
 * full only after a while, so each stage looks again frame by frame. The search for a passage also
 * stops once its request is closed.
 */
import type { RevealOutcome } from '@vorn/plugin-work-sessions/contracts';
import { nextFrame } from '@vorn/ui';
import { messageElement, replySurfaces } from '../../common/replyBlocks';
import { holdScrollAnchor, takeHold } from '../../common/holdScrollAnchor';
import { drawWhole } from '../../common/textSections';
import { rangeOfTextQuote } from '../anchors/replyText';
import { parseSavedTextAnchor } from '../anchors/savedAnchors';
import type { RevealRequest } from './SavedRevealQueue';

const FRAMES = 20;
const BLOCKS = 'p, li, h1, h2, h3, h4, h5, h6, blockquote, td, th, pre';

function center(viewport: HTMLElement, element: Element): void {
  // In a view 600 high, a box of 200 gets 200 of room above it. A box of 900 gets none and starts
  // at the top edge.
  const [view, box] = [viewport.getBoundingClientRect(), element.getBoundingClientRect()];
  // Of what is higher than the view its beginning is shown.
  const room = Math.max(0, view.height - box.height) / 2;
  viewport.scrollBy({ top: box.top - view.top - room, behavior: 'instant' });
}

function flash(element: Element): void {
  const from = 'color-mix(in oklch, var(--foreground) 12%, transparent)';
  element.animate([{ backgroundColor: from }, { backgroundColor: 'transparent' }], {
    duration: 1200,
    easing: 'ease-out',
  });
}

async function showEnd(viewport: HTMLElement): Promise<RevealOutcome> {
  for (let tries = 0; tries < FRAMES; tries++) {
    // The end moves while content is still being drawn, so each try scrolls again. An empty
    // transcript would already be at its end, hence the check for a message; less than 2 pixels
    // off counts as there, as positions can be fractional.
    viewport.scrollTo({ top: viewport.scrollHeight, behavior: 'instant' });
    await nextFrame();
    const { scrollHeight, scrollTop, clientHeight } = viewport;
    if (viewport.querySelector('[data-message-id]') && scrollHeight - scrollTop - clientHeight < 2) return 'exact';
  }
  return 'unavailable';
}

/** Scrolls a transcript to what was saved from it, and lights that up. */
export async function showSavedPlace({ target, isOpen }: RevealRequest, viewport: HTMLElement): Promise<RevealOutcome> {
  takeHold(viewport);
  if (target === 'latest') return showEnd(viewport);
  const findMessage = () => messageElement(viewport, target.messageId);
  for (let tries = 0; !findMessage(); tries++) {
    if (tries === FRAMES || !isOpen()) return 'unavailable';
    await nextFrame();
  }
  // Without a readable anchor no block can be found, and the answer is 'message' at best.
  const selector = parseSavedTextAnchor(target.anchor)?.selector;
  const findBlock = () => {
    const message = findMessage();
    if (message) drawWhole(message);
    const range = message && selector && rangeOfTextQuote(replySurfaces(message), selector);
    const parent = range?.startContainer.parentElement;
    return parent?.closest(BLOCKS) ?? parent ?? null;
  };
  // Far messages are plain words. They are drawn once they are in view, however busy the window is, and until then
  // others may push them away.
  let block = findBlock();
  for (let tries = 0; !block && tries < FRAMES;) {
    const message = findMessage();
    if (!message || !isOpen()) return 'unavailable';
    // A placeholder doesn't use up a try, so its wait is bounded by the request and not by FRAMES.
    if (message.dataset.slot !== 'aui_message-placeholder') tries++;
    center(viewport, message);
    await nextFrame();
    block = findBlock();
  }
  // The message may have gone during the last frame, so it is looked up again.
  const shown = block ?? findMessage();
  if (!shown) return 'unavailable';
  center(viewport, shown);
  holdScrollAnchor(shown, viewport);
  if (!block) return 'message';
  flash(block);
  return 'exact';
}
