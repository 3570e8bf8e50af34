import type { WorkSession } from '@vorn/plugin-work-sessions/contracts';
import { Activity, memo, useLayoutEffect, useRef, useState } from 'react';
import { NewTabPickerHost } from '../controls/NewTabPicker';
import { isSameRecord } from '../panes/sessionPanes';
import { SessionCanvas } from './SessionCanvas';

interface MountedSessionProps {
  workSession: WorkSession;
  isShown: boolean;
}

/** While a session sleeps nothing in it is drawn again, so that its panes stay as they are. */
const SessionWorkbench = memo(
  function SessionWorkbench({ workSession }: { workSession: WorkSession; isAwake: boolean }) {
    return (
      <div data-qa-id="session-workbench" data-session-id={workSession.id} className="size-full min-h-0 min-w-0">
        <SessionCanvas workSession={workSession} />
        <NewTabPickerHost workSessionId={workSession.id} />
      </div>
    );
  },
  (before, next) => !next.isAwake || (before.isAwake && isSameRecord(before.workSession, next.workSession)),
);

/** Runs once the next frame is on the screen. A covered window paints none, so that is not waited for. */
function afterPaint(run: () => void): () => void {
  let timer = setTimeout(run, 100);
  const frame = requestAnimationFrame(() => {
    clearTimeout(timer);
    timer = setTimeout(run);
  });
  return () => {
    cancelAnimationFrame(frame);
    clearTimeout(timer);
  };
}

/** `Activity` hides the outermost elements inside it, and those of each pane, with a style of their own. */
function revealSleeping(box: HTMLElement): void {
  for (const element of box.querySelectorAll<HTMLElement>('[data-session-id], [data-pane-slot] > div > *')) {
    element.style.removeProperty('display');
  }
}

/**
 * A session that keeps what it shows. Hidden, it sleeps: its effects end, and begin again when it is shown. With many
 * panes both take longer than a frame, so the person first sees what was drawn last, and the sessions change behind it.
 */
export function MountedSession({ workSession, isShown }: MountedSessionProps) {
  const box = useRef<HTMLDivElement>(null);
  const [isAwake, setAwake] = useState(isShown);
  const latest = useRef(isShown);
  const wasResized = useRef(false);

  useLayoutEffect(() => {
    const observer = new ResizeObserver(() => (wasResized.current = !latest.current));
    if (box.current?.parentElement) observer.observe(box.current.parentElement);
    return () => observer.disconnect();
  }, []);
  useLayoutEffect(() => {
    latest.current = isShown;
    if (isAwake === isShown) return undefined;
    if (isShown && box.current) {
      // What was drawn for another size is drawn anew first.
      if (wasResized.current) return setAwake(true);
      revealSleeping(box.current);
    }
    return afterPaint(() => setAwake(isShown));
  }, [isShown, isAwake]);

  return (
    <div ref={box} hidden={!isShown} className="size-full min-h-0 min-w-0">
      <Activity mode={isAwake ? 'visible' : 'hidden'}>
        <SessionWorkbench workSession={workSession} isAwake={isAwake} />
      </Activity>
    </div>
  );
}
