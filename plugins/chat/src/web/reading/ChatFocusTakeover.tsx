/*
 * Joins the overlay's close function and reading service to the shared takeover, with a fixed
 * object that maps reply targets to blocks and back.
 */
import type { OverlayProps } from '@vorn/plugin-shell/contracts';
import { FocusTakeover } from '@vorn/ui/reading';
import type { ReadingService } from '@vorn/ui/reading/service';
import { blockIndexForReplyTarget, replyTargetOfBlock } from '../common/replyBlocks';

const replies = { indexOf: blockIndexForReplyTarget, targetOf: replyTargetOfBlock };

/** A reply or a plan in the whole window. */
export const ChatFocusTakeover = ({ close, reading }: OverlayProps & { reading: ReadingService }) => (
  <FocusTakeover qaId="chat" {...{ close, reading, replies }} />
);
