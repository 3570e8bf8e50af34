/*
 * Turns a session's state into a coloured glyph or a short text, both taken from one table of
 * labels and colours. The dot comes either as a hidden decoration or with a role, a label and a
 * tooltip. While a session works, the tooltip can also count the time since its work began.
 */
import { formatElapsed, Spinner, Tooltip, TooltipContent, TooltipTrigger, useTickingNow } from '@vorn/ui';
import { MessageCircleQuestionMark, ShieldAlert } from 'lucide-react';
import type { RowState, StatusKind } from '../../activity/sessionActivity';

const STATUS: Record<StatusKind, { label: string; className: string }> = {
  approval: { label: 'Requires approval', className: 'text-warning' },
  input: { label: 'Requires input', className: 'text-warning' },
  working: { label: 'Working', className: 'text-info' },
  done: { label: 'Unread', className: 'text-primary-ink' },
  archived: { label: 'Archived', className: 'text-muted-foreground' },
  idle: { label: 'Idle', className: 'text-muted-foreground' },
};

function SessionStateGlyph({ state }: { state: RowState }) {
  switch (state) {
    case 'working':
      // The span around the glyph carries the label or hides it, so the spinner must not announce
      // itself a second time.
      return <Spinner role="presentation" aria-label={undefined} className="size-3.5" />;
    case 'done':
      return <span className="size-1.75 rounded-full bg-primary" />;
    case 'approval':
      return <ShieldAlert />;
    case 'input':
      return <MessageCircleQuestionMark />;
  }
}

/**
 * A component of its own, so that the tick of once a second re-renders this label and not the
 * whole dot. With a start at 10,000 and now at 75,000 it formats 65,000 milliseconds.
 */
const ElapsedLabel = ({ label, since }: { label: string; since: number }) => (
  <>
    {label} · {formatElapsed(useTickingNow(1000) - since)}
  </>
);

interface SessionStatusDotProps {
  rowState: RowState | undefined;
  /** The session is the one open in the window. */
  isActive?: boolean;
  /**
   * In epoch milliseconds; read only while the state is working, and without it the tooltip shows
   * the plain label.
   */
  workingSince?: number | undefined;
  /** Beside words that say the same. */
  decorative?: boolean;
}

export function SessionStatusDot({ rowState: state, isActive, workingSince, decorative }: SessionStatusDotProps) {
  // Without a state nothing is rendered, not even an empty box.
  if (!state) return null;
  const { label, className } = STATUS[state];
  const glyphClass = `grid place-items-center ${className} ${state === 'working' && !isActive ? 'opacity-75' : ''}`;
  if (decorative) {
    return (
      <span aria-hidden className={glyphClass}>
        <SessionStateGlyph state={state} />
      </span>
    );
  }
  return (
    <Tooltip>
      <TooltipTrigger delay={300} render={<span role="status" aria-label={label} className={glyphClass} />}>
        <SessionStateGlyph state={state} />
      </TooltipTrigger>
      <TooltipContent side="right">
        {state === 'working' && workingSince !== undefined ? (
          <ElapsedLabel label={label} since={workingSince} />
        ) : (
          label
        )}
      </TooltipContent>
    </Tooltip>
  );
}

export const SessionStatusText = ({ kind }: { kind: StatusKind }) => (
  <span className={`truncate ${STATUS[kind].className}`}>{STATUS[kind].label}</span>
);
