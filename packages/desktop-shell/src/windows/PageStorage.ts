import { giveBackStorage } from '#page';
import { chown, rename, stat, writeFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import type { DevToolsSession } from '../browser/DevToolsPipe';
import { scriptOf } from '../scripts/scriptOf';

/** A full disk has room again at some time. */
const RETRY_MS = 2000;
/** Pages change something again and again. */
const TELL_AGAIN_MS = 60_000;

/**
 * What pages keep in `localStorage`. Chromium writes it to the disk seconds or minutes later, and not at all when it is
 * killed or has to end soon. So a file of the shell's own has it at once, and the next start gives it back.
 */
export class PageStorage {
  readonly #file: string;
  /** What has ever changed, by key; null where it was removed. */
  readonly #values: Map<string, string | null>;
  #saving: Promise<void> | undefined;
  #isGivenBack = false;
  #hasChanged = false;
  #retry: NodeJS.Timeout | undefined;
  /** Whether something has changed since a failure was last looked at. */
  #isNews = false;
  #toldAt = -Infinity;

  constructor(
    dataFolder: string,
    private readonly origin: string,
    readStore: (file: string) => Record<string, unknown>,
    private readonly onFailure: (error: unknown) => void,
  ) {
    this.#file = join(dataFolder, 'page-storage.json');
    const isValue = (entry: [string, unknown]): entry is [string, string | null] =>
      typeof entry[1] === 'string' || entry[1] === null;
    this.#values = new Map(Object.entries(readStore(this.#file)).filter(isValue));
  }

  /** Only the first page may lack something: all of them share the storage. What is sent to it later finds this done. */
  async giveBack(session: DevToolsSession): Promise<void> {
    if (this.#isGivenBack) return;
    this.#isGivenBack = true;
    if (this.#values.size === 0) return;
    await session.send('Runtime.evaluate', { expression: scriptOf(giveBackStorage, Object.fromEntries(this.#values)) });
  }

  /** Keeps what a window's page changes from now on. */
  async follow(session: DevToolsSession): Promise<void> {
    const keep = (
      { storageKey, isLocalStorage }: { storageKey?: string; isLocalStorage: boolean },
      change: () => void,
    ) => {
      if (!isLocalStorage || storageKey !== `${this.origin}/`) return;
      change();
      this.#isNews = true;
      this.#saveSoon();
    };
    session.on('DOMStorage.domStorageItemAdded', ({ storageId, key, newValue }) =>
      keep(storageId, () => this.#values.set(key, newValue)),
    );
    session.on('DOMStorage.domStorageItemUpdated', ({ storageId, key, newValue }) =>
      keep(storageId, () => this.#values.set(key, newValue)),
    );
    session.on('DOMStorage.domStorageItemRemoved', ({ storageId, key }) =>
      keep(storageId, () => this.#values.set(key, null)),
    );
    session.on('DOMStorage.domStorageItemsCleared', ({ storageId }) =>
      keep(storageId, () => {
        for (const key of this.#values.keys()) this.#values.set(key, null);
      }),
    );
    await session.send('DOMStorage.enable');
  }

  /** Once everything is on the disk. */
  async settled(): Promise<void> {
    await this.#saving;
  }

  #saveSoon() {
    this.#hasChanged = true;
    this.#saving ??= this.#save();
  }

  async #save(): Promise<void> {
    while (this.#hasChanged) {
      this.#hasChanged = false;
      clearTimeout(this.#retry);
      try {
        await writeFile(`${this.#file}.new`, JSON.stringify(Object.fromEntries(this.#values)), { mode: 0o600 });
        if (process.getuid?.() === 0) await this.#keepOwner();
        await rename(`${this.#file}.new`, this.#file);
      } catch (error) {
        this.#retry = setTimeout(() => this.#saveSoon(), RETRY_MS).unref();
        this.#tell(error);
      }
    }
    this.#saving = undefined;
  }

  #tell(error: unknown) {
    const now = performance.now();
    const isDue = this.#isNews && now - this.#toldAt >= TELL_AGAIN_MS;
    this.#isNews = false;
    if (!isDue) return;
    this.#toldAt = now;
    this.onFailure(error);
  }

  /** One start with `sudo` must not take the file from the person, whom Chromium then leaves without a storage, too. */
  async #keepOwner() {
    const { uid, gid } = await stat(dirname(this.#file));
    // Not every disk knows owners.
    await chown(`${this.#file}.new`, uid, gid).catch(() => {});
  }
}
