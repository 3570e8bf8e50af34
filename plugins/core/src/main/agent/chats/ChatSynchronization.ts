/*
 * Holds one event stream open to the agent server for as long as it reports itself ready, and
 * applies what arrives to the host's store, which is then published. A stream carries only news,
 * so with each new one the chat list and an activity snapshot are read as well. The stream is
 * opened before that reading, so that changes during it are heard. `#run` stands for one ready
 * period and `#stream` for the current subscription; both are compared by identity after waiting,
 * so that work left over from an earlier one can't disturb its successor. Waits for completion
 * start only once the stream is connected and hydrated.
 */
import { setTimeout as delay } from 'node:timers/promises';
import { messageOf } from '@vorn/kernel';
import type { ServerConnection, ServerStatus } from '../../../contracts';
import { type ChatEvent, chatIdOf, isWorking, needsAttention } from './chatActivity';
import type { ChatClient } from './ChatClient';
import { missingRoots } from './ChatStore';
import { CompletionWaits } from './CompletionWaits';
import type { ChatsHost } from './ChatsHost';
import type { ChatForks } from './forks/ChatForks';
import { readActivitySnapshot } from './readActivitySnapshot';
import { type UserMessage, UserMessageWatcher } from './UserMessageWatcher';

/**
 * Upper bound for the doubling pause: from 1000 it goes 2000, 4000, 8000, 16000, then stays at
 * 30000.
 */
const MAX_DELAY_MS = 30_000;
const MAX_ROOT_PASSES = 8;
const CONNECT_LIMIT_MS = 1000;

interface SynchronizationOptions {
  host: ChatsHost;
  forks: ChatForks;
  reconnectDelayMs: number;
  onUserMessage: (message: UserMessage) => void;
  /** Told again with each new stream. */
  onFileProblem: (problem: Record<string, unknown>) => void;
  onSaveProblem: (problem: Record<string, unknown>) => void;
  onWorkCompleted: (chatId: string) => void;
  onWorkChanged: () => void;
}

/** One subscription to the server's events. */
interface Stream {
  client: ChatClient;
  connection: ServerConnection;
  signal: AbortSignal;
  isConnected: boolean;
  isHydrated: boolean;
  onConnected: () => void;
}

/** Keeps the store in step with the agent server, through its restarts. */
export class ChatSynchronization {
  readonly #options: SynchronizationOptions;
  readonly #host: ChatsHost;
  readonly #userMessages = new UserMessageWatcher();
  readonly waits: CompletionWaits;
  /**
   * Set from the first ready status until `stop` or a failed connect; while it is set, further
   * ready statuses are ignored.
   */
  #run?: AbortController | undefined;
  #stream?: Stream | undefined;
  /**
   * Ids asked for since the last hydration, whether answered or not, so that one the server can't
   * resolve isn't requested again with every event.
   */
  #triedRoots = new Set<string>();
  #rootFetch?: { signal: AbortSignal; done: Promise<void> } | undefined;

