import { type ThreadMessage, ThreadPrimitive, useAui, useAuiState } from '@assistant-ui/react';
import { memo, useCallback, useEffect, useLayoutEffect, useMemo, useRef, useState, useSyncExternalStore } from 'react';
import { EditMessageComposer } from '../../actions/EditMessageComposer';
import { threadMessageText } from '../../actions/messageContent';
import { earlierMessagesOf, useSessionExtrasValue } from '../../runtime/thread/sessionExtras';
import { AssistantMessageContent } from '../AssistantMessageContent';
import { UserMessage } from '../UserMessage';
import { createMessageWindowStore, type MessageWindowStore } from './createMessageWindowStore';
import { markdownWords } from './markdownWords';
import { createChunker, type MessageChunk } from './messageChunks';
import { lastToFill, textHeight } from './textHeight';

const VIEWS = { UserMessage, AssistantMessage: AssistantMessageContent, UserEditComposer: EditMessageComposer };

/** So many are always drawn: the end of the chat, where most people read, depends on no measurement. */
const TAIL = 4;
/** How many messages the thread gets at once when the reader comes near earlier ones. */
const EARLIER_STEP = 20;

interface Transcript {
  store: MessageWindowStore;
  messageAt(place: number): ThreadMessage | undefined;
}

interface DistantMessageProps extends Transcript {
  id: string;
  place: number;
}

/** The words alone, for the search in the transcript. They follow nothing, so they cost nothing while the agent works. */
function DistantMessage({ id, place, store, messageAt }: DistantMessageProps) {
  const [{ role, words }] = useState(() => {
    const message = messageAt(place);
    const text = message ? threadMessageText(message) : '';
    return { role: message?.role, words: message?.role === 'assistant' ? markdownWords(text) : text };
  });
  return (
    <div
      data-slot="aui_message-placeholder"
      data-message-id={id}
      data-role={role}
      // About as high as the message with its buttons, until that is known.
      className="overflow-clip pb-11 whitespace-pre-wrap"
      style={{ height: store.heightOf(id) }}
    >
      {words}
    </div>
  );
}

interface MessageWindowProps extends DistantMessageProps {
  isInTail: boolean;
}

const MessageWindow = memo(function MessageWindow({ isInTail, ...message }: MessageWindowProps) {
  const { id, store } = message;
  const element = useRef<HTMLDivElement>(null);
  const subscribe = useCallback((listener: () => void) => store.subscribe(id, listener), [store, id]);
  const isMounted = useSyncExternalStore(subscribe, () => store.isMounted(id));
  useLayoutEffect(() => (element.current ? store.observe(id, element.current) : undefined), [store, id]);
  return (
    // The buttons under a prompt stand in the gap to its answer.
    <div ref={element} data-slot="aui_message-window" className="has-[>[data-role=user]]:-mb-4">
      {isMounted || isInTail ? (
        <ThreadPrimitive.Unstable_MessageById messageId={id} components={VIEWS} />
      ) : (
        <DistantMessage {...message} />
      )}
    </div>
  );
});

interface ChunkProps extends Transcript {
  chunk: MessageChunk;
  /** Where the messages begin that are always drawn. */
  tailStart: number;
}

/**
 * What is far away is not laid out either. What is near always is: a new message would have the size of a placeholder
 * for a moment, and push the others.
 */
const Chunk = memo(function Chunk({ chunk: { start, ids }, tailStart, ...transcript }: ChunkProps) {
  const [isNearAtFirst] = useState(() => tailStart < start + ids.length || ids.some(transcript.store.isMounted));
  const [likelyHeight] = useState(() =>
    ids.reduce((height, _id, offset) => {
      const message = transcript.messageAt(start + offset);
      return height + (message ? textHeight(message) : 0);
    }, 0),
  );
  return (
    <div
      data-slot="aui_message-chunk"
      data-near={isNearAtFirst ? '' : undefined}
      className="flex flex-col gap-4 not-data-near:[content-visibility:auto]"
      style={{ containIntrinsicSize: `auto ${likelyHeight}px` }}
    >
      {ids.map((id, offset) => (
        <MessageWindow key={id} id={id} place={start + offset} isInTail={start + offset >= tailStart} {...transcript} />
      ))}
    </div>
  );
});

type Messages = readonly ThreadMessage[];

/** Answers the same list as long as the ids stay the same: when words stream in, and when the thread gets earlier ones. */
function createIdList(): (earlier: Messages, messages: Messages) => readonly string[] {
  let known: readonly string[] = [];
  let before: Messages = [];
  return (earlier, messages) => {
    const start = earlier.length;
    const isSame =
      known.length === start + messages.length &&
      messages.every(({ id }, index) => id === known[start + index]) &&
      (earlier === before || earlier.every(({ id }, index) => id === known[index]));
    before = earlier;
    return isSame ? known : (known = [...earlier, ...messages].map(({ id }) => id));
  };
}

/** What the messages far away are read from, and how the thread gets those that come near. */
function useTranscript(): Transcript {
  const aui = useAui();
  const showFrom = useSessionExtrasValue((extras) => extras.showFrom);
  const latest = useRef({ aui, showFrom });
  latest.current = { aui, showFrom };
  const [transcript] = useState<Transcript>(() => ({
    messageAt(place) {
      const thread = latest.current.aui.thread().getState();
      const earlier = earlierMessagesOf(thread);
      return earlier[place] ?? thread.messages[place - earlier.length];
    },
    store: createMessageWindowStore((id) => {
      const earlier = earlierMessagesOf(latest.current.aui.thread().getState());
      const place = earlier.findLastIndex((message) => message.id === id);
      if (place < 0) return true;
      const from =
        earlier.findLast(({ role }, index) => role === 'user' && index <= place - EARLIER_STEP) ?? earlier[0];
      if (from) latest.current.showFrom?.(from.id);
      return false;
    }),
  }));
  useEffect(() => () => transcript.store.disconnect(), [transcript]);
  return transcript;
}

/** The messages of a chat, of which there may be thousands. Those near the person's place in it are alive. */
export function WindowedMessageList() {
  const [idsOf] = useState(createIdList);
  const [chunksOf] = useState(createChunker);
  const transcript = useTranscript();
  const ids = useAuiState(({ thread }) => idsOf(earlierMessagesOf(thread), thread.messages));
  const chunks = useMemo(() => chunksOf(ids), [chunksOf, ids]);
  const aui = useAui();
  const isOpened = useRef(false);
  if (!isOpened.current && ids.length > 0) {
    isOpened.current = true;
    transcript.store.mountAtFirst(lastToFill(aui.thread().getState().messages, window.innerHeight));
  }
  const tailStart = ids.length - TAIL;
  return chunks.map((chunk) => (
    // Only the last two can hold messages of the end.
    <Chunk
      key={chunk.key}
      chunk={chunk}
      tailStart={Math.max(chunk.start, Math.min(tailStart, chunk.start + chunk.ids.length))}
      {...transcript}
    />
  ));
}
