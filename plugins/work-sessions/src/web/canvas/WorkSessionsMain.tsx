import { useDomainState } from '@vorn/kernel/react';
import { workSessionsObject } from '@vorn/plugin-work-sessions/contracts';
import { useEffect, useRef, useState } from 'react';
import { afterPaint } from './afterPaint';
import { SessionLauncher } from '../launcher/SessionLauncher';
import { SessionsViewHost } from '../views/SessionsViewHost';
import { useActiveWorkSession } from '../window/openSession';
import { useReturnAfterReload } from '../window/returnAfterReload';
import { useCurrentSessionsView } from '../window/sessionsViews';
import { MountedSession } from './mounted/MountedSession';
import {
  type Arrival,
  nextArrival,
  nextMountedSessions,
  NO_MOUNTED_SESSIONS,
  type SessionSize,
} from './mounted/mountedSessions';
import { useSessionCopy } from './useSessionCopy';

/** The browser styles whatever becomes the first or the last child anew, with all that is in it. No session ever does. */
const Edge = () => <div hidden />;

function sizeOf(id: string): SessionSize {
  // Its row in the list bears its id as well.
  const places = [...document.querySelectorAll(`[data-session-id="${CSS.escape(id)}"]`)];
  return {
    hasFrames: places.some((place) => place.querySelector('iframe') !== null),
    elements: places.reduce((sum, place) => sum + place.getElementsByTagName('*').length, 0),
  };
}

/** The main area: the open session, a view of the sessions in its place, or the New Session page. */
export function WorkSessionsMain() {
  useReturnAfterReload();
  const view = useCurrentSessionsView();
  const active = useActiveWorkSession();
  const sessions = useDomainState(workSessionsObject, (state) => state.workSessions) ?? [];
  const [known, setKnown] = useState(NO_MOUNTED_SESSIONS);
  const copy = useSessionCopy(active);
  const [wasLauncherShown, setLauncherShown] = useState(false);
  // For the moment that this takes, what was there stays. What is drawn already shows at once.
  const isChecking = copy.state === 'checking' && active !== undefined && !known.mounted.includes(active.id);
  const shownId = view ? null : isChecking ? known.last : (active?.id ?? null);
  const isLauncherShown = !view && (isChecking ? wasLauncherShown : !active);
  const state = nextMountedSessions(known, shownId, isLauncherShown, sizeOf);
  const [arrival, setArrival] = useState<Arrival>();
  // What the New Session page starts is empty but for its first prompt, and shows at once.
  const isStarting = useRef(false);
  if (state !== known) {
    setKnown(state);
    setArrival(nextArrival(arrival, known, state, wasLauncherShown && !isStarting.current));
  }
  const seenId = arrival?.id === shownId ? arrival.before : shownId;
  const isLauncherSeen = isLauncherShown || (seenId === null && shownId !== null);
  if (isLauncherShown !== wasLauncherShown) setLauncherShown(isLauncherShown);
  // To take a large session out of the page takes longer than a frame: first the person sees the one that they opened.
  const [drawn, setDrawn] = useState(state.mounted);
  const isArriving = arrival !== undefined;
  useEffect(() => (isArriving ? undefined : afterPaint(() => setDrawn(state.mounted))), [state.mounted, isArriving]);
  const mounted = [...drawn, ...state.mounted.filter((id) => !drawn.includes(id))];

  return (
    <>
      {view && <SessionsViewHost view={view} />}
      {isLauncherSeen && (
        // Whoever has left it already has the keyboard in their session.
        <div inert={!isLauncherShown} className="contents">
          <SessionLauncher isStartingRef={isStarting} />
        </div>
      )}
      <Edge />
      {mounted.map((id) => {
        const workSession = sessions.find((session) => session.id === id);
        return (
          workSession && (
            <MountedSession
              key={`${id} ${copy.restorations[id] ?? 0}`}
              workSession={workSession}
              isShown={id === shownId || id === seenId}
              isLeft={id !== shownId}
              onWhole={id === shownId && id !== seenId ? () => setArrival(undefined) : undefined}
              isRestoring={id === shownId && copy.state === 'restoring'}
            />
          )
        );
      })}
      <Edge />
    </>
  );
}
