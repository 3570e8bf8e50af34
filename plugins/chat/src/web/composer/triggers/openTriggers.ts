import { createValue } from '@vorn/kernel';
import { createContext, useContext, useState } from 'react';

/** Which popovers of a composer are open, and whether they have anything to choose. */
export class OpenTriggers {
  readonly #open = new Map<string, { hasEntries: boolean }>();
  /** Whether somebody has written since the field was shown: a draft that is only there opens nothing. */
  readonly isWriting = createValue(false);

  set(char: string, state: { hasEntries: boolean } | undefined): void {
    if (state) this.#open.set(char, state);
    else this.#open.delete(char);
  }

  /** Open, and with something to choose. */
  get isOffering(): boolean {
    return [...this.#open.values()].some(({ hasEntries }) => hasEntries);
  }

  /** Open, but with nothing in it: keys then do what they do without it. */
  get isEmpty(): boolean {
    const states = [...this.#open.values()];
    return states.length > 0 && states.every(({ hasEntries }) => !hasEntries);
  }
}

export const OpenTriggersContext = createContext<OpenTriggers | undefined>(undefined);

export function useOpenTriggers(): OpenTriggers {
  const shared = useContext(OpenTriggersContext);
  const [own] = useState(() => new OpenTriggers());
  return shared ?? own;
}
