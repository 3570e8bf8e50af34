/*
 * Implements the commands that switch between sessions, show a view and start a new session.
 * Stepping and numbered places both take their ids from the visible order of the list, read when
 * the command runs, and end in one helper that opens the session. The new-session command has two
 * implementations in separate functions: one starts the session here, the other hands the command
 * to the main window.
 */
import { kernelWindowsObject, logFailure, type PluginSdk } from '@vorn/kernel';
import { sessionsWindowObject, workSessionsPlugin } from '@vorn/plugin-work-sessions/contracts';
import { requestLauncherStart } from '../window/startRequests';
import { visibleSessionOrder } from '../list/visibleSessionOrder';
import { startNewSession } from '../window/startNewSession';
import { textField } from '../commandInput';
import { numberedPlaces, pickNumbered, stepCyclic } from '../shortcuts/steps';

/** The commands that go from one session to another. */
export function registerSessionCommands(sdk: PluginSdk, showInPlace: (view: string) => void): void {
  const { commands } = workSessionsPlugin;
  const { implement } = sdk.extensions;
  // A function rather than a value, so each command finds the window object as it is at that
  // moment.
  const sessionWindow = () => sdk.domainObjects.get(sessionsWindowObject);
  // An undefined id, as from input without a usable workSessionId, opens nothing. A failure is
  // logged and not thrown.
  const open = async (workSessionId: string | undefined, isPassing = false) => {
    if (workSessionId !== undefined)
      await sessionWindow()
        ?.methods.openWorkSession({ workSessionId, isPassing })
        .catch(logFailure(sdk, 'Could not open the session'));
  };
  // Only stepping opens a session with isPassing set; numbered places and direct opening leave it
  // false.
  const step = (direction: 1 | -1) => () =>
    open(stepCyclic(visibleSessionOrder.get(), sessionWindow()?.getState().activeWorkSessionId, direction), true);

  implement(commands['next-work-session'], step(1));
  implement(commands['previous-work-session'], step(-1));
  numberedPlaces.forEach((place, index) => {
    implement(commands[`work-session-${place}`], () => open(pickNumbered(visibleSessionOrder.get(), index + 1)));
  });
  implement(commands['open-work-session'], (input) => open(textField(input, 'workSessionId')));
  implement(commands['show-work-sessions-view'], (input) => {
    const view = textField(input, 'view');
    // Input without a string view is ignored; how the view is shown is up to the caller of this
    // function.
    if (view !== undefined) showInPlace(view);
  });
}

/** The window of a single pane has no New Session page: the main window comes to the front with it. */
export function registerSecondaryWindowCommands({ domainObjects, extensions }: PluginSdk): void {
  const newSession = workSessionsPlugin.commands['new-work-session'];
  // Forwards the command by its own key, and does nothing when the windows object is absent.
  extensions.implement(newSession, () =>
    domainObjects.get(kernelWindowsObject)?.methods.runInMain({ command: newSession.key }),
  );
}

export function registerNewSessionCommands(sdk: PluginSdk): void {
  sdk.extensions.implement(workSessionsPlugin.commands['new-work-session'], () => startNewSession(sdk));
  sdk.extensions.implement(workSessionsPlugin.commands['new-empty-work-session'], () => void requestLauncherStart());
}
