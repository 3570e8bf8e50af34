import { type ThreadMessage, ThreadPrimitive, useAui, useAuiState } from '@assistant-ui/react';
import { mergeClasses } from '@vorn/ui';
import { memo, useEffect, useMemo, useRef, useState } from 'react';
import { EditMessageComposer } from '../actions/EditMessageComposer';
import { threadMessageText } from '../actions/messageContent';
import { useSessionExtrasValue } from '../runtime/thread/sessionExtras';
import { AssistantMessageContent } from './AssistantMessageContent';
import { markdownWords } from './markdownWords';
import { createChunker, type MessageChunk } from './messageChunks';
import { useIsNear } from './useIsNear';
import { useSteadyPlace } from './useSteadyPlace';
import { UserMessage } from './UserMessage';

const VIEWS = { UserMessage, AssistantMessage: AssistantMessageContent, UserEditComposer: EditMessageComposer };

interface ChunkProps {
  chunk: MessageChunk;
  isNearAtFirst: boolean;
  /** The messages before those of the thread. */
  earlier: readonly ThreadMessage[];
}

/** The words alone, for the search in the transcript. They follow nothing, so they cost nothing while the agent works. */
function DistantMessages({ chunk: { start, ids }, earlier }: Pick<ChunkProps, 'chunk' | 'earlier'>) {
  const { messages } = useAui().thread().getState();
  return ids.map((id, offset) => {
    const index = start + offset;
    const message = earlier[index] ?? messages[index - earlier.length];
    const text = message ? threadMessageText(message) : '';
    return (
      // About as high as the message with its buttons.
      <div key={id} data-message-id={id} className="pb-11 whitespace-pre-wrap">
        {message?.role === 'assistant' ? markdownWords(text) : text}
      </div>
    );
  });
}

/**
 * What is far away is not laid out either. What is near always is: a new message would have the size of a placeholder
 * for a moment, and push the others.
 */
const Chunk = memo(function Chunk({ chunk, isNearAtFirst, earlier }: ChunkProps) {
  const element = useRef<HTMLDivElement>(null);
  const isNear = useIsNear(element, isNearAtFirst);
  const showFrom = useSessionExtrasValue((extras) => extras.showFrom);
  const { ids } = chunk;
  const start = chunk.start - earlier.length;
  const [firstId] = ids;
  const isAlive = isNear && start >= 0;
  useSteadyPlace(isAlive);
  useEffect(() => {
    if (isNear && start < 0 && firstId !== undefined) showFrom?.(firstId);
  }, [isNear, start, firstId, showFrom]);
  return (
    <div
      ref={element}
      className={mergeClasses(
        'flex flex-col gap-4 [contain-intrinsic-size:auto_1600px]',
        !isNear && '[content-visibility:auto]',
      )}
    >
      {isAlive ? (
        ids.map((id, offset) => (
          // The buttons under a prompt stand in the gap to its answer.
          <div key={id} className="has-[>[data-role=user]]:-mb-4">
            <ThreadPrimitive.MessageByIndex index={start + offset} components={VIEWS} />
          </div>
        ))
      ) : (
        <DistantMessages chunk={chunk} earlier={earlier} />
      )}
    </div>
  );
});

/** Answers the same list as long as the ids stay the same. */
function createIdList() {
  let known: readonly string[] = [];
  return (messages: readonly { id: string }[]): readonly string[] => {
    const isSame = known.length === messages.length && known.every((id, index) => id === messages[index]?.id);
    return isSame ? known : (known = messages.map(({ id }) => id));
  };
}

const NONE: readonly ThreadMessage[] = [];

/** The messages of a chat, of which there may be thousands. Those near the person's place in it are alive. */
export function WindowedMessageList() {
  const [idsOf] = useState(createIdList);
  const [chunksOf] = useState(createChunker);
  const earlier = useSessionExtrasValue((extras) => extras.earlierMessages) ?? NONE;
  const ids = useAuiState(({ thread }) => idsOf(thread.messages));
  const chunks = useMemo(() => chunksOf([...earlier.map(({ id }) => id), ...ids]), [chunksOf, earlier, ids]);
  // A chat opens at its end.
  return chunks.map((chunk, index) => (
    <Chunk key={chunk.key} chunk={chunk} isNearAtFirst={index >= chunks.length - 2} earlier={earlier} />
  ));
}
