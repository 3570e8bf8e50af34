/*
 * Implements the commands that open, close, move and activate panes in the open session. Most
 * handlers go through wrappers that resolve the target afresh at each call, from the active
 * session and the command's input, and do nothing when there is none. Closing and activating also
 * steer the keyboard to the pane that shows next. Stepping between tabs shares one remembered
 * request, so that quick key presses add up.
 */
import { kernelWindowsObject, logFailure, type PluginSdk } from '@vorn/kernel';
import { showToast, tellFailure } from '@vorn/plugin-shell/contracts';
import {
  findPaneWindow,
  type Direction,
  findTabGroup,
  type Layout,
  listLayoutTabs,
  type Pane,
  type PaneKindImplementation,
  paneKindPoint,
  panesObject,
  type SessionPanes,
  sessionsWindowObject,
  workSessionsPlugin,
} from '@vorn/plugin-work-sessions/contracts';
import { paneMoveRequests } from '../panes/moveRequests';
import { newTabRequest } from '../controls/newTabRequest';
import { closePaneIfAllowed } from '../panes/closePane';
import { copyPanePath, filePathOfPane, revealPaneFile } from '../panes/paneFiles';
import { giveKeyboard } from '../keyboard/giveKeyboard';
import { layoutKindFrom } from '../panes/paneKinds';
import { openPaneWindow } from '../panes/paneWindows';
import { type PanesHandle, reconcilePaneLayout, sessionPanesOf, setSessionArrangement } from '../panes/sessionPanes';
import { textField, textListField } from '../commandInput';
import { numberedPlaces, pickNumbered, stepCyclic } from '../shortcuts/steps';

/** The panes of the open session, with the one that a command acts on. */
interface PaneTarget {
  panes: PanesHandle;
  workSessionId: string;
  session: SessionPanes;
  layout: Layout;
  /** Named by the command's input, else the active one. */
  pane: Pane | undefined;
}

/**
 * Undefined when the panes are not available or no session is active. The layout is reconciled
 * here, so handlers work on the same panes that the session holds now.
 */
function findTarget({ domainObjects, extensions }: PluginSdk, input: unknown): PaneTarget | undefined {
  const panes = domainObjects.get(panesObject);
  const workSessionId = domainObjects.get(sessionsWindowObject)?.getState().activeWorkSessionId;
  if (!panes || !workSessionId) return undefined;
  const session = sessionPanesOf(panes.getState(), workSessionId);
  // An id from the input is not replaced by the active pane when it is unknown: the pane is then
  // undefined, and commands that need one do nothing.
  const paneId = textField(input, 'paneId') ?? session.activePaneId;
  return {
    panes,
    workSessionId,
    session,
    layout: reconcilePaneLayout(session, layoutKindFrom(extensions)),
    pane: session.panes.find(({ id }) => id === paneId),
  };
}

/** The tabs beside a pane, in order: those that the caller saw, as far as they are still there. */
function groupTabIds({ session, layout }: PaneTarget, pane: Pane, input: unknown): string[] {
  const seen = textListField(input, 'groupPaneIds');
  // The caller's list counts only if it contains the pane itself. If a, b and c were seen and b
  // has closed since, a and c remain, in that order; tabs added later are not included.
  if (seen.includes(pane.id)) return seen.filter((id) => session.panes.some((known) => known.id === id));
  return findTabGroup(layout, pane.id)?.tabs.map(({ id }) => id) ?? [];
}

type CommandId = keyof typeof workSessionsPlugin.commands;

/**
 * Picks the tabs to close, given the group and the pane acted on. For a, b, c and pane b these are
 * a and c, then c, then all three. The slice expects the pane to be in the list, since an index of
 * -1 would make it start at 0.
 */
const CLOSE_MANY = {
  'close-other-panes': (tabIds: string[], paneId: string) => tabIds.filter((id) => id !== paneId),
  'close-panes-to-the-right': (tabIds: string[], paneId: string) => tabIds.slice(tabIds.indexOf(paneId) + 1),
  'close-all-panes': (tabIds: string[]) => tabIds,
};

