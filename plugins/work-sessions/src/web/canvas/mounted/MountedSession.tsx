import type { StateOf } from '@vorn/kernel';
import { useDomainState } from '@vorn/kernel/react';
import { shellCanvasAttribute } from '@vorn/plugin-shell/contracts';
import { layoutColumns, panesObject, type WorkSession, workSessionLabel } from '@vorn/plugin-work-sessions/contracts';
import { Later, Spinner, UnseenContext } from '@vorn/ui';
import { Activity, memo, useCallback, useLayoutEffect, useRef, useState } from 'react';
import { NewTabPickerHost } from '../../controls/NewTabPicker';
import { isSameRecord, reconcilePaneLayout, sessionPanesOf } from '../../panes/sessionPanes';
import { afterPaint } from '../afterPaint';
import { leaveSession, rememberSelection, returnToSession } from './hiddenSelection';
import { SessionCanvas } from '../SessionCanvas';
import { whenWhole } from './whenWhole';

const MOST_COLUMNS = 3;

/** How many columns the session's panes stand in, as far as the frame asks. */
function useColumnCount(workSessionId: string): number {
  const count = useCallback(
    (state: StateOf<typeof panesObject>) => {
      const { groups } = reconcilePaneLayout(sessionPanesOf(state, workSessionId), () => 'tool');
      return Math.min(MOST_COLUMNS, layoutColumns(groups).length);
    },
    [workSessionId],
  );
  return useDomainState(panesObject, count) ?? 0;
}

interface MountedSessionProps {
  workSession: WorkSession;
  isShown: boolean;
  /** Another one takes its place, and already has the keyboard. */
  isLeft: boolean;
  /** The session is not seen before this was called: then it has all that it shows. */
  onWhole: (() => void) | undefined;
  /** Its copy is still being made again. */
  isRestoring: boolean;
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

/**
 * `Activity` takes the outermost elements inside it, and those of each pane, out of the page. They stay, or all of them
 * would have to be styled and laid out when the session is shown again; the browser skips them as long as it is hidden.
 */
function keepDrawn(box: HTMLElement): () => void {
  const putBack = () => {
    for (const element of box.querySelectorAll<HTMLElement>('[data-session-id], [data-pane-slot] > div > *')) {
      element.style.removeProperty('display');
    }
  };
  putBack();
  // It takes them out again whenever something in the session changes.
  const observer = new MutationObserver(putBack);
  observer.observe(box, { subtree: true, attributes: true, attributeFilter: ['style'] });
  return () => observer.disconnect();
}

/**
 * A session that keeps what it shows. Hidden, it sleeps: its effects end, and begin again when it is shown. With many
 * panes both take longer than a frame, so the person first sees what was drawn last, and the sessions change behind it.
 */
export function MountedSession({ workSession, isShown, isLeft, onWhole, isRestoring }: MountedSessionProps) {
  const box = useRef<HTMLDivElement>(null);
  const columnCount = useColumnCount(workSession.id);
  const [isAwake, setAwake] = useState(isShown);
  const latest = useRef(isShown);
  const widths = useRef({ drawn: 0, now: 0 });

  useLayoutEffect(() => {
    const observer = new ResizeObserver(([entry]) => {
      const now = entry?.contentRect.width ?? 0;
      widths.current = { drawn: latest.current ? now : widths.current.drawn, now };
    });
    if (box.current?.parentElement) observer.observe(box.current.parentElement);
    return () => observer.disconnect();
  }, []);
  useLayoutEffect(() => (isAwake || !box.current ? undefined : keepDrawn(box.current)), [isAwake]);
  useLayoutEffect(() => {
    latest.current = isShown;
    if (isAwake === isShown) return undefined;
    const { drawn, now } = widths.current;
    // Columns that were drawn for another width are drawn anew before they are seen.
    if (isShown && drawn !== now) {
      widths.current = { drawn: now, now };
      return setAwake(true);
    }
    return afterPaint(() => setAwake(isShown));
  }, [isShown, isAwake]);
  useLayoutEffect(() => {
    const session = box.current;
    if (!session) return undefined;
    // React knows only the kind of hidden that takes elements out of the page.
    if (!isShown) {
      leaveSession(session);
      return session.setAttribute('hidden', 'until-found');
    }
    session.removeAttribute('hidden');
    returnToSession(session);
    return () => rememberSelection(session);
  }, [isShown]);

  useLayoutEffect(() => {
    if (isLeft && box.current) rememberSelection(box.current);
  }, [isLeft]);

  const latestOnWhole = useRef(onWhole);
  latestOnWhole.current = onWhole;
  const isArriving = onWhole !== undefined;
  useLayoutEffect(
    () => (isArriving && box.current ? whenWhole(box.current, () => latestOnWhole.current?.()) : undefined),
    [isArriving],
  );

  const shownPlace = isArriving ? 'absolute inset-0 opacity-0' : 'size-full min-h-0 min-w-0';
  const place = isShown ? shownPlace : 'absolute inset-0 [clip-path:inset(100%)]';
  return (
    <div
      ref={box}
      // Whoever only hears the window learns which session they come to.
      role="region"
      aria-label={workSessionLabel(workSession)}
      {...(isShown && !isArriving && !isRestoring && { [shellCanvasAttribute]: columnCount })}
      // What is hidden has counters and quotes of its own. If a session had them only then, the browser would go through
      // all of it whenever it is hidden or shown.
      className={`[contain:style] ${place}`}
    >
      <Activity mode={isAwake ? 'visible' : 'hidden'}>
        {isRestoring ? (
          <div className="grid size-full place-items-center text-muted-foreground">
            <span className="flex items-center gap-2">
              <Spinner aria-hidden /> Opening the worktree…
            </span>
          </div>
        ) : (
          <UnseenContext value={isArriving}>
            <Later isAtOnce={!isArriving}>
              <SessionWorkbench workSession={workSession} isAwake={isAwake} />
            </Later>
          </UnseenContext>
        )}
      </Activity>
    </div>
  );
}
