import '@vorn/ui/styles.css';
import {
  buildRegistrations,
  type CallerContext,
  CommandRegistry,
  definePlugin,
  type DomainObjectProvider,
  kernelRootPoint,
  kernelWindowCloseDecision,
  kernelWindowsObject,
  type Logger,
  type PluginSdk,
} from '@vorn/kernel';
import { createJoinedKernels, memoryStorage } from '@vorn/kernel/testing';
import { AppRoot, createRendererKernel } from '@vorn/kernel/window';
import { type ChatRecord, chatsObject, corePlugin } from '@vorn/plugin-core/contracts';
import {
  leftSidebarPoint,
  mainPoint,
  notificationsObject,
  shellPlugin,
  topBarActionPoint,
  topBarTitlePoint,
} from '@vorn/plugin-shell/contracts';
import {
  panesObject,
  savedItemsObject,
  type SessionPanes,
  type Workspace,
  sessionsWindowObject,
  workSessionsPlugin,
  workSessionsObject,
  workspacesObject,
} from '@vorn/plugin-work-sessions/contracts';
import { ContributionView, useContributions, useExclusiveContribution } from '@vorn/kernel/react';
import { applyTheme } from '@vorn/ui';
import { defaultAppearance } from '@vorn/ui/themes';
import { providePanes } from '../main/panes/providePanes';
import { provideSavedItems } from '../main/saved/provideSavedItems';
import { createWorkSessionsRendererPlugin } from '../web/entry';
import { session } from './sessionFixtures';
import { trialManifest, trialPlugin } from './trialPlugin';

/** Lets a test hold back or refuse what a window asks of the panes. */
interface PaneCalls {
  /**
   * Holds every call in the order it arrived, including those that were refused.
   */
  calls: { method: string; input: unknown }[];
  /**
   * The name of the one method that fails. It is read at each call, so a test can set and clear it
   * while the window is open.
   */
  refuse?: string | undefined;
  /** Until then the main process is busy: it carries out everything afterwards, in order. */
  busyUntil?: Promise<void> | undefined;
}

/** Stands in for the rest of the window around the sessions. */
function TrialFrame({ hasSidebar }: { hasSidebar: boolean }) {
  // The frame draws whatever wins at each point, as the plugins contribute it, and leaves a place
  // empty when there is nothing for it.
  const { winner: sidebar } = useExclusiveContribution(leftSidebarPoint);
  const { winner: main } = useExclusiveContribution(mainPoint);
  const { winner: title } = useExclusiveContribution(topBarTitlePoint);
  const actions = useContributions(topBarActionPoint);
  return (
    <div className="flex h-dvh flex-col bg-sidebar text-sm">
      <header className="flex h-9 flex-none items-center gap-2 px-3">
        {title && <ContributionView contribution={title} />}
        <span className="ml-auto flex">
          {actions.map((action) => (
            <ContributionView key={action.key} contribution={action} />
          ))}
        </span>
      </header>
      <div className="flex min-h-0 flex-1">
        {hasSidebar && sidebar && (
          <aside className="flex w-64 flex-none flex-col">
            <ContributionView contribution={sidebar} />
          </aside>
        )}
        <main className="relative mx-2 mb-2 min-w-0 flex-1">
          {main && <ContributionView contribution={main} select={({ component }) => component} />}
        </main>
      </div>
    </div>
  );
}

