/*
 * Draws the card that explains a session row: title and age on top, then lines for location,
 * branch, folder, plugin decorations and the last error, each left out when it has nothing to say.
 * The owner of the row holds the open state and supplies the anchor; the card merely reports that
 * it wants to close. The branch line is a component of its own because the dialog for deleting
 * several sessions names worktrees with it.
 */
import {
  lastPathSegment,
  type Workspace,
  type WorkSession,
  workSessionLabel,
} from '@vorn/plugin-work-sessions/contracts';
import { formatRelativeTime, HoverCard, HoverCardContent, useTickingNow } from '@vorn/ui';
import { CircleAlert, Folder, FolderGit2, GitBranch, Laptop, type LucideIcon } from 'lucide-react';
import type { ReactNode } from 'react';
import { type SessionActivity, sessionLocationLabel } from '../../activity/sessionActivity';
import { displayColor } from '../../workspaces/displayColor';
import { SessionDecorations, useDecorations } from './SessionDecorations';

interface DetailLineProps {
  icon: LucideIcon;
  /**
   * Tints the icon alone. When undefined, the icon takes the text colour of the line.
   */
  color?: string | undefined;
  className?: string;
  children: ReactNode;
}

const DetailLine = ({ icon: Icon, color, className = 'text-muted-foreground', children }: DetailLineProps) => (
  <span className={`flex min-w-0 items-center gap-2 text-xs ${className}`}>
    <Icon className="flex-none opacity-70" style={{ color }} />
    <span className="truncate">{children}</span>
  </span>
);

/** The branch that a session works on: as version control tells it, for it may have been renamed or switched since. */
export function SessionBranch({ session }: { session: WorkSession }) {
  // One decoration in this slot is enough to replace the stored name, so the two never stand side
  // by side.
  const isFollowed = useDecorations('hover-branch').length > 0;
  if (isFollowed) return <SessionDecorations workSession={session} slot="hover-branch" />;
  // Without a stored branch this gives a falsy value, which React renders as nothing.
  return session.branch && <DetailLine icon={GitBranch}>{session.branch}</DetailLine>;
}

/**
 * The visible text is relative and follows the ticking clock, while the exact moment stays in the
 * tooltip and in `dateTime`. The time must be a valid number of milliseconds, since `toISOString`
 * throws on an invalid date.
 */
function UpdatedTime({ time }: { time: number }) {
  const date = new Date(time);
  return (
    <time
      dateTime={date.toISOString()}
      title={date.toLocaleString()}
      className="flex-none text-xs text-muted-foreground tabular-nums"
    >
      {formatRelativeTime(time, useTickingNow(30_000))}
    </time>
  );
}

interface SessionItemDetailsProps {
  session: WorkSession;
  activity: SessionActivity;
  workspaces: readonly Workspace[];
  /** The row that it explains. */
  anchor: Element;
  isOpen: boolean;
  onClose: () => void;
  /**
   * Both pointer handlers go to the card, not to the row, so the owner learns that the pointer has
   * moved onto the card.
   */
  onPointerEnter: () => void;
  onPointerLeave: () => void;
}

/** What the pointer learns when it rests on a row. */
export function SessionItemDetails({
  session,
  activity,
  workspaces,
  anchor,
  isOpen,
  onClose,
  ...pointerHandlers
}: SessionItemDetailsProps) {
  // These two decide the folder line: with a branch it shows the last segment of the directory,
  // without one the word "Local", and without a directory it is absent.
  const { updatedAt, branch, directory, lastError } = activity;
  const locationLabel = sessionLocationLabel(activity, workspaces);
  // Needed for the colour of the folder icon alone, and undefined when the session's workspace is
  // not in the list.
  const workspace = workspaces.find(({ id }) => id === session.workspaceId);
  return (
    <HoverCard open={isOpen} onOpenChange={(open) => !open && onClose()}>
      <HoverCardContent
        {...pointerHandlers}
        anchor={anchor}
        side="right"
        align="start"
        sideOffset={10}
        className="on-tint w-80"
      >
        <div className="flex items-baseline gap-3">
          <span className="min-w-0 flex-1 truncate font-medium">{workSessionLabel(session)}</span>
          <UpdatedTime time={updatedAt} />
        </div>
        <div className="grid gap-1.5 empty:hidden">
          {locationLabel && (
            <DetailLine icon={Folder} color={displayColor(workspace?.color)}>
              {locationLabel}
            </DetailLine>
          )}
          <SessionBranch session={session} />
          {directory && (
            <DetailLine icon={branch ? FolderGit2 : Laptop}>{branch ? lastPathSegment(directory) : 'Local'}</DetailLine>
          )}
          <SessionDecorations workSession={session} slot="hover" />
          {lastError && (
            <DetailLine icon={CircleAlert} className="text-destructive">
              {lastError.message}
            </DetailLine>
          )}
        </div>
      </HoverCardContent>
    </HoverCard>
  );
}
