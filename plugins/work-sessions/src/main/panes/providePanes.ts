/*
 * Provides the panes object: it opens, updates, activates and closes the panes of each work
 * session and keeps them in the panes store. The methods read the current entry, work out a patch
 * and hand it to change, which refuses unknown sessions and writes the entry back. Events and
 * telemetry follow only after a write has succeeded. Opening also considers the window a call
 * comes from, since a pane may be shown in a window of its own. Entries go away when their work
 * session is deleted.
 */
import {
  type CallerContext,
  KernelError,
  kernelWindowsObject,
  type PluginSdk,
  provideFromStore,
  trackEvent,
} from '@vorn/kernel';
import {
  EMPTY_SESSION_PANES,
  findPaneWindow,
  openerForObject,
  type Pane,
  paneKindPoint,
  type PaneOpenInput,
  panesObject,
  type PaneUpdateInput,
  paneWindows,
  type SessionPanes,
  tabOfPane,
  workSessionsObject,
  workSessionsPlugin,
} from '../../contracts';
import { openStore } from '../storage/stores';
import { nextInLayout, placeInLayout, showInLayout } from './placeInLayout';
import { whenMainWindowFollows } from './whenMainWindowFollows';

/** How telemetry names a pane kind. */
export function paneTelemetryType(kind: string): string {
  if (kind === 'vorn.chat/agent') return 'chat';
  // 'vorn.work-sessions/file' becomes 'work-sessions.file'. A kind that does not fit the pattern,
  // such as 'a.files/file', is reported as it is.
  const [, plugin, name] = /^vorn\.([a-z0-9-]+)\/([a-z0-9-]+)$/.exec(kind) ?? [];
  return plugin ? `${plugin}.${name}` : kind;
}

/** The pane with what the request says; what it leaves out stays. */
function mergePane(pane: Pane, change: Partial<Omit<PaneUpdateInput, 'workSessionId' | 'paneId'>>): Pane {
  // For object and status, undefined keeps the old value and null removes it. A blank title or an
  // empty icon key changes nothing, and metadata is replaced as a whole, not merged.
  const { title, iconKey, object, metadata, status } = change;
  const merged = {
    ...pane,
    ...(title?.trim() && { title: title.trim() }),
    ...(iconKey && { iconKey }),
    ...(metadata && { metadata }),
    ...(object && { object }),
    ...(status && { status }),
  };
  // The spread above skips null just as it skips undefined, so removal needs its own step.
  if (object === null) delete merged.object;
  if (status === null) delete merged.status;
  return merged;
}

/**
 * The active pane and the layout change together; otherwise the layout could go on showing another
 * tab of the group.
 */
const activation = ({ layout }: SessionPanes, paneId: string): Partial<SessionPanes> => ({
  activePaneId: paneId,
  layout: showInLayout(layout, paneId),
});

