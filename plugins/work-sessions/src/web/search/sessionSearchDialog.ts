/*
 * Holds whether the search is open and tells its listeners when that changes.
 */
import { Listeners } from '@vorn/kernel';

/** Whether this window shows its search. */
export interface SessionSearchDialog {
  readonly isOpen: boolean;
  set(isOpen: boolean): void;
  toggle(): void;
  subscribe(listener: () => void): () => void;
}

export function createSessionSearchDialog(onError: (error: unknown) => void): SessionSearchDialog {
  const listeners = new Listeners(onError);
  let isOpen = false;
  const set = (next: boolean) => {
    // Setting the same value again notifies nobody.
    if (next === isOpen) return;
    isOpen = next;
    listeners.notify();
  };
  return {
    // A getter, since a plain property would keep the value from the time of creation.
    get isOpen() {
      return isOpen;
    },
    set,
    toggle: () => set(!isOpen),
    subscribe: (listener) => listeners.add(listener) as () => void,
  };
}