function provideSessions(
  sdk: PluginSdk,
  ids: readonly string[],
  {
    workspaceOf = {},
    chats = {},
    workspace,
    whenCreated,
    whenChosen,
    restoreCopy,
  }: Omit<SessionWindowOptions, 'sessions' | 'hasSidebar'>,
) {
  const chatsOf = (id: string) => Object.values(chats).filter(({ workSessionId }) => workSessionId === id);
  // Gives undefined without restoreCopy, and spreading that adds nothing. With it, session "a"
  // works in /copies/a on branch "a".
  const copyOf = (id: string) => restoreCopy && { directory: `/copies/${id}`, branch: id };
  const workSessions = ids.map((id) => ({
    ...session(id),
    workspaceId: workspaceOf[id] ?? null,
    ...copyOf(id),
    chatIds: chatsOf(id).map((chat) => chat.id),
  }));
  const object = sdk.domainObjects.provide(workSessionsObject, () => ({
    initialState: { workSessions },
    methods: {
      async create({ title }: { title?: string }) {
        // The id is made after the wait, from the number of sessions at that moment. Nothing
        // interrupts the steps from there to setState, so two creations held by the same promise
        // still get different ids: with two sessions present, wses_2 and wses_3.
        await whenCreated;
        const id = `wses_${object.state.workSessions.length}`;
        const created = session(id, { title: title ?? id, ...copyOf(id) });
        object.setState({ workSessions: [...object.state.workSessions, created] });
        return created;
      },
      setArchived({ id, archived }: { id: string; archived: boolean }) {
        // The id must belong to a known session; there is no error for one that doesn't.
        const changed = { ...object.state.workSessions.find((known) => known.id === id)!, archived };
        object.setState({
          workSessions: object.state.workSessions.map((known) => (known.id === id ? changed : known)),
        });
        return changed;
      },
      remove({ id }: { id: string }) {
        const workSession = object.state.workSessions.find((known) => known.id === id);
        object.setState({ workSessions: object.state.workSessions.filter((known) => known.id !== id) });
        // The session was looked up before the state changed, so the event can still carry it. An
        // unknown id emits nothing and answers with deleted false.
        if (workSession) object.emit('deleted', { workSession });
        return { deleted: workSession !== undefined };
      },
      setOpen: () => {},
      restoreCopy: async ({ id }: { id: string }) => ({
        restored: await restoreCopy?.(id, () => object.emit('copy-missing', { id })),
      }),
    } as never,
  }));
  const workspaces = sdk.domainObjects.provide(workspacesObject, () => ({
    initialState: {
      workspaces: workspace ? [workspace] : [],
      activeId: workspace?.id ?? null,
      unavailableFolderIds: [],
    },
    methods: {
      async setActive({ id }: { id: string | null }) {
        // The active workspace changes only after this, so a test can look at the window while the
        // choice is pending.
        await whenChosen;
        workspaces.setState({ ...workspaces.state, activeId: id });
      },
    } as never,
  }));
}

type OpenRequest = { view: string; key: string; params: Record<string, string>; title?: string; width?: number };

/** The windows that the app has; nothing is drawn of those that are opened. */
function provideWindows(sdk: PluginSdk, opened: OpenRequest[], whenOpened: Promise<void> | undefined) {
  const record = { params: {}, focused: false, hidden: false };
  // Merges the fields into the record of a window, or starts a new record when the id isn't there
  // yet; opening a window relies on that.
  const change = (windowId: string, fields: object) =>
    windows.update(({ windows: all }) => ({ windows: { ...all, [windowId]: { ...all[windowId]!, ...fields } } }));
  const focus = (windowId: string) => {
    // Goes through all windows, so the one that had the focus loses it and at most one is focused
    // at the end.
    for (const other of Object.keys(windows.state.windows)) change(other, { focused: other === windowId });
  };
  const windows = sdk.domainObjects.provide(kernelWindowsObject, () => ({
    initialState: { windows: { main: { ...record, role: 'main' } } },
    methods: {
      async open(request: OpenRequest) {
        await whenOpened;
        // The push returns the new length, so the first opened window is w1, the second w2. The
        // list never shrinks, so a closed window's id isn't given out again.
        const windowId = `w${opened.push(request)}`;
        // Title and width don't become part of the window's state; tests find them in the recorded
        // request.
        const { view, key, params } = request;
        change(windowId, { ...record, role: 'secondary', view, key, params });
        return { windowId, opened: true };
      },
      async close({ windowId }: { windowId: string }) {
        // Whoever takes part in the decision is heard first. If it rejects, the lines below don't
        // run, and the window stays in the list without a closed event.
        await sdk.extensions.decide(kernelWindowCloseDecision, { windowId });
        const { [windowId]: _closed, ...rest } = windows.state.windows;
        windows.setState({ windows: rest });
        windows.emit('closed', { windowId });
      },
      focus: ({ windowId }: { windowId: string }) => focus(windowId),
      setHidden: ({ windowId, hidden }: { windowId: string; hidden: boolean }) => change(windowId, { hidden }),
      focusMain: () => focus('main'),
    } as never,
  }));
  return windows;
}

