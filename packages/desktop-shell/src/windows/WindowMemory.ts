/*
 * Reads the file once, when the object is made, and answers each recall from a map after that. A
 * changed window goes into the map at once and to the disk later, so a recall right after
 * `remember` sees the new value while the write is still pending.
 */
import { readFileSync } from 'node:fs';
import { rename, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { WindowBounds, WindowState } from '../DesktopShell';

export interface RememberedWindow {
  bounds: WindowBounds;
  state: WindowState;
}

/** Where the windows stood last time, by name, in one file. */
export class WindowMemory {
  readonly #windows: Map<string, RememberedWindow>;
  /**
   * Saves run one after another, because they all write the same `.new` file first.
   */
  #saveQueue = Promise.resolve();

  static of(dataFolder: string): WindowMemory {
    return new WindowMemory(join(dataFolder, 'windows.json'));
  }

  constructor(private readonly file: string) {
    this.#windows = new Map(Object.entries(readWindows(file)));
  }

  recall(name: string): RememberedWindow | undefined {
    return this.#windows.get(name);
  }

  remember(name: string, window: RememberedWindow): Promise<void> {
    // Nothing to write, but the caller still gets the queue and can wait for a save under way.
    if (JSON.stringify(this.#windows.get(name)) === JSON.stringify(window)) return this.#saveQueue;
    this.#windows.set(name, window);
    // A lost position is no reason to trouble anyone.
    this.#saveQueue = this.#saveQueue.then(() => this.#save()).catch(() => {});
    return this.#saveQueue;
  }

  async #save() {
    // Written beside the real file and then renamed, so a write that breaks off halfway leaves the
    // earlier one whole.
    await writeFile(`${this.file}.new`, JSON.stringify(Object.fromEntries(this.#windows)));
    await rename(`${this.file}.new`, this.file);
  }
}

const STATES: readonly unknown[] = ['normal', 'maximized', 'fullscreen'] satisfies WindowState[];

/** Somebody may have edited the file, and the browser takes no other bounds and states. */
const isUsable = ({ bounds, state }: RememberedWindow) =>
  STATES.includes(state) && [bounds.left, bounds.top, bounds.width, bounds.height].every(Number.isInteger);

function readWindows(file: string): Record<string, RememberedWindow> {
  try {
    const windows = Object.entries(JSON.parse(readFileSync(file, 'utf8')) as Record<string, RememberedWindow>);
    return Object.fromEntries(windows.filter(([, window]) => isUsable(window)));
  } catch {
    // No file yet, or one that is not JSON: nothing is remembered.
    return {};
  }
}
