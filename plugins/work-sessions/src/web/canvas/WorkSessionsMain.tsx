import { useDomainState } from '@vorn/kernel/react';
import { workSessionsObject } from '@vorn/plugin-work-sessions/contracts';
import { useState } from 'react';
import { SessionLauncher } from '../launcher/SessionLauncher';
import { SessionsViewHost } from '../views/SessionsViewHost';
import { useActiveWorkSession } from '../window/openSession';
import { useCurrentSessionsView } from '../window/sessionsViews';
import { MountedSession } from './MountedSession';
import { nextMountedSessions, NO_MOUNTED_SESSIONS } from './mountedSessions';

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
        return workSession && <MountedSession key={id} workSession={workSession} isShown={id === shownId} />;
      })}
    </>
  );
}
