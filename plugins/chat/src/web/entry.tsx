/*
 * Registers the chat plugin in a window: its panes, tool renderers, composer, menus and commands.
 * The views sit behind lazy imports that are collected in one list, so they can be preloaded
 * together, early in a window that begins with the composer and otherwise when the browser is
 * idle. While registering, the connection to the agent server, the query cache and the other
 * services are built first, then passed to the panes that use them.
 */
import { QueryClient } from '@tanstack/react-query';
import { isMainPageUrl } from '@vorn/addresses';
import { definePlugin, type DomainObjectHandle, type PluginSdk } from '@vorn/kernel';
import { chatPlugin, chatWindowObject, paneChatId, type ToolCall } from '@vorn/plugin-chat/contracts';
import { chatsObject, modelsObject, serverObject } from '@vorn/plugin-core/contracts';
import { lateView } from '@vorn/ui';
import { Bot, Image, ListTodo, MessageSquare, PanelsTopLeft, TriangleAlert, Workflow } from 'lucide-react';
import type { ComponentType } from 'react';
import { AgentsMenu } from './agents-menu/AgentsMenu';
import { registerComposerActions } from './composer/actions/registerComposerActions';
import { registerCompactCommand } from './composer/commands/compactCommand';
import { handOverLegacyChatSettings } from './legacy/handOverLegacyChatSettings';
import { registerComposerService } from './composer/service/registerComposerService';
import type { ChatViewServices } from './panes/windowServices';
import { registerReading } from './reading/registerReading';
import { registerAutoApprove } from './pending/autoAnswer';
import { isAgentList } from './runtime/service/agentLists';
import { ChatWindowService } from './runtime/service/ChatWindowService';
import { followGitProjects } from './runtime/service/gitProjects';
import { registerChatSavedSources } from './saved/registerChatSavedSources';

/**
 * Only the type is taken here, so this line loads none of the views' code.
 */
type ChatViews = typeof import('./panes/chatViews');

/**
 * Filled by chatView as this module is evaluated, so it is complete before the first preload
 * below.
 */
const chatViews: { preload: () => Promise<void> }[] = [];

/** One of the chat's views. Most of the window's code comes with the first. */
function chatView<Props extends object>(choose: (views: ChatViews) => ComponentType<Props>) {
  // Each view imports the same module, which the browser loads once; choose then picks its
  // component from it.
  const view = lateView(async () => choose(await import('./panes/chatViews')));
  chatViews.push(view);
  return view;
}

const AgentPane = chatView((views) => views.AgentPane);
const SessionStarter = chatView((views) => views.SessionStarter);
const PlanPane = chatView((views) => views.PlanPane);
const SubagentPane = chatView((views) => views.SubagentPane);
const MediaPane = chatView((views) => views.MediaPane);
/**
 * Each id serves twice: it picks the renderer from the loaded module, and later the extension
 * point it is registered for.
 */
const toolRows = (
  [
    'read',
    'edit',
    'write',
    'bash',
    'background-process',
    'search',
    'glob',
    'web-search',
    'web-fetch',
    'apply-patch',
    'skill',
    'task',
    'html-render',
  ] as const
).map((id) => ({ id, component: chatView<ToolCall>(({ toolRenderers }) => toolRenderers[id]) }));

/**
 * Waits for all views, and fails as soon as one of them can't be loaded.
 */
const preloadViews = () => Promise.all(chatViews.map(({ preload }) => preload()));

/** What loads while the window is first drawn shows late, but on a slow machine the rest doesn't wait for it for long. */
const VIEWS_LIMIT_MS = 1000;

/** As the main window does. */
const beginsWithComposer = isMainPageUrl(location.href);
// They load while the page waits for the main process.
if (beginsWithComposer) void preloadViews();

/**
 * Keys that are not listed get the Workflow icon where the media pane is registered.
 */
const mediaIcons: Record<string, typeof Bot> = { image: Image, page: PanelsTopLeft };

/** The window's one connection to the agent server, and what was asked through it. Both end with the plugin. */
function provideWindowServices(sdk: PluginSdk): Pick<ChatViewServices, 'chat' | 'queries'> {
  // The same handle for as long as the server is the same: by it the service knows whether its connection still holds.
  let server: DomainObjectHandle<typeof serverObject> | null = null;
  // The handle is replaced when a server object comes and cleared when it goes.
  sdk.domainObjects.track(serverObject, {
    added: (handle) => void (server = handle),
    removed: () => void (server = null),
  });
  // A failed query is reported at once instead of being tried again, unless it sets its own retry.
  const queries = new QueryClient({ defaultOptions: { queries: { retry: false } } });
  // Marks the agent lists as out of date and has the models read again. There may be no models
  // object yet, and a refresh that fails is ignored, so this can be called at any time.
  const renewLists = () => {
    void queries.invalidateQueries({ predicate: isAgentList });
    // The models are configured there, too.
    void sdk.domainObjects
      .get(modelsObject)
      ?.methods.refresh()
      .catch(() => {});
  };
  // The service gets a function and not the handle, because the server can appear, change or go
  // after this line.
  const chat = new ChatWindowService(() => server, renewLists);
  // The object has neither state nor methods: other code can learn from it only that it is there.
  sdk.domainObjects.provide(chatWindowObject, () => ({ initialState: {}, methods: {} }));
  sdk.onDispose(followGitProjects(sdk, queries));
  // The connection ends before the cache is emptied.
  sdk.onDispose(() => {
    chat.dispose();
    queries.clear();
  });
  return { chat, queries };
}

