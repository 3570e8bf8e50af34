/*
 * Remembers when each session was last looked at and hands that out as a snapshot that is
 * replaced, never changed in place. Changes are written to storage as one whole record, and reload
 * takes in what another window wrote there. lastVisitedAt reads a snapshot and falls back to the
 * times of a session's chats.
 */
import { Listeners } from '@vorn/kernel';
import type { WorkSession } from '@vorn/plugin-work-sessions/contracts';

export const LAST_VISITED_KEY = 'vorn.workbench.last-visited:v1';
const LEGACY_KEY = 'vorn-ui:thread-last-visited:v1';

type Times = Readonly<Record<string, number>>;

export interface LastVisited {
  readonly sessions: Times;
  /** Taken over once from the time when chats were visited, not sessions. */
  readonly originChats: Times;
}

/**
 * Stored data may have any shape, so entries that aren't finite numbers are dropped: { a: 5, b:
 * '7', c: null } becomes { a: 5 }.
 */
const timesOf = (value: unknown): Times =>
  typeof value === 'object' && value !== null
    ? Object.fromEntries(Object.entries(value).filter(([, time]) => Number.isFinite(time)))
    : {};

/**
 * A missing entry, broken JSON and a storage that throws all end as undefined, so the caller has
 * one case to handle.
 */
function readJson(storage: Storage, key: string): Record<string, unknown> | undefined {
  try {
    const value: unknown = JSON.parse(storage.getItem(key) ?? '');
    return typeof value === 'object' && value !== null ? (value as Record<string, unknown>) : undefined;
  } catch {
    return undefined;
  }
}

/** When the person last looked at each session. Without storage it remembers until the window closes. */
export class LastVisitedStore {
  readonly #storage: Storage | undefined;
  readonly #listeners = new Listeners();
  #visited: LastVisited;

  constructor(storage?: Storage) {
    this.#storage = storage;
    this.#visited = this.#load();
  }

  readonly snapshot = (): LastVisited => this.#visited;

  readonly subscribe = (listener: () => void): (() => void) => {
    return this.#listeners.add(listener);
  };

  reload(): void {
    this.#visited = this.#load();
    this.#notify();
  }

  /** Times only move forward. */
  mark(sessionId: string, time: number): void {
    const { sessions, originChats } = this.#visited;
    // An equal or earlier time returns before saving and notifying. -Infinity lets a first time of
    // 0 through.
    if ((sessions[sessionId] ?? -Infinity) >= time) return;
    this.#visited = { sessions: { ...sessions, [sessionId]: time }, originChats };
    this.#save();
    this.#notify();
  }

  /** The session is no more. */
  forget(sessionId: string): void {
    const { [sessionId]: _, ...sessions } = this.#visited.sessions;
    this.#visited = { ...this.#visited, sessions };
    this.#save();
  }

  #load(): LastVisited {
    // In the constructor nothing is remembered yet, so the store starts empty; a later reload
    // without storage keeps what it has.
    if (!this.#storage) return this.#visited ?? { sessions: {}, originChats: {} };
    const stored = readJson(this.#storage, LAST_VISITED_KEY);
    if (stored) return { sessions: timesOf(stored.sessions), originChats: timesOf(stored.originChats) };
    // Reached while no record can be read under the new key. The field is set before #save, which
    // writes that field; once saved, the new record is found first.
    this.#visited = { sessions: {}, originChats: timesOf(readJson(this.#storage, LEGACY_KEY)) };
    this.#save();
    return this.#visited;
  }

  #save(): void {
    try {
      this.#storage?.setItem(LAST_VISITED_KEY, JSON.stringify(this.#visited));
    } catch {
      // The window goes on with what it knows.
    }
  }

  #notify(): void {
    this.#listeners.notify();
  }
}

export function lastVisitedAt(
  { sessions, originChats }: LastVisited,
  { id, chatIds }: Pick<WorkSession, 'id' | 'chatIds'>,
): number | undefined {
  // Chats without a time are dropped. With times 5 and 9 the result is 9, but the session's own
  // time wins even when it is earlier.
  const times = chatIds.flatMap((chatId) => originChats[chatId] ?? []);
  return sessions[id] ?? (times.length > 0 ? Math.max(...times) : undefined);
}
