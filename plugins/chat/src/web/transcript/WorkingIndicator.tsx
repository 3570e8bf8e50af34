import { mergeClasses } from '@vorn/ui';
import { useEffect, useState } from 'react';
import { formatSeconds, formatTenths, tenthsSince } from '../parts/turn/elapsed';
import { useTurnStartedAt } from '../parts/turn/useTurnStartedAt';
import { errorMessageText } from '../actions/errorTexts';
import { useSessionExtrasValue } from '../runtime/thread/sessionExtras';
import { useOptionalChatModelSelection } from '../selection/modelSelection';
import { useLocalModelNames } from '../selection/useLocalModelNames';
import './working.css';

const WORKING_PIXEL_DELAYS = [90, 180, 270, 0, 90, 180, 90, 180, 270];

const CONSIDERING = { text: 'Considering next steps', delayMs: 750, isCounted: false };
const PREPARING = { text: 'Initializing snapshot…', delayMs: 200, isCounted: true };

const times = new Intl.DateTimeFormat(undefined, { timeStyle: 'short' });

/** Calls for a new value every so often while it is shown. */
function useTicking<Value>(read: () => Value, everyMs: number): Value {
  const [, tick] = useState(0);
  useEffect(() => {
    const timer = setInterval(() => tick((count) => count + 1), everyMs);
    return () => clearInterval(timer);
  }, [everyMs]);
  return read();
}

function TenthsCounter({ since }: { since: number }) {
  const tenths = useTicking(() => tenthsSince(since), 100);
  return <span className="font-mono text-xs tabular-nums">{formatTenths(tenths)}</span>;
}

interface WorkingIndicatorProps {
  isActive: boolean;
  /** The agent keeps the files as they are before it changes them. */
  isPreparing: boolean;
  /** Lies over the end of the reply and takes no room. */
  isOverlay: boolean;
}

/** What the agent waits for, when it can do nothing. */
function useWaitText(): string | undefined {
  const withNames = useLocalModelNames();
  const { modelSource, model, name } = useOptionalChatModelSelection() ?? {};
  const isLocal = model !== undefined && model.providerID === modelSource?.providerId;
  const status = useSessionExtrasValue(({ state: { sessionStatus } }) => sessionStatus);
  if (isLocal && modelSource.status === 'loading-model') return `Loading ${name ?? 'the model'}…`;
  // A computer that never ran a local model takes minutes for this.
  if (isLocal && modelSource.status === 'preparing-runtime') return 'Installing llama.cpp…';
  if (isLocal && modelSource.status === 'starting') return `Starting the ${modelSource.title}…`;
  if (!status || !('message' in status) || status.message === undefined) return undefined;
  if (status.type !== 'retry') return status.message;
  return `Trying again since ${times.format(status.since)}: ${withNames(errorMessageText(status.message))}`;
}

/** Says that the agent is between two steps. Steps that follow at once never show it. */
export function WorkingIndicator({ isActive, isPreparing, isOverlay }: WorkingIndicatorProps) {
  const startedAt = useTurnStartedAt();
  const waitText = useWaitText();
  const { delayMs, isCounted, ...step } = isPreparing ? PREPARING : CONSIDERING;
  const text = waitText ?? step.text;
  const [isDue, setDue] = useState(false);
  if (!isActive && isDue) setDue(false);
  useEffect(() => {
    if (!isActive) return undefined;
    const timer = setTimeout(() => setDue(true), delayMs);
    return () => clearTimeout(timer);
  }, [isActive, delayMs]);
  const isVisible = isActive && isDue;

  return (
    <div
      data-slot="aui_assistant-message-indicator"
      {...(isVisible ? { role: 'status', 'aria-label': text } : { 'aria-hidden': true })}
      className={mergeClasses(
        'flex h-7.5 items-center gap-2 text-[calc(var(--text-sm)-1px)] text-muted-foreground',
        isOverlay && 'absolute mt-3',
      )}
    >
      {/* Also unseen animations would have the window drawn anew in every frame. */}
      {isVisible && (
        <>
          <span aria-hidden className="grid size-6.5 flex-none place-items-center">
            <span className="grid grid-cols-[repeat(3,3px)] gap-[2.5px]">
              {WORKING_PIXEL_DELAYS.map((delay, index) => (
                <i
                  key={index}
                  className="working-pixel size-[3px] rounded-[1px] bg-current"
                  style={{ animationDelay: `${delay}ms` }}
                />
              ))}
            </span>
          </span>
          <span aria-hidden title={waitText} className="text-shimmer truncate">
            {text}
          </span>
          {isCounted && <TenthsCounter since={startedAt} />}
        </>
      )}
    </div>
  );
}

function ElapsedSeconds({ since }: { since: number }) {
  const elapsed = useTicking(() => Date.now() - since, 1000);
  return <span className="tabular-nums">{formatSeconds(elapsed)}</span>;
}

/** Above a reply in progress: how long the agent has been at it. */
export function TurnWorkingHeader() {
  const startedAt = useTurnStartedAt();
  return (
    // Nobody wants to hear every second.
    <div role="status" aria-live="off" data-qa-id="vorn-turn-working">
      Working for <ElapsedSeconds since={startedAt} />
    </div>
  );
}
