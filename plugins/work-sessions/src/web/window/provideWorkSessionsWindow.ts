/*
 * Holds the state of the main window: the focus, the open session, the view covering it and the
 * views in other windows. Changes made here go through `commit`, which also stores the focus, sets
 * the context keys and reports the open session; only `detachedViews` bypasses it. At the start it
 * restores what a reload interrupted, then follows the sessions and the windows to keep the state
 * true to them.
 */
import { kernelWindowsObject, logFailure, type PluginSdk, type StateOf } from '@vorn/kernel';
import { navigationObject } from '@vorn/plugin-shell/contracts';
import {
  UNSCOPED_FOCUS,
  sessionsWindowObject,
  type WindowPaneInput,
  type WorkSession,
  workSessionsObject,
  workSessionsViewPoint,
} from '@vorn/plugin-work-sessions/contracts';
import { followDomainObject } from '../followDomainObject';
import { hasSessionsView } from '../hasSessionsView';
import { goOnInWorkspaceOf } from './goOnInWorkspaceOf';
import { takeShownBeforeReload } from './returnAfterReload';
import { forgetLauncherFocusRequests, requestLauncherFocus } from './startRequests';
import { detachedSessionViews } from './sessionsViews';
import { focusMatches, readStoredFocus, storeFocus } from './windowFocus';

type WindowState = StateOf<typeof sessionsWindowObject>;

interface WindowHooks {
  openPane(sdk: PluginSdk, workSessionId: string, request: WindowPaneInput): Promise<void>;
  /** The person has opened a session. */
  goToSession(sdk: PluginSdk, workSessionId: string, isPassing?: boolean): void;
  /** Starts a session that holds a pane of the kind. */
  startWithPane(kind: string): void;
}

/**
 * Order counts: the same keys in another order make a different list.
 */
const isSameList = (one: readonly string[], other: readonly string[]) =>
  one.length === other.length && one.every((item, index) => item === other[index]);

/**
 * Provides what the main window shows of the work sessions. Answers `showInPlace`, which shows a view here even where it
 * has a window of its own, and the SDK for all that belongs to this object and ends with it.
 */
