import type { ExportedMessageRepository, ThreadMessage } from '@assistant-ui/react';
import { useMemo, useReducer, useRef, useState } from 'react';
import { wholeMessage } from '../messages/DistantMessage';
import { lastToFill } from '../messages/textHeight';

const FEWEST = 6;
/** The newest messages fill the window so many times: what is near the end of a chat is drawn as soon as it shows. */
const WINDOWS = 3;
/**
 * So many can be new at most. Each takes memory and, with every word that streams in, time. In a chat that stays open all
 * day there would be thousands.
 */
const MOST = 60;

type Messages = readonly ThreadMessage[];
const NONE: Messages = [];

/** What shows messages of a thread. */
type MessageView = 'transcript' | 'reader';
type IsWanted = (messageId: string) => boolean;

/** Gives the thread those of the earlier messages that a view wants, until it is called again. */
export type ShowMessages = (view: MessageView, isWanted: IsWanted) => void;

/**
 * Where the newest messages begin: with the one that has been their first, or with the last prompts. A reply never comes
 * without its prompt, even when that is heard of later.
 */
export function startOfNewest(
  messages: readonly { message: Pick<ThreadMessage, 'id' | 'role'> }[],
  firstId: string | undefined,
  fewest: number,
): number {
  const latest = Math.max(0, messages.length - fewest);
  const start = Math.max(
    0,
    messages.findLastIndex(({ message }, index) => index <= latest && message.role === 'user'),
  );
  const known = messages.findIndex(({ message }) => message.id === firstId);
  return known < 0 || messages.length - known > MOST ? start : Math.min(known, start);
}

/** The turns of which a message is wanted, whole: what stands under a message also looks at those around it. */
export function turnsWith<Message extends Pick<ThreadMessage, 'id' | 'role'>>(
  messages: readonly Message[],
  isWanted: IsWanted,
): Message[] {
  const turns: Message[][] = [];
  for (const message of messages) {
    const turn = turns.at(-1);
    if (turn && message.role !== 'user') turn.push(message);
    else turns.push([message]);
  }
  return turns.filter((turn) => turn.some(({ id }) => isWanted(id))).flat();
}

/**
 * The chat kit looks at every message that it has whenever a word streams in, and takes long to take in many. So it gets
 * the newest ones, and of those before them the few that somebody looks at.
 */
export function useNewestMessages({ headId, messages }: ExportedMessageRepository) {
  const firstId = useRef<string>(undefined);
  const fewest = useRef(FEWEST);
  if (firstId.current === undefined) {
    const filling = lastToFill(
      messages.slice(-MOST).map(({ message }) => message),
      WINDOWS * window.innerHeight,
    );
    fewest.current = Math.max(FEWEST, filling.length);
  }
  const start = startOfNewest(messages, firstId.current, fewest.current);
  firstId.current = messages[start]?.message.id;

  const before = useRef(NONE);
  const isSame =
    before.current.length === start && before.current.every((message, index) => message === messages[index]?.message);
  if (!isSame) before.current = messages.slice(0, start).map(({ message }) => message);
  const earlier = before.current;

  const [views] = useState(() => new Map<MessageView, IsWanted>());
  const [request, ask] = useReducer((count: number) => count + 1, 0);
  const recalled = useMemo(
    () => {
      const wanted = [...views.values()];
      const shown = turnsWith(earlier, (id) => wanted.some((isWanted) => isWanted(id)));
      return shown.length > 0 ? shown.map(wholeMessage) : NONE;
    },
    // oxlint-disable-next-line react-hooks/exhaustive-deps -- With each request a view wants others.
    [earlier, views, request],
  );
  const repository = useMemo<ExportedMessageRepository>(() => {
    const shown = [...recalled, ...messages.slice(start).map(({ message }) => wholeMessage(message))];
    return {
      headId: headId ?? null,
      messages: shown.map((message, index) => ({ message, parentId: shown[index - 1]?.id ?? null })),
    };
  }, [headId, messages, start, recalled]);

  const [showMessages] = useState((): ShowMessages => (view, isWanted) => {
    views.set(view, isWanted);
    ask();
  });
  return { repository, earlier, recalledCount: recalled.length, showMessages };
}
