/*
 * Forks a chat on the server, hides the fork while it is half made, and removes it if something
 * goes wrong. A hold covers the fork until it has its rules and its note. A fork that is to go
 * stays in a stored list until its deletion succeeds, and one whose request failed is searched for
 * in the server's chats at growing intervals. Each hydration starts the search and the deletions
 * again, and a disconnection leaves both to the next one.
 */
import { setTimeout as delay } from 'node:timers/promises';
import { KernelError, messageOf, type PluginStorage } from '@vorn/kernel';
import type { ChatRecord } from '../../../../contracts';
import type { ChatEntries } from '../chatActivity';
import type { ChatClient } from '../ChatClient';
import type { ChatInfo } from '../chatInfo';
import { type ChatsHost, deletedEvent } from '../ChatsHost';
import { serverCall } from '../serverCall';
import { ForkHolds } from './ForkHolds';
import { forkTitle } from './forkTexts';
import { type LostFork, LostForks } from './LostForks';
import { type UnfinishedFork, UnfinishedForksStore } from './UnfinishedForksStore';

const MAX_RETRY_DELAY_MS = 30_000;

/** A period in which the server can be asked, until the signal fires. */
interface ServerPeriod {
  client: ChatClient;
  signal: AbortSignal;
}

/** Forks chats so that a fork is seen only when it is ready, and leaves none behind that never will be. */
export class ChatForks {
  readonly #host: ChatsHost;
  readonly #retryDelayMs: number;
  readonly #holds = new ForkHolds();
  readonly #unfinished: UnfinishedForksStore;
  readonly #lost: LostForks;
  /**
   * Undefined while disconnected: the search stops, and a fork found then is recorded but not yet
   * deleted.
   */
  #period?: ServerPeriod | undefined;
  #isRetrying = false;
  /**
   * The deletion under way and the period it belongs to, so that a second call in that period can
   * join it.
   */
  #cleanUp?: { signal: AbortSignal; done: Promise<void> } | undefined;

