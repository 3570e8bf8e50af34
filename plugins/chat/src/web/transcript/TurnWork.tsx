import { Collapsible, CollapsibleContent, CollapsibleTrigger, focusRing, mergeClasses } from '@vorn/ui';
import { type ReactNode, useEffect, useState } from 'react';
import { DisclosureIcon } from '../parts/activity-view/ActivityLabel';
import { useAnyCollapsibleOpen } from '../parts/activity-view/collapsibleMemory';
import { formatElapsed } from './elapsed';

export interface TurnTiming {
  startedAt: number;
  /** Undefined when the server did not say. */
  completedAt: number | undefined;
}

export function turnTimingText(
  { startedAt, completedAt }: TurnTiming,
  isInterrupted: boolean,
  now = Date.now(),
): string {
  const duration = formatElapsed((completedAt ?? now) - startedAt);
  return isInterrupted ? `You stopped after ${duration}` : `Worked for ${duration}`;
}

interface TurnWorkProps {
  timing: TurnTiming;
  isInterrupted: boolean;
  /** The turn has ended just now, before the reader's eyes. */
  hasJustEnded: boolean;
  children: ReactNode;
}

/** What led to the answer, folded away once the answer is there. */
export function TurnWork({ timing, isInterrupted, hasJustEnded, children }: TurnWorkProps) {
  const isAnyOpenInside = useAnyCollapsibleOpen();
  const [isOpen, setOpen] = useState(hasJustEnded || isAnyOpenInside);
  const [isClosing, setClosing] = useState(hasJustEnded);
  const [text] = useState(() => turnTimingText(timing, isInterrupted));

  useEffect(() => {
    if (!isClosing) return undefined;
    // The open section is painted once, so that the reader sees where the work goes.
    const frame = requestAnimationFrame(() => {
      setClosing(false);
      if (!isAnyOpenInside) setOpen(false);
    });
    return () => cancelAnimationFrame(frame);
  }, [isClosing, isAnyOpenInside]);

  return (
    <Collapsible data-qa-id="vorn-turn-work" open={isOpen} onOpenChange={setOpen} className="mb-3">
      <CollapsibleTrigger
        data-qa-id="vorn-turn-work-toggle"
        className={mergeClasses(
          'flex w-full items-center gap-1.5 border-b border-border-subtle pb-2 text-left text-xs text-muted-foreground tabular-nums',
          'hover:text-foreground',
          focusRing,
        )}
      >
        {text}
        <DisclosureIcon isOpen={isOpen} />
      </CollapsibleTrigger>
      <CollapsibleContent>
        <div className="pt-2.5">{children}</div>
      </CollapsibleContent>
    </Collapsible>
  );
}

/** Under a reply that was stopped before there was any work to fold. */
export const TurnStoppedNote = ({ timing }: { timing: TurnTiming }) => {
  const [text] = useState(() => turnTimingText(timing, true));
  return (
    <div data-qa-id="vorn-turn-stopped" className="mt-2 text-xs text-muted-foreground">
      {text}
    </div>
  );
};
