import type { AgentClient } from '@vorn/agent-client';
import type { DomainObjectHandle } from '@vorn/kernel';
import type { ServerConnection, serverObject } from '@vorn/plugin-core/contracts';
import { PaneMemory } from '@vorn/plugin-work-sessions/contracts';
import type { Place } from '../../transcript/useLeftPlace';
import { ChatSelections } from './ChatSelections';
import { AgentClientCache } from '../backend/AgentClientCache';
import { createLazyClient } from '../backend/lazyClient';
import { HistoryPrefetchCache } from '../caches/HistoryPrefetchCache';
import { LivePartsStore } from '../caches/LivePartsStore';
import { SessionStateCache } from '../caches/SessionStateCache';
import { Prompts } from '../queue/Prompts';
import { type AgentEvent, type AgentEventSource, STREAM_RECONNECTED } from '../events/agentEvents';
import { AgentEventStream } from '../events/AgentEventStream';
import { ChatEventHub } from './ChatEventHub';
import { readEvents } from './readEvents';

type Server = DomainObjectHandle<typeof serverObject>;

/** The window's one door to the agent server: its connection, its clients, its event stream and what is kept of both. */
export class ChatWindowService {
  readonly clients = new AgentClientCache();
  readonly history = new HistoryPrefetchCache();
  readonly liveParts = new LivePartsStore();
  readonly sessionStates = new SessionStateCache();
  readonly selections = new ChatSelections();
  readonly prompts = new Prompts();
  /** Where the person was in the chats that they had scrolled up in. */
  readonly places = new PaneMemory<Place | undefined>(100, 'chats');
  readonly globalClient: AgentClient = createLazyClient(async () => this.clients.global(await this.connection));
  /** What the views have last heard: the next one has it from the beginning, and is drawn once. */
  knownConnection?: { key: string; connection: ServerConnection } | undefined;
  readonly #getServer: () => Server | null;
  readonly #onReconfigured: () => void;
  #watched?: { server: Server; stop: () => unknown };
  #connection?: Promise<ServerConnection>;
  #stream?: AgentEventStream;
  #hub = new ChatEventHub();

  /** `onReconfigured` hears of each new or changed skill, command, agent or server. */
  constructor(getServer: () => Server | null, onReconfigured: () => void = () => {}) {
    this.#getServer = getServer;
    this.#onReconfigured = onReconfigured;
  }

  /** Shared by all who ask while the server stays the same. */
  get connection(): Promise<ServerConnection> {
    const server = this.#getServer();
    if (!server) return Promise.reject(new Error("The Vorn server isn't available."));
    this.#watch(server);
    if (!this.#connection) {
      const connection = server.methods.connect();
      this.#connection = connection;
      connection.catch(() => {
        if (this.#connection === connection) this.#connection = undefined;
      });
    }
    return this.#connection;
  }

  /** What happens on the agent server. Nobody who lets go of it stops it for the others. */
  get events(): AgentEventSource {
    this.openStream();
    const hub = this.#hub;
    return { subscribe: (listener) => hub.subscribe(listener), dispose: () => {} };
  }

  /** The request was answered elsewhere: every view of this window drops it. */
  settlePermission(requestID: string, sessionID: string): void {
    const properties = { sessionID, requestID, reply: 'once' };
    this.#hub.push({ type: 'permission.replied', sessionId: sessionID, properties });
  }

  /** Asks for the history of a chat that is about to be shown. Only a head start: what fails is told where it shows. */
  prefetchHistory(chatId: string, directory?: string | null): void {
    this.openStream();
    void (async () => {
      const connection = await this.connection;
      const folder = directory ?? (await this.globalClient.session.get({ sessionID: chatId })).data?.directory;
      if (folder) this.history.prefetch(chatId, this.clients.directory(connection, folder));
    })().catch(() => {});
  }

  dispose(): void {
    this.#stream?.dispose();
    this.#stream = undefined;
    this.#hub.dispose();
    this.#hub = new ChatEventHub();
    this.#watched?.stop();
    this.#watched = undefined;
    this.#connection = undefined;
    this.history.clear();
    this.liveParts.clear();
    this.sessionStates.clear();
  }

  #watch(server: Server): void {
    if (this.#watched?.server === server) return;
    this.#watched?.stop();
    this.#connection = undefined;
    const stop = server.subscribe(({ status }) => {
      if (status !== 'ready') this.#connection = this.knownConnection = undefined;
    });
    this.#watched = { server, stop };
  }

  /** Hears of what happens on the agent server from now on: whoever keeps what it said has to know when that changes. */
  openStream(): void {
    if (this.#stream) return;
    const stream = new AgentEventStream(async ({ signal }) => ({
      stream: readEvents(await this.connection, signal),
    }));
    this.#stream = stream;
    const hub = this.#hub;
    hub.subscribe((event) => this.liveParts.apply(event));
    const pass = (event: AgentEvent) => {
      if (event.type === STREAM_RECONNECTED) this.history.clear();
      else this.history.invalidate(event.sessionId);
      // Something may have been installed while nobody listened.
      if (['server.instance.disposed', STREAM_RECONNECTED].includes(event.type)) this.#onReconfigured();
      hub.push(event);
    };
    let wasConnected = false;
    stream.subscribe((event) => {
      pass(event);
      if (wasConnected) return;
      wasConnected = true;
      // Chats were asked for before the first connection, too. Of later ones the stream tells by itself.
      pass({ type: STREAM_RECONNECTED, properties: {} });
    });
  }
}
