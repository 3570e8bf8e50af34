import { isDeepStrictEqual } from 'node:util';
import {
  type ChatEntries,
  type ChatEntry,
  type ChatEvent,
  chatIdOf,
  IDLE,
  isSameInfo,
  isWorking,
  needsAttention,
  reduceChatActivity,
  statusFromSnapshot,
} from './chatActivity';
import type { ChatInfo } from './chatInfo';

export interface PendingRequest {
  id: string;
  sessionID: string;
}

/** What the server listed when it was asked. Each part is missing when nothing answered, incomplete when not all did. */
export interface ActivitySnapshot {
  statuses?: { byChat: Readonly<Record<string, { type?: unknown }>>; complete: boolean } | undefined;
  permissions?: { requests: readonly PendingRequest[]; complete: boolean } | undefined;
  questions?: { requests: readonly PendingRequest[]; complete: boolean } | undefined;
  /** By chat: the folder in whose listing it was found. */
  directories: Readonly<Record<string, string>>;
}

const PENDING_LISTS = ['pendingPermissionIds', 'pendingQuestionIds'] as const;
type PendingList = (typeof PENDING_LISTS)[number];

/**
 * What is known of every chat. Events are the newest word; a reading of the server, which takes time, never undoes what
 * events said while it ran.
 */
