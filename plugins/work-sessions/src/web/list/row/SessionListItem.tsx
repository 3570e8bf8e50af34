import { objectRef } from '@vorn/kernel';
import { useDomainObject, useObjectRefDrag } from '@vorn/kernel/react';
import {
  type Workspace,
  type WorkSession,
  workSessionsObject,
  workSessionType,
} from '@vorn/plugin-work-sessions/contracts';
import { ContextMenu, ContextMenuContent, ContextMenuTrigger, focusRing, mergeClasses } from '@vorn/ui';
import { Folder } from 'lucide-react';
import { memo, useEffect, useRef, useState } from 'react';
import {
  type RowState,
  type SessionActivity,
  sessionLocationLabel,
  sessionRowActions,
} from '../../activity/sessionActivity';
import { formatRelativeTime } from '../../activity/timeLabels';
import { displayColor } from '../../workspaces/useWorkspaces';
import { SessionItemMenu, SessionItemMenuButton } from '../actions/SessionItemMenu';
import { SessionRenameField } from '../actions/SessionRenameField';
import { SessionStatusDot, useTickingNow } from '../actions/sessionStatus';
import { useSessionActions } from '../actions/useSessionActions';
import type { RowExtra } from '../model/listView';
import { SessionDecorations } from './SessionDecorations';
import { SessionItemDetails } from './SessionItemDetails';

export interface SessionListItemProps {
  session: WorkSession;
  activity: SessionActivity;
  state: RowState | undefined;
  workspaces: readonly Workspace[];
  show: readonly RowExtra[];
  isActive: boolean;
  open: (workSessionId: string) => void;
  /** The pointer is on the row, or has left it. */
  onIntent: (workSessionId: string | undefined) => void;
}

const UpdatedTime = ({ time }: { time: number }) => (
  <span className="text-xs text-muted-foreground tabular-nums">{formatRelativeTime(time, useTickingNow(30_000))}</span>
);

/** One session in the list. */
export const SessionListItem = memo(function SessionListItem({
  session,
  activity,
  state,
  workspaces,
  show,
  isActive,
  open,
  onIntent,
}: SessionListItemProps) {
  const { id, title, workspaceId } = session;
  const sessions = useDomainObject(workSessionsObject);
  const actions = useSessionActions(session);
  const trigger = useRef<HTMLButtonElement>(null);
  const [isRenaming, setRenaming] = useState(false);
  const isRefocusing = useRef(false);
  useEffect(() => {
    if (isRenaming || !isRefocusing.current) return;
    isRefocusing.current = false;
    trigger.current?.focus();
  }, [isRenaming]);
  const drag = useObjectRefDrag([objectRef(workSessionType, id)], { disabled: isRenaming });

  const locationLabel = sessionLocationLabel(activity, workspaces);
  const workspaceColor = displayColor(workspaces.find((workspace) => workspace.id === workspaceId)?.color);
  const showsLocation = show.includes('workspace') && locationLabel !== undefined;
  const pullRequest = show.includes('pr') && (
    <span className="flex-none text-xs text-muted-foreground tabular-nums empty:hidden">
      <SessionDecorations workSession={session} slot="row" />
    </span>
  );
  const isMuted = sessionRowActions(session.archived, state).isArchived && !isActive;

  if (isRenaming) {
    return (
      <SessionRenameField
        title={title}
        onRename={async (next) => sessions?.methods.rename({ id, title: next })}
        onDone={(refocus) => {
          isRefocusing.current = refocus;
          setRenaming(false);
        }}
      />
    );
  }

  const button = (
    <button
      ref={trigger}
      type="button"
      data-session-id={id}
      data-sidebar-select
      aria-current={isActive ? 'page' : undefined}
      onClick={() => open(id)}
      className={mergeClasses(
        'flex w-full min-w-0 flex-col justify-center rounded-sm border border-transparent py-1 pr-1.75 pl-2.25 text-left',
        focusRing,
      )}
    >
      <span className="flex h-5 w-full min-w-0 items-center gap-1.5">
        <span className="grid size-4 flex-none place-items-center">
          <SessionStatusDot state={state} isActive={isActive} workingSince={activity.workingSince} />
        </span>
        <span
          className={mergeClasses(
            'min-w-0 flex-1 truncate text-[color-mix(in_oklab,var(--foreground)_84%,var(--muted-foreground))]',
            isMuted && 'text-muted-foreground',
            (isActive || state === 'done') && 'text-foreground',
            state === 'done' && 'font-medium',
          )}
        >
          {title || 'New session'}
        </span>
        <span className="flex flex-none items-center gap-2 transition-opacity group-focus-within/row:opacity-0 group-hover/row:opacity-0 group-has-[[data-popup-open]]/row:opacity-0">
          {!showsLocation && pullRequest}
          {show.includes('updated') && <UpdatedTime time={activity.updatedAt} />}
        </span>
      </span>
      {showsLocation && (
        <span className="flex w-full min-w-0 items-center gap-1.5 pl-5.5 text-xs text-muted-foreground">
          <Folder className="size-3 flex-none" style={{ color: workspaceColor }} />
          <span className="min-w-0 flex-1 truncate">{locationLabel}</span>
          {pullRequest}
        </span>
      )}
    </button>
  );
  const menu = { session, actions, onRename: () => setRenaming(true) };

  return (
    <ContextMenu>
      <ContextMenuTrigger
        {...drag}
        data-active={isActive || undefined}
        onPointerEnter={() => onIntent(isActive ? undefined : id)}
        onPointerLeave={() => onIntent(undefined)}
        className={mergeClasses(
          'group/row relative rounded-sm hover:bg-state-hover',
          isActive && 'bg-state-selected hover:bg-state-selected',
        )}
      >
        <SessionItemDetails {...{ session, activity, locationLabel, workspaceColor }} trigger={button} />
        <span className="absolute top-0.75 right-1 opacity-0 group-focus-within/row:opacity-100 group-hover/row:opacity-100 has-[[data-popup-open]]:opacity-100">
          <SessionItemMenuButton {...menu} />
        </span>
      </ContextMenuTrigger>
      <ContextMenuContent>
        <SessionItemMenu {...menu} />
      </ContextMenuContent>
      {actions.dialogs}
    </ContextMenu>
  );
});
