import { kernelCommandPoint, type PluginSdk } from '@vorn/kernel';
import {
  windowObject,
  workSessionsCommandIds,
  workSessionsObject,
  workspacesObject,
} from '@vorn/plugin-work-sessions/contracts';
import { requestLauncherStart } from '../launcher/startRequests';
import { visibleSessionOrder } from '../list/visibleSessionOrder';
import { focusMatches } from '../window/windowFocus';
import { textField } from './commandInput';
import { numberedPlaces, pickNumbered, stepCyclic } from './steps';

const ignore = () => {};

/** The commands that go from one session to another. */
export function registerSessionCommands(sdk: PluginSdk, showInPlace: (view: string) => void): void {
  const implement = (id: string, run: (input: unknown) => unknown) =>
    sdk.extensions.implement(kernelCommandPoint, id, run);
  const sessionWindow = () => sdk.domainObjects.get(windowObject);
  const open = async (workSessionId: string | undefined) => {
    if (workSessionId !== undefined) await sessionWindow()?.methods.openWorkSession({ workSessionId }).catch(ignore);
  };
  const step = (direction: 1 | -1) => () =>
    open(stepCyclic(visibleSessionOrder.get(), sessionWindow()?.getState().activeWorkSessionId, direction));

  implement('next-work-session', step(1));
  implement('previous-work-session', step(-1));
  numberedPlaces.forEach((place, index) => {
    implement(`work-session-${place}`, () => open(pickNumbered(visibleSessionOrder.get(), index + 1)));
  });
  implement(localId(workSessionsCommandIds.openWorkSession), (input) => open(textField(input, 'workSessionId')));
  implement(localId(workSessionsCommandIds.showWorkSessionsView), (input) => {
    const view = textField(input, 'view');
    if (view !== undefined) showInPlace(view);
  });
}

const localId = (commandId: string) => commandId.slice(commandId.indexOf('/') + 1);

/** Leaves the open session for the New Session page, which offers the workspace that the person comes from. */
async function startNewSession({ domainObjects }: PluginSdk): Promise<void> {
  const sessionWindow = domainObjects.get(windowObject);
  if (!sessionWindow) return;
  const { activeWorkSessionId, focus } = sessionWindow.getState();
  const session = activeWorkSessionId && domainObjects.get(workSessionsObject)?.lookup(activeWorkSessionId);
  if (session && session.workspaceId !== null && focusMatches(session.workspaceId, focus)) {
    await domainObjects.get(workspacesObject)?.methods.setActive({ id: session.workspaceId }).catch(ignore);
  }
  await sessionWindow.methods.closeWorkSession();
}

export function registerNewSessionCommands(sdk: PluginSdk): void {
  sdk.extensions.implement(kernelCommandPoint, 'new-work-session', () => startNewSession(sdk));
  sdk.extensions.implement(kernelCommandPoint, 'new-empty-work-session', () => void requestLauncherStart());
}
