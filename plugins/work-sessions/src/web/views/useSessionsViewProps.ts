/*
 * Builds the props that a contributed view receives, the same set whether it is docked or
 * detached. The focus is the window focus passed through `effectiveFocus` together with the known
 * workspaces. What differs between the two places is how a session opens.
 */
import { kernelWindowsObject, logFailure } from '@vorn/kernel';
import { useDomainObject, useKernel, useSdk } from '@vorn/kernel/react';
import { tellFailure } from '@vorn/plugin-shell/contracts';
import {
  sessionsWindowObject,
  workSessionsCommandIds,
  type WorkSessionParts,
  type WorkSessionsViewProps,
} from '@vorn/plugin-work-sessions/contracts';
import { useKeyboardRef } from '../keyboard/keyboardInFront';
import { workSessionParts } from '../list/workSessionParts';
import { effectiveFocus, useWindowFocus } from '../window/windowFocus';
import { useWorkspaceContext } from '../workspaces/useWorkspaceContext';
import { AsWorkSessions } from './AsWorkSessions';

/**
 * Wrapped once for the module, so React sees the same component types on every render; wrapping
 * them inside the hook could remount what they draw.
 */
const renderers: WorkSessionParts = {
  Glyph: AsWorkSessions(workSessionParts.Glyph),
  Status: AsWorkSessions(workSessionParts.Status),
  Decorations: AsWorkSessions(workSessionParts.Decorations),
  Menu: AsWorkSessions(workSessionParts.Menu),
};

/** What a view of the work sessions is given, in the main area or in a window of its own. */
export function useSessionsViewProps(view: string, detached: boolean): WorkSessionsViewProps {
  const { commands } = useKernel();
  const sdk = useSdk();
  const { workspaces } = useWorkspaceContext();
  const focus = effectiveFocus(useWindowFocus(), workspaces);
  const sessionWindow = useDomainObject(sessionsWindowObject);
  const windows = useDomainObject(kernelWindowsObject);
  const openWorkSession = (workSessionId: string) => {
    // Only a docked view calls the object directly. A detached one goes through the command and
    // then raises the main window, since the session appears there.
    if (sessionWindow && !detached) {
      sessionWindow.methods.openWorkSession({ workSessionId }).catch(logFailure(sdk, 'Could not open the session'));
      return;
    }
    commands
      .execute(workSessionsCommandIds.openWorkSession, { workSessionId })
      .catch(tellFailure(sdk, 'Could not open the session', 'Please try again.'));
    windows?.methods.focusMain().catch(logFailure(sdk, 'Could not bring the main window to the front'));
  };
  return { focus, openWorkSession, detached, renderers, keyboardRef: useKeyboardRef(view) };
}
