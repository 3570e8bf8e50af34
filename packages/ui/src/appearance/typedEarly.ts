declare global {
  var takeTypedEarly: (() => KeyboardEvent[]) | undefined;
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
