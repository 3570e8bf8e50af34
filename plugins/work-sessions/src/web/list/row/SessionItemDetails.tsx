import type { WorkSession } from '@vorn/plugin-work-sessions/contracts';
import { HoverCard, HoverCardContent, HoverCardTrigger } from '@vorn/ui';
import { CircleAlert, Folder, FolderGit2, GitBranch, Laptop, type LucideIcon } from 'lucide-react';
import type { ReactElement, ReactNode } from 'react';
import { lastPathSegment, type SessionActivity } from '../../activity/sessionActivity';
import { formatRelativeTime } from '../../activity/timeLabels';
import { useTickingNow } from '../actions/sessionStatus';
import { SessionDecorations, useDecorations } from './SessionDecorations';

interface DetailLineProps {
  icon: LucideIcon;
  color?: string | undefined;
  className?: string;
  children: ReactNode;
}

const DetailLine = ({ icon: Icon, color, className = 'text-muted-foreground', children }: DetailLineProps) => (
  <div className={`flex min-w-0 items-center gap-2 text-xs ${className}`}>
    <Icon className="flex-none opacity-70" style={{ color }} />
    <span className="truncate">{children}</span>
  </div>
);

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
  locationLabel: string | undefined;
  workspaceColor: string | undefined;
  /** The row's button. */
  trigger: ReactElement;
}

/** The row's button, and what the pointer learns when it rests there. */
export function SessionItemDetails({
  session,
  activity: { updatedAt, branch, directory, lastError },
  locationLabel,
  workspaceColor,
  trigger,
}: SessionItemDetailsProps) {
  const showsLiveBranch = useDecorations('hover-branch').length > 0;
  return (
    <HoverCard>
      <HoverCardTrigger delay={600} closeDelay={150} render={trigger} />
      <HoverCardContent side="right" align="start" sideOffset={10} className="on-tint w-80">
        <div className="flex items-baseline gap-3">
          <span className="min-w-0 flex-1 truncate font-medium">{session.title}</span>
          <UpdatedTime time={updatedAt} />
        </div>
        <div className="grid gap-1.5 empty:hidden">
          {locationLabel && (
            <DetailLine icon={Folder} color={workspaceColor}>
              {locationLabel}
            </DetailLine>
          )}
          {showsLiveBranch ? (
            <SessionDecorations workSession={session} slot="hover-branch" />
          ) : (
            branch && <DetailLine icon={GitBranch}>{branch}</DetailLine>
          )}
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
