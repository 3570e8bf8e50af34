import { useAuiState } from '@assistant-ui/react';
import { useFocusContainer, useFocusSession, useReadingContext } from '@vorn/ui/reading';
import { createPortal } from 'react-dom';
import { isBlank } from '../parts/activity/messageParts';
import { FocusMessages } from './FocusMessages';
import { messageElement, replyBlocks, replyTargetNearMiddle, revealReplyBlock } from './replyBlocks';
import { useFocusSource } from './useFocusSource';

interface ChatReadingProps {
  /** The column in which the transcript stands. */
  column: HTMLElement | null;
}

/** Makes a chat's replies readable in Focus, and draws them there. */
export const ChatReading = (props: ChatReadingProps) => useReadingContext() && <ReadableChat {...props} />;

function ReadableChat({ column }: ChatReadingProps) {
  const { reading, paneId } = useReadingContext() ?? {};
  const session = useFocusSession(reading);
  const container = useFocusContainer(reading);
  const isRunning = useAuiState(({ thread }) => thread.isRunning);
  const available = useAuiState(({ thread }) =>
    thread.messages.some(
      ({ role, content }) =>
        role === 'assistant' && content.some((part) => part.type === 'text' && !isBlank(part.text)),
    ),
  );
  const viewport = column?.closest('[data-slot="aui_thread-viewport"]') ?? null;
  useFocusSource({
    kind: 'reply',
    available,
    targetNearMiddle: () => replyTargetNearMiddle(viewport),
    reveal: (target) => target.kind === 'reply' && revealReplyBlock(viewport, target),
    entryContext(target) {
      const message = viewport && target.kind === 'reply' ? messageElement(viewport, target.messageId) : null;
      return { blockCount: message ? replyBlocks(message).length : 0, streaming: isRunning };
    },
  });
  if (!session || !container || session.paneId !== paneId || session.target.kind !== 'reply') return null;
  return createPortal(<FocusMessages key={session.id} messageId={session.target.messageId} />, container);
}
