/*
 * Offers a button on the newest assistant message that has text to copy, and opens that message
 * for reading at its first block. Whether it shows is decided from the thread state on render,
 * while the blocks are counted in the DOM at the click, so the count fits what is on the page
 * then.
 */
import { useAuiState } from '@assistant-ui/react';
import { useReadingContext } from '@vorn/ui/reading';
import { BookOpen } from 'lucide-react';
import { messageCopyText } from '../runtime/messages/messageContent';
import { TooltipIconButton } from '../common/TooltipIconButton';
import { replyBlocks } from '../common/replyBlocks';
import { useChatRail } from './useChatRail';

/** Reads the last reply from its beginning. */
export function ReadReplyButton() {
  const place = useReadingContext();
  const rail = useChatRail();
  const messageId = useAuiState(({ message }) => message.id);
  const isRunning = useAuiState(({ thread }) => thread.isRunning);
  const isOffered = useAuiState(
    ({ thread, message }) =>
      thread.messages.findLast(({ role }) => role === 'assistant')?.id === message.id &&
      messageCopyText(message) !== '',
  );
  // Stands after the hooks, which must run in the same order on each render. In a secondary window
  // the rail is undefined, so no button shows.
  if (!place || !rail || !isOffered) return null;
  const read = (button: Element) => {
    const message = button.closest('[data-message-id]');
    const blockCount = message ? replyBlocks(message).length : 0;
    const target = { kind: 'reply', messageId, block: 0 } as const;
    void place.reading.enter(place, target, 'action-bar', { blockCount, streaming: isRunning });
  };
  return (
    <TooltipIconButton
      tooltip="Read"
      chord={rail.shortcut}
      data-qa-id="chat-message-read"
      // The keyboard stays where it is, and is there again after reading.
      onMouseDown={(event) => event.preventDefault()}
      onClick={({ currentTarget }) => read(currentTarget)}
    >
      <BookOpen />
    </TooltipIconButton>
  );
}
