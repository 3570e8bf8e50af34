/*
 * Draws one session as a row of the list and turns clicks, pointer moves and focus into callbacks.
 * The list owns the selection, the open session and the title under edit, and hands them down as
 * props. The row itself remembers just whether it was ever reached, which decides if its menu
 * button exists, and whether the menu of that button is open. While the title is edited, a text
 * field stands in place of the whole row.
 */
import { objectRef } from '@vorn/kernel';
import { useDomainObject, useObjectRefDrag, useSdk } from '@vorn/kernel/react';
import { tellFailure } from '@vorn/plugin-shell/contracts';
import {
  type Workspace,
  type WorkSession,
  workSessionsObject,
  workSessionType,
  workSessionLabel,
} from '@vorn/plugin-work-sessions/contracts';
import { focusRing, formatRelativeTime, mergeClasses, RenameField, useTickingNow } from '@vorn/ui';
import { Folder } from 'lucide-react';
import { memo, type RefObject, useRef, useState } from 'react';
import {
  type RowState,
  type SessionActivity,
  sessionLocationLabel,
  sessionRowActions,
} from '../../activity/sessionActivity';
import { ShortcutHint } from '../../shortcuts/ShortcutHint';
import { displayColor } from '../../workspaces/displayColor';
import { SessionItemMenuButton } from '../actions/SessionItemMenu';
import { SessionStatusDot } from '../actions/sessionStatus';
import { useSessionActions } from '../actions/useSessionActions';
import type { RowExtra } from '../model/listView';
import { SessionDecorations } from './SessionDecorations';

/**
 * The component is memoized and React compares these props by identity. An array, object or
 * callback made anew at each render of the list would make each mounted row draw again.
 */
interface SessionListItemProps {
  session: WorkSession;
  activity: SessionActivity;
  state: RowState | undefined;
  workspaces: readonly Workspace[];
  /**
   * "workspace" adds a second line with the location, "pr" the decorations of plugins, and
   * "updated" the age.
   */
  show: readonly RowExtra[];
  /** The keys that open it, while their modifiers are held. */
  hint: string | undefined;
  isActive: boolean;
  isSelected: boolean;
  isRenaming: boolean;
  /** Its context menu is open. */
  isMenuOpen: boolean;
  open: (workSessionId: string) => void;
  /** A click with a modifier key; `range` with Shift. */
  selectRow: (workSessionId: string, range: boolean) => void;
  /** The pointer is on the row, or has left it. */
  intendToOpen: (workSessionId: string | undefined) => void;
  /** The pointer is on the title, or has left it. */
  onPointTitle: (workSessionId: string | undefined, title: Element) => void;
  /** The session whose title is to be edited, or undefined when that has ended. */
  setRenaming: (workSessionId: string | undefined) => void;
}

/**
 * The last class hides the time when the row is narrower than 14rem and a badge before it has
 * content. A `peer` variant sees earlier siblings only, so the badge must stay in front of the
 * time under the same parent. A badge on the second line is no sibling and leaves the time alone.
 */
const UpdatedTime = ({ time }: { time: number }) => (
  <span className="text-xs text-muted-foreground tabular-nums @max-[14rem]/row:peer-[:not(:empty)]/badge:hidden">
    {formatRelativeTime(time, useTickingNow(30_000))}
  </span>
);

interface RowMenuButtonProps {
  session: WorkSession;
  onRename: () => void;
  onOpenChange: (isOpen: boolean) => void;
}

/**
 * Mounted once the row has been reached, so untouched rows do not pay for the session actions and
 * their dialogs. The button is transparent rather than absent when the row is left: it can still
 * take focus from code, and `focus-within` then shows it. Its negative `tabIndex` lets Tab go from
 * row to row.
 */
function RowMenuButton({ session, ...handlers }: RowMenuButtonProps) {
  const actions = useSessionActions(session);
  return (
    <span className="absolute top-0.75 right-1 opacity-0 group-focus-within/row:opacity-100 group-hover/row:opacity-100 group-data-menu-open/row:opacity-100">
      <SessionItemMenuButton {...{ session, actions, ...handlers }} tabIndex={-1} />
      {actions.dialogs}
    </span>
  );
}

interface RowRenameFieldProps {
  session: WorkSession;
  onDone: () => void;
  /**
   * A ref and not an element, because the row's button is unmounted during the edit. The ref is
   * filled again when the row is back, and the keyboard can then return to it.
   */
  keyboardAfter: RefObject<HTMLElement | null>;
}

function RowRenameField({ session, ...field }: RowRenameFieldProps) {
  // These hooks run for the row under edit alone, not for each row of the list.
  const sdk = useSdk();
  const sessions = useDomainObject(workSessionsObject);
  return (
    <RenameField
      aria-label="Rename session"
      name={workSessionLabel(session)}
      onRename={(next) => sessions?.methods.rename({ id: session.id, title: next })}
      onError={tellFailure(sdk, 'Could not rename session', 'The session was not renamed.')}
      {...field}
      // As high as the row, so that no other row moves.
      className="h-[calc(--spacing(7)+2px)] pl-7.75"
    />
  );
}

