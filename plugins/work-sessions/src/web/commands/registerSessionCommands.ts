import { kernelWindowsObject, type PluginSdk } from '@vorn/kernel';
import { sessionsWindowObject, workSessionsObject, workSessionsPlugin } from '@vorn/plugin-work-sessions/contracts';
import { attentionSessionIds } from '../activity/activityTracking';
import { requestLauncherStart } from '../launcher/startRequests';
import { visibleSessionOrder } from '../list/visibleSessionOrder';
import { startNewSession } from '../window/startNewSession';
import type { SessionSearchDialog } from '../search/sessionSearchDialog';
import { textField } from './commandInput';
import { nextCandidateAfter, numberedPlaces, pickNumbered, stepCyclic } from './steps';

const ignore = () => {};

/** The commands that go from one session to another. */
export function registerSessionCommands(sdk: PluginSdk, showInPlace: (view: string) => void): void {
  const { commands } = workSessionsPlugin;
  const { implement } = sdk.extensions;
  const sessionWindow = () => sdk.domainObjects.get(sessionsWindowObject);
  const open = async (workSessionId: string | undefined) => {
    if (workSessionId !== undefined) await sessionWindow()?.methods.openWorkSession({ workSessionId }).catch(ignore);
  };
  const step = (direction: 1 | -1) => () =>
    open(stepCyclic(visibleSessionOrder.get(), sessionWindow()?.getState().activeWorkSessionId, direction));

  implement(commands['next-work-session'], step(1));
  implement(commands['previous-work-session'], step(-1));
  numberedPlaces.forEach((place, index) => {
    implement(commands[`work-session-${place}`], () => open(pickNumbered(visibleSessionOrder.get(), index + 1)));
  });
  implement(commands['open-work-session'], (input) => open(textField(input, 'workSessionId')));
  implement(commands['show-work-sessions-view'], (input) => {
    const view = textField(input, 'view');
    if (view !== undefined) showInPlace(view);
  });
}

/** The window of a single pane has no New Session page: the main window comes to the front with it. */
export function registerSecondaryWindowCommands({ domainObjects, extensions }: PluginSdk): void {
  const newSession = workSessionsPlugin.commands['new-work-session'];
  extensions.implement(newSession, () =>
    domainObjects.get(kernelWindowsObject)?.methods.runInMain({ command: newSession.key }),
  );
}

export function registerNewSessionCommands(sdk: PluginSdk): void {
  sdk.extensions.implement(workSessionsPlugin.commands['new-work-session'], () => startNewSession(sdk));
  sdk.extensions.implement(workSessionsPlugin.commands['new-empty-work-session'], () => void requestLauncherStart());
}

/** The commands of the session list: its search, who waits for the person, and what stays at its top. */
export function registerSessionListCommands(sdk: PluginSdk, search: SessionSearchDialog): void {
  const { commands } = workSessionsPlugin;
  const { domainObjects, extensions } = sdk;
  const openId = () => domainObjects.get(sessionsWindowObject)?.getState().activeWorkSessionId;
  extensions.implement(commands['search-work-sessions'], () => search.toggle());
  extensions.implement(commands['next-attention-work-session'], async () => {
    const ids = visibleSessionOrder.get();
    const workSessionId = nextCandidateAfter(ids, attentionSessionIds(sdk, ids), openId());
    if (workSessionId)
      await domainObjects.get(sessionsWindowObject)?.methods.openWorkSession({ workSessionId }).catch(ignore);
  });
  extensions.implement(commands['toggle-pin-work-session'], async () => {
    const sessions = domainObjects.get(workSessionsObject);
    const session = sessions?.lookup(openId() ?? '');
    if (!session || session.archived) return;
    await sessions?.methods.setPinned({ id: session.id, pinned: !session.pinned }).catch(ignore);
  });
}
