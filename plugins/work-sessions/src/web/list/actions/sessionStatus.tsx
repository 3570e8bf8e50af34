import { Spinner, Tooltip, TooltipContent, TooltipTrigger } from '@vorn/ui';
import { MessageCircleQuestionMark, ShieldAlert } from 'lucide-react';
import { useEffect, useState } from 'react';
import type { RowState, StatusKind } from '../../activity/sessionActivity';
import { formatElapsed } from '../../activity/timeLabels';

const STATUS: Record<StatusKind, { label: string; className: string }> = {
  approval: { label: 'Requires approval', className: 'text-warning' },
  input: { label: 'Requires input', className: 'text-warning' },
  working: { label: 'Working', className: 'text-info' },
  done: { label: 'Unread', className: 'text-primary-ink' },
  archived: { label: 'Archived', className: 'text-muted-foreground' },
  idle: { label: 'Idle', className: 'text-muted-foreground' },
};

const clocks = new Map<number, { listeners: Set<(now: number) => void>; timer: ReturnType<typeof setInterval> }>();

/** The time, anew every so often. All who ask for one period share one timer. */
export function useTickingNow(periodMs: number): number {
  const [now, setNow] = useState(() => Date.now());
  useEffect(() => {
    const listeners = clocks.get(periodMs)?.listeners ?? new Set();
    listeners.add(setNow);
    if (!clocks.has(periodMs)) {
      const tick = () => {
        const time = Date.now();
        for (const listener of listeners) listener(time);
      };
      clocks.set(periodMs, { listeners, timer: setInterval(tick, periodMs) });
    }
    return () => {
      listeners.delete(setNow);
      if (listeners.size > 0) return;
      clearInterval(clocks.get(periodMs)?.timer);
      clocks.delete(periodMs);
    };
  }, [periodMs]);
  return now;
}

function SessionStateGlyph({ state }: { state: RowState }) {
  switch (state) {
    case 'working':
      return <Spinner role="presentation" aria-label={undefined} className="size-3.5" />;
    case 'done':
      return <span className="size-1.75 rounded-full bg-primary" />;
    case 'approval':
      return <ShieldAlert />;
    case 'input':
      return <MessageCircleQuestionMark />;
  }
}

const ElapsedLabel = ({ label, since }: { label: string; since: number }) => (
  <>
    {label} · {formatElapsed(useTickingNow(1000) - since)}
  </>
);

interface SessionStatusDotProps {
  rowState: RowState | undefined;
  /** The session is the one open in the window. */
  isActive?: boolean;
  workingSince?: number | undefined;
  /** Beside words that say the same. */
  decorative?: boolean;
}

export function SessionStatusDot({ rowState: state, isActive, workingSince, decorative }: SessionStatusDotProps) {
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
