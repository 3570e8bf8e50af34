import { createHash } from 'node:crypto';
import { readdirSync, readFileSync } from 'node:fs';
import { mkdir, rm } from 'node:fs/promises';
import { join } from 'node:path';
import { messageOf, type PluginSdk } from '@vorn/kernel';
import { replaceFile } from '@vorn/kernel/files';
import { warnOfUnsavedWords } from '@vorn/plugin-shell/contracts';
import { z } from 'zod';
import { UnsavedText } from '../../contracts';
import { explainFailure } from '../documents/entryPaths';

/** A full disk has room again at some time. */
const RETRY_MS = 2000;

const StoredText = z.object({ pane: z.string(), text: UnsavedText });

/** Nothing where there is no folder, or it is closed to the person: whoever writes there learns why. */
function namesIn(folder: string): string[] {
  try {
    return readdirSync(folder);
  } catch {
    return [];
  }
}

/** Unsaved texts by their pane, each also in a file of its own: what was typed outlives the program, however it ends. */
export class StoredTexts extends Map<string, UnsavedText> {
  readonly #folder: string;
  readonly #sdk: PluginSdk;
  readonly #changed = new Set<string>();
  #writing: Promise<void> | undefined;
  /** The panes whose texts could not be written. */
  readonly #failed = new Set<string>();
  #retry: NodeJS.Timeout | undefined;

  constructor(folder: string, sdk: PluginSdk) {
    super();
    this.#folder = folder;
    this.#sdk = sdk;
    for (const name of namesIn(folder)) {
      if (!name.endsWith('.json')) continue;
      try {
        const { pane, text } = StoredText.parse(JSON.parse(readFileSync(join(folder, name), 'utf8')));
        super.set(pane, text);
      } catch (error) {
        sdk.logger.warn(`Could not read the unsaved text in ${name}`, error);
      }
    }
  }

  override set(pane: string, text: UnsavedText): this {
    super.set(pane, text);
    this.#write(pane);
    return this;
  }

  override delete(pane: string): boolean {
    const isKnown = super.delete(pane);
    if (isKnown) this.#write(pane);
    return isKnown;
  }

  /** Once everything is on the disk. Answers whether that took it. */
  async settled(): Promise<boolean> {
    await this.#writing;
    return this.#failed.size === 0;
  }

  #writeFailed(): void {
    this.#retry = undefined;
    for (const pane of this.#failed) this.#write(pane);
  }

  #tell(error: unknown): void {
    this.#sdk.logger.warn('Could not keep the unsaved text of a file', error);
    warnOfUnsavedWords(this.#sdk, messageOf(explainFailure(error)));
  }

  #write(pane: string): void {
    this.#changed.add(pane);
    this.#writing ??= this.#writeChanged();
  }

  async #writeChanged(): Promise<void> {
    // What changes meanwhile comes up again, with its newest text.
    for (const pane of this.#changed) {
      this.#changed.delete(pane);
      const text = this.get(pane);
      const file = join(this.#folder, `${createHash('sha256').update(pane).digest('hex').slice(0, 32)}.json`);
      try {
        await mkdir(this.#folder, { recursive: true, mode: 0o700 });
        if (text) await replaceFile(file, JSON.stringify({ pane, text }), { mode: 0o600 });
        else await rm(file, { force: true });
        this.#failed.delete(pane);
      } catch (error) {
        if (this.#failed.size === 0) this.#tell(error);
        this.#failed.add(pane);
      }
    }
    this.#writing = undefined;
    if (this.#retry || this.#failed.size === 0) return;
    this.#retry = setTimeout(() => this.#writeFailed(), RETRY_MS).unref();
  }
}
