/** What was written in the picture of a field, and which part of it was selected: where the caret stood, at least. */
export interface FirstWords {
  before: string;
  selected: string;
  after: string;
}

declare global {
  var takeTypedEarly: (() => KeyboardEvent[]) | undefined;
  var takeFirstWords: (() => FirstWords | undefined) | undefined;
}

/**
 * Keeps what is typed from the window's first moment on: whoever sees it begins to write. The page holds this function as
 * text (`pageHead`), so it uses nothing else.
 */
function keepTypedEarly(): void {
  const typed: KeyboardEvent[] = [];
  const listening = new AbortController();
  const { signal } = listening;
  addEventListener('keydown', (event) => void typed.push(event), { signal });
  globalThis.takeTypedEarly = () => {
    listening.abort();
    return typed.splice(0);
  };
  // Something else has the keyboard.
  addEventListener('focusin', globalThis.takeTypedEarly, { signal });
}

export const typedEarlyScript = `(${keepTypedEarly.toString()})()`;

/** The keys that were pressed before there was a place for them. The page keeps no more from then on. */
export const takeTypedEarly = (): KeyboardEvent[] => globalThis.takeTypedEarly?.() ?? [];

/** What was typed behind a key that may lead elsewhere: the pane that it opens takes these keys. Answers what ends that. */
export function offerTyped(take: () => KeyboardEvent[]): () => void {
  const before = globalThis.takeTypedEarly;
  const offer = () => [...(before?.() ?? []), ...take()];
  globalThis.takeTypedEarly = offer;
  return () => {
    if (globalThis.takeTypedEarly === offer) globalThis.takeTypedEarly = before;
  };
}

export const hasFirstWords = (): boolean => globalThis.takeFirstWords !== undefined;

/** What was written in the first picture, as soon as that has gone, and once. */
export const takeFirstWords = (): FirstWords | undefined => globalThis.takeFirstWords?.();
