/*
 * Builds the surroundings in which the chat's views can be rendered by a test: a main kernel with
 * stubbed domain objects, a renderer kernel joined to it by a transport, and the React providers
 * around the views. One plugin list feeds the registrations of both kernels, and the main one is
 * activated before the renderer one is made. The Chat component that comes back closes over the
 * renderer kernel, one window service and one query client, so whatever is rendered from the same
 * call shares them. The messages come from the props of each Chat, so a test moves the
 * conversation on by rendering again.
 */
import { AssistantRuntimeProvider, type ExternalStoreAdapter, useExternalStoreRuntime } from '@assistant-ui/react';
import { QueryClient, QueryClientProvider } from '@tanstack/react-query';
import {
  buildRegistrations,
  definePlugin,
  type DomainObjectProvider,
  type PluginManifestInput,
  type PluginSdk,
} from '@vorn/kernel';
import { createJoinedKernels } from '@vorn/kernel/testing';
import { KernelProvider } from '@vorn/kernel/react';
import { createRendererKernel } from '@vorn/kernel/window';
import {
  AGENT_PANE_KIND,
  autoApproveObject,
  chatPlugin,
  chatRef,
  composerMentionPoint,
  draftsObject,
  type MentionSourceImplementation,
  type ToolCall,
} from '@vorn/plugin-chat/contracts';
import {
  accountObject,
  chatsObject,
  corePlugin,
  initialAccountState,
  type ModelInfo,
  type ModelRef,
  modelsObject,
  type ToolMetadata,
  toolPoint,
} from '@vorn/plugin-core/contracts';
import {
  EMPTY_SESSION_PANES,
  forgetSharedPanes,
  isSameSavedItem,
  panesObject,
  savedItemsObject,
  workSessionsPlugin,
} from '@vorn/plugin-work-sessions/contracts';
import type { ComponentType, ReactNode } from 'react';
import { registerComposerActions } from '../composer/actions/registerComposerActions';
import { registerCompactCommand } from '../composer/commands/compactCommand';
import { type ComposerPlace, ComposerPlaceProvider } from '../common/composerContext';
import { ChatWindowContext } from '../runtime/service/ChatWindowContext';
import { ChatWindowService } from '../runtime/service/ChatWindowService';
import { ChatSelectionProvider } from '../selection/ChatSelectionProvider';

/**
 * The chat id is missing here because Chat adds it from its own props. The session 's' has to be
 * the key under which the panes are provided below, and the one given to ChatSelectionProvider.
 */
const PLACE: Omit<ComposerPlace, 'chatId'> = {
  workSessionId: 's',
  directory: '/atlas-api',
  workspaceId: null,
  workspaceFolders: [],
};

/**
 * Each row becomes one model, and the spread makes a mutable copy of its readonly list of
 * variants. Only the first has any, so the preferred variant 'high' set in provideModels is one
 * that its model really lists.
 */
const MODELS: ModelInfo[] = [
  ['anthropic', 'sonnet', 'Claude Sonnet', ['low', 'medium', 'high']] as const,
  ['anthropic', 'tiny', 'Claude Tiny', []] as const,
  ['openai', 'codex', 'Codex', []] as const,
].map(([aiProviderId, modelId, name, variants]) => ({
  aiProviderId,
  modelId,
  name,
  variants: [...variants],
  attachments: true,
  reasoning: true,
  free: false,
  byok: false,
}));

/**
 * Stands in for the account and the models. With ready false the same models are still in the
 * state, and only the flag differs, so a view has to look at the flag and not at whether the list
 * is empty.
 */
function provideModels(sdk: PluginSdk, ready: boolean): void {
  const provider = (id: string, name: string) => ({ id, name, connected: true, env: [], canDisconnect: false });
  sdk.domainObjects.provide(accountObject, () => ({
    initialState: { ...initialAccountState, connection: 'connected' },
    methods: {} as never,
  }));
  // Models are keyed by provider and model id together, as in 'anthropic/sonnet', so equal model
  // ids of two providers would not overwrite each other.
  sdk.domainObjects.provide(modelsObject, (models) => ({
    initialState: {
      ready,
      followingAccount: false,
      aiProviders: { anthropic: provider('anthropic', 'Anthropic'), openai: provider('openai', 'OpenAI') },
      models: Object.fromEntries(MODELS.map((model) => [`${model.aiProviderId}/${model.modelId}`, model])),
      defaults: {},
      preferences: {
        byAgent: {},
        preferred: { aiProviderId: 'anthropic', modelId: 'sonnet', variant: 'high' },
        variants: {},
        recent: [],
        favorites: [],
        autoFreeModels: false,
      },
      gatewayCatalog: { details: [], fetchedAt: null },
    },
    methods: {
      remember: () => {},
      recordRecent: () => {},
      // Replaces the list instead of adding to it: after one model and then another have been set,
      // only the second is a favorite.
      setFavorite: (model: ModelRef) =>
        models.update((state) => ({ ...state, preferences: { ...state.preferences, favorites: [model] } })),
    } as never,
  }));
}

