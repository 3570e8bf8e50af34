import { useDomainState } from '@vorn/kernel/react';
import { type WorkSession, workSessionsObject } from '@vorn/plugin-work-sessions/contracts';
import { Activity, memo, useState } from 'react';
import { NewTabPickerHost } from '../controls/NewTabPicker';
import { SessionLauncher } from '../launcher/SessionLauncher';
import { SessionsViewHost } from '../views/SessionsViewHost';
import { isSameRecord } from '../panes/sessionPanes';
import { useActiveWorkSession } from '../window/openSession';
import { useCurrentSessionsView } from '../window/sessionsViews';
import { nextMountedSessions, NO_MOUNTED_SESSIONS } from './mountedSessions';
import { SessionCanvas } from './SessionCanvas';

interface SessionWorkbenchProps {
  workSession: WorkSession;
  isShown: boolean;
}

/** One session. While it is hidden nothing in it is drawn again, so that its panes stay as they are. */
const SessionWorkbench = memo(
  function SessionWorkbench({ workSession }: SessionWorkbenchProps) {
    return (
      <div data-qa-id="session-workbench" data-session-id={workSession.id} className="size-full min-h-0 min-w-0">
        <SessionCanvas workSession={workSession} />
        <NewTabPickerHost workSessionId={workSession.id} />
      </div>
    );
  },
  (before, next) => !next.isShown || (before.isShown && isSameRecord(before.workSession, next.workSession)),
);

/** The main area: the open session, a view of the sessions in its place, or the New Session page. */
export function WorkSessionsMain() {
  const view = useCurrentSessionsView();
  const active = useActiveWorkSession();
  const sessions = useDomainState(workSessionsObject, (state) => state.workSessions) ?? [];
  const shownId = view ? null : (active?.id ?? null);
  const isLauncherShown = !view && !active;
  const [known, setKnown] = useState(NO_MOUNTED_SESSIONS);
  const state = nextMountedSessions(known, shownId, isLauncherShown);
  if (state !== known) setKnown(state);

  return (
    <>
      {view && <SessionsViewHost view={view} />}
      {isLauncherShown && <SessionLauncher />}
      {state.mounted.map((id) => {
        const workSession = sessions.find((session) => session.id === id);
        return (
          workSession && (
            <Activity key={id} mode={id === shownId ? 'visible' : 'hidden'}>
              <SessionWorkbench workSession={workSession} isShown={id === shownId} />
            </Activity>
          )
        );
      })}
    </>
  );
}