/**
 * Connects each kind of pane to its view. Views that need the window's services get them as a prop
 * here, so the services must exist before this is called.
 */
function registerPanes(sdk: PluginSdk, services: ChatViewServices): void {
  sdk.extensions.implement(chatPlugin.paneKinds.agent, {
    component: (props) => <AgentPane {...props} services={services} />,
    icon: ({ className, iconKey }) =>
      iconKey === 'attention' ? <TriangleAlert className={className} /> : <MessageSquare className={className} />,
    // Starts loading the history before the pane is shown. A pane without a chat has nothing to
    // load.
    prefetch({ workSession, pane }) {
      const chatId = paneChatId(pane);
      if (!chatId) return;
      // The chat's own directory comes first; the work session's stands in while the chat isn't
      // known or has none.
      const chat = sdk.domainObjects.get(chatsObject)?.getState().chats[chatId];
      services.chat.prefetchHistory(chatId, chat?.directory ?? workSession.directory);
    },
    // Asks the server for the session and lets the views' module put the loss into words. That
    // module is imported only now, so registering a pane does not pull it in.
    async describeLoss({ pane }) {
      const sessionID = paneChatId(pane);
      if (!sessionID) return undefined;
      const { describeCopies } = await import('./panes/chatViews');
      return describeCopies((await services.chat.globalClient.session.get({ sessionID })).data);
    },
    // The composers are looked up at the time of the call, and the arguments pass through
    // unchanged.
    keepWords: (...left) => services.composers.keepWords(...left),
  });
  sdk.extensions.implement(chatPlugin.paneKinds.plan, {
    component: (props) => <PlanPane {...props} services={services} />,
    icon: ({ className }) => <ListTodo className={className} />,
  });
  sdk.extensions.implement(chatPlugin.paneKinds.subagent, {
    component: (props) => <SubagentPane {...props} services={services} />,
    icon: ({ className }) => <Bot className={className} />,
  });
  sdk.extensions.implement(chatPlugin.paneKinds.media, {
    component: MediaPane,
    // Without a key the empty string is looked up, which mediaIcons doesn't list, so Workflow is
    // shown.
    icon({ className, iconKey = '' }) {
      const Icon = mediaIcons[iconKey] ?? Workflow;
      return <Icon className={className} />;
    },
  });
  sdk.extensions.implement(chatPlugin.workSessionStarter.composer, (props) => (
    <SessionStarter {...props} services={services} />
  ));
}

/**
 * Gives every tool in toolRows its view. The three ids below get a component that draws nothing,
 * which is different from having no renderer at all.
 */
function registerToolRenderers(sdk: PluginSdk): void {
  for (const { id, component } of toolRows) sdk.extensions.implement(chatPlugin.toolRenderers[id], { component });
  // A question stands in the header of its group, the list of tasks is no step of the work, and a plan has its card.
  for (const id of ['question', 'todo', 'plan-exit'] as const)
    sdk.extensions.implement(chatPlugin.toolRenderers[id], { component: () => null });
}

export const chatRendererPlugin = definePlugin({
  async register(sdk) {
    // Registering waits here for the views, but for no longer than the limit: on a slow machine
    // the rest goes on after 1000 ms, and the views still arrive later.
    if (beginsWithComposer) {
      const limit = new Promise((resolve) => setTimeout(resolve, VIEWS_LIMIT_MS));
      await Promise.race([preloadViews(), limit]);
    }
    // In a window that doesn't begin with the composer, this is the first preload. It waits for an
    // idle moment so as not to hold up the drawing.
    requestIdleCallback(() => void preloadViews());
    // This has to come before the services, since the saved sources are built with it.
    const reading = registerReading(sdk);
    // One object is shared by all panes, so they use the same connection, cache and composers.
    const services = {
      ...provideWindowServices(sdk),
      composers: registerComposerService(sdk),
      reading,
      saved: registerChatSavedSources(sdk, reading),
    };
    registerPanes(sdk, services);
    registerToolRenderers(sdk);
    sdk.extensions.implement(chatPlugin.workSessionActions.agents, AgentsMenu);
    registerComposerActions(sdk);
    // The command works through the window's chat service, so it can only be registered once that
    // exists.
    registerCompactCommand(sdk, services.chat);
    registerAutoApprove(sdk);
    handOverLegacyChatSettings(sdk);
  },
});