export class ChatStore {
  readonly #now: () => number;
  #chats: ChatEntries = new Map();
  #epoch = 0;
  readonly #changedAt = new Map<string, number>();
  /** Chats that are gone. The agent still ends their turns, and late answers may list them. */
  readonly #deleted = new Set<string>();
  readonly #held = new Map<string, ChatEvent[]>();
  readonly #resolved: Record<PendingList, Set<string>> = {
    pendingPermissionIds: new Set(),
    pendingQuestionIds: new Set(),
  };

  /** Of the chats whose turns ended before the program started nothing else is known yet. */
  constructor(now: () => number, endedBefore: readonly [chatId: string, completedAt: number][] = []) {
    this.#now = now;
    this.#chats = new Map(endedBefore.map(([id, completedAt]) => [id, { activity: { ...IDLE, completedAt } }]));
  }

  get chats(): ChatEntries {
    return this.#chats;
  }

  /** Counts the changes that events made. */
  get epoch(): number {
    return this.#epoch;
  }

  /** Until the answer is called, what happens to the chat and its subagents is no news, unless they are deleted. */
  hold(chatId: string): () => void {
    const events: ChatEvent[] = [];
    this.#held.set(chatId, events);
    return () => {
      this.#held.delete(chatId);
      for (const event of events) this.apply(event);
    };
  }

  /** Answers whether the event changed anything. */
  apply(event: ChatEvent): boolean {
    const chatId = chatIdOf(event);
    if (chatId !== undefined && this.#deleted.has(chatId)) return false;
    if (chatId !== undefined && this.#held.size > 0 && event.type !== 'session.deleted') {
      const holder = ancestorChain(this.#chats, chatId).find((id) => this.#held.has(id));
      if (holder !== undefined) {
        this.#held.get(holder)?.push(event);
        return false;
      }
    }
    if (chatId !== undefined && event.type === 'session.deleted') this.#deleted.add(chatId);
    const before = chatId === undefined ? undefined : this.#chats.get(chatId);
    const chats = reduceChatActivity(this.#chats, event, this.#now());
    if (chats === this.#chats) return false;
    this.#chats = chats;
    this.#epoch++;
    if (chatId === undefined) return true;
    this.#changedAt.set(chatId, this.#epoch);
    const after = chats.get(chatId);
    for (const list of PENDING_LISTS) {
      const pending = after?.activity[list] ?? [];
      for (const id of before?.activity[list] ?? []) if (!pending.includes(id)) this.#resolved[list].add(id);
      for (const id of pending) this.#resolved[list].delete(id);
    }
    return true;
  }

  /** Takes over what a single question to the server answered, unless something newer is known. */
  addInfos(infos: readonly ChatInfo[]): void {
    const chats = new Map(this.#chats);
    for (const info of infos) {
      const entry = chats.get(info.id);
      const isKnown = entry?.info && (entry.info.updatedAt > info.updatedAt || isSameInfo(entry.info, info));
      if (!isKnown && !this.#deleted.has(info.id)) chats.set(info.id, { activity: IDLE, ...entry, info });
    }
    this.#chats = chats;
  }

  /** Takes over the server's list of all root chats, as it was at the epoch. */
  replaceRoots(infos: readonly ChatInfo[], startEpoch: number): void {
    const isTouched = (id: string) => this.#hasChangedSince(id, startEpoch);
    const listed = new Set(infos.map(({ id }) => id));
    const chats = new Map(this.#chats);
    const gone = new Set<string>();
    for (const [id, { info }] of chats) {
      if (info?.parentId === null && !listed.has(id) && !isTouched(id)) gone.add(id);
    }
    for (const parentId of gone) {
      chats.delete(parentId);
      for (const [id, { info }] of chats) if (info?.parentId === parentId) gone.add(id);
    }
    this.#chats = chats;
    this.addInfos(infos.filter(({ id }) => !isTouched(id) || chats.has(id)));
  }

  /**
   * Takes over what the server said of activity, as it was at the epoch. It is outdated only for chats that events
   * changed since: of the others, some event may have been missed.
   */
  hydrateActivity({ statuses, permissions, questions, directories }: ActivitySnapshot, startEpoch: number): void {
    const isStale = (chatId: string) => this.#hasChangedSince(chatId, startEpoch);
    if (this.#epoch === startEpoch) for (const list of PENDING_LISTS) this.#resolved[list].clear();
    const chats = new Map(this.#chats);
    const change = (id: string, change: (entry: ChatEntry) => ChatEntry) => {
      if (this.#deleted.has(id)) return;
      const entry = chats.get(id) ?? { activity: IDLE };
      const next = change(entry);
      if (next !== entry) chats.set(id, next);
    };

    const hydratePending = (list: PendingList, snapshot: ActivitySnapshot['permissions']) => {
      if (!snapshot) return;
      const requested = new Map<string, string[]>();
      for (const { id, sessionID } of snapshot.requests) {
        requested.set(sessionID, [...(requested.get(sessionID) ?? []), id]);
      }
      const waiting = [...chats].filter(([, { activity }]) => activity[list].length > 0).map(([id]) => id);
      for (const chatId of new Set([...requested.keys(), ...waiting])) {
        change(chatId, (entry) => {
          const current = entry.activity[list];
          const listed = requested.get(chatId) ?? [];
          const isNew = (id: string) => !current.includes(id) && !this.#resolved[list].has(id);
          const ids = snapshot.complete && !isStale(chatId) ? listed : [...current, ...listed.filter(isNew)];
          return isDeepStrictEqual(ids, current) ? entry : { ...entry, activity: { ...entry.activity, [list]: ids } };
        });
      }
    };
    hydratePending('pendingPermissionIds', permissions);
    hydratePending('pendingQuestionIds', questions);

    const readStatus = (chatId: string, type: unknown) =>
      change(chatId, (entry) => {
        const activity = statusFromSnapshot(entry.activity, type, this.#now(), isStale(chatId));
        return activity === entry.activity ? entry : { ...entry, activity };
      });
    for (const [chatId, { type }] of Object.entries(statuses?.byChat ?? {})) readStatus(chatId, type);
    if (statuses?.complete) {
      for (const [chatId, { activity }] of chats) {
        const isMissing = isWorking(activity) && !Object.hasOwn(statuses.byChat, chatId);
        if (isMissing && !isStale(chatId)) readStatus(chatId, 'idle');
      }
    }

    for (const [chatId, directory] of Object.entries(directories)) {
      const entry = chats.get(chatId);
      if (entry && entry.directory !== directory) chats.set(chatId, { ...entry, directory });
    }
    this.#chats = chats;
  }

  /** Without a server nothing works and nobody waits for an answer: what was under way is over. */
  resetActivity(): void {
    const active = [...this.#chats].filter(([, { activity }]) => isWorking(activity) || needsAttention(activity));
    if (active.length === 0) return;
    const chats = new Map(this.#chats);
    for (const [id, entry] of active) {
      const { workingSince: _workingSince, ...activity } = entry.activity;
      chats.set(id, { ...entry, activity: { ...activity, ...IDLE, completedAt: this.#now() } });
    }
    this.#chats = chats;
  }

  #hasChangedSince(chatId: string, epoch: number): boolean {
    return (this.#changedAt.get(chatId) ?? 0) > epoch;
  }
}

/** A chat, the chat whose subagent it is, and so on, as far as they are known. */
export function ancestorChain(chats: ChatEntries, chatId: string): string[] {
  const chain = [chatId];
  for (let id: string | null | undefined = chatId; ;) {
    id = chats.get(id)?.info?.parentId;
    if (id === null || id === undefined || chain.includes(id)) return chain;
    chain.push(id);
  }
}

/** The roots of active chats of which nothing is known yet. */
export function missingRoots(chats: ChatEntries): string[] {
  const roots = [...chats]
    .filter(([, { activity }]) => isWorking(activity) || needsAttention(activity))
    .map(([id]) => ancestorChain(chats, id).at(-1) ?? id);
  return [...new Set(roots)].filter((id) => !chats.get(id)?.info);
}
