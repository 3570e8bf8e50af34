import { logFailure } from '@vorn/kernel';
import { useDomainObject, useSdk } from '@vorn/kernel/react';
import { sessionsWindowObject, UNSCOPED_FOCUS } from '@vorn/plugin-work-sessions/contracts';
import { useWorkspaceContext } from '../workspaces/useWorkspaceContext';

/** Focuses the window on a workspace, on the sessions without one, or with null on all. */
export function useSetFocus(): (focus: string | null) => void {
  const sdk = useSdk();
  const sessionWindow = useDomainObject(sessionsWindowObject);
  const { setActiveWorkspaceId } = useWorkspaceContext();
  return (focus) => {
    sessionWindow?.methods.setFocus({ focus }).catch(logFailure(sdk, 'Could not show only one workspace'));
    setActiveWorkspaceId(focus === UNSCOPED_FOCUS ? null : focus);
  };
}
