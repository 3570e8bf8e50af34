/*
 * Registers the chat as a source for the reader and draws the chosen reply inside the reader's
 * portal. Targets come from the transcript's DOM: the nearest viewport above the column is
 * searched for messages and their blocks. Entering from the rail passes the same context that the
 * registered source supplies, so both ways describe the reply alike.
 */
import { useAuiState } from '@assistant-ui/react';
import {
  FocusPortal,
  FocusRail,
  type RailTarget,
  type ReadingPlace,
  useFocusSource,
  useReadingContext,
} from '@vorn/ui/reading';
import type { ReadingTarget } from '@vorn/ui/reading/service';
import { isBlank } from '../parts/activity/messageParts';
import { MediaGalleryProvider } from '../parts/media/MediaGallery';
import { FocusSaved } from '../saved/FocusSaved';
import { FocusMessages } from './FocusMessages';
import {
  messageElement,
  replyBlocks,
  replyTargetNearMiddle,
  replyTargetOfBlock,
  revealReplyBlock,
} from '../common/replyBlocks';
import { useChatRail } from './useChatRail';

interface ChatReadingProps {
  /** The column in which the transcript stands. */
  column: HTMLElement | null;
}

/** Makes a chat's replies readable in Focus, and draws them there. */
export function ChatReading(props: ChatReadingProps) {
  const place = useReadingContext();
  // The inner component holds the hooks that need a place, so they run only when there is one.
  return place && <ReadableChat {...props} place={place} />;
}

function ReadableChat({ column, place }: ChatReadingProps & { place: ReadingPlace }) {
  const { reading } = place;
  const rail = useChatRail();
  const isRunning = useAuiState(({ thread }) => thread.isRunning);
  // There is something to read once an assistant message has a text part that is not blank; tool
  // calls alone do not count.
  const available = useAuiState(({ thread }) =>
    thread.messages.some(
      ({ role, content }) =>
        role === 'assistant' && content.some((part) => part.type === 'text' && !isBlank(part.text)),
    ),
  );
  // Null until the column is mounted, or when it stands outside a transcript; the block count is
  // then 0.
  const viewport = column?.closest('[data-slot="aui_thread-viewport"]') ?? null;
  const entryContext = (target: ReadingTarget) => {
    const message = viewport && target.kind === 'reply' ? messageElement(viewport, target.messageId) : null;
    // The streaming flag is that of the whole thread, so it is also true for an older reply while
    // a newer one runs.
    return { blockCount: message ? replyBlocks(message).length : 0, streaming: isRunning };
  };
  useFocusSource({
    kind: 'reply',
    available,
    targetNearMiddle: () => replyTargetNearMiddle(viewport),
    // A target of another kind is answered with false before the transcript is touched.
    reveal: (target) => target.kind === 'reply' && revealReplyBlock(viewport, target),
    entryContext,
  });

  // A block that maps to no reply target is ignored, so a click there enters nothing.
  const readFrom = ({ block }: RailTarget) => {
    const target = replyTargetOfBlock(block);
    if (target) void reading.enter(place, target, 'rail', entryContext(target));
  };
  return (
    <>
      {rail && available && <FocusRail {...rail} host={column} placement="outside" onFocusFrom={readFrom} />}
      <FocusPortal place={place} kind="reply">
        {({ id, target }) =>
          target.kind === 'reply' && (
            <MediaGalleryProvider key={id}>
              <FocusSaved reading={reading}>
                <FocusMessages messageId={target.messageId} />
              </FocusSaved>
            </MediaGalleryProvider>
          )
        }
      </FocusPortal>
    </>
  );
}
