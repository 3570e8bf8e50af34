/*
 * Publishes the agent's chats as a domain object and carries out its methods. What the server
 * reports and what methods change goes into the store; publish then derives the visible records
 * from it, updates the state and emits the differences as events. Synchronization starts and stops
 * with the server object, and the forks decide which chats stay hidden. The returned functions
 * give the rest of the agent code access to clients, stamps and the busy state.
 */
import {
  type DomainObjectProvider,
  hostServicesOf,
  KernelError,
  type PluginSdk,
  type PluginStorage,
  requireObject,
} from '@vorn/kernel';
import {
  type ChatRecord,
  chatsObject,
  type ServerConnection,
  serverObject,
  withWorktreeBranch,
} from '../../../contracts';
import type { SignedIn } from '../../account/trackSignedIn';
import type { DeclinedSignIns } from '../tool-gateway/DeclinedSignIns';
import { isWorking } from './chatActivity';
import type { ChatClient } from './ChatClient';
import { gatherChatConfig } from './chatPermissions';
import { type CallForChat, type ChatAccess, chatRequests } from './chatRequests';
import { ancestorChain, ChatStore } from './ChatStore';
import { chatChangeEvents, createChatSummaries } from './chatSummaries';
import { ChatSynchronization } from './ChatSynchronization';
import { type ChatsHost, deletedEvent, type PublishOptions } from './ChatsHost';
import { createChat, type CreateUnscopedDirectory } from './createChat';
import { ChatForks } from './forks/ChatForks';
import { serverCall } from './serverCall';
import { showSaveProblem } from './showSaveProblem';
import { TurnEnds } from './TurnEnds';

interface ChatsOptions {
  createClient: (connection: ServerConnection) => ChatClient;
  storage: Pick<PluginStorage, 'kv'>;
  declinedSignIns: DeclinedSignIns;
  signedIn: Pick<SignedIn, 'isSignedIn'>;
  createUnscopedDirectory?: CreateUnscopedDirectory;
  /** Called whenever the agent may have come to rest. */
  onWorkChanged?: () => void;
  now?: () => number;
  reconnectDelayMs?: number;
}

export interface Chats {
  /** Whether a chat works, also one that nobody sees, or has work left that its end is still to be told of. */
  isBusy(): boolean;
  /** The work session of a chat, or of the chat whose subagent it is. */
  stampOf(chatId: string): Pick<ChatRecord, 'workSessionId' | 'workspaceId'>;
  connected(): Promise<{ connection: ServerConnection; client: ChatClient }>;
  chatClient(chatId: string): Promise<ChatAccess>;
  /** For a chat that could not be deleted now. */
  deleteLater(chat: { id: string; directory: string }): void;
}

