interface SharedStorage {
  getItem(key: string): string | null;
  setItem(key: string, value: string): void;
  removeItem(key: string): void;
}

/** What all windows have together. */
const sharedStorage = () => (globalThis as { localStorage?: SharedStorage }).localStorage;

const PREFIX = 'left-by-panes:';

/**
 * What the views of panes leave for the next ones: another tab covers a pane, or its session is left for a while. A long
 * day opens many panes, so only what was kept last is remembered. Under a `name` it is there in all windows, for a pane
 * that moves to another one; then it has to be plain data.
 */
export class PaneMemory<Left> {
  #left = new Map<string, Left>();
  readonly #limit: number;
  readonly #key: string | undefined;

  constructor(limit: number, name?: string) {
    this.#limit = limit;
    this.#key = name && PREFIX + name;
  }

  recall(pane: string): Left | undefined {
    this.#learn();
    return this.#left.get(pane);
  }

  keep(pane: string, left: Left): void {
    this.#learn();
    this.#left.delete(pane);
    if (left !== undefined) this.#left.set(pane, left);
    const [oldest] = this.#left.keys();
    if (this.#left.size > this.#limit && oldest !== undefined) this.#left.delete(oldest);
    if (!this.#key) return;
    try {
      sharedStorage()?.setItem(this.#key, JSON.stringify([...this.#left]));
    } catch {
      // A storage that is full leaves it to this window.
    }
  }

  /** Another window may have kept something since. */
  #learn(): void {
    const shared = this.#key && sharedStorage()?.getItem(this.#key);
    if (shared) this.#left = new Map(JSON.parse(shared) as [string, Left][]);
  }
}

/** For the main window, which begins anew with the program. */
export function forgetSharedPanes(): void {
  const storage = sharedStorage();
  for (const key of Object.keys(storage ?? {})) if (key.startsWith(PREFIX)) storage?.removeItem(key);
}
