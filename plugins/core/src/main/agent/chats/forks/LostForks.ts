import type { ChatInfo } from '../chatInfo';
import { type ForkHold, isStampedFor } from './ForkHolds';

/** A fork that the server may have made although the request for it failed. */
export interface LostFork {
  directory: string;
  workSessionId: string | null;
  title: string;
  /** The chats that were there before. */
  known: ReadonlySet<string>;
  hold: ForkHold;
}

interface LostForksOptions {
  /** Whether the chat belongs to another fork. */
  isTaken: (id: string) => boolean;
  /** Called with the fork when it was found. */
  onFound: (fork: { id: string; directory: string }) => void;
  onSettled: () => void;
}

const MAX_MISSES = 1;

/** Looks for lost forks among the server's chats, at most twice for each. */
export class LostForks {
  readonly #options: LostForksOptions;
  readonly #misses = new Map<LostFork, number>();

  constructor(options: LostForksOptions) {
    this.#options = options;
  }

  get isWaiting(): boolean {
    return this.#misses.size > 0;
  }

  add(fork: LostFork): void {
    this.#misses.set(fork, 0);
  }

  has(fork: LostFork): boolean {
    return this.#misses.has(fork);
  }

  find(fork: LostFork, infos: readonly ChatInfo[]): ChatInfo | undefined {
    return infos
      .filter(
        (info) =>
          info.parentId === null &&
          info.directory === fork.directory &&
          info.title === fork.title &&
          !fork.known.has(info.id) &&
          !this.#options.isTaken(info.id) &&
          isStampedFor(info, fork.workSessionId),
      )
      .reduce<ChatInfo | undefined>(
        (first, info) => (first && first.createdAt <= info.createdAt ? first : info),
        undefined,
      );
  }

  /** Goes once through the forks, which are all that are waited for unless some are named. */
  settle(infos: readonly ChatInfo[], forks: readonly LostFork[] = [...this.#misses.keys()]): void {
    let hasSettled = false;
    for (const fork of forks) {
      const misses = this.#misses.get(fork) ?? 0;
      const found = this.find(fork, infos);
      if (!found && misses < MAX_MISSES) {
        this.#misses.set(fork, misses + 1);
        continue;
      }
      this.#misses.delete(fork);
      if (found) this.#options.onFound({ id: found.id, directory: fork.directory });
      fork.hold.release();
      hasSettled = true;
    }
    if (hasSettled) this.#options.onSettled();
  }
}