/** The agent's chats, as every window and plugin sees them. */
export function provideChats(sdk: PluginSdk, options: ChatsOptions): Chats {
  const { declinedSignIns, signedIn, now = Date.now, reconnectDelayMs = 1000, onWorkChanged = () => {} } = options;
  const { logger, domainObjects } = sdk;
  const turnEnds = new TurnEnds(options.storage);
  const store = new ChatStore(now, turnEnds.ofLastRun(now()));
  const summarize = createChatSummaries();
  const clientFor = rememberLast(options.createClient);

  // These functions read `chats`, which is assigned further down, so none of them may run before
  // the object is provided.
  const host: ChatsHost = {
    store,
    isReady: () => chats.state.ready,
    published: (chatId) => chats.state.chats[chatId],
    publish,
    connect: async () => {
      return requireObject(domainObjects, serverObject, "The Vorn server isn't available.").methods.connect();
    },
    clientFor,
    warn: (sentence) => logger.warn(sentence),
  };
  // Each sentence is passed on once for as long as this provider lives, however often the problem
  // is reported.
  const knownFileProblems = new Set<string>();
  const forks = new ChatForks(host, options.storage, reconnectDelayMs);
  const synchronization = new ChatSynchronization({
    host,
    forks,
    reconnectDelayMs,
    onUserMessage: (message) => chats.emit('user-message', message),
    onFileProblem({ sentence, reason }) {
      if (typeof sentence !== 'string' || knownFileProblems.has(sentence)) return;
      knownFileProblems.add(sentence);
      hostServicesOf(sdk).warnOfFile?.(sentence, reason);
    },
    onSaveProblem: ({ reason }) => showSaveProblem(sdk, typeof reason === 'string' ? reason : null),
    onWorkCompleted: (chatId) => chats.emit('work-completed', { chatId }),
    onWorkChanged,
  });

  /** The state always stands before the events that tell of it. */
  function publish({ ready = chats.state.ready, withActivity = false, deleted }: PublishOptions = {}): void {
    // Kept from before the update, because the events are the difference between the two sets of
    // records.
    const before = chats.state.chats;
    // The first argument lacks the chats that forks keep hidden, the second has them too.
    const after = summarize(forks.visible(store.chats), store.chats, before);
    chats.update((state) => ({ ...state, ready, chats: after }));
    synchronization.waits.cancelPointless();
    onWorkChanged();
    // Until the chats are ready the state is filled silently: no events go out and no turn ends
    // are kept.
    if (!ready) return;
    turnEnds.keep(store.chats);
    const changes = chatChangeEvents(before, after, withActivity);
    for (const [event, payload] of changes) {
      // Only root chats whose turn ended without an error are waited for. This is asked before any
      // event is emitted, so listeners run when the waits are already in place.
      if (event === 'turn-ended' && !payload.error && after[payload.chatId]?.parentId === null) {
        synchronization.waits.want(payload.chatId);
      }
    }
    for (const change of changes) (chats.emit as (...event: typeof change) => void)(...change);
    // A record is passed here even when the deletion failed. The chat is then still among the
    // visible ones, and no event goes out.
    if (deleted && !after[deleted.id]) chats.emit('deleted', { chat: deleted });
  }

  const connected = async () => {
    const connection = await host.connect();
    return { connection, client: clientFor(connection) };
  };

  async function chatClient(chatId: string): Promise<ChatAccess> {
    const { connection, client } = await connected();
    const entry = store.chats.get(chatId);
    // The folder from the chat's info comes first, then the one noted on its entry. A chat that
    // the store doesn't know gets the server's global folder.
    return { client, directory: entry?.info?.directory ?? entry?.directory ?? connection.globalDirectory };
  }

  // Counts calls from before they connect until they end, so that isBusy is true in the meantime
  // even if no chat works.
  let callsUnderWay = 0;
  const call: CallForChat = async (chatId, action, send) => {
    callsUnderWay++;
    try {
      const { client, directory } = await chatClient(chatId);
      // Only a failure of the request itself is worded as "Could not …"; one while connecting
      // passes through as it is.
      return await serverCall(action, send(client, directory));
    } finally {
      callsUnderWay--;
      onWorkChanged();
    }
  };

  // Must follow a publish, since it reads the published state and not the store. A chat that is
  // still hidden there counts as missing.
  const readBack = (chatId: string): ChatRecord => {
    const chat = chats.state.chats[chatId];
    if (!chat) throw new KernelError('INTERNAL', 'The new chat could not be read back.');
    return chat;
  };

  const chats: DomainObjectProvider<typeof chatsObject> = domainObjects.provide(chatsObject, () => ({
    initialState: { ready: false, chats: {}, declinedSignInTools: [...declinedSignIns.scopes] },
    methods: {
      async create(input) {
        const { client } = await connected();
        const info = await createChat(sdk, client, input, options.createUnscopedDirectory);
        // Has to come before publish: while a fork's id is unknown, a new root chat with the same
        // stamp can be hidden, and readBack would throw.
        forks.onCreated(info.id);
        store.addInfos([info]);
        publish({ withActivity: true });
        return readBack(info.id);
      },
      async setWorktreeBranch({ id, branch }) {
        // The metadata is read from the server and not from the store, so that the update builds
        // on what the server has now.
        const info = await call(id, 'read the chat', (client) => client.getChat(id));
        if (!info) throw new KernelError('NOT_FOUND', 'The chat was not found.');
        const metadata = withWorktreeBranch(info.metadata, branch);
        await call(id, 'update the chat', (client, directory) => client.updateChat(directory, id, { metadata }));
        // Puts the new metadata into the store at once, so that the publish below already shows
        // the branch.
        store.addInfos([{ ...info, metadata }]);
        publish({ withActivity: true });
      },
      move: ({ id, ...move }) => call(id, 'move the chat', (client, directory) => client.moveChat(directory, id, move)),
      async fork({ id, messageId }) {
        // Looks among the published chats, so a chat that is still hidden is not found.
        const parent = chats.state.chats[id];
        if (!parent) throw new KernelError('NOT_FOUND', 'The chat was not found.');
        if (parent.parentId !== null) throw new KernelError('VALIDATION', "A subagent's chat can't be forked.");
        const { client, directory } = await chatClient(id);
        return forks.fork(parent, messageId, client, directory);
      },
      chatConfig: (stamp) => gatherChatConfig(sdk, stamp),
      async delete({ id }) {
        // The agent ends its turn first. Nobody wants to hear of that, and no queued prompt may follow.
        const release = store.hold(id);
        try {
          await call(id, 'delete the chat', (client, directory) => client.deleteChat(directory, id));
          store.apply(deletedEvent(id));
        } finally {
          release();
          // The old record is read before publish replaces the state, because the event has to
          // carry it. The hold is released first, so this publish sees the store without it.
          publish({ withActivity: true, deleted: chats.state.chats[id] });
        }
      },
      ...chatRequests({ sdk, call, chatClient, now }),
      declineSignInTools({ pluginId }) {
        // Does nothing while the user is signed in.
        if (!signedIn.isSignedIn()) declinedSignIns.decline(pluginId);
      },
    },
  }));

  sdk.onDispose(
    declinedSignIns.subscribe(() =>
      chats.update((state) => ({ ...state, declinedSignInTools: [...declinedSignIns.scopes] })),
    ),
  );
  // Does nothing at first, so that disposal works even if no server ever appeared.
  let stopFollowing = () => {};
  domainObjects.track(serverObject, {
    added(server) {
      const unsubscribe = server.subscribe((state) => void synchronization.onServerStatus(state));
      stopFollowing = () => void unsubscribe();
      // Passes on the present state as well, so that following a server that is already running
      // doesn't depend on its next change.
      void synchronization.onServerStatus(server.getState());
    },
    removed() {
      stopFollowing();
      synchronization.stop();
    },
  });
  sdk.onDispose(() => {
    stopFollowing();
    synchronization.stop();
  });

  return {
    isBusy: () =>
      callsUnderWay > 0 ||
      synchronization.waits.isWaiting ||
      [...store.chats.values()].some(({ activity }) => isWorking(activity)),
    stampOf(chatId) {
      // Takes the first chat in the chain that is published, so a hidden chat can get the stamp of
      // an ancestor. Without any, both ids are null.
      const chat = ancestorChain(store.chats, chatId)
        .map((id) => chats.state.chats[id])
        .find((record) => record !== undefined);
      return { workSessionId: chat?.workSessionId ?? null, workspaceId: chat?.workspaceId ?? null };
    },
    connected,
    chatClient,
    deleteLater: (chat) => forks.deleteLater(chat),
  };
}

/** One client for each launch of the server. */
function rememberLast(create: (connection: ServerConnection) => ChatClient) {
  let last: { key: string; client: ChatClient } | undefined;
  return (connection: ServerConnection): ChatClient => {
    // A changed address or password makes a new client. Just the latest is kept, so going back to
    // an earlier connection creates one again.
    const key = `${connection.baseUrl}\n${connection.password}`;
    if (last?.key !== key) last = { key, client: create(connection) };
    return last.client;
  };
}
