import type { ExportedMessageRepository, ThreadMessage } from '@assistant-ui/react';
import { useMemo, useRef, useState } from 'react';

const FEWEST = 30;

/**
 * Where the messages begin that the kit gets: with the one it has had as its first, or with the newest prompts. A reply
 * never comes without its prompt, even when that is heard of later.
 */
export function startOfNewest(
  messages: readonly { message: Pick<ThreadMessage, 'id' | 'role'> }[],
  firstId: string | undefined,
): number {
  const latest = Math.max(0, messages.length - FEWEST);
  const start = Math.max(
    0,
    messages.findLastIndex(({ message }, index) => index <= latest && message.role === 'user'),
  );
  const known = messages.findIndex(({ message }) => message.id === firstId);
  return known < 0 ? start : Math.min(known, start);
}

/**
 * The chat kit looks at every message that it has whenever a word streams in. So it gets the newest ones, and earlier
 * ones once somebody comes near them.
 */
export function useNewestMessages({ headId, messages }: ExportedMessageRepository) {
  const firstId = useRef<string>(undefined);
  const [, setShownFrom] = useState<string>();
  const start = startOfNewest(messages, firstId.current);
  firstId.current = messages[start]?.message.id;

  const before = useRef<readonly ThreadMessage[]>([]);
  const isSame =
    before.current.length === start && before.current.every((message, index) => message === messages[index]?.message);
  if (!isSame) before.current = messages.slice(0, start).map(({ message }) => message);

  const newest = useMemo<ExportedMessageRepository>(
    () => ({
      headId: headId ?? null,
      messages: messages.slice(start).map((entry, index) => (index === 0 ? { ...entry, parentId: null } : entry)),
    }),
    [headId, messages, start],
  );
  const all = useRef(messages);
  all.current = messages;
  const [showFrom] = useState(() => (id: string) => {
    const indexOf = (wanted: string | undefined) => all.current.findIndex(({ message }) => message.id === wanted);
    // Several may ask at once: they get what the earliest one needs.
    if (indexOf(id) >= indexOf(firstId.current)) return;
    firstId.current = id;
    setShownFrom(id);
  });
  return { newest, earlier: before.current, showFrom };
}