interface SessionWindowOptions {
  /** The panes of each session. */
  sessions: Record<string, SessionPanes>;
  /** The workspaces of those sessions that have one. */
  workspaceOf?: Record<string, string | null>;
  /** The one that is chosen. */
  workspace?: Workspace;
  /** What the agent has; each chat names its session. */
  chats?: Record<string, ChatRecord>;
  /** Each session works in a copy. Answers whether it was missing, once it is there. */
  restoreCopy?: (workSessionId: string, tellMissing: () => void) => Promise<boolean>;
  /** New sessions take until then. */
  whenCreated?: Promise<void>;
  /** The choice of a workspace takes until then. */
  whenChosen?: Promise<void>;
  /** Further windows take until then. */
  whenOpened?: Promise<void>;
  /** Shows the session list at the left. */
  hasSidebar?: boolean;
}

/**
 * Taken from the parameter of createRendererKernel, so it follows that signature without a type of
 * its own.
 */
type WindowOptions = NonNullable<Parameters<typeof createRendererKernel>[0]['window']>;

/** The whole window part of the plugin, with the real panes behind it and a small frame around. */
export async function openSessionWindow({ sessions, hasSidebar = false, ...options }: SessionWindowOptions) {
  // The same list serves the main kernel and every renderer kernel, so both sides know the same
  // plugins.
  const plugins = [corePlugin, shellPlugin, workSessionsPlugin, { manifest: trialManifest, definitions: {} }];
  const lines: string[] = [];
  // Warnings and errors become one line of text: a message "Failed" with an error "no disk" is
  // kept as "Failed: no disk". Without an Error object, the message stands alone.
  const record = (message: string, error?: unknown) =>
    void lines.push([message, error instanceof Error && error.message].filter(Boolean).join(': '));
  const logger: Logger = { debug: () => {}, info: () => {}, warn: record, error: record };
  const toasts: string[] = [];
  const traffic: PaneCalls = { calls: [] };
  let chats: DomainObjectProvider<typeof chatsObject>;
  const { main, transport } = createJoinedKernels([], {
    logger,
    // The panes start from the sessions given by the test, through the storage that the real code
    // reads, and not by a call after the start.
    hostServices: () => ({ storage: memoryStorage({ panes: { byWorkSession: sessions } }) }),
    registrations: buildRegistrations(
      {
        'vorn.core': definePlugin({
          register(sdk) {
            chats = sdk.domainObjects.provide(chatsObject, () => ({
              initialState: { ready: true, chats: options.chats ?? {}, declinedSignInTools: [] },
              methods: {} as never,
            }));
          },
        }),
        'vorn.shell': definePlugin({
          register: (sdk) =>
            void sdk.domainObjects.provide(notificationsObject, () => ({
              initialState: { notices: {} },
              methods: {
                // Toasts aren't drawn; each is kept as "title: description", or as the title
                // alone.
                toast: ({ title, description }: { title: string; description?: string }) =>
                  void toasts.push([title, description].filter(Boolean).join(': ')),
              } as never,
            })),
        }),
        'vorn.work-sessions': definePlugin({
          register(sdk) {
            provideSessions(sdk, Object.keys(sessions), options);
            // Only the panes get the listening SDK. Calls to sessions and saved items go straight
            // through and don't appear in the traffic.
            providePanes(listenIn(sdk, traffic));
            provideSavedItems(sdk);
          },
        }),
      },
      plugins,
    ),
  });
  // Takes the commands from one window to another.
  new CommandRegistry({ process: 'main', extensions: main.extensions, transport: transport.main });
  await main.activate();
  main.kernelSdk.context.set('zudovuz', true);
  const openedWindows: OpenRequest[] = [];
  const windows = provideWindows(main.kernelSdk, openedWindows, options.whenOpened);
  // Each window gets a renderer kernel of its own, connected to the one main kernel under its
  // window id, so a change made in one reaches the others by way of the main side.
  const startKernel = async (windowId: string, window?: WindowOptions) => {
    const started = createRendererKernel({
      windowId,
      ...(window && { window }),
      platform: 'linux',
      logger,
      transport: transport.connectRenderer(windowId),
      registrations: buildRegistrations(
        { 'vorn.work-sessions': createWorkSessionsRendererPlugin(), 'vorn.trial': trialPlugin },
        plugins,
      ),
    });
    await started.activate();
    return started;
  };
  const kernel = await startKernel('main');
  // Puts the small frame at the root of the main window.
  kernel.kernelSdk.extensions.add(kernelRootPoint, { id: 'trial' }, () => <TrialFrame hasSidebar={hasSidebar} />);
  applyTheme(defaultAppearance, 'light');
  // How slowly the plugins started.
  lines.length = 0;

  const { domainObjects } = main.sdkFor('vorn.work-sessions');
  const show = async (workSessionId: string | null) => {
    // Looked up at each call. If the object isn't there, the optional calls below do nothing and
    // raise no error.
    const sessionWindow = kernel.sdkFor('vorn.work-sessions').domainObjects.get(sessionsWindowObject)?.methods;
    if (workSessionId === null) await sessionWindow?.closeWorkSession();
    else await sessionWindow?.openWorkSession({ workSessionId });
  };
  return {
    kernel,
    view: <AppRoot kernel={kernel} />,
    /** What another window of the app shows. */
    secondaryView: async (windowId: string, { view, params }: Pick<OpenRequest, 'view' | 'params'>) => (
      <AppRoot kernel={await startKernel(windowId, { role: 'secondary', view, params })} />
    ),
    windows,
    openedWindows,
    show,
    // Takes the command without its prefix; the plugin's id is added here.
    run: (command: string, input?: object) => kernel.commands.execute(`vorn.work-sessions/${command}`, input),
    /** The panes as another process would change them. */
    panes: domainObjects.get(panesObject)!,
    sessions: domainObjects.get(workSessionsObject)!,
    saved: domainObjects.get(savedItemsObject)!,
    // Reads the state on the main side, so a test sees what the panes have really taken over and
    // not what a window shows in advance.
    stored: (id: string) => domainObjects.get(panesObject)!.getState().byWorkSession[id]!,
    /** Something happens in a chat. */
    changeChat: (id: string, activity: Partial<ChatRecord['activity']>) =>
      chats.update((state) => {
        // The chat must be among those the window was opened with. Fields of its activity that
        // aren't named keep their value.
        const chat = state.chats[id]!;
        const changed = { ...chat, activity: { ...chat.activity, ...activity } };
        return { ...state, chats: { ...state.chats, [id]: changed } };
      }),
    activeWorkspaceId: () => domainObjects.get(workspacesObject)!.getState().activeId,
    traffic,
    toasts,
    lines,
  };
}

