import {
  buildRegistrations,
  definePlugin,
  type DomainObjectDefinition,
  type DomainObjectHandle,
  type DomainObjectProvider,
  type PluginSdk,
} from '@vorn/kernel';
import { createMainKernel } from '@vorn/kernel/main';
import { memoryStorage, testHost } from '@vorn/kernel/testing';
import { type ChatActivity, type ChatRecord, chatsObject, corePlugin } from '@vorn/plugin-core/contracts';
import {
  EMPTY_SESSION_PANES,
  type Pane,
  panesObject,
  type PaneOpenInput,
  type PaneUpdateInput,
  type SessionPanes,
  type WorkSession,
  workSessionsPlugin,
  workSessionsObject,
  workspacesObject,
} from '@vorn/plugin-work-sessions/contracts';
import { chatPlugin } from '../../contracts';
import { chatMainPlugin } from '../entry';

/**
 * An idle chat without parent or session, unless told otherwise. The given activity is laid over
 * the idle one, so a test names only what differs.
 */
export function chatRecord(
  id: string,
  activity: Partial<ChatActivity> = {},
  parentId: string | null = null,
): ChatRecord {
  return {
    id,
    title: '',
    directory: null,
    parentId,
    workSessionId: null,
    workspaceId: null,
    worktreeBranch: null,
    workspaceFolders: [],
    createdAt: 1,
    updatedAt: 1,
    activity: { status: 'idle', pendingPermissionIds: [], pendingQuestionIds: [], ...activity },
  };
}

/**
 * The title follows from the id: `a` becomes Session a.
 */
export const workSession = (id: string, chatIds: string[] = []): WorkSession => ({
  id,
  title: `Session ${id}`,
  titleSource: 'default',
  pinned: false,
  archived: false,
  archiveChangedAt: 0,
  workspaceId: null,
  branch: null,
  directory: null,
  chatIds,
  createdAt: 1,
  updatedAt: 1,
});

/** What the plugin has saved, by namespace. */
export type SavedStores = Record<string, object>;

interface Options {
  chats?: ChatRecord[];
  sessions?: WorkSession[];
  panes?: Record<string, Pane[]>;
  /**
   * With never as its input, a function with any single parameter type can be given here, without
   * a cast in each test.
   */
  chatMethods?: Record<string, (input: never) => unknown>;
  sessionMethods?: Record<string, (input: never) => unknown>;
  /** The folder of the only workspace. */
  workspaceFolder?: string;
  /** Given again, the next start finds what this one saved. */
  saved?: SavedStores;
  /** Where files are kept beside the stores. */
  storageFolder?: string;
}

