import type { ChildProcess } from 'node:child_process';
import { createInterface, type Interface } from 'node:readline';
import { stripVTControlCharacters } from 'node:util';

const MAX_LINES = 50;
const MAX_CHARACTERS = 8192;

/** Keeps what the server writes while it starts, in case it fails. */
export class StartupStderrCollector {
  readonly #stderr: ChildProcess['stderr'];
  readonly #reader: Interface | null;
  readonly #lines: string[] = [];
  #length = 0;
  #isFull = false;

  constructor({ stderr }: ChildProcess) {
    this.#stderr = stderr;
    this.#reader = stderr && createInterface({ input: stderr });
    this.#reader?.on('line', (line) => this.#keep(line));
  }

  get text(): string {
    return stripVTControlCharacters(this.#lines.join('\n')).trim();
  }

  /** Later output is read and dropped, or the server would stop at a full pipe. */
  stop(): void {
    this.#reader?.close();
    this.#stderr?.resume();
  }

  #keep(line: string): void {
    this.#isFull ||= this.#lines.length >= MAX_LINES || this.#length >= MAX_CHARACTERS;
    if (this.#isFull) return;
    this.#lines.push(line);
    this.#length += line.length;
  }
}
