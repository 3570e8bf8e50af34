/*
 * Supplies the top bar with the title and the actions of the active session. Both exported
 * components read it from the same hook and render nothing without one. The actions are
 * contributions split by their placement: the start group stands before a separator, the end group
 * goes to SessionPaneControls as children.
 */
import { ContributionView, useContributions } from '@vorn/kernel/react';
import {
  lastPathSegment,
  type WorkSession,
  workSessionActionPoint,
  workSessionLabel,
} from '@vorn/plugin-work-sessions/contracts';
import { Separator } from '@vorn/ui';
import { SessionPaneControls } from '../controls/SessionPaneControls';
import { useActiveWorkSession, useSessionWorkspace } from '../window/openSession';
import { LocationBreadcrumb } from './LocationBreadcrumb';

/**
 * A component of its own, so that its workspace hook runs with a session at hand and not after a
 * condition in SessionBreadcrumb.
 */
function OpenSessionTitle({ workSession }: { workSession: WorkSession }) {
  const workspace = useSessionWorkspace(workSession);
  const { workspaceId, directory } = workSession;
  // The workspace may have been deleted since.
  const folder = workspaceId && directory ? lastPathSegment(directory) : undefined;
  return (
    <div data-qa-id="session-breadcrumb" className="min-w-0">
      <LocationBreadcrumb
        locationLabel={workspace?.name ?? folder}
        locationColor={workspace?.color}
        title={workSessionLabel(workSession)}
      />
    </div>
  );
}

/** The title in the top bar while a session is open. */
export function SessionBreadcrumb() {
  const workSession = useActiveWorkSession();
  return workSession && <OpenSessionTitle workSession={workSession} />;
}

/** The actions in the top bar while a session is open. */
export function SessionHeaderActions() {
  const workSession = useActiveWorkSession();
  const contributions = useContributions(workSessionActionPoint);
  // This return has to stay below both hooks, which must run in the same order with and without a
  // session.
  if (!workSession) return null;
  // The session id in the key mounts each action anew when the session changes, so no local state
  // carries over.
  const actionsAt = (placement: 'start' | 'end') =>
    contributions
      .filter(({ metadata }) => metadata.placement === placement)
      .map((action) => (
        <ContributionView key={`${workSession.id}:${action.key}`} contribution={action} props={{ workSession }} />
      ));
  // The start group has to come before the separator: peer-empty looks at an earlier sibling, and
  // hides the line when that group is empty.
  return (
    <div data-qa-id="session-header-actions" className="flex items-center gap-1">
      {/* A contribution may have nothing to show for this session. */}
      <div className="peer flex items-center gap-1 empty:hidden">{actionsAt('start')}</div>
      <Separator
        orientation="vertical"
        className="mx-1 h-5 data-[orientation=vertical]:self-center peer-empty:hidden"
      />
      <SessionPaneControls workSessionId={workSession.id}>{actionsAt('end')}</SessionPaneControls>
    </div>
  );
}