  constructor(host: ChatsHost, storage: Pick<PluginStorage, 'kv'>, retryDelayMs: number) {
    this.#host = host;
    this.#retryDelayMs = retryDelayMs;
    this.#unfinished = new UnfinishedForksStore(storage);
    this.#lost = new LostForks({
      // A chat that a hold has named or that awaits deletion is already accounted for, and must
      // not be taken for a lost fork.
      isTaken: (id) => this.#holds.hasNamed(id) || this.#unfinished.has(id),
      onFound: (fork) => void this.#discardFound(fork),
      onSettled: () => host.publish({ withActivity: true }),
    });
  }

  /** The chats without forks that are in progress or failed. */
  visible(chats: ChatEntries): ChatEntries {
    const visible = this.#holds.visible(chats);
    const unfinished = new Set(this.#unfinished.list().map(({ id }) => id));
    return unfinished.size === 0 ? visible : new Map([...visible].filter(([id]) => !unfinished.has(id)));
  }

  /** Deletes a chat that nobody is to see as soon as the server can be asked again, also after a restart. */
  deleteLater(chat: UnfinishedFork): void {
    this.#unfinished.add(chat);
  }

  /** A chat that was made anew while a fork is under way. */
  onCreated(id: string): void {
    this.#holds.spare(id);
  }

  async fork(parent: ChatRecord, messageId: string, client: ChatClient, directory: string): Promise<ChatRecord> {
    const { store } = this.#host;
    // Read before anything is made, so that a failure here leaves nothing to clean up.
    const permission = await serverCall("read the chat's permissions", client.getChatPermission(directory, parent.id));
    // The ids from before the request: a fork whose answer got lost can only be a chat that is not
    // among them.
    const known = new Set(store.chats.keys());
    const hold = this.#holds.begin(parent.workSessionId, known);
    let isLost = false;
    let forkId: string;
    try {
      const title = forkTitle(store.chats.get(parent.id)?.info?.title ?? parent.title);
      const request = client.forkChat(directory, parent.id, messageId);
      const fork = await serverCall('fork the chat', request).catch(async (error: unknown) => {
        // Set before the error travels on, so that `finally` knows whether the hold must outlive
        // this call.
        isLost = await this.#look({ directory, workSessionId: parent.workSessionId, title, known, hold }, client);
        throw error;
      });
      forkId = fork.id;
      hold.narrow(fork.id);
      if (permission.length > 0) await this.#copyPermission({ id: fork.id, directory }, client, permission);
      // A missing note only warrants a warning, whereas missing rules end the fork.
      await client.recordForkHandoff(directory, fork.id).catch((error: unknown) => {
        this.#host.warn(`Could not hand fork ${fork.id} its note: ${messageOf(error)}`);
      });
      // Has to precede the publication in `finally`, or the record could not be read back below.
      store.addInfos([fork]);
    } finally {
      // Released before publishing, so that this very publication shows the fork. One still being
      // looked for stays held.
      if (!isLost) hold.release();
      this.#host.publish({ withActivity: true });
    }
    const record = this.#host.published(forkId);
    if (!record) throw new KernelError('INTERNAL', 'The forked chat could not be read back.');
    return record;
  }

  /** The server's chats were read. */
  onHydrated(period: ServerPeriod): void {
    // Set first, so that a fork found while settling can be deleted at once.
    this.#period = period;
    try {
      this.#lost.settle(this.#knownInfos());
    } catch (error) {
      this.#host.warn(`Could not settle lost forks: ${messageOf(error)}`);
    }
    void this.#retryLostForks();
    void this.#deleteUnfinishedForks(period);
  }

  onDisconnected(): void {
    this.#period = undefined;
  }

  #knownInfos(): ChatInfo[] {
    return [...this.#host.store.chats.values()].flatMap(({ info }) => info ?? []);
  }

  /** A fork without its parent's rules could do what the user forbade: it is removed again. */
  async #copyPermission(
    fork: UnfinishedFork,
    client: ChatClient,
    permission: Awaited<ReturnType<ChatClient['getChatPermission']>>,
  ): Promise<void> {
    const copy = async () => {
      // Recorded before the update: if the program stops in between, the fork is deleted after the
      // next start instead of staying without its rules. A failure to record it is handled like a
      // failed update.
      this.#unfinished.add(fork);
      await client.updateChat(fork.directory, fork.id, { permission });
    };
    try {
      await serverCall("apply the chat's permissions", copy());
    } catch (error) {
      await this.#discard(fork, client);
      throw error;
    }
    // Only now is the fork worth keeping. Were the entry to stay, the next clean-up would delete
    // it.
    this.#unfinished.remove(fork.id);
  }

  // --- forks whose request failed -----------------------------------------------------------------------------------

  /** Answers whether the fork is still looked for. */
  async #look(fork: LostFork, client: ChatClient): Promise<boolean> {
    this.#lost.add(fork);
    // Stays undefined when the server does not answer, which is different from an empty list. In
    // that case the fork is settled only if the chats already in the store include it.
    let infos: ChatInfo[] | undefined;
    try {
      infos = await client.listChats();
    } catch (error) {
      this.#host.warn(`Could not look for a fork whose request failed: ${messageOf(error)}`);
    }
    // Without an answer of the server, that nothing is known proves nothing.
    if (infos || this.#lost.find(fork, this.#knownInfos())) this.#lost.settle(infos ?? this.#knownInfos(), [fork]);
    void this.#retryLostForks();
    return this.#lost.has(fork);
  }

  async #retryLostForks(): Promise<void> {
    // One loop serves all lost forks, so a second must not start beside it.
    if (this.#isRetrying) return;
    this.#isRetrying = true;
    // The wait doubles up to the limit: from 1000 ms it goes 2000, 4000, 8000, 16000, then stays
    // at 30000.
    for (
      let wait = this.#retryDelayMs;
      this.#lost.isWaiting && this.#period;
      wait = Math.min(wait * 2, MAX_RETRY_DELAY_MS)
    ) {
      const { client, signal } = this.#period;
      // Resolves to the given false when the time is up, and rejects when the signal fires, which
      // becomes true and ends the loop.
      const isOver = await delay(wait, false, { signal }).catch(() => true);
      if (isOver) break;
      try {
        this.#lost.settle(await client.listChats());
      } catch (error) {
        this.#host.warn(`Could not look for a fork whose request failed: ${messageOf(error)}`);
      }
    }
    this.#isRetrying = false;
  }

  /**
   * Even if the fork cannot be recorded, its deletion is still tried while the server can be
   * asked.
   */
  async #discardFound(fork: UnfinishedFork): Promise<void> {
    try {
      this.#unfinished.add(fork);
    } catch (error) {
      this.#host.warn(`Could not record the unfinished fork ${fork.id}: ${messageOf(error)}`);
    }
    if (this.#period) await this.#discard(fork, this.#period.client);
  }

  // --- forks that are to be deleted ---------------------------------------------------------------------------------

  async #discard({ id, directory }: UnfinishedFork, client: ChatClient): Promise<void> {
    try {
      await client.deleteChat(directory, id);
    } catch (error) {
      this.#host.warn(`Could not delete the unfinished fork ${id}: ${messageOf(error)}`);
      // The entry stays in the list, so the next hydration tries again. Nothing is thrown, so
      // callers can go on to report their own error.
      return;
    }
    this.#unfinished.remove(id);
    this.#host.store.apply(deletedEvent(id));
  }

  #deleteUnfinishedForks(period: ServerPeriod): Promise<void> {
    if (this.#cleanUp?.signal === period.signal) return this.#cleanUp.done;
    const run = async () => {
      try {
        // A fork whose rules are just being copied is in the list too, but its hold shows that it
        // is still in the making.
        const forks = this.#unfinished.list().filter(({ id }) => !this.#holds.holds(id));
        const { chats } = this.#host.store;
        // Chats that the store does not have need no request; their entries are simply dropped.
        for (const { id } of forks) if (!chats.get(id)?.info) this.#unfinished.remove(id);
        const left = forks.filter(({ id }) => chats.get(id)?.info);
        if (left.length === 0) return;
        await Promise.all(left.map((fork) => this.#discard(fork, period.client)));
        // Once the period is over, what this run knows may be outdated, so it no longer publishes.
        if (!period.signal.aborted) this.#host.publish({ withActivity: true });
      } catch (error) {
        this.#host.warn(`Could not clean up unfinished forks: ${messageOf(error)}`);
      }
    };
    const done = run().finally(() => {
      // A newer period may have put its own run here, which an older one finishing late must not
      // clear.
      if (this.#cleanUp?.done === done) this.#cleanUp = undefined;
    });
    this.#cleanUp = { signal: period.signal, done };
    return done;
  }
}
