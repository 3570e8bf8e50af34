import { appendFileSync, existsSync, mkdirSync, readdirSync, readFileSync, rmSync, statSync, utimes } from 'node:fs';
import { join } from 'node:path';
import { isDeepStrictEqual } from 'node:util';
import type { AgentMessage } from '@vorn/agent-client';
import { returnWaste } from '../smallHeap';
import { fileProblems } from './fileProblems';
import { isUnwritten, keepFile } from './keptFiles';
import { applyEntry, readMessage, writeEntry, writeMessage } from './messageJournal';
import type { JournalEntry } from './messageJournal';
import { type FolderMove, withMovedPaths } from './movedPaths';

const ENDING = '.jsonl';

/** What nobody has asked for in so long lies on the disk alone. */
const FORGET_MS = 10_000;
/** V8 would keep the room of so many messages until others need it. */
const MANY_MESSAGES = 500;

/** What a prompt's answer has changed is told after each step, and may name thousands of files each time. */
const MOST_NEWS_BYTES = 16 * 1024 * 1024;

const isFinished = ({ info }: AgentMessage) => info.role === 'user' || info.time.completed !== undefined;

/** The messages of one session: a file each, read when somebody asks for it. */
export class SessionMessages {
  readonly #folder: string;
  /** Oldest first: the ids sort by time. */
  readonly #ids: string[];
  readonly #loaded = new Map<string, AgentMessage>();
  /** How much was added to each file since its lines were drawn together. */
  readonly #news = new Map<string, number>();
  #forgetting: NodeJS.Timeout | undefined;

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

  /** The last sign of the newest message, without a look into it. */
  get writtenAt(): number {
    const newest = this.#ids.at(-1);
    return (newest && statSync(this.#path(newest), { throwIfNoEntry: false })?.mtimeMs) || 0;
  }

  /** What comes from the disk has ended, one way or another. */
  get isBeingAnswered(): boolean {
    return [...this.#loaded.values()].some((message) => !isFinished(message));
  }

  get(messageID: string): AgentMessage | undefined {
    return this.#loaded.get(messageID) ?? (this.#ids.includes(messageID) ? this.#read([messageID])[0] : undefined);
  }

  /** Each is read only when it is its turn. */
  *newestFirst(ids = this.ids): Generator<AgentMessage, void> {
    for (const id of ids.toReversed()) yield* this.#read([id]);
  }

  findLast(isWanted: (message: AgentMessage) => boolean): AgentMessage | undefined {
    for (const message of this.newestFirst()) if (isWanted(message)) return message;
    return undefined;
  }

  after(messageID: string): AgentMessage[] {
    return this.#read(this.#ids.filter((id) => id > messageID));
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
    const line = writeEntry(entry);
    const news = (this.#news.get(messageID) ?? 0) + line.length;
    this.#news.set(messageID, news);
    if (news > MOST_NEWS_BYTES) this.settle(messageID);
    else this.#save(messageID, () => appendFileSync(this.#path(messageID), line));
    return message;
  }

  insert(message: AgentMessage): void {
    this.#keep(message.info.id, message);
    this.settle(message.info.id);
  }

  /** What was said stays word for word. */
  movePaths(move: FolderMove): void {
    for (const message of this.newestFirst([...this.#ids])) {
      const { info, parts } = message;
      const moved = {
        info: withMovedPaths(info, move),
        parts: parts.map((part) => ('text' in part ? part : withMovedPaths(part, move))),
      };
      if (!isDeepStrictEqual(moved, message)) this.insert(moved);
    }
  }

  /** Draws the lines of a message together. */
  settle(messageID: string): void {
    this.#news.delete(messageID);
    if (this.#loaded.has(messageID)) this.#save(messageID);
  }

  /** Keeps in the time of its file that the message is being written, also while nothing comes. So does the newest, which waits. */
  touch(messageID: string): void {
    const now = new Date();
    for (const id of new Set([messageID, ...this.#ids.slice(-1)])) utimes(this.#path(id), now, now, () => {});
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
    if (isFinished(message)) this.#forgetLater();
  }

  #read(ids: readonly string[]): AgentMessage[] {
    this.#forgetLater();
    return ids.map((id) => this.#loaded.get(id) ?? this.#load(id)).filter((message) => message !== undefined);
  }

  #load(messageID: string): AgentMessage | undefined {
    const path = this.#path(messageID);
    try {
      const message = readMessage(readFileSync(path, 'utf8'), () => Math.round(statSync(path).mtimeMs));
      if (message) this.#loaded.set(messageID, message);
      return message;
    } catch (error) {
      fileProblems.add(`The agent can't read "${path}". A message is missing.`, error);
      return undefined;
    }
  }

  #forgetLater(): void {
    this.#forgetting ??= setTimeout(() => this.#forget(), FORGET_MS).unref();
    this.#forgetting.refresh();
  }

  /** What is still being written, or was not written for want of room, is nowhere else. */
  #forget(): void {
    const count = this.#loaded.size;
    for (const [id, message] of this.#loaded) {
      if (isFinished(message) && !isUnwritten(this.#path(id))) this.#loaded.delete(id);
    }
    if (count - this.#loaded.size > MANY_MESSAGES) void returnWaste();
  }

  #path(messageID: string): string {
    return join(this.#folder, messageID + ENDING);
  }
}
