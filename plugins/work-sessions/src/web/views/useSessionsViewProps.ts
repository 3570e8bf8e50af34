import { kernelWindowsObject } from '@vorn/kernel';
import { useDomainObject, useKernel } from '@vorn/kernel/react';
import {
  windowObject,
  workSessionsCommandIds,
  type WorkSessionRenderers,
  type WorkSessionsViewProps,
} from '@vorn/plugin-work-sessions/contracts';
import { sessionRenderers } from '../list/sessionRenderers';
import { failureToast } from '../toasts';
import { effectiveFocus, useWindowFocus } from '../window/windowFocus';
import { useWorkspaces } from '../workspaces/useWorkspaces';
import { AsWorkSessions } from './AsWorkSessions';

const renderers: WorkSessionRenderers = {
  Glyph: AsWorkSessions(sessionRenderers.Glyph),
  Status: AsWorkSessions(sessionRenderers.Status),
  Decorations: AsWorkSessions(sessionRenderers.Decorations),
  Menu: AsWorkSessions(sessionRenderers.Menu),
};

const ignore = () => {};

/** What a view of the work sessions is given, in the main area or in a window of its own. */
export function useSessionsViewProps(detached: boolean): WorkSessionsViewProps {
  const { commands } = useKernel();
  const { workspaces } = useWorkspaces();
  const focus = effectiveFocus(useWindowFocus(), workspaces);
  const sessionWindow = useDomainObject(windowObject);
  const windows = useDomainObject(kernelWindowsObject);
  const openWorkSession = (workSessionId: string) => {
    if (sessionWindow && !detached) {
      sessionWindow.methods.openWorkSession({ workSessionId }).catch(ignore);
      return;
    }
    commands
      .execute(workSessionsCommandIds.openWorkSession, { workSessionId })
      .catch(failureToast('Could not open the session', 'Please try again.'));
    windows?.methods.focusMain().catch(ignore);
  };
  return { focus, openWorkSession, detached, renderers };
}
