import { blockIndexAt, type ReadingBlock, readingBlocks } from '@vorn/ui/reading';
import type { ReplyTarget } from '@vorn/ui/reading/service';
import { putMessageInPage } from './chunksInPage';
import { holdScrollAnchor } from './holdScrollAnchor';
import { drawWhole } from './textSections';

const REPLY_SURFACE = '[data-reading-surface="reply"]';

/** The elements that hold the words of replies, below another element: a message, the transcript, the reader. */
export const replySurfaces = (root: Element): HTMLElement[] => [...root.querySelectorAll<HTMLElement>(REPLY_SURFACE)];

/**
 * A message below an element, if it is in the page. A message that is read in Focus is there twice, so always look below
 * the transcript or below the reader.
 */
export const messageInPage = (root: Element, messageId: string): HTMLElement | null =>
  root.querySelector<HTMLElement>(`[data-message-id="${CSS.escape(messageId)}"]`);

/** The same for whoever goes to the message: one that is far from the view is put into the page first. */
export function messageElement(root: Element, messageId: string): HTMLElement | null {
  const message = messageInPage(root, messageId);
  if (message) return message;
  putMessageInPage(root, messageId);
  return messageInPage(root, messageId);
}

/** All blocks of a message. Those far from the view are drawn for that. */
export function replyBlocks(message: Element): ReadingBlock[] {
  drawWhole(message);
  return replySurfaces(message).flatMap(readingBlocks);
}

const messageAround = ([element]: ReadingBlock) => element?.closest<HTMLElement>('[data-message-id]') ?? null;

/** Which paragraph of which message a block is. Null outside of messages. */
export function replyTargetOfBlock(block: ReadingBlock): ReplyTarget | null {
  const message = messageAround(block);
  const messageId = message?.dataset.messageId;
  if (!message || !messageId) return null;
  const index = replyBlocks(message).findIndex(([element]) => element === block[0]);
  return { kind: 'reply', messageId, block: Math.max(0, index) };
}

/** The paragraph nearest to the middle of a transcript's view; without any in view, the last reply's beginning. */
export function replyTargetNearMiddle(viewport: Element | null): ReplyTarget | null {
  if (!viewport) return null;
  const { top, bottom } = viewport.getBoundingClientRect();
  const inView = replySurfaces(viewport)
    .filter((surface) => overlaps(surface, top, bottom))
    .flatMap(readingBlocks)
    .filter(([element]) => element && overlaps(element, top, bottom));
  const nearest = inView[blockIndexAt(inView, (top + bottom) / 2)];
  const target = nearest && replyTargetOfBlock(nearest);
  if (target) return target;
  const messageId = replySurfaces(viewport).at(-1)?.closest<HTMLElement>('[data-message-id]')?.dataset.messageId;
  return messageId ? { kind: 'reply', messageId, block: 0 } : null;
}

function overlaps(element: Element, top: number, bottom: number): boolean {
  const box = element.getBoundingClientRect();
  return box.bottom > top && box.top < bottom;
}

/** Where a reader begins that shows prompts beside the replies. -1 without blocks. */
export function blockIndexForReplyTarget(blocks: readonly ReadingBlock[], { messageId, block }: ReplyTarget): number {
  const ofMessage = blocks.flatMap((one, index) =>
    messageAround(one)?.dataset.messageId === messageId ? [{ element: one[0], index }] : [],
  );
  const ofReply = ofMessage.filter(({ element }) => element?.closest(REPLY_SURFACE));
  return (ofReply[block] ?? ofMessage[0])?.index ?? blocks.length - 1;
}

const TRIES = 20;

/**
 * Brings a paragraph of a message to the middle of the view, or the message when the paragraph is gone. Far from the
 * view a message is plain words: it is drawn as soon as it stands there.
 */
export function revealReplyBlock(viewport: Element | null, { messageId, block }: ReplyTarget, tries = TRIES): void {
  const message = viewport && messageElement(viewport, messageId);
  if (!message) return;
  const element = replyBlocks(message)[block]?.[0];
  (element ?? message).scrollIntoView({ block: 'center', behavior: 'instant' });
  if (element || tries === 0) holdScrollAnchor(element ?? message, viewport);
  else requestAnimationFrame(() => revealReplyBlock(viewport, { kind: 'reply', messageId, block }, tries - 1));
}
