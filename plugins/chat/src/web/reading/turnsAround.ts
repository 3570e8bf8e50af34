interface Message {
  id: string;
  role: string;
}

/** Where each turn begins: with the person's prompt, the first one with whatever comes first. */
function turnStarts(messages: readonly Message[]): number[] {
  return messages.flatMap(({ role }, index) => (role === 'user' || index === 0 ? [index] : []));
}

export interface TurnRange {
  /** The messages from `start` on, before `end`. */
  start: number;
  end: number;
  hasEarlier: boolean;
  hasLater: boolean;
}

/** The turn of a message with as many turns before and after it as are wanted. */
export function turnsAround(
  messages: readonly Message[],
  messageId: string,
  { before, after }: { before: number; after: number },
): TurnRange {
  const starts = turnStarts(messages);
  const index = messages.findIndex(({ id }) => id === messageId);
  const turn = starts.findLastIndex((start) => start <= index);
  const [first, last] = [Math.max(0, turn - before), turn + after + 1];
  return {
    start: starts[first] ?? 0,
    end: starts[last] ?? messages.length,
    hasEarlier: first > 0,
    hasLater: starts[last] !== undefined,
  };
}