/** One session in the list. Thirty of them are drawn at once: what only one needs at a time is made when it is needed. */
export const SessionListItem = memo(function SessionListItem({
  session,
  activity,
  state,
  workspaces,
  show,
  hint,
  isActive,
  isSelected,
  isRenaming,
  isMenuOpen,
  open,
  selectRow,
  intendToOpen,
  onPointTitle,
  setRenaming,
}: SessionListItemProps) {
  const { id, workspaceId } = session;
  // This and the other hooks stand above the early return for renaming, since React needs the same
  // hooks in the same order at each render.
  const trigger = useRef<HTMLButtonElement>(null);
  // The pointer or the keyboard was here.
  const [isReached, setReached] = useState(false);
  // Differs from `isMenuOpen`, which comes from the list and means the context menu. Either one
  // tints the row, but this one also sets `data-menu-open`, which keeps the button visible while
  // the pointer is in its menu.
  const [isOwnMenuOpen, setOwnMenuOpen] = useState(false);
  // A drag carries this one session, also when several rows are selected.
  const drag = useObjectRefDrag([objectRef(workSessionType, id)]);

  // The component stays mounted during the edit, so `isReached` survives and the menu button
  // returns together with the row.
  if (isRenaming)
    return (
      // No row: the menu of a text has "Paste".
      <div data-session-name={id}>
        <RowRenameField session={session} onDone={() => setRenaming(undefined)} keyboardAfter={trigger} />
      </div>
    );

  // Decides the layout. With a label the badge goes to the second line, beside the location;
  // without one it stays on the first line, before the time.
  const locationLabel = show.includes('workspace') ? sessionLocationLabel(activity, workspaces) : undefined;
  const workspaceColor = displayColor(workspaces.find((workspace) => workspace.id === workspaceId)?.color);
  // The content comes from plugins and may be nothing at all; `empty:hidden` then takes the badge
  // out of the layout, so that it leaves no gap. The peer name is what the time looks for in a
  // narrow row.
  const pullRequest = show.includes('pr') && (
    <span className="peer/badge flex-none text-xs text-muted-foreground tabular-nums empty:hidden">
      <SessionDecorations workSession={session} slot="row" />
    </span>
  );
  // The open session is never muted, even if it is archived.
  const isMuted = sessionRowActions(session.archived, state).isArchived && !isActive;

  // React leaves out an attribute whose value is undefined, but would write `data-active="false"`
  // for false. The `data-active:` styles ask only whether the attribute is there, hence the `||
  // undefined`.
  return (
    <div
      {...drag}
      data-session-row={id}
      data-active={isActive || undefined}
      data-selected={isSelected || undefined}
      data-menu-open={isOwnMenuOpen || undefined}
      // The enter event fails to come when what was under the pointer before has gone.
      onPointerOver={() => setReached(true)}
      onPointerEnter={() => intendToOpen(id)}
      onPointerLeave={() => intendToOpen(undefined)}
      onFocus={() => setReached(true)}
      className={mergeClasses(
        'group/row @container/row relative rounded-sm hover:bg-state-hover data-active:bg-state-selected data-active:hover:bg-state-selected data-selected:bg-state-selected-strong data-selected:hover:bg-state-selected-strong',
        (isMenuOpen || isOwnMenuOpen) && 'bg-state-hover',
      )}
    >
      <button
        ref={trigger}
        type="button"
        data-session-id={id}
        data-sidebar-select
        aria-current={isActive ? 'page' : undefined}
        onClick={({ ctrlKey, metaKey, shiftKey }) => {
          // Any of the three keys selects instead of opening, but Shift alone decides about the
          // range: Ctrl with Shift gives a range, Ctrl by itself toggles one row.
          if (ctrlKey || metaKey || shiftKey) selectRow(id, shiftKey);
          else open(id);
        }}
        // A pointer that rests also enters the rows that move below it; nobody asks about those.
        onPointerMove={({ currentTarget }) => onPointTitle(id, currentTarget)}
        onPointerLeave={({ currentTarget }) => onPointTitle(undefined, currentTarget)}
        className={mergeClasses(
          'flex w-full min-w-0 flex-col justify-center rounded-sm border border-transparent py-1 pr-1.75 pl-2.25 text-left',
          focusRing,
        )}
      >
        <span className="flex h-5 w-full min-w-0 items-center gap-1.5">
          <span className="grid size-4 flex-none place-items-center">
            <SessionStatusDot rowState={state} isActive={isActive} workingSince={activity.workingSince} />
          </span>
          <span
            className={mergeClasses(
              'min-w-0 flex-1 truncate text-[color-mix(in_oklab,var(--foreground)_84%,var(--muted-foreground))]',
              isMuted && 'text-muted-foreground',
              (isActive || state === 'done') && 'text-foreground',
              state === 'done' && 'font-medium',
            )}
          >
            {workSessionLabel(session)}
            {isSelected && <span className="sr-only">, selected</span>}
          </span>
          {hint === undefined ? (
            <span className="flex flex-none items-center gap-2 transition-opacity group-focus-within/row:min-w-4 group-focus-within/row:opacity-0 group-hover/row:min-w-4 group-hover/row:opacity-0 group-data-menu-open/row:min-w-4 group-data-menu-open/row:opacity-0">
              {!locationLabel && pullRequest}
              {show.includes('updated') && <UpdatedTime time={activity.updatedAt} />}
            </span>
          ) : (
            <ShortcutHint label={hint} />
          )}
        </span>
        {locationLabel && (
          <span className="flex w-full min-w-0 items-center gap-1.5 pl-5.5 text-xs text-muted-foreground">
            <Folder className="size-3 flex-none" style={{ color: workspaceColor }} />
            <span className="min-w-0 flex-1 truncate">{locationLabel}</span>
            {pullRequest}
          </span>
        )}
      </button>
      {isReached && <RowMenuButton session={session} onRename={() => setRenaming(id)} onOpenChange={setOwnMenuOpen} />}
    </div>
  );
});
