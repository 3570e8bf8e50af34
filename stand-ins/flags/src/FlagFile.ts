import { readFileSync, unwatchFile, watchFile } from 'node:fs';

/** Often enough for a change to arrive within a second. */
const LOOK_EVERY_MS = 200;

/** A flag as the client reads it. A newer version replaces an older one. */
type FlagState = { value: unknown; version: number };

/** The values in a JSON file, as they are now. */
export class FlagFile {
  readonly #path: string;
  readonly #onChange: () => void;
  #text: string | undefined;
  #version = 0;
  flags: Readonly<Record<string, FlagState>> = {};

  constructor(path: string, onChange: () => void) {
    this.#path = path;
    this.#onChange = onChange;
    this.#read();
    watchFile(path, { interval: LOOK_EVERY_MS }, this.#read);
  }

  close(): void {
    unwatchFile(this.#path, this.#read);
  }

  readonly #read = (): void => {
    try {
      const text = readFileSync(this.#path, 'utf8');
      if (text === this.#text) return;
      const values = Object.entries(JSON.parse(text) as Record<string, unknown>);
      this.#text = text;
      this.#version += 1;
      this.flags = Object.fromEntries(values.map(([id, value]) => [id, { value, version: this.#version }]));
      this.#onChange();
    } catch (error) {
      // Someone may be in the middle of writing it.
      console.error(`${this.#path} cannot be read; the values before it hold:`, (error as Error).message);
    }
  };
}
