import { type ThreadMessage, ThreadPrimitive, useAui, useAuiState, useThreadViewportStore } from '@assistant-ui/react';
import { useIsFindOpen } from '@vorn/ui';
import {
  memo,
  type RefObject,
  useCallback,
  useEffect,
  useLayoutEffect,
  useMemo,
  useRef,
  useState,
  useSyncExternalStore,
} from 'react';
import { EditMessageComposer } from '../../actions/EditMessageComposer';
import { registerChunk } from '../../common/chunksInPage';
import { TextWindowContext } from '../../common/textSections';
import { markdownWords } from '../../parts/code/markdownWords';
import { textOfMessage } from '../../runtime/messages/DistantMessage';
import { lastToFill, textHeight } from '../../runtime/messages/textHeight';
import { earlierMessagesOf, newestMessagesOf, useSessionExtrasValue } from '../../runtime/thread/sessionExtras';
import { AssistantMessageContent } from '../AssistantMessageContent';
import { UserMessage } from '../UserMessage';
import { createMessageWindowStore, type MessageWindowStore } from './createMessageWindowStore';
import { createChunker, type MessageChunk } from './messageChunks';
import { useRevertPlace } from './useRevertPlace';

const VIEWS = { UserMessage, AssistantMessage: AssistantMessageContent, UserEditComposer: EditMessageComposer };

/** So many are always drawn: the last prompt and its reply, which grows, depend on no measurement. */
const TAIL = 2;
/** In heights of the window. What the texts of a chat's end let expect may be so much higher than they are. */
const DRAWN_AT_FIRST = 1.4;
/** How many messages on either side the thread also gets when the reader comes near an earlier one. */
const EARLIER_STEP = 6;

interface Transcript {
  store: MessageWindowStore;
  /** Places are counted as those of the chunks are. */
  messageAt(place: number): ThreadMessage | undefined;
}

/**
 * Read once: what is far away follows nothing, so it costs nothing while the agent works. Outside the page nothing keeps
 * the words.
 */
const DistantWords = memo(function DistantWords({ message }: { message: ThreadMessage }) {
  const text = textOfMessage(message);
  return message.role === 'assistant' ? markdownWords(text) : text;
});

interface ChunkProps extends Transcript {
  chunk: MessageChunk;
  /** Where the messages begin that are always drawn. */
  tailStart: number;
  isSearched: boolean;
}

/**
 * What is far away is not in the page, or as words alone that are not laid out. What is near always is: a new message
 * would have the size of a placeholder for a moment, and push the others. One component for several messages: there may
 * be thousands.
 */