/** Keeps the panes of every work session, with the layout that windows give them. */
export function providePanes(sdk: PluginSdk): void {
  // Undefined when no plugin contributes the kind, so callers have to do without its title and
  // singleton mark.
  const kindOf = (kind: string) => sdk.extensions.list(paneKindPoint).find(({ key }) => key === kind)?.metadata;
  const tabOf = (pane: Pane) => tabOfPane(pane, kindOf(pane.kind));
  const panesOf = (workSessionId: string): SessionPanes =>
    stored.state.byWorkSession[workSessionId] ?? EMPTY_SESSION_PANES;
  const requirePane = (workSessionId: string, paneId: string) => {
    const pane = panesOf(workSessionId).panes.find(({ id }) => id === paneId);
    if (!pane) throw new KernelError('NOT_FOUND', 'Pane not found.');
    return pane;
  };

  function open(
    { workSessionId, paneId, activate: isWanted = true, placement, groupId, ...wishes }: PaneOpenInput,
    caller: CallerContext,
  ): Pane {
    const { kind } = wishes;
    const session = panesOf(workSessionId);
    const metadata = kindOf(kind);
    // A given id is looked up as it is, and if unknown it becomes the id of a new pane. Only
    // without an id does a singleton kind lead back to its existing pane.
    const known =
      (paneId && session.panes.find(({ id }) => id === paneId)) ||
      (paneId === undefined && metadata?.singleton && session.panes.find((pane) => pane.kind === kind)) ||
      undefined;
    if (known && known.kind !== kind) {
      throw new KernelError('VALIDATION', 'That pane belongs to another kind of pane.');
    }
    const id = known?.id ?? paneId ?? `pane_${crypto.randomUUID()}`;
    // A pane with a window of its own is shown there, so it does not also become the active one
    // here. If activation is not wanted, no window is asked to do anything.
    const activate = isWanted && !showWindow(workSessionId, id, caller);
    if (known) {
      const merged = mergePane(known, wishes);
      change(workSessionId, {
        panes: session.panes.map((pane) => (pane === known ? merged : pane)),
        ...(activate && activation(session, known.id)),
      });
      return merged;
    }

    // Counts on from the highest number in use, not from the number of panes: with 1 and 3 open
    // the next is 4. The first of its kind gets 1, which the title leaves out.
    const ordinal = 1 + Math.max(0, ...session.panes.filter((pane) => pane.kind === kind).map((pane) => pane.ordinal));
    const title = wishes.title?.trim() || (metadata?.title ?? 'Pane') + (ordinal > 1 ? ` ${ordinal}` : '');
    const pane: Pane = {
      id,
      kind,
      title,
      ...(wishes.iconKey && { iconKey: wishes.iconKey }),
      ...(wishes.object && { object: wishes.object }),
      metadata: wishes.metadata ?? {},
      ordinal,
    };
    // The first pane of a session becomes active even if the caller did not want that, as nothing
    // else could be. Without the 'tab' placement the stored layout stays untouched.
    change(workSessionId, {
      panes: [...session.panes, pane],
      ...((activate || session.activePaneId === null) && { activePaneId: pane.id }),
      ...(placement === 'tab' && { layout: placeInLayout(session, pane, { tabOf, groupId, activate }) }),
    });
    // Comes after change, which throws when the session is unknown or the write fails, so nobody
    // hears of a pane that was not kept.
    stored.emit('opened', { workSessionId, pane });
    trackEvent(sdk, 'pane-opened', { paneType: paneTelemetryType(kind) });
    return pane;
  }

  function close(workSessionId: string, paneId: string): boolean {
    const session = panesOf(workSessionId);
    const { panes, activePaneId } = session;
    const index = panes.findIndex(({ id }) => id === paneId);
    // For an unknown id the index is -1 and this is undefined, so close answers false without
    // writing.
    const pane = panes[index];
    if (!pane) return false;
    // Makes a copy. The session must keep the closing pane, because nextInLayout starts from its
    // tab.
    const rest = panes.toSpliced(index, 1);
    // Whoever closes one tab after the other stays in the group.
    const neighbour = rest.find(({ id }) => id === nextInLayout(session, paneId)) ?? rest[index] ?? rest.at(-1);
    // Closing a pane that is not active leaves the active one alone. Otherwise the layout's choice
    // comes first, then the pane that moves up into the gap, then the last one: closing the last
    // of three makes the second active. Null means that no pane is left.
    const next = activePaneId === paneId ? (neighbour?.id ?? null) : activePaneId;
    change(workSessionId, { panes: rest, ...(next === null ? { activePaneId: null } : activation(session, next)) });
    stored.emit('closed', { workSessionId, pane });
    trackEvent(sdk, 'pane-closed', { paneType: paneTelemetryType(pane.kind) });
    return true;
  }

  /**
   * Who opens something from one window, and not the agent, has the window that shows it in front. Answers whether the pane
   * has one of its own.
   */
  function showWindow(workSessionId: string, paneId: string, { windowId }: CallerContext): boolean {
    const windows = sdk.domainObjects.get(kernelWindowsObject);
    // Calls that come from no window, such as the agent's, find no caller here; the pane is then
    // activated as usual and no window is disturbed.
    const caller = windowId === undefined ? undefined : windows?.lookup(windowId);
    if (!windows || !caller) return false;
    const own = findPaneWindow(sdk, workSessionId, paneId);
    // Where it cannot come to the front, the pane has opened all the same.
    if (own && own.windowId !== windowId) windows.methods.focus({ windowId: own.windowId }).catch(() => {});
    // A secondary window cannot show a docked pane itself, so it calls for the main window. When
    // the main window is the caller, it is already in front.
    if (!own && caller.role === 'secondary') stored.emit('awaited', { workSessionId, paneId });
    return own !== undefined;
  }

  const stored = provideFromStore(sdk, panesObject, openStore(sdk, 'panes'), () => ({
    open: (input, caller) => open(input, caller),
    openObject: ({ workSessionId, ref, activate }, caller) => {
      const kind = openerForObject(sdk.extensions, ref);
      if (!kind) return null;
      // The kind is compared too: a pane of another kind showing the same object does not count as
      // the one to reuse.
      const shown = panesOf(workSessionId).panes.find(
        (pane) => pane.kind === kind && pane.object?.type === ref.type && pane.object.id === ref.id,
      );
      // Passing the id makes open find this very pane, whatever its kind says about singletons.
      if (shown) return open({ workSessionId, kind, object: ref, paneId: shown.id, activate }, caller);
      // What opens one after the other comes as tabs side by side, and does not narrow the canvas each time.
      const companion = panesOf(workSessionId).panes.findLast((pane) => pane.kind === kind && pane.object);
      // The companion's pane id serves as group id, since placeInLayout also accepts a pane in the
      // group. Without a companion there is no placement.
      const place = companion && ({ placement: 'tab', groupId: companion.id } as const);
      return open({ workSessionId, kind, object: ref, activate, ...place }, caller);
    },
    activate: ({ workSessionId, paneId }) => {
      // A full disk keeps nobody from the words in another tab.
      change(workSessionId, activation(panesOf(workSessionId), requirePane(workSessionId, paneId).id), stored.show);
    },
    update: ({ workSessionId, paneId, ...wishes }) => {
      const known = requirePane(workSessionId, paneId);
      const merged = mergePane(known, wishes);
      // The pane is found again by identity, which holds because nothing is awaited between
      // reading it and writing it back.
      change(workSessionId, {
        panes: panesOf(workSessionId).panes.map((pane) => (pane === known ? merged : pane)),
      });
      return merged;
    },
    close: ({ workSessionId, paneId }) => ({ closed: close(workSessionId, paneId) }),
    setLayout: ({ workSessionId, layout, activePaneId }) => {
      // An unknown id drops only the choice of active pane; the layout is stored all the same.
      // Null is accepted and clears the choice, while undefined leaves it as it was.
      const isKnown = activePaneId === null || panesOf(workSessionId).panes.some(({ id }) => id === activePaneId);
      change(workSessionId, { layout, ...(activePaneId !== undefined && isKnown && { activePaneId }) });
    },
    setArrangement: ({ workSessionId, arrangement }) => change(workSessionId, { arrangement }),
  }));

  // Who closes the window of a pane goes on in the pane. Without a window in front nobody would hear what they type.
  sdk.extensions.implement(workSessionsPlugin.windowCloses['pane-comes-back'], async ({ windowId }) => {
    const windows = sdk.domainObjects.get(kernelWindowsObject);
    const own = windows && paneWindows(windows.getState()).find((entry) => entry.windowId === windowId);
    const isOpen = own && panesOf(own.workSessionId).panes.some(({ id }) => id === own.paneId);
    // Only a focused window hands over. One closed in the background, or whose pane is gone
    // already, leaves the other windows as they are.
    if (isOpen && windows.lookup(windowId)?.focused) {
      // The waiting starts before the event goes out, so that a quick answer from the main window
      // is not missed.
      const goesOver = whenMainWindowFollows(windows, windowId);
      stored.emit('awaited', { workSessionId: own.workSessionId, paneId: own.paneId });
      await goesOver;
    }
    return 'proceed' as const;
  });

  // Looked up once, when the plugin registers. If the object is not there, change does without the
  // check below and no deletions are heard.
  const workSessions = sdk.domainObjects.get(workSessionsObject);

  function change(workSessionId: string, patch: Partial<SessionPanes>, write = stored.save): void {
    // A window that had not heard of the deletion yet would leave an entry behind that nothing removes.
    if (workSessions && !workSessions.lookup(workSessionId)) {
      throw new KernelError('NOT_FOUND', 'Session not found.');
    }
    // Lays the patch over the entry as it is now, or over the empty one for a session without
    // panes so far. Fields that the patch does not name keep their values.
    const changed = { ...panesOf(workSessionId), ...patch };
    write({ byWorkSession: { ...stored.state.byWorkSession, [workSessionId]: changed } });
  }

  workSessions?.on('deleted', ({ workSession }) => {
    // Builds the map without the deleted session. If it had no entry, nothing is written.
    const { [workSession.id]: deleted, ...rest } = stored.state.byWorkSession;
    if (deleted) stored.save({ byWorkSession: rest });
  });
}