  constructor(options: SynchronizationOptions) {
    this.#options = options;
    this.#host = options.host;
    this.waits = new CompletionWaits({
      published: (chatId) => this.#host.published(chatId),
      server: () => {
        const stream = this.#stream;
        if (!this.#host.isReady() || !stream?.isConnected || !stream.isHydrated) return undefined;
        return { client: stream.client, globalDirectory: stream.connection.globalDirectory };
      },
      onEnded: options.onWorkChanged,
      warn: (sentence) => this.#host.warn(sentence),
    });
  }

  async onServerStatus({ status }: ServerStatus): Promise<void> {
    if (status !== 'ready') return this.stop();
    if (this.#run) return undefined;
    const run = new AbortController();
    this.#run = run;
    try {
      const connection = await this.#host.connect();
      // `stop` may have run while the connection was being made; then no stream may start.
      if (!run.signal.aborted) void this.#runChatStream(connection, run.signal);
    } catch (error) {
      // Lets a later ready status try again, unless a stop and a new run have already taken the
      // place of this one.
      if (this.#run === run) this.#run = undefined;
      this.#host.warn(`Vorn chats unavailable: ${messageOf(error)}`);
    }
    return undefined;
  }

  stop(): void {
    this.waits.cancelAll();
    // Cleared before the abort, so that `#endStream` finds another stream than its own and does
    // not suspend waits again after they were dropped for good.
    this.#stream = undefined;
    this.#options.forks.onDisconnected();
    // Without a run there is nothing to reset, so repeated stops don't publish `ready: false`
    // again.
    if (!this.#run) return;
    this.#run.abort();
    this.#run = undefined;
    this.#host.store.resetActivity();
    this.#host.publish({ ready: false });
  }

  /** Subscribes again and again, until the server goes away. */
  async #runChatStream(connection: ServerConnection, runSignal: AbortSignal): Promise<void> {
    let wait = this.#options.reconnectDelayMs;
    while (!runSignal.aborted) {
      // Ends this attempt alone. If reading the chats fails while the events still flow, the abort
      // in `finally` closes them before the next attempt opens its own stream.
      const attempt = new AbortController();
      const signal = AbortSignal.any([runSignal, attempt.signal]);
      const client = this.#host.clientFor(connection);
      let onConnected = () => {};
      const connected = new Promise<void>((resolve) => (onConnected = resolve));
      const stream: Stream = { client, connection, signal, isConnected: false, isHydrated: false, onConnected };
      this.#stream = stream;
      try {
        const events = this.#pumpChatEvents(stream);
        // A failure while the chats are read must not end the program.
        events.catch(() => {});
        // What happened between the reading and the first event would be missed.
        await Promise.race([connected, events, delay(CONNECT_LIMIT_MS, undefined, { ref: false })]);
        // The connected event did not come within the limit. The chats are read anyway so that
        // they can be shown, and read once more after it comes, since changes in between may not
        // have been heard.
        const isLate = !stream.isConnected;
        await this.#hydrateChats(stream);
        if (signal.aborted) return;
        // Only a completed reading resets the pause; a server that accepts streams but fails the
        // reading is asked ever more slowly.
        wait = this.#options.reconnectDelayMs;
        // The events may have ended during the reading, which clears `#stream`; such a stream must
        // not be declared hydrated.
        if (this.#stream === stream) this.#onHydrated(stream);
        if (isLate) {
          await Promise.race([connected, events]);
          await this.#hydrateChats(stream);
        }
        // Keeps the loop here for the life of the stream; a failure of the events surfaces here
        // and leads to the next attempt.
        await events;
      } catch (error) {
        if (!runSignal.aborted) this.#host.warn(`Vorn chat stream stopped: ${messageOf(error)}`);
      } finally {
        this.#endStream(stream);
        attempt.abort();
      }
      // Ends early with the run, which the loop sees.
      await delay(wait, undefined, { signal: runSignal }).catch(() => {});
      wait = Math.min(wait * 2, MAX_DELAY_MS);
    }
  }

  /**
   * The flag and the ready state come before `startWanted`, because the waits get no server to ask
   * until both hold. After a mere reconnect the host is still ready, so that is not published
   * again.
   */
  #onHydrated(stream: Stream): void {
    stream.isHydrated = true;
    this.#options.forks.onHydrated(stream);
    if (!this.#host.isReady()) this.#host.publish({ ready: true });
    this.waits.startWanted();
  }

  /**
   * Reached from the event pump and from the loop, whichever finishes first; the second call finds
   * the stream replaced or gone and does nothing. Waits are suspended rather than cancelled, so
   * the next stream asks for them again.
   */
  #endStream(stream: Stream): void {
    if (this.#stream !== stream) return;
    this.#stream = undefined;
    this.#options.forks.onDisconnected();
    this.waits.suspend();
  }

  async #hydrateChats({ client, connection, signal }: Stream): Promise<void> {
    this.#triedRoots = new Set();
    const { store } = this.#host;
    // Taken before the requests go out, because events keep changing the store while the answers
    // are on their way.
    const { epoch } = store;
    const active = [...store.chats.values()].filter(({ activity }) => isWorking(activity) || needsAttention(activity));
    // The chat's own directory goes before the one its latest event came from; a chat with neither
    // adds nothing, as `flatMap` drops the empty list.
    const directories = new Set(active.flatMap(({ info, directory }) => info?.directory ?? directory ?? []));
    directories.delete(connection.globalDirectory);
    const [infos, snapshot] = await Promise.all([client.listChats(), readActivitySnapshot(client, [...directories])]);
    // Answers that belong to an ended stream must not overwrite what its successor has read.
    if (signal.aborted) return;
    store.replaceRoots(infos, epoch);
    store.hydrateActivity(snapshot, epoch);
    this.#host.publish();
    await this.#fetchMissingRoots({ client, signal }, false);
  }

  async #pumpChatEvents(stream: Stream): Promise<void> {
    try {
      for await (const event of stream.client.events(stream.signal)) {
        if (stream.signal.aborted) return;
        this.#onEvent(event, stream);
      }
    } finally {
      this.#endStream(stream);
    }
  }

  /**
   * The order matters: the published record of a deleted chat is taken before the store drops it,
   * and completion is judged after the event was applied. User messages are observed even before
   * the host is ready, so one whose text came too early is not told later.
   */
  #onEvent(event: ChatEvent, stream: Stream): void {
    if (event.type === 'server.connected' && this.#stream === stream) {
      stream.isConnected = true;
      stream.onConnected();
      // Needed when the connection comes after the hydration, whose own `startWanted` found the
      // stream unconnected and started nothing.
      this.waits.startWanted();
    }
    if (event.type === 'file.unusable') this.#options.onFileProblem(event.properties);
    if (event.type === 'sessions.unsaved') this.#options.onSaveProblem(event.properties);
    const message = this.#userMessages.observe(event);
    const chatId = chatIdOf(event);
    const deleted = event.type === 'session.deleted' && chatId ? this.#host.published(chatId) : undefined;
    if (this.#host.store.apply(event)) {
      this.#host.publish({ withActivity: true, deleted });
      if (this.#host.isReady()) void this.#fetchMissingRoots(stream, true);
    }
    // The token must be that of the running wait, so a late answer to a cancelled one completes
    // nothing.
    if (event.type === 'session.drained' && chatId && this.waits.finish(chatId, event.properties.token)) {
      const chat = this.#host.published(chatId);
      const isDone = chat?.parentId === null && !isWorking(chat.activity) && !chat.activity.lastError;
      if (this.#host.isReady() && stream.isHydrated && isDone) this.#options.onWorkCompleted(chatId);
    }
    if (message && this.#host.isReady() && this.#host.published(message.chatId)) this.#options.onUserMessage(message);
  }

  /** Subagents can be heard of before the chat that started them. */
  #fetchMissingRoots(stream: Pick<Stream, 'client' | 'signal'>, withActivity: boolean): Promise<void> {
    // One fetch serves all callers of a stream, as each pass looks for missing ids afresh. A fetch
    // whose stream has ended is not joined but replaced.
    if (this.#rootFetch && !this.#rootFetch.signal.aborted) return this.#rootFetch.done;
    const run = async () => {
      for (let pass = 0; pass < MAX_ROOT_PASSES && !stream.signal.aborted; pass++) {
        const ids = missingRoots(this.#host.store.chats).filter((id) => !this.#triedRoots.has(id));
        if (ids.length === 0) return;
        // Noted before the answers come, so that failed requests count as tried too.
        for (const id of ids) this.#triedRoots.add(id);
        const answers = await Promise.all(ids.map((id) => stream.client.getChat(id).catch(() => undefined)));
        const infos = answers.filter((info) => info !== undefined);
        if (infos.length === 0 || stream.signal.aborted) return;
        this.#host.store.addInfos(infos);
        this.#host.publish({ withActivity: withActivity && this.#host.isReady() });
      }
    };
    const done = run().finally(() => {
      // Runs after the assignment below even if `run` returns at once, since `finally` callbacks
      // are asynchronous. A newer stream's fetch is left in place.
      if (this.#rootFetch?.done === done) this.#rootFetch = undefined;
    });
    this.#rootFetch = { signal: stream.signal, done };
    return done;
  }
}
