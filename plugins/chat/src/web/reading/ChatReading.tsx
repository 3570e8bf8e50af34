import { useAuiState } from '@assistant-ui/react';
import {
  type RailTarget,
  type ReadingPlace,
  useFocusContainer,
  useFocusSession,
  useReadingContext,
} from '@vorn/ui/reading';
import type { ReadingTarget } from '@vorn/ui/reading/service';
import { createPortal } from 'react-dom';
import { isBlank } from '../parts/activity/messageParts';
import { ChatFocusRail } from './ChatFocusRail';
import { FocusMessages } from './FocusMessages';
import {
  messageElement,
  replyBlocks,
  replyTargetNearMiddle,
  replyTargetOfBlock,
  revealReplyBlock,
} from './replyBlocks';
import { useFocusSource } from './useFocusSource';

interface ChatReadingProps {
  /** The column in which the transcript stands. */
  column: HTMLElement | null;
}

/** Makes a chat's replies readable in Focus, and draws them there. */
export function ChatReading(props: ChatReadingProps) {
  const place = useReadingContext();
  return place && <ReadableChat {...props} place={place} />;
}

function ReadableChat({ column, place }: ChatReadingProps & { place: ReadingPlace }) {
  const { reading, paneId } = place;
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
  const entryContext = (target: ReadingTarget) => {
    const message = viewport && target.kind === 'reply' ? messageElement(viewport, target.messageId) : null;
    return { blockCount: message ? replyBlocks(message).length : 0, streaming: isRunning };
  };
  useFocusSource({
    kind: 'reply',
    available,
    targetNearMiddle: () => replyTargetNearMiddle(viewport),
    reveal: (target) => target.kind === 'reply' && revealReplyBlock(viewport, target),
    entryContext,
  });

  const readFrom = ({ block }: RailTarget) => {
    const target = replyTargetOfBlock(block);
    if (target) void reading.enter(place, target, 'rail', entryContext(target));
  };
  const shown = session?.paneId === paneId && session.target.kind === 'reply' ? session.target : undefined;
  return (
    <>
      {available && <ChatFocusRail host={column} placement="outside" onFocusFrom={readFrom} />}
      {shown && container && createPortal(<FocusMessages key={session?.id} messageId={shown.messageId} />, container)}
    </>
  );
}
