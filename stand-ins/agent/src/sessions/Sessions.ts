import { existsSync, mkdirSync, readdirSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import type {
  AgentMessage,
  AgentMessageInfo,
  AgentPart,
  AgentSession,
  ReasoningPart,
  SessionModelUsage,
  TextPart,
} from '@vorn/agent-client';
import type { EventHub } from '../events/EventHub';
import { notFound } from '../http/errors';
import { createId, timeOfId } from '../ids';
import { readJsonIfThere } from './files';
import { keepFile } from './keptFiles';
import { rememberUse } from './modelUsage';
import { type FolderMove, withMovedPaths } from './movedPaths';
import { SessionMessages } from './SessionMessages';

/** How many sessions keep their messages in memory. */
const LOADED_SESSIONS = 40;

export type SessionRecord = AgentSession & {
  /** The agents that a subagent works for, up to that of the person's own chat: it may do no more than any of them. */
  callers?: string[];
  /** What answers had used that are gone, of each model. */
  usedByRemoved?: SessionModelUsage['models'];
  /**
   * With the state of the files before the session was reverted, and right after. Of files without a state, those whose
   * edits were taken back, with the modes of those that are gone.
   */
  revert?: AgentSession['revert'] & {
    snapshot?: string;
    reverted?: string;
    edited?: { file: string; mode?: number }[];
  };
};

export type ReadableMessages = Omit<SessionMessages, 'record' | 'insert' | 'settle' | 'touch' | 'remove'>;

type NewSession = Pick<SessionRecord, 'directory' | 'title'> & Partial<Omit<SessionRecord, 'id' | 'time'>>;
type SessionChanges = Partial<Omit<SessionRecord, 'id' | 'directory' | 'parentID' | 'callers'>>;

const isSameButForTime = (one: SessionRecord | undefined, other: SessionRecord): boolean =>
  one !== undefined && JSON.stringify({ ...one, time: null }) === JSON.stringify({ ...other, time: null });

/** All sessions and their messages. What changes is on disk before anyone is told. */
export class Sessions {
  readonly #folder: string;
  readonly #events: EventHub;
  #records: Map<string, SessionRecord> | undefined;
  /** In the order of their last use. */
  readonly #messages = new Map<string, SessionMessages>();

  constructor(folder: string, events: EventHub) {
    this.#folder = folder;
    this.#events = events;
  }

  list(): SessionRecord[] {
    return [...this.#allRecords().values()];
  }

  find(sessionID: string): SessionRecord | undefined {
    return this.#allRecords().get(sessionID);
  }

  get(sessionID: string): SessionRecord {
    const record = this.find(sessionID);
    if (!record) throw notFound('Session', sessionID);
    return record;
  }

  /** The session that a subagent works for in the end; of others, the session itself. */
  rootOf(sessionID: string): SessionRecord {
    const record = this.get(sessionID);
    return record.parentID && this.find(record.parentID) ? this.rootOf(record.parentID) : record;
  }

  childrenOf(sessionID: string): SessionRecord[] {
    return this.list().filter(({ parentID }) => parentID === sessionID);
  }

  create(fields: NewSession): SessionRecord {
    const now = Date.now();
    const record = { ...fields, id: createId('ses'), time: { created: now, updated: now } };
    mkdirSync(join(this.#folder, record.id), { recursive: true });
    this.#store(record);
    this.#events.publish(record.directory, 'session.created', { info: record });
    return record;
  }

  update(sessionID: string, changes: SessionChanges = {}): SessionRecord {
    const record = this.get(sessionID);
    const time = { ...record.time, ...changes.time, updated: Math.max(Date.now(), record.time.updated) };
    const updated = { ...record, ...changes, time };
    this.#store(updated);
    this.#events.publish(record.directory, 'session.updated', { info: updated });
    return updated;
  }

  /**
   * Has the session, and those that its subagents worked in, go on where a folder is by now. The record comes last: until it
   * names the new place, all of this can be done again.
   */
  move(sessionID: string, move: FolderMove): void {
    for (const child of this.childrenOf(sessionID)) this.move(child.id, move);
    this.#messagesOf(sessionID).movePaths(move);
    const record = withMovedPaths(this.get(sessionID), move);
    this.#store(record);
    this.#events.publish(record.directory, 'session.updated', { info: record });
  }

  /** Removes the session and those that its subagents worked in. */
  remove(sessionID: string): void {
    const record = this.get(sessionID);
    for (const child of this.childrenOf(sessionID)) this.remove(child.id);
    this.#allRecords().delete(sessionID);
    this.#messages.delete(sessionID);
    // Without its record the session is gone, whatever a sudden end leaves of the rest.
    rmSync(this.#recordPath(sessionID), { force: true });
    rmSync(join(this.#folder, sessionID), { recursive: true, force: true });
    this.#events.publish(record.directory, 'session.deleted', { sessionID, info: record });
  }

  /** What lies there goes with the session. */
  folderOf(sessionID: string): string {
    return join(this.#folder, sessionID);
  }

  /** The id and the time of the session's next message: after all others, also once the clock was set back. */
  nextMessage(sessionID: string): Pick<AgentMessageInfo, 'id'> & { time: { created: number } } {
    const created = this.#nextTime(sessionID);
    return { id: createId('msg', created), time: { created } };
  }

  messages(sessionID: string): ReadableMessages {
    return this.#messagesOf(sessionID);
  }

  putInfo(info: AgentMessageInfo): void {
    const messages = this.#messagesOf(info.sessionID);
    messages.record(info.id, { info });
    if (info.role === 'assistant' && info.time.completed !== undefined) messages.settle(info.id);
    this.#events.publish(this.get(info.sessionID).directory, 'message.updated', { info });
  }

  putPart(part: AgentPart): void {
    this.#messagesOf(part.sessionID).record(part.messageID, { part });
    this.#events.publish(this.get(part.sessionID).directory, 'message.part.updated', { part });
  }

  /** Tells of the end of a text that has grown. */
  appendText({ sessionID, messageID, id: partID, text }: TextPart | ReasoningPart, delta: string): void {
    this.#messagesOf(sessionID).record(messageID, { delta: [partID, delta] });
    const piece = { field: 'text', delta, offset: text.length - delta.length } as const;
    this.#events.publish(this.get(sessionID).directory, 'message.part.delta', {
      sessionID,
      messageID,
      partID,
      ...piece,
    });
  }

  /** The message is still being written. After a sudden end that tells how long the turn has lasted. */
  touch({ sessionID, id }: AgentMessageInfo): void {
    this.#messages.get(sessionID)?.touch(id);
  }

  removePart({ sessionID, messageID, id: partID }: AgentPart): void {
    this.#messagesOf(sessionID).record(messageID, { removed: partID });
    this.#events.publish(this.get(sessionID).directory, 'message.part.removed', { sessionID, messageID, partID });
  }

  removeMessages(sessionID: string, messageIDs: readonly string[]): void {
    const messages = this.#messagesOf(sessionID);
    const record = this.get(sessionID);
    const usedByRemoved = rememberUse(record.usedByRemoved, messages.newestFirst(messageIDs));
    for (const messageID of messageIDs) messages.remove(messageID);
    this.#store({ ...record, usedByRemoved });
    for (const messageID of messageIDs) {
      this.#events.publish(record.directory, 'message.removed', { sessionID, messageID });
    }
  }

  /** Writes the messages into a session under new ids, without a word to anyone. */
  copyMessages(messages: readonly AgentMessage[], sessionID: string): void {
    const time = this.#nextTime(sessionID, Math.max(0, ...messages.map(({ info }) => info.time.created)));
    const newIds = new Map(messages.map(({ info }) => [info.id, createId('msg', time)]));
    for (const { info, parts } of messages) {
      const messageID = newIds.get(info.id)!;
      const parent = info.role === 'assistant' ? { parentID: newIds.get(info.parentID) ?? info.parentID } : {};
      this.#messagesOf(sessionID).insert({
        info: { ...info, ...parent, id: messageID, sessionID },
        parts: parts.map((part) => ({ ...part, id: createId('prt'), messageID, sessionID })),
      });
    }
  }

  #allRecords(): Map<string, SessionRecord> {
    if (this.#records) return this.#records;
    mkdirSync(this.#folder, { recursive: true });
    const records = readdirSync(this.#folder)
      .map((id) => readJsonIfThere<SessionRecord>(this.#recordPath(id), this.#sparePath(id)))
      .filter((record) => record !== undefined);
    return (this.#records = new Map(records.map((record) => [record.id, record])));
  }

  /** No message is newer than its session: from that a client knows how to name the next prompt. */
  #nextTime(sessionID: string, newest = timeOfId(this.#messagesOf(sessionID).ids.at(-1) ?? '')): number {
    const record = this.get(sessionID);
    const updated = Math.max(Date.now(), record.time.updated + 1, newest + 1);
    this.#store({ ...record, time: { ...record.time, updated } });
    return updated;
  }

  #store(record: SessionRecord): void {
    const known = this.#allRecords().get(record.id);
    this.#allRecords().set(record.id, record);
    // An agent whose program was killed still ends its turns while the next one is up. What that one deletes meanwhile
    // must not come back.
    if (!existsSync(join(this.#folder, record.id))) return;
    const text = () => JSON.stringify(this.find(record.id));
    keepFile(this.#recordPath(record.id), text);
    const spare = this.#sparePath(record.id);
    if (!isSameButForTime(known, record) || !existsSync(spare)) keepFile(spare, text);
  }

  #messagesOf(sessionID: string): SessionMessages {
    this.get(sessionID);
    const messages = this.#messages.get(sessionID) ?? new SessionMessages(join(this.#folder, sessionID, 'messages'));
    this.#messages.delete(sessionID);
    this.#messages.set(sessionID, messages);
    if (this.#messages.size > LOADED_SESSIONS) this.#forgetOldest();
    return messages;
  }

  /** A session that is being answered stays: read again, its unfinished message would count as broken off. */
  #forgetOldest(): void {
    for (const [sessionID, messages] of this.#messages) {
      if (messages.isBeingAnswered) continue;
      this.#messages.delete(sessionID);
      return;
    }
  }

  #recordPath(sessionID: string): string {
    return join(this.#folder, sessionID, 'session.json');
  }

  /** Takes the place of a damaged record: by that alone the messages are found. */
  #sparePath(sessionID: string): string {
    return join(this.#folder, sessionID, 'session.spare.json');
  }
}