const Chunk = memo(function Chunk({ chunk, tailStart, isSearched, store, messageAt }: ChunkProps) {
  const { key, start, ids } = chunk;
  const isDrawn = (id: string, offset: number) => start + offset >= tailStart || store.isMounted(id);
  const subscribe = useCallback((listener: () => void) => store.subscribe(key, listener), [store, key]);
  useSyncExternalStore(subscribe, () => ids.filter(store.isMounted).join(' '));

  const [isNearAtFirst] = useState(() => ids.some(isDrawn));
  const [isWanted, setWanted] = useState(isNearAtFirst);
  const box = useRef<HTMLDivElement>(null);
  useLayoutEffect(() => (box.current ? registerChunk(box.current, { ids, setInPage: setWanted }) : undefined), [ids]);
  const isInPage = isWanted || isSearched || ids.some(isDrawn);
  const [likelyHeight] = useState(() =>
    ids.reduce((height, _id, offset) => height + textHeight(messageAt(start + offset)), 0),
  );
  const isOpening = (id: string) => isNearAtFirst && store.heightOf(id) === undefined;
  const distantMessage = (id: string, message: ThreadMessage | undefined) => (
    <div
      data-slot="aui_message-placeholder"
      data-find-distant=""
      data-message-id={id}
      data-role={message?.role}
      // The first frame lays out what is in view. The words above it get their places in the next ones.
      data-opening={isOpening(id) ? '' : undefined}
      // About as high as the message with its buttons, until that is known. The words of a prompt stand where they will be.
      className="overflow-clip pb-11 whitespace-pre-wrap data-opening:[content-visibility:auto] data-[role=user]:ml-auto data-[role=user]:w-fit data-[role=user]:max-w-[calc(100%-min(72px,15cqw))] data-[role=user]:px-3.5 data-[role=user]:pt-2 data-[role=user]:pb-9"
      style={{
        height: store.heightOf(id),
        ...(isOpening(id) && { containIntrinsicHeight: `auto ${textHeight(message)}px` }),
      }}
    >
      {message && <DistantWords message={message} />}
    </div>
  );
  return (
    <div
      ref={box}
      data-slot="aui_message-chunk"
      data-chunk={key}
      data-near={isNearAtFirst ? '' : undefined}
      data-find-missing={isInPage ? undefined : ''}
      className="flex flex-col gap-4 [contain:style] empty:[content-visibility:hidden] not-empty:not-data-near:[content-visibility:auto]"
      style={{ containIntrinsicSize: `auto ${likelyHeight}px` }}
    >
      {(isInPage ? ids : []).map((id, offset) => (
        // The buttons under a prompt stand in the gap to its answer.
        <div key={id} data-slot="aui_message-window" className="has-[>[data-role=user]]:-mb-4">
          {isDrawn(id, offset) ? (
            <ThreadPrimitive.Unstable_MessageById messageId={id} components={VIEWS} />
          ) : (
            distantMessage(id, messageAt(start + offset))
          )}
        </div>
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
function useTranscript(origin: RefObject<number>): Transcript {
  const aui = useAui();
  const showMessages = useSessionExtrasValue((extras) => extras.showMessages);
  const latest = useRef({ aui, showMessages });
  latest.current = { aui, showMessages };
  const near = useRef<ReadonlySet<string>>(new Set());
  const [{ transcript, isWanted }] = useState(() => {
    const store = createMessageWindowStore((id) => {
      const thread = latest.current.aui.thread().getState();
      if (thread.messages.some((message) => message.id === id)) return true;
      const earlier = earlierMessagesOf(thread);
      const place = earlier.findIndex((message) => message.id === id);
      if (place < 0) return true;
      near.current = new Set(
        earlier.slice(Math.max(0, place - EARLIER_STEP), place + EARLIER_STEP + 1).map((message) => message.id),
      );
      latest.current.showMessages?.('transcript', isWanted);
      return false;
    });
    const isWanted = (id: string) => store.isMounted(id) || near.current.has(id);
    const messageAt = (place: number) => {
      const thread = latest.current.aui.thread().getState();
      const earlier = earlierMessagesOf(thread);
      const index = origin.current + place;
      return earlier[index] ?? newestMessagesOf(thread)[index - earlier.length];
    };
    return { transcript: { store, messageAt }, isWanted };
  });
  const { store } = transcript;
  // From the beginning: what is drawn now may be among the earlier messages later.
  useEffect(() => showMessages?.('transcript', isWanted), [showMessages, isWanted]);
  const viewport = useThreadViewportStore({ optional: true });
  useEffect(() => {
    const element = viewport?.getState().element.viewport;
    return element ? store.follow(element) : undefined;
  }, [store, viewport]);
  return transcript;
}

/** The search in the transcript finds what is in the page: so many more chunks come into it with each frame. */
const SEARCHED_STEP = 2;

/**
 * The chunks that are in the page because somebody searches, by their keys: older history may come above them meanwhile.
 * The first come first, as a search begins with the first match.
 */
function useSearchedChunks(chunks: readonly MessageChunk[]): ReadonlySet<string> {
  const isSearching = useIsFindOpen();
  const [searched, setSearched] = useState<ReadonlySet<string>>(new Set());
  useEffect(() => {
    const missing = isSearching ? chunks.filter(({ key }) => !searched.has(key)) : [];
    if (isSearching ? missing.length === 0 : searched.size === 0) return undefined;
    const next = isSearching
      ? [...searched, ...missing.slice(0, SEARCHED_STEP).map(({ key }) => key)]
      : [...searched].slice(0, -SEARCHED_STEP);
    const frame = requestAnimationFrame(() => setSearched(new Set(next)));
    return () => cancelAnimationFrame(frame);
  }, [chunks, isSearching, searched]);
  return searched;
}

/**
 * Whenever the transcript's height changes, the kit asks its first message where it is. Of one far away that would lay out
 * all messages around it. The browser holds the reader's place without it.
 */
const FIRST_MESSAGE = <div hidden data-slot="aui_message-placeholder" data-message-id="" />;

/** The messages of a chat, of which there may be thousands. Those near the person's place in it are alive. */
export function WindowedMessageList() {
  const [idsOf] = useState(createIdList);
  const [chunksOf] = useState(createChunker);
  const latestOrigin = useRef(0);
  const transcript = useTranscript(latestOrigin);
  const ids = useAuiState(({ thread }) => idsOf(earlierMessagesOf(thread), newestMessagesOf(thread)));
  const { chunks, origin } = useMemo(() => chunksOf(ids), [chunksOf, ids]);
  latestOrigin.current = origin;
  const searched = useSearchedChunks(chunks);
  useEffect(() => transcript.store.schedule(), [transcript, chunks]);
  useRevertPlace(ids);
  const aui = useAui();
  const idsBefore = useRef<readonly string[]>([]);
  if (idsBefore.current !== ids) {
    const newest = newestMessagesOf(aui.thread().getState());
    const end = idsBefore.current.slice(-TAIL);
    // The end of a chat stays drawn when newer messages come, until a frame has told whether it is near the view.
    const drawn = newest.filter(({ id }) => end.includes(id)).map(({ id }) => id);
    transcript.store.mountAtOnce(end.length > 0 ? drawn : lastToFill(newest, DRAWN_AT_FIRST * window.innerHeight));
    idsBefore.current = ids;
  }
  const tailStart = ids.length - TAIL - origin;
  const isFollowed = useThreadViewportStore({ optional: true }) !== null;
  return (
    <TextWindowContext value={isFollowed ? transcript.store : undefined}>
      {ids.length > 0 && FIRST_MESSAGE}
      {chunks.map((chunk) => (
        // Only the last two can hold messages of the end.
        <Chunk
          key={chunk.key}
          chunk={chunk}
          isSearched={searched.has(chunk.key)}
          tailStart={Math.max(chunk.start, Math.min(tailStart, chunk.start + chunk.ids.length))}
          {...transcript}
        />
      ))}
    </TextWindowContext>
  );
}