/** Hands on every call to the panes, after it was written down. */
function listenIn(sdk: PluginSdk, traffic: PaneCalls): PluginSdk {
  // Replaces only the factory that is passed on: the original one still runs with the same context
  // and builds the real object, whose methods are then wrapped.
  const provide: PluginSdk['domainObjects']['provide'] = (definition, factory) =>
    sdk.domainObjects.provide(definition, ((context: never) => {
      const provision = (
        factory as unknown as (given: never) => {
          methods: Record<string, (input: unknown, caller: CallerContext) => unknown>;
        }
      )(context);
      const methods = Object.fromEntries(
        Object.entries(provision.methods).map(([method, run]) => [
          method,
          (input: unknown, caller: CallerContext) => {
            // Written down before the refusal and before the wait, so a test can see a call that
            // failed or is still held back.
            traffic.calls.push({ method, input });
            if (traffic.refuse === method) throw new Error('The disk is full.');
            // Calls that wait on the same promise run in the order they came, since its callbacks
            // are carried out in the order they were added. Without a promise the method runs at
            // once and returns its own result.
            return traffic.busyUntil ? traffic.busyUntil.then(() => run(input, caller)) : run(input, caller);
          },
        ]),
      );
      return { ...provision, methods };
    }) as never);
  // A copy with one function exchanged; the SDK that was passed in stays as it is for the other
  // providers.
  return { ...sdk, domainObjects: { ...sdk.domainObjects, provide } };
}