/** The commands on the tabs of the open session. */
export function registerPaneCommands(sdk: PluginSdk): void {
  const { domainObjects, extensions, context } = sdk;
  const kindOf = (kind: string): PaneKindImplementation | undefined =>
    extensions.list(paneKindPoint).find(({ key }) => key === kind)?.implementation;
  const implement = (id: CommandId, run: (input: unknown) => unknown) =>
    extensions.implement(workSessionsPlugin.commands[id], run);
  // The target is found when the command runs, not when it is registered, so it follows the active
  // session.
  const onSession = (id: CommandId, run: (target: PaneTarget, input: unknown) => unknown) =>
    implement(id, (input) => {
      const target = findTarget(sdk, input);
      return target && run(target, input);
    });
  // Adds to onSession the demand for a pane, and passes it on in a type where it cannot be
  // undefined.
  const onPane = (id: CommandId, run: (target: PaneTarget & { pane: Pane }, input: unknown) => unknown) =>
    onSession(id, (target, input) => target.pane && run({ ...target, pane: target.pane }, input));

  // These three open nothing themselves. They set the request that NewTabPickerHost watches; the
  // place travels with it and is used once a kind has been chosen.
  implement('new-pane', () => newTabRequest.set({ title: 'New tab' }));
  implement('new-group-right', () => newTabRequest.set({ title: 'New group', place: { beside: 'after' } }));
  implement('new-group-below', () => newTabRequest.set({ title: 'New group', place: { beside: 'below' } }));

  onPane('close-pane', async ({ panes, workSessionId, session, pane }) => {
    // Reads the state anew, because the session in the target was taken before the pane closed and
    // still names the old active pane.
    const nextPaneId = () => sessionPanesOf(panes.getState(), workSessionId).activePaneId ?? undefined;
    await closePaneIfAllowed(panes, workSessionId, pane.id, kindOf, (closing) => {
      // What is typed from now on is for the pane that comes next.
      if (pane.id === session.activePaneId) giveKeyboard(closing.then(nextPaneId));
    }).catch(tellFailure(sdk, 'Could not close the pane'));
  });
  for (const id of ['close-other-panes', 'close-panes-to-the-right', 'close-all-panes'] as const) {
    onPane(id, async (target, input) => {
      let failures = 0;
      // The list is computed once, before the first pane closes, so closing does not shift it.
      // Panes close one after another, and a failure is counted without stopping the rest.
      for (const paneId of CLOSE_MANY[id](groupTabIds(target, target.pane, input), target.pane.id)) {
        await closePaneIfAllowed(target.panes, target.workSessionId, paneId, kindOf).catch(() => failures++);
      }
      if (failures === 0) return;
      const title = `Could not close ${failures} ${failures === 1 ? 'tab' : 'tabs'}`;
      showToast(sdk, { level: 'error', title, description: 'The others closed.' });
    });
  }

  // Shared by both copy commands; a pane without a file path is passed over silently.
  const copyPath = (isRelative: boolean) => async (target: PaneTarget & { pane: Pane }) => {
    const path = filePathOfPane(target.pane, kindOf(target.pane.kind));
    if (path) await copyPanePath(sdk, { path, workSessionId: target.workSessionId, isRelative });
  };
  onPane('copy-pane-path', copyPath(false));
  onPane('copy-pane-relative-path', copyPath(true));
  onPane('reveal-pane-in-file-manager', async ({ pane }) => {
    const path = filePathOfPane(pane, kindOf(pane.kind));
    if (path) await revealPaneFile(sdk, path);
  });

  // Only asks for the move; whoever handles paneMoveRequests carries it out.
  for (const direction of ['up', 'down', 'left', 'right'] satisfies Direction[]) {
    onPane(`move-pane-${direction}`, ({ workSessionId, pane }) =>
      paneMoveRequests.request({ workSessionId, paneId: pane.id, direction }),
    );
  }
  onPane('move-pane-to-new-window', async ({ workSessionId, pane }) => {
    const windows = domainObjects.get(kernelWindowsObject);
    // Without the windows object, or without a truthy 'kernel/zudovuz' in the context, the command
    // does nothing.
    if (!windows || !context.get('kernel/zudovuz')) return;
    // A pane that already has a window of its own gets that window focused instead of a second
    // one.
    const own = findPaneWindow(sdk, workSessionId, pane.id);
    const opened = own ? windows.methods.focus({ windowId: own.windowId }) : openPaneWindow(sdk, workSessionId, pane);
    await opened.catch(tellFailure(sdk, 'Could not move the tab into a new window', 'Nothing changed.'));
  });

  /** What was asked for last, until the store has it: keys can come faster. */
  let wanted: { workSessionId: string; paneId: string } | undefined;
  const activate = async ({ panes, workSessionId }: PaneTarget, paneId: string | undefined) => {
    if (paneId === undefined) return;
    // A new object for each call, so that its identity can tell this request from a later one for
    // the same pane.
    const own = { workSessionId, paneId };
    wanted = own;
    const activating = panes.methods.activate(own);
    // What is typed next is meant for the tab that then shows.
    giveKeyboard(activating.then(() => paneId));
    await activating.catch(logFailure(sdk, 'Could not activate the tab'));
    // Only the latest request clears the memory. If b and then c are asked for, b finishing first
    // leaves c remembered. A failed activation also gets here, as its error is caught above.
    if (wanted === own) wanted = undefined;
  };
  const tabIds = ({ layout }: PaneTarget) => listLayoutTabs(layout).map(({ id }) => id);
  const step = (direction: 1 | -1) => (target: PaneTarget) => {
    // The remembered request counts only for the same session. With a active in tabs a, b, c, two
    // quick steps forward go to b and then c, though the state may still say a at the second.
    const from = wanted?.workSessionId === target.workSessionId ? wanted.paneId : target.session.activePaneId;
    return activate(target, stepCyclic(tabIds(target), from, direction));
  };
  onSession('next-pane', step(1));
  onSession('previous-pane', step(-1));
  numberedPlaces.forEach((place, index) => {
    // The number passed on counts from 1, hence index + 1.
    onSession(`pane-${place}`, (target) => activate(target, pickNumbered(tabIds(target), index + 1)));
  });

  // Any arrangement other than the carousel switches to the carousel.
  onSession('toggle-carousel', ({ panes, workSessionId, session }) => {
    const arrangement = session.arrangement === 'carousel' ? 'tiles' : 'carousel';
    return setSessionArrangement(sdk, panes, workSessionId, arrangement).catch(
      logFailure(sdk, 'Could not arrange the panes'),
    );
  });
}
