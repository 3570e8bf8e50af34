import { useSyncExternalStore } from 'react';

const KEY = 'vorn.domain-map.visible';

/** Whether the right sidebar offers the map. All windows share the choice. */
export class DomainMapVisibilityStore {
  readonly #storage: Storage | undefined;
  readonly #listeners = new Set<() => void>();
  current = false;

  constructor(storage: Storage | undefined) {
    this.#storage = storage;
  }

  load(): boolean {
    let stored: string | null | undefined;
    try {
      stored = this.#storage?.getItem(KEY);
    } catch {
      // A storage that refuses counts as empty.
    }
    this.#change(stored === 'true');
    return this.current;
  }

  set(isVisible: boolean): void {
    try {
      if (isVisible) this.#storage?.setItem(KEY, 'true');
      else this.#storage?.removeItem(KEY);
    } catch {
      // It holds for this window all the same.
    }
    this.#change(isVisible);
  }

  /** Follows the other windows. Answers what ends that. */
  followOtherWindows(): () => void {
    const onStorage = ({ key }: StorageEvent) => {
      if (key === KEY || key === null) this.load();
    };
    addEventListener('storage', onStorage);
    return () => removeEventListener('storage', onStorage);
  }

  subscribe = (listener: () => void): (() => void) => {
    this.#listeners.add(listener);
    return () => void this.#listeners.delete(listener);
  };

  #change(isVisible: boolean): void {
    if (isVisible === this.current) return;
    this.current = isVisible;
    for (const listener of this.#listeners) listener();
  }
}

function windowStorage(): Storage | undefined {
  try {
    return localStorage;
  } catch {
    return undefined;
  }
}

export const mapVisibility = new DomainMapVisibilityStore(windowStorage());

export const useDomainMapVisible = (): boolean =>
  useSyncExternalStore(mapVisibility.subscribe, () => mapVisibility.current);