/**
 * The methods read and write through the provider that this call returns. That works because they
 * run only later, when the constant has been assigned.
 */
function provideSaved(sdk: PluginSdk): void {
  const saved: DomainObjectProvider<typeof savedItemsObject> = sdk.domainObjects.provide(savedItemsObject, () => ({
    initialState: { items: [], addedTotal: 0 },
    methods: {
      add(input) {
        // A second add of the same thing gives back the item that is there, with created false,
        // and leaves both the list and the total as they are.
        const same = saved.state.items.find((item) => isSameSavedItem(item, input));
        if (same) return { item: same, created: false };
        // Ids follow the total ever added and not the length of the list. Add two, remove one and
        // add another, and the new one is 'saved 3', which cannot clash with the 'saved 2' that
        // may still be there.
        const addedTotal = saved.state.addedTotal + 1;
        const item = { ...input, id: `saved ${addedTotal}`, createdAt: 0 };
        saved.setState({ items: [item, ...saved.state.items], addedTotal });
        return { item, created: true };
      },
      remove({ id }) {
        // An unknown id gives null. The filter below then drops nothing, as no item is null.
        const removed = saved.state.items.find((item) => item.id === id) ?? null;
        saved.update(({ items, addedTotal }) => ({ items: items.filter((item) => item !== removed), addedTotal }));
        return { removed };
      },
      restore({ item }) {
        // The item keeps its old id and goes to the front, wherever it stood before. The total
        // does not rise, since nothing new was added.
        saved.update(({ items, addedTotal }) => ({ items: [item, ...items], addedTotal }));
        return item;
      },
    },
  }));
}

interface ChatWindowOptions {
  /** What the main process answers to calls on `vorn.core/chats`. */
  chatMethods?: Record<string, (input: never) => unknown>;
  /** The agent panes of the session, named like their chats. The first is active. */
  panes?: readonly string[];
  /** What another plugin offers the agent. */
  tools?: readonly ({ id: string; title: string } & Partial<ToolMetadata>)[];
  /** What another plugin offers behind "@". */
  files?: MentionSourceImplementation;
  /** How commands and edits are drawn, where it matters; else each is a plain line. */
  toolViews?: Partial<Record<'bash' | 'edit', ComponentType<ToolCall>>>;
  /** Whether the agent has told its models. */
  hasModels?: boolean;
}

interface ChatProps {
  chatId?: string;
  thread: Partial<ExternalStoreAdapter>;
  children: ReactNode;
}

/**
 * The ids declared here are the ones implemented further down: those of the tools in the main
 * kernel, and 'files' in the renderer kernel. Without files no mention source is declared, and
 * none is implemented either.
 */
const sampleManifest = ({ tools = [], files }: ChatWindowOptions): PluginManifestInput => ({
  manifestVersion: 1,
  id: 'vorn.sample',
  displayName: 'Sample',
  version: '1.0.0',
  description: 'Another plugin.',
  main: './src/main/index',
  web: './src/web/index',
  requires: { 'vorn.core/tool': 'optional', 'vorn.chat/composer-mention': 'optional' },
  contributes: {
    extensions: {
      'vorn.core/tool': [...tools],
      'vorn.chat/composer-mention': files ? [{ id: 'files', trigger: '@', title: 'Files' }] : [],
    },
  },
});

