import { createHash } from 'node:crypto';
import { mkdir, readFile, rm } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { createQueue, ifMissing } from '@vorn/kernel';
import { replaceFile } from '@vorn/kernel/files';
import { noteWidth, withoutLastWidth } from '../../shared/writtenWidth';
import { withoutUnusedShells } from '../text/beginBelow';
import { filterTerminalReplies } from '../text/filterTerminalReplies';
import { HISTORY_MAX_BYTES, trimTerminalHistory } from '../text/terminalHistory';

export interface TerminalKey {
  sessionId: string;
  terminalId: string;
}

/** Output that never pauses is on the disk after this at the latest. */
const LONGEST_WAIT_MS = 2000;
/** Widths that follow each other sooner are those of one resize. */
const RESIZE_MS = 1000;

export function historyFile(storageFolder: string, { sessionId, terminalId }: TerminalKey): string {
  const name = createHash('sha256').update(`${sessionId}\0${terminalId}`).digest('hex');
  return join(storageFolder, 'history', `${name}.log`);
}

/** The history on disk, or undefined where none was ever written. */
export async function readHistory(file: string): Promise<string | undefined> {
  const text = await readFile(file, 'utf8').catch(ifMissing(undefined));
  return text === undefined ? undefined : withoutUnusedShells(trimTerminalHistory(text));
}

interface TerminalHistoryOptions {
  file: string;
  text: string;
  /** How long the output has to pause before it is written. */
  pauseMs: number;
  onWriteFailed(error: unknown): void;
}

/** What a terminal has shown, in memory and on disk. */
export class TerminalHistory {
  readonly #options: TerminalHistoryOptions;
  #text: string;
  /** The width of the screen for which the end of the text was written. */
  #columns: number | undefined;
  #notedAt = -Infinity;
  /** The unfinished escape sequence at the end of the output. */
  #pending = '';
  #timer: NodeJS.Timeout | undefined;
  #unsavedSince: number | undefined;
  readonly #inOrder = createQueue();

  constructor(options: TerminalHistoryOptions) {
    this.#options = options;
    this.#text = options.text;
  }

  get text(): string {
    this.#text = trimTerminalHistory(this.#text);
    return this.#text;
  }

  /** `columns` is how wide the screen is that the output was written for. */
  append(output: string, columns = this.#columns): void {
    const { text, pending } = filterTerminalReplies(this.#pending, output);
    this.#pending = pending;
    if (!text) return;
    if (columns !== undefined && columns !== this.#columns) this.#noteWidth(columns);
    this.#text += text;
    // Trimming takes milliseconds: not with each piece of a long output.
    if (this.#text.length > 2 * HISTORY_MAX_BYTES) this.#text = trimTerminalHistory(this.#text);
    this.#saveSoon();
  }

  /** While a pane is resized its program draws again and again: of all those widths the last one counts. */
  #noteWidth(columns: number): void {
    const isResizing = Date.now() - this.#notedAt < RESIZE_MS;
    this.#text = noteWidth(isResizing ? withoutLastWidth(this.#text) : this.#text, columns);
    this.#columns = columns;
    this.#notedAt = Date.now();
  }

  clear(): void {
    this.#notedAt = -Infinity;
    this.#text = '';
    this.#pending = '';
    this.#columns = undefined;
  }

  #saveSoon(): void {
    clearTimeout(this.#timer);
    this.#unsavedSince ??= Date.now();
    const wait = Math.min(this.#options.pauseMs, this.#unsavedSince + LONGEST_WAIT_MS - Date.now());
    this.#timer = setTimeout(() => void this.save().catch(this.#options.onWriteFailed), Math.max(0, wait));
  }

  /** Writes the whole history now. */
  save(): Promise<void> {
    this.#forgetTimer();
    return this.#inOrder(async () => {
      const { file } = this.#options;
      await mkdir(dirname(file), { recursive: true });
      await replaceFile(file, this.text, { mode: 0o600, fsync: false });
    });
  }

  delete(): Promise<void> {
    this.#forgetTimer();
    return this.#inOrder(() => rm(this.#options.file, { force: true }));
  }

  #forgetTimer(): void {
    clearTimeout(this.#timer);
    this.#unsavedSince = undefined;
  }
}
