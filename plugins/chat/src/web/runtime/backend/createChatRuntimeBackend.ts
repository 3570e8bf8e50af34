/*
 * Gives a chat pane clients that can be used before their connection or folder is known.
 * getSessionClient returns a lazy client at once; its first call finds the folder, connects and
 * adds the wrappers for history and live parts. Folders learned from callers, new chats and the
 * server are kept in one map, and the session clients in another, which the event source reads
 * too.
 */
import { MessageNotSentError } from '@assistant-ui/react';
import type { AgentClient, AgentSession } from '@vorn/agent-client';
import { patchMessagesWithLiveParts } from '../caches/LivePartsStore';
import { serveFromHistoryPrefetch } from '../caches/HistoryPrefetchCache';
import type { AgentEventSource } from '../events/agentEvents';
import { createPendingRequestTracker } from '../events/createPendingRequestTracker';
import type { ChatWindowService } from '../service/ChatWindowService';
import { createLazyClient } from './lazyClient';

interface CreatedChat {
  id: string;
  directory?: string | null;
  workSessionId?: string | null;
}

export interface ChatRuntimeBackendOptions {
  services: ChatWindowService;
  /** The chat's folder, as far as the program knows it. */
  directoryOf: (chatId: string) => string | null | undefined;
  createChat: () => Promise<CreatedChat>;
  onCreateFailed?: (error: unknown) => void;
}

/** What the runtime of a chat pane talks to: a client for each session, the way to a new chat, and the events. */
export interface ChatRuntimeBackend {
  globalClient: AgentClient;
  getSessionClient(session: { id: string; directory?: string | null }): AgentClient;
  listSessionPage(options?: { after?: string }): Promise<{ sessions: AgentSession[]; nextCursor?: string }>;
  initializeSession(): Promise<{ id: string; directory?: string }>;
  createEventSource(): AgentEventSource;
}

export function createChatRuntimeBackend(options: ChatRuntimeBackendOptions): ChatRuntimeBackend {
  const { services } = options;
  const directories = new Map<string, string>();
  const clients = new Map<string, AgentClient>();

  const learn = (id: string, directory: string | null | undefined) => {
    if (directory) directories.set(id, directory);
  };

  async function findDirectory(chatId: string): Promise<string> {
    // What was learned here wins over what the program knows, and the server is asked only when
    // neither has a folder.
    const known = directories.get(chatId) ?? options.directoryOf(chatId);
    if (known) return known;
    const { data } = await services.globalClient.session.get({ sessionID: chatId });
    if (!data?.directory) throw new Error(`Could not find where chat ${chatId} runs.`);
    learn(chatId, data.directory);
    return data.directory;
  }

  async function connectClient(chatId: string): Promise<AgentClient> {
    // Neither waits for the other, and if one fails, the whole attempt does.
    const [connection, directory] = await Promise.all([services.connection, findDirectory(chatId)]);
    const client = services.clients.directory(connection, directory);
    // The agent server connects its tool servers when it is asked for them: the first prompt then need not wait.
    client.mcp.status().catch(() => {});
    // The order matters: live parts wrap the client that already has the history wrapper, so they
    // are the outer layer.
    const prefetched = serveFromHistoryPrefetch(client, chatId, services.history);
    return patchMessagesWithLiveParts(prefetched, services.liveParts);
  }

  function createSessionClient(chatId: string): AgentClient {
    let connected: Promise<AgentClient> | undefined;
    let connectionKey: unknown;
    // The lazy client runs this for every call, so a new connection is noticed at the next one.
    return createLazyClient(() => {
      // Another server process has another connection, and the old client would speak to nobody.
      const { connection } = services;
      // Connections are compared by identity: another object counts as another connection, even
      // with equal contents.
      if (connection !== connectionKey) connected = undefined;
      connectionKey = connection;
      connected ??= connectClient(chatId);
      // A failed attempt is forgotten, so the next call tries again. The caller still gets the
      // error, as the promise returned is the one without this handler.
      connected.catch(() => (connected = undefined));
      return connected;
    });
  }

  return {
    globalClient: services.globalClient,
    getSessionClient({ id, directory }) {
      // The folder must be learned before the first call, which would otherwise have to search for
      // it. Once connected, a client keeps its folder until the connection changes.
      learn(id, directory);
      const client = clients.get(id) ?? createSessionClient(id);
      clients.set(id, client);
      return client;
    },
    listSessionPage: async () => ({ sessions: [] }),
    async initializeSession() {
      try {
        const { id, directory } = await options.createChat();
        learn(id, directory);
        return { id, ...(directory && { directory }) };
      } catch (error) {
        // The callback gets the error itself; the runtime gets another kind that carries only its
        // message.
        options.onCreateFailed?.(error);
        throw new MessageNotSentError(error instanceof Error ? error.message : undefined);
      }
    },
    // The list is made anew each time it is asked for, so sessions opened later are in it.
    createEventSource: () => createPendingRequestTracker(services.events, () => [...clients.values()]),
  };
}
