import { DAY_MS, type WorkSession } from '../../contracts';
import type { StoreOf } from '../storage/stores';

/** What the cleanup knows of sessions beyond their records. It is kept on the disk, beside the settings. */
export class CleanupMemory {
  readonly #store: StoreOf<'session-cleanup'>;
  #lastUserMessageAt: Readonly<Record<string, number>>;
  #restored: Readonly<Record<string, boolean>>;
  #lastDayInUse: Readonly<Record<string, number>>;

  constructor(store: StoreOf<'session-cleanup'>) {
    this.#store = store;
    ({
      lastUserMessageAt: this.#lastUserMessageAt,
      restored: this.#restored,
      lastDayInUse: this.#lastDayInUse,
    } = store.snapshot());
  }

  /** When the session last changed or was in use, such as open in a window. */
  lastUsedAt({ id, updatedAt }: WorkSession): number {
    return Math.max(updatedAt, this.#lastDayInUse[id] ?? 0);
  }

  /** Only the day is kept, so that a session that stays in use is not written down every minute. */
  noteInUse(sessions: readonly WorkSession[], now: number): void {
    const day = Math.ceil(now / DAY_MS) * DAY_MS;
    const news = sessions.filter(({ id }) => this.#lastDayInUse[id] !== day);
    if (news.length === 0) return;
    this.#save({ lastDayInUse: { ...this.#lastDayInUse, ...Object.fromEntries(news.map(({ id }) => [id, day])) } });
  }

  userActivityAt({ id, createdAt, updatedAt }: WorkSession): number {
    return Math.max(createdAt, this.#lastUserMessageAt[id] ?? updatedAt);
  }

  userWrote(sessionId: string, time: number): void {
    this.#save({ lastUserMessageAt: { ...this.#lastUserMessageAt, [sessionId]: time } });
  }

  /** Whether the person took the session back out of the archive, and the agent has not worked there since. */
  isRestored(sessionId: string): boolean {
    return this.#restored[sessionId] === true;
  }

  /** Answers whether that is news. */
  setRestored(sessionId: string, isRestored: boolean): boolean {
    if (this.isRestored(sessionId) === isRestored) return false;
    const { [sessionId]: _before, ...others } = this.#restored;
    this.#save({ restored: isRestored ? { ...others, [sessionId]: true } : others });
    return true;
  }

  /** Fixes the time of sessions in which the person never wrote, and forgets all that are no longer known. */
  settle(sessions: readonly WorkSession[], known: ReadonlySet<string>): void {
    const newcomers = sessions.filter(({ id }) => this.#lastUserMessageAt[id] === undefined && known.has(id));
    const isAnyGone = Object.keys({ ...this.#lastUserMessageAt, ...this.#restored, ...this.#lastDayInUse }).some(
      (id) => !known.has(id),
    );
    if (newcomers.length === 0 && !isAnyGone) return;
    const keep = <Value>(record: Readonly<Record<string, Value>>) =>
      Object.fromEntries(Object.entries(record).filter(([id]) => known.has(id)));
    const firstTimes = Object.fromEntries(newcomers.map(({ id, updatedAt }) => [id, updatedAt]));
    this.#save({
      lastUserMessageAt: { ...keep(this.#lastUserMessageAt), ...firstTimes },
      restored: keep(this.#restored),
      lastDayInUse: keep(this.#lastDayInUse),
    });
  }

  #save(change: {
    lastUserMessageAt?: Record<string, number>;
    restored?: Record<string, boolean>;
    lastDayInUse?: Record<string, number>;
  }): void {
    this.#store.set(change);
    this.#lastUserMessageAt = change.lastUserMessageAt ?? this.#lastUserMessageAt;
    this.#restored = change.restored ?? this.#restored;
    this.#lastDayInUse = change.lastDayInUse ?? this.#lastDayInUse;
  }
}
