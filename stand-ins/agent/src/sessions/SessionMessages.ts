import { appendFileSync, existsSync, mkdirSync, readdirSync, readFileSync, rmSync, statSync, utimes } from 'node:fs';
import { join } from 'node:path';
import type { AgentMessage } from '@vorn/agent-client';
import { fileProblems } from './fileProblems';
import { keepFile } from './keptFiles';
import { applyEntry, readMessage, writeEntry, writeMessage } from './messageJournal';
import type { JournalEntry } from './messageJournal';

const ENDING = '.jsonl';

/** The messages of one session: a file each, read when first asked for. */
export class SessionMessages {
  readonly #folder: string;
  /** Oldest first: the ids sort by time. */
  readonly #ids: string[];
  readonly #loaded = new Map<string, AgentMessage>();

  constructor(folder: string) {
    this.#folder = folder;
    if (!existsSync(folder)) mkdirSync(folder);
    this.#ids = readdirSync(folder)
      .filter((name) => name.endsWith(ENDING))
      .map((name) => name.slice(0, -ENDING.length))
      .toSorted();
  }

  get ids(): readonly string[] {
    return this.#ids;
  }

  get(messageID: string): AgentMessage | undefined {
    const known = this.#loaded.get(messageID);
    if (known || !this.#ids.includes(messageID)) return known;
    const path = this.#path(messageID);
    try {
      const message = readMessage(readFileSync(path, 'utf8'), Math.round(statSync(path).mtimeMs));
      if (message) this.#loaded.set(messageID, message);
      return message;
    } catch (error) {
      fileProblems.add(`The agent can't read "${path}". A message is missing.`, error);
      return undefined;
    }
  }

  all(): AgentMessage[] {
    return this.#read(this.#ids);
  }

  /** The newest messages before a given one, oldest first, and whether there are older ones. */
  page(limit: number, before?: string): { messages: AgentMessage[]; hasOlder: boolean } {
    const ids = before === undefined ? this.#ids : this.#ids.filter((id) => id < before);
    return { messages: this.#read(ids.slice(-limit)), hasOlder: ids.length > limit };
  }

  record(messageID: string, entry: JournalEntry): AgentMessage {
    const message = applyEntry(this.get(messageID), entry);
    this.#keep(messageID, message);
    this.#save(messageID, () => appendFileSync(this.#path(messageID), writeEntry(entry)));
    return message;
  }

  insert(message: AgentMessage): void {
    this.#keep(message.info.id, message);
    this.settle(message.info.id);
  }

  /** Draws the lines of a finished message together. */
  settle(messageID: string): void {
    if (this.#loaded.has(messageID)) this.#save(messageID);
  }

  /** Keeps in the time of its file that the message is being written, also while nothing comes. */
  touch(messageID: string): void {
    const now = new Date();
    utimes(this.#path(messageID), now, now, () => {});
  }

  remove(messageID: string): void {
    this.#loaded.delete(messageID);
    this.#ids.splice(this.#ids.indexOf(messageID), 1);
    rmSync(this.#path(messageID), { force: true });
  }

  #save(messageID: string, write?: () => void): void {
    const text = () => {
      const message = this.#loaded.get(messageID);
      return message && writeMessage(message);
    };
    keepFile(this.#path(messageID), text, write);
  }

  #keep(messageID: string, message: AgentMessage): void {
    if (!this.#loaded.has(messageID) && !this.#ids.includes(messageID)) {
      this.#ids.push(messageID);
      this.#ids.sort();
    }
    this.#loaded.set(messageID, message);
  }

  #read(ids: readonly string[]): AgentMessage[] {
    return ids.map((id) => this.get(id)).filter((message) => message !== undefined);
  }

  #path(messageID: string): string {
    return join(this.#folder, messageID + ENDING);
  }
}
