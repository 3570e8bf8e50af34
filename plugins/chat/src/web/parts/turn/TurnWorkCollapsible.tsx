import { useAuiState, useThreadViewportStore } from '@assistant-ui/react';
import { Collapsible, CollapsibleContent, CollapsibleTrigger, focusRing, mergeClasses, useIsFindOpen } from '@vorn/ui';
import { type ReactNode, useCallback, useEffect, useRef, useState } from 'react';
import { DisclosureIcon } from '../activity-view/ActivityLabel';
import { useAnyCollapsibleOpen } from '../activity-view/collapsibleMemory';
import { markdownWords } from '../code/markdownWords';
import { formatSeconds } from './elapsed';
import { TurnHeader } from './TurnHeader';

export interface TurnTiming {
  startedAt: number;
  /** Undefined when the server did not say. */
  completedAt: number | undefined;
}

export function turnTimingText({ startedAt, completedAt }: TurnTiming, isInterrupted: boolean, now: number): string {
  const duration = formatSeconds((completedAt ?? now) - startedAt);
  return isInterrupted ? `You stopped after ${duration}` : `Worked for ${duration}`;
}

interface TurnWorkCollapsibleProps {
  timing: TurnTiming;
  isWorking: boolean;
  isInterrupted: boolean;
  /** The parts of the message that fold. */
  indices: readonly number[];
  children: ReactNode;
}

interface Viewport {
  isAtBottom: boolean;
  element: { viewport: HTMLElement | null };
}

/** Whether the reader has left the end of the chat and has the section before their eyes. */
function isBeingRead(section: HTMLElement | null, { isAtBottom, element }: Viewport): boolean {
  const [shown, view] = [section, element.viewport].map((box) => box?.getBoundingClientRect());
  if (isAtBottom || !shown || !view) return false;
  return shown.bottom > view.top && shown.top < view.bottom;
}

interface FoldedWordsProps {
  indices: readonly number[];
  onFound: () => void;
}

/** What the agent wrote in its work, for the search in the chat. */
function FoldedWords({ indices, onFound }: FoldedWordsProps) {
  const parts = useAuiState(({ message }) => message.parts);
  const listen = useCallback(
    (element: HTMLElement | null) => {
      element?.addEventListener('beforematch', onFound);
      return () => element?.removeEventListener('beforematch', onFound);
    },
    [onFound],
  );
  return (
    <div ref={listen} data-not-said="" className="[content-visibility:hidden]">
      {indices.map((index) => {
        const part = parts[index];
        return part?.type === 'text' ? (
          <div key={index} data-find-distant="">
            {markdownWords(part.text)}
          </div>
        ) : null;
      })}
    </div>
  );
}

/** What leads to the answer. It folds away once the turn has ended. */
export function TurnWorkCollapsible({ timing, isWorking, isInterrupted, indices, children }: TurnWorkCollapsibleProps) {
  const isSearched = useIsFindOpen();
  const isAnyOpenInside = useAnyCollapsibleOpen();
  const [isOpen, setOpen] = useState(isWorking || isAnyOpenInside);
  const [folds, setFolds] = useState(isWorking);
  if (isWorking && !(isOpen && folds)) {
    setOpen(true);
    setFolds(true);
  }

  const unfold = useCallback(() => setOpen(true), []);
  const section = useRef<HTMLDivElement>(null);
  const viewport = useThreadViewportStore({ optional: true });
  useEffect(() => {
    if (isWorking || !folds) return undefined;
    // The open section is painted once with its header, so that the reader sees where the work goes.
    const frame = requestAnimationFrame(() => {
      setFolds(false);
      const isRead = viewport !== null && isBeingRead(section.current, viewport.getState());
      if (!isAnyOpenInside && !isRead) setOpen(false);
    });
    return () => cancelAnimationFrame(frame);
  }, [isWorking, folds, isAnyOpenInside, viewport]);

  return (
    <Collapsible
      ref={section}
      data-qa-id={isWorking ? undefined : 'vorn-turn-work'}
      open={isOpen}
      onOpenChange={setOpen}
    >
      {!isWorking && <TurnWorkToggle timing={timing} isInterrupted={isInterrupted} isOpen={isOpen} />}
      {isSearched && !isOpen && <FoldedWords indices={indices} onFound={unfold} />}
      <CollapsibleContent>
        <div className="flow-root">{children}</div>
      </CollapsibleContent>
    </Collapsible>
  );
}

interface TurnWorkToggleProps extends Pick<TurnWorkCollapsibleProps, 'timing' | 'isInterrupted'> {
  isOpen: boolean;
}

/** Stands where the time of the working agent stood, and looks like it. */
function TurnWorkToggle({ timing, isInterrupted, isOpen }: TurnWorkToggleProps) {
  const [now] = useState(Date.now);
  return (
    <TurnHeader>
      <CollapsibleTrigger
        data-qa-id="vorn-turn-work-toggle"
        className={mergeClasses(
          'pointer-events-auto flex items-center gap-1.5 rounded-sm hover:text-foreground',
          focusRing,
        )}
      >
        {turnTimingText(timing, isInterrupted, now)}
        <DisclosureIcon isOpen={isOpen} />
      </CollapsibleTrigger>
    </TurnHeader>
  );
}

/** Under a reply that was stopped with no work to fold. */
export const TurnStoppedNote = ({ timing }: { timing: TurnTiming }) => {
  const [now] = useState(Date.now);
  return (
    <div data-qa-id="vorn-turn-stopped" className="mt-2 text-xs text-muted-foreground">
      {turnTimingText(timing, true, now)}
    </div>
  );
};
