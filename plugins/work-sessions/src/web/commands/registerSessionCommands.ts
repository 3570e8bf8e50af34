import { kernelCommandPoint, type PluginSdk } from '@vorn/kernel';
import { windowObject, workSessionsCommandIds } from '@vorn/plugin-work-sessions/contracts';
import { requestLauncherStart } from '../launcher/startRequests';
import { visibleSessionOrder } from '../list/visibleSessionOrder';
import { startNewSession } from '../window/startNewSession';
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

export function registerNewSessionCommands(sdk: PluginSdk): void {
  sdk.extensions.implement(kernelCommandPoint, 'new-work-session', () => startNewSession(sdk));
  sdk.extensions.implement(kernelCommandPoint, 'new-empty-work-session', () => void requestLauncherStart());
}