export function provideWorkSessionsWindow(sdk: PluginSdk, hooks: WindowHooks) {
  let windowSdk = sdk;
  // Undefined means that nothing has been told yet, whereas null means that no session is open,
  // which is told as well.
  let toldSession: string | null | undefined;
  /** As it was last known: of one that is deleted nobody else can tell. */
  let openSession: WorkSession | undefined;
  const { windowId } = sdk;

  const provider = sdk.domainObjects.provide(sessionsWindowObject, (context) => {
    windowSdk = { ...sdk, domainObjects: { ...sdk.domainObjects, ...context.domainObjects } };
    // `detachedViews` begins empty and is filled from the windows object further down.
    return {
      initialState: { focus: readStoredFocus(windowId), activeWorkSessionId: null, view: null, detachedViews: [] },
      methods: {
        setFocus: ({ focus }) => commit({ focus }),
        openWorkSession({ workSessionId, staysOnPage = false, isPassing }) {
          const session = windowSdk.domainObjects.get(workSessionsObject)?.lookup(workSessionId);
          // With the focus `ws-b`, a session of `ws-a` is hidden and moves the focus to `ws-a`. An
          // unknown session gives undefined here, and the focus stays as it is.
          const isHidden = session && !focusMatches(session.workspaceId, provider.state.focus);
          commit({
            activeWorkSessionId: workSessionId,
            view: null,
            ...(isHidden && { focus: session.workspaceId ?? UNSCOPED_FOCUS }),
          });
          if (staysOnPage) return;
          goHome();
          hooks.goToSession(windowSdk, workSessionId, isPassing);
        },
        closeWorkSession() {
          commit({ activeWorkSessionId: null, view: null });
          goHome();
          // The request is a counter, so it still counts if the New Session page mounts only after
          // this call.
          requestLauncherFocus();
        },
        showView({ view }) {
          const windows = windowSdk.domainObjects.get(kernelWindowsObject);
          // A null `view` matches no entry, so clearing the view takes the branch that shows in
          // place.
          const detached = windows && detachedSessionViews(windows.getState()).find((entry) => entry.view === view);
          if (detached)
            windows.methods
              .focus({ windowId: detached.windowId })
              .catch(logFailure(sdk, 'Could not bring the window of a view to the front'));
          else showInPlace(view);
        },
        async openPane(request) {
          const { activeWorkSessionId } = provider.state;
          // Without an open session only the kind is passed on; the placement and the rest of the
          // request are dropped.
          if (activeWorkSessionId === null) hooks.startWithPane(request.kind);
          else await hooks.openPane(windowSdk, activeWorkSessionId, request);
        },
      },
    };
  });

  function commit(change: Partial<WindowState>): void {
    // The state comes first, since the three steps after it read `provider.state`.
    provider.setState({ ...provider.state, ...change });
    storeFocus(windowId, provider.state.focus);
    setContextKeys();
    tellOpenSession();
  }

  /** The main process keeps cleanups away from the session that a window has open. */
  function tellOpenSession(): void {
    const sessions = windowSdk.domainObjects.get(workSessionsObject);
    // While the sessions object is absent the id counts as undefined, which resets `toldSession`,
    // so the open session is told again once the object returns.
    const id = sessions ? provider.state.activeWorkSessionId : undefined;
    // Refreshed before the early return, so that a changed workspace is known even when the id is
    // the same.
    openSession = (id && sessions?.lookup(id)) || undefined;
    if (id === toldSession) return;
    toldSession = id;
    if (id !== undefined)
      sessions?.methods.setOpen({ id }).catch(logFailure(sdk, 'Could not tell which session is open'));
  }

  function setContextKeys(): void {
    const { focus, activeWorkSessionId, view } = provider.state;
    const isViewShown = hasSessionsView(sdk, view);
    sdk.context.set('workSessionActive', activeWorkSessionId !== null && !isViewShown);
    sdk.context.set('workSessionsViewShown', isViewShown);
    // On without an open session too, because opening a pane then starts one.
    sdk.context.set('paneTargetActive', !isViewShown);
    sdk.context.set('workspaceActive', focus !== null);
  }

  /** Leaves the settings or whatever else the window shows. */
  function goHome(): void {
    windowSdk.domainObjects
      .get(navigationObject)
      ?.methods.goHome({})
      .catch(logFailure(sdk, 'Could not leave the page that is shown'));
  }

  // Unlike `showView`, this does not check for a window of the view. The open session stays in the
  // state beneath it.
  function showInPlace(view: string | null): void {
    commit({ view });
    goHome();
  }

  sdk.onDispose(forgetLauncherFocusRequests);
  const shownBefore = takeShownBeforeReload();
  // `commit` sets the context keys itself, so they need setting separately only when nothing is
  // restored.
  if (shownBefore) commit(shownBefore);
  else setContextKeys();
  // Whether a view counts as shown depends on its contribution, which can come or go without a
  // change of state.
  sdk.extensions.subscribe(workSessionsViewPoint, setContextKeys);
  followDomainObject(windowSdk, workSessionsObject, () => {
    const sessions = windowSdk.domainObjects.get(workSessionsObject);
    const { activeWorkSessionId } = provider.state;
    // An absent sessions object proves nothing about the session, so it stays open until a lookup
    // can really fail.
    if (sessions && activeWorkSessionId !== null && !sessions.lookup(activeWorkSessionId)) {
      // Must run before the commit, which looks the session up again and so clears `openSession`.
      if (openSession) goOnInWorkspaceOf(openSession, provider.state.focus, windowSdk);
      commit({ activeWorkSessionId: null });
    }
    tellOpenSession();
  });
  followDomainObject(windowSdk, kernelWindowsObject, () => {
    const state = windowSdk.domainObjects.get(kernelWindowsObject)?.getState() ?? { windows: {} };
    const detachedViews = detachedSessionViews(state).map(({ view }) => view);
    // The mapped array is new each time; comparing contents avoids a state change when a window
    // merely gains focus, for example. `commit` is not needed, as neither the stored focus nor the
    // keys depend on this list.
    if (!isSameList(detachedViews, provider.state.detachedViews))
      provider.setState({ ...provider.state, detachedViews });
  });

  return { showInPlace, windowSdk };
}