/** The plugin's main part beside chats, sessions and panes that the test governs. */
export async function startChatMain({
  chats = [],
  sessions = [],
  panes = {},
  chatMethods = {},
  sessionMethods = {},
  workspaceFolder = '/atlas-api',
  saved = {},
  storageFolder = '',
}: Options = {}) {
  // Makes the whole state, not a change to it: chats that are not among the records are gone. Of
  // two records with the same id the last one counts.
  const chatsState = (records: ChatRecord[]) => ({
    ready: true,
    chats: Object.fromEntries(records.map((record) => [record.id, record])),
    declinedSignInTools: [],
  });
  // These four are set while the kernel starts and stay undefined until then.
  let chatsProvider: DomainObjectProvider<typeof chatsObject> | undefined;
  let sessionsProvider: DomainObjectProvider<typeof workSessionsObject> | undefined;
  let panesProvider: DomainObjectProvider<typeof panesObject> | undefined;
  let sdk: PluginSdk | undefined;
  const core = definePlugin({
    register(coreSdk) {
      chatsProvider = coreSdk.domainObjects.provide(chatsObject, () => ({
        initialState: chatsState(chats),
        methods: chatMethods as never,
      }));
    },
  });
  const workSessions = definePlugin({
    register({ domainObjects }) {
      sessionsProvider = domainObjects.provide(workSessionsObject, () => ({
        initialState: { workSessions: sessions },
        methods: sessionMethods as never,
      }));
      // Only a path that equals the workspace folder to the letter is allowed; a folder inside it
      // is not.
      domainObjects.provide(workspacesObject, () => ({
        initialState: { workspaces: [], activeId: null, unavailableFolderIds: [] },
        methods: { authorize: ({ path }: { path: string }) => ({ allowed: path === workspaceFolder, path }) } as never,
      }));
      // Lays the patch over one session's panes and leaves the other sessions alone. A session
      // that has none yet starts from the empty ones.
      const change = (context: DomainObjectProvider<typeof panesObject>, id: string, patch: Partial<SessionPanes>) =>
        context.update(({ byWorkSession }) => ({
          byWorkSession: { ...byWorkSession, [id]: { ...(byWorkSession[id] ?? EMPTY_SESSION_PANES), ...patch } },
        }));
      panesProvider = domainObjects.provide(panesObject, (context) => ({
        initialState: {
          byWorkSession: Object.fromEntries(
            Object.entries(panes).map(([id, shown]) => [id, { ...EMPTY_SESSION_PANES, panes: shown }]),
          ),
        },
        methods: {
          open: ({ workSessionId, paneId = 'new', title = '', activate: _activate, ...pane }: PaneOpenInput) => {
            // Given metadata and ordinal win over the defaults, as they are spread later; id and
            // title come last and always hold.
            const opened = { metadata: {}, ordinal: 1, ...pane, id: paneId, title };
            // The opened pane replaces all that the session showed, so after this there is exactly
            // one.
            change(context, workSessionId, { panes: [opened] });
            return opened;
          },
          update: ({ workSessionId, paneId, status, title }: PaneUpdateInput) => {
            const updated = (context.state.byWorkSession[workSessionId]?.panes ?? []).map((pane) => {
              // The old status goes even when no new one is given, while a missing or empty title
              // keeps the old one. An update of `{ title: 'B' }` on a pane titled A with a status
              // leaves title B and no status.
              const { status: _before, ...rest } = pane;
              return pane.id === paneId ? { ...rest, ...(status && { status }), ...(title && { title }) } : pane;
            });
            change(context, workSessionId, { panes: updated });
            return updated.find(({ id }) => id === paneId);
          },
          close: ({ workSessionId, paneId }: PaneUpdateInput) => {
            const shown = context.state.byWorkSession[workSessionId]?.panes ?? [];
            const pane = shown.find(({ id }) => id === paneId);
            // For an unknown pane the filter compares with undefined and so keeps every pane; no
            // event follows and closed is false.
            change(context, workSessionId, { panes: shown.filter((each) => each !== pane) });
            // The state changes before the event, so a listener no longer finds the pane in it.
            if (pane) context.emit('closed', { workSessionId, pane });
            return { closed: pane !== undefined };
          },
        } as never,
      }));
    },
  });
  const chat = definePlugin({
    async register(chatSdk) {
      // Taken before the plugin registers, because the result needs this sdk to look up objects
      // from the plugin's side.
      sdk = chatSdk;
      await chatMainPlugin.register(chatSdk);
    },
  });
  const kernel = createMainKernel({
    registrations: buildRegistrations({ 'vorn.core': core, 'vorn.work-sessions': workSessions, 'vorn.chat': chat }, [
      corePlugin,
      workSessionsPlugin,
      chatPlugin,
    ]),
    // The same saved object goes into the storage at each start that is given it, which is how a
    // test plays a restart.
    hostServices: () => ({ storage: { ...memoryStorage(saved), dir: storageFolder } }) as never,
    host: testHost,
  });
  await kernel.start();
  // Fails here with a clear message instead of later in a test, and lets the result hold providers
  // that are certain to be set.
  if (!sdk || !chatsProvider || !sessionsProvider || !panesProvider) throw new Error('A plugin was not activated.');
  const { domainObjects } = sdk;
  return {
    kernel,
    chats: chatsProvider,
    sessions: sessionsProvider,
    panes: panesProvider,
    // Replaces all chats at once, so a chat that is left out counts as gone.
    setChats: (...records: ChatRecord[]) => chatsProvider?.setState(chatsState(records)),
    /** As the chat plugin's own code sees it. */
    get<Definition extends DomainObjectDefinition>(definition: Definition): DomainObjectHandle<Definition> {
      const handle = domainObjects.get(definition);
      if (!handle) throw new Error(`${definition.id} is not provided.`);
      return handle;
    },
  };
}