/** A window's kernel with a main process beside it, in which a chat's views can stand. */
export async function openChatWindow({
  chatMethods = {},
  panes = [],
  tools = [],
  files,
  toolViews: { bash: CommandView, edit: EditView } = {},
  hasModels = true,
}: ChatWindowOptions = {}) {
  // Both kernels get this same list, so they agree on what is declared, while each has its own
  // implementations. The spread leaves the key out altogether when there are no files.
  const plugins = [
    corePlugin,
    workSessionsPlugin,
    chatPlugin,
    { manifest: sampleManifest({ tools, ...(files && { files }) }) },
  ];
  const core = definePlugin({
    register(sdk) {
      provideModels(sdk, hasModels);
      sdk.domainObjects.provide(chatsObject, () => ({
        initialState: { ready: true, chats: {}, declinedSignInTools: [] },
        methods: chatMethods as never,
      }));
    },
  });
  const chat = definePlugin({
    register(sdk) {
      sdk.domainObjects.provide(autoApproveObject, () => ({
        initialState: { mode: 'manual', holding: [] },
        methods: {} as never,
      }));
      sdk.domainObjects.provide(draftsObject, (drafts) => ({
        initialState: { drafts: {} },
        methods: {
          setText: () => {},
          // Takes the id and what was left out of the words, and keeps the rest under that id. The
          // entries of other ids stay.
          keepSent: ({ id, left: _left, ...words }) =>
            drafts.update((state) => ({ ...state, sent: { ...state.sent, [id]: words } })),
          showSent: () => {},
          returnSent: () => {},
          // The default of an empty object lets this run before anything was sent, as the initial
          // state has no such field.
          dropSent: ({ id }) =>
            drafts.update(({ sent: { [id]: _dropped, ...sent } = {}, ...state }) => ({ ...state, sent })),
          setAgent: () => {},
          setUnfinished: ({ place, ...text }) =>
            drafts.update((state) => ({ ...state, unfinished: { ...state.unfinished, [place]: text } })),
          // Moves the text that was left at the place into newSession and removes the place's
          // entry. If nothing was left there, newSession becomes undefined.
          leaveAnswer: ({ place }) =>
            drafts.update(({ unfinished: { [place]: left, ...unfinished } = {}, ...state }) => ({
              ...state,
              unfinished,
              newSession: left?.leftTo?.text,
            })),
        },
      }));
    },
  });
  const workSessions = definePlugin({
    register(sdk) {
      provideSaved(sdk);
      // Pane, title and chat share one name, so panes ['a', 'b'] gives two agent panes with 'a'
      // active. Without panes the active one is null.
      sdk.domainObjects.provide(panesObject, () => ({
        initialState: {
          byWorkSession: {
            s: {
              ...EMPTY_SESSION_PANES,
              activePaneId: panes[0] ?? null,
              panes: panes.map((id) => ({
                id,
                kind: AGENT_PANE_KIND,
                title: id,
                object: chatRef(id),
                metadata: {},
                ordinal: 1,
              })),
            },
          },
        },
        methods: {} as never,
      }));
    },
  });
  const sample = definePlugin({
    register(sdk) {
      for (const { id } of tools) sdk.extensions.implement(toolPoint, id, { description: id } as never);
    },
  });
  const { main, transport } = createJoinedKernels([], {
    registrations: buildRegistrations(
      { 'vorn.core': core, 'vorn.work-sessions': workSessions, 'vorn.chat': chat, 'vorn.sample': sample },
      plugins,
    ),
  });
  // The domain objects of the main side have to be there before the window connects to it.
  await main.activate();
  // Else a chat begins where the one of an earlier test was left.
  forgetSharedPanes();
  // The compact command and the views get the same service, so the command acts on the window that
  // the views show.
  const service = new ChatWindowService(() => null);
  const kernel = createRendererKernel({
    windowId: 'main',
    platform: 'linux',
    transport: transport.connectRenderer('main'),
    registrations: buildRegistrations(
      {
        'vorn.chat': definePlugin({
          register(sdk) {
            registerComposerActions(sdk);
            registerCompactCommand(sdk, service);
            const { bash, edit } = chatPlugin.toolRenderers;
            if (CommandView) sdk.extensions.implement(bash, { component: (call) => <CommandView {...call} /> });
            if (EditView) sdk.extensions.implement(edit, { component: (call) => <EditView {...call} /> });
          },
        }),
        'vorn.sample': definePlugin({
          register(sdk) {
            if (files) sdk.extensions.implement(composerMentionPoint, 'files', files);
          },
        }),
      },
      plugins,
    ),
  });
  await kernel.activate();
  // Made outside the component, so a new render keeps what was fetched, and made anew for each
  // window, so that no test finds the answers of another.
  const queries = new QueryClient();

  /** A chat whose agent is what the test says. */
  return function Chat({ chatId = 'c', thread, children }: ChatProps) {
    // The test's fields come last and override these defaults. Unless it gives its own onNew, a
    // sent message is accepted and nothing is added: the test has to render again with the longer
    // list.
    const runtime = useExternalStoreRuntime({ messages: [], extras: {}, onNew: async () => {}, ...thread });
    return (
      <KernelProvider kernel={kernel} as="vorn.chat">
        <QueryClientProvider client={queries}>
          <ChatWindowContext value={service}>
            <AssistantRuntimeProvider runtime={runtime}>
              <ComposerPlaceProvider value={{ ...PLACE, chatId }}>
                <ChatSelectionProvider paneId="p" workSessionId="s" isDraft onSelection={() => {}}>
                  {children}
                </ChatSelectionProvider>
              </ComposerPlaceProvider>
            </AssistantRuntimeProvider>
          </ChatWindowContext>
        </QueryClientProvider>
      </KernelProvider>
    );
  };
}
