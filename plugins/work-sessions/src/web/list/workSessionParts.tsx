/*
 * Provides the status dot, status text, decorations and menu of a session row as components that
 * need little more than the session. Dot and text derive their state through one shared hook, from
 * the session's activity and its last visit, so they agree with each other.
 */
import type { WorkSession, WorkSessionParts } from '@vorn/plugin-work-sessions/contracts';
import { useMemo } from 'react';
import { useLastVisited, useSessionActivities } from '../activity/activityTracking';
import { lastVisitedAt } from '../activity/LastVisitedStore';
import { sessionRowState, sessionStatusKind } from '../activity/sessionActivity';
import { SessionItemMenuButton } from './actions/SessionItemMenu';
import { SessionStatusDot, SessionStatusText } from './actions/sessionStatus';
import { useSessionActions } from './actions/useSessionActions';
import { SessionDecorations } from './row/SessionDecorations';

function useSessionState(workSession: WorkSession) {
  // The memo keeps the one-element array the same while the session is the same; a new array on
  // each render would look like a changed list to the hook.
  const activity = useSessionActivities(useMemo(() => [workSession], [workSession]))[workSession.id];
  const visited = useLastVisited();
  return { state: sessionRowState(activity, lastVisitedAt(visited, workSession)), activity };
}

/** The parts of a row, for the views of other plugins. */
export const workSessionParts: WorkSessionParts = {
  Glyph({ workSession, decorative = false }) {
    const { state, activity } = useSessionState(workSession);
    return <SessionStatusDot rowState={state} workingSince={activity?.workingSince} decorative={decorative} />;
  },
  Status({ workSession }) {
    return <SessionStatusText kind={sessionStatusKind(workSession.archived, useSessionState(workSession).state)} />;
  },
  Decorations: SessionDecorations,
  // The dialogs are drawn beside the button, so the caller has to mount nothing else for the
  // actions to work.
  Menu({ workSession, onRename, triggerRef, ...placement }) {
    const actions = useSessionActions(workSession);
    return (
      <>
        <SessionItemMenuButton
          session={workSession}
          actions={actions}
          onRename={onRename}
          {...placement}
          {...(triggerRef && { triggerRef: triggerRef as React.Ref<HTMLButtonElement> })}
        />
        {actions.dialogs}
      </>
    );
  },
};
