/*
 * Shows how full the context is as a ring and a percentage in a button, and opens a popover with
 * the figures behind them. One calculation turns used and total into the share that the ring, the
 * percentage, the progress bar and the warning colour take, so that they agree. The caller
 * supplies the other figures in the button and may add content below the token rows.
 */
import { focusRing, mergeClasses, Popover, PopoverContent, PopoverTrigger, Progress, Separator } from '@vorn/ui';
import { type ReactNode, useRef, useState } from 'react';
import { formatTokensUsed, type UsageView } from './usageFigures';

/** Above this part of the context, it is nearly full. */
const NEARLY_FULL = 0.85;
const RADIUS = 6;
/**
 * One dash is as long as the whole circle, about 37.7, and is shifted back by the part that is
 * still free. At a ratio of 0.25 the shift is about 28.3, which leaves a quarter of the ring
 * drawn.
 */
const CIRCUMFERENCE = 2 * Math.PI * RADIUS;

const limit = (value: number, most: number) => Math.min(most, Math.max(0, value));

/**
 * The ratio may exceed 1, while the percentage stays within 0 and 100: 250 used of 200 gives 1.25
 * and 100. A total of 0 counts as empty instead of dividing by it. Exactly 0.85 is not yet nearly
 * full.
 */
export function contextLevel({ used, total }: UsageView['context']) {
  const ratio = total > 0 ? used / total : 0;
  return { ratio, percent: limit(ratio * 100, 100), isNearlyFull: ratio > NEARLY_FULL };
}

/** Two pixels of the ring. */
const SEEN_MOVE = 0.05;

function ContextRing({ ratio }: { ratio: number }) {
  const [last, setLast] = useState({ ratio, isSeen: false });
  // Set while rendering, so React renders again with the new state before the page shows the old
  // one. The comparison stops that from repeating. A step from 0.20 to 0.23 is drawn at once, one
  // from 0.20 to 0.30 glides, and a fall is treated like a rise.
  if (ratio !== last.ratio) setLast({ ratio, isSeen: Math.abs(ratio - last.ratio) > SEEN_MOVE });
  return (
    <svg viewBox="0 0 16 16" fill="none" stroke="currentColor" strokeWidth={2.5} aria-hidden className="size-4">
      <circle cx={8} cy={8} r={RADIUS} className="opacity-25" />
      <circle
        cx={8}
        cy={8}
        r={RADIUS}
        strokeLinecap="round"
        strokeDasharray={CIRCUMFERENCE}
        strokeDashoffset={CIRCUMFERENCE * (1 - limit(ratio, 1))}
        transform="rotate(-90 8 8)"
        className={mergeClasses(
          // With each answer it grows by less than one can see, and the window would be drawn anew forty times for that.
          last.isSeen && 'motion-safe:transition-[stroke-dashoffset] duration-700',
          ratio <= 0 && 'opacity-0',
        )}
      />
    </svg>
  );
}

const Row = ({ label, tokens }: { label: string; tokens: number }) => (
  <li className="flex justify-between">
    <span className="text-muted-foreground">{label}</span>
    {formatTokensUsed(tokens)}
  </li>
);

interface ContextUsageButtonProps extends Pick<UsageView, 'context' | 'tokens'> {
  /** Figures that stand in the button. */
  rail: ReactNode;
  /**
   * Stands last in the popover, behind a separator, and makes it wider.
   */
  children?: ReactNode;
}

/** How full the model's context is. Opens what the chat has used. */
export function ContextUsageButton({ context, tokens, rail, children }: ContextUsageButtonProps) {
  const { ratio, percent, isNearlyFull } = contextLevel(context);
  // Only the text is rounded, the warning goes by the exact ratio: 84.6 and 85.4 percent both read
  // 85%, but only the second is in the warning colour.
  const rounded = `${Math.round(percent)}%`;
  const warning = isNearlyFull && 'text-destructive';
  // The popover's anchor is looked up from here: up to the footer, to the element before it, then
  // to that one's last child. If one of these is absent, the button itself is the anchor.
  const trigger = useRef<HTMLButtonElement>(null);
  // It stands above the composer, which can be used on, or above what asks in its place. What holds these has no box.
  const aboveComposer = () =>
    trigger.current?.closest('[data-slot=composer-footer]')?.previousElementSibling?.lastElementChild ??
    trigger.current;
  // With a total of 0 the button leaves out the percentage, while the popover still shows 0%.
  return (
    <Popover>
      <PopoverTrigger
        ref={trigger}
        aria-label="Context usage"
        data-slot="composer-context"
        className={mergeClasses(
          'flex h-6 items-center gap-2.5 rounded-md border border-transparent px-1.5 tabular-nums hover:bg-state-hover data-popup-open:bg-state-hover',
          focusRing,
          warning,
        )}
      >
        {rail}
        <span className="flex items-center gap-1">
          <ContextRing ratio={ratio} />
          {context.total > 0 && <span data-qa-id="vorn-composer-context-percent">{rounded}</span>}
        </span>
      </PopoverTrigger>
      <PopoverContent
        anchor={aboveComposer}
        side="top"
        align="end"
        aria-label="Context usage"
        data-qa-id="vorn-composer-context-popover"
        className={mergeClasses('on-tint gap-3 p-3.5 text-sm tabular-nums', children ? 'w-80' : 'w-64')}
      >
        <div className="grid gap-2">
          <div>
            <div className="font-medium">Context</div>
            <div className="flex justify-between">
              <span className="text-muted-foreground">
                {formatTokensUsed(context.used)} / {formatTokensUsed(context.total)}
              </span>
              <span className={mergeClasses(warning)}>{rounded}</span>
            </div>
          </div>
          <Progress value={percent} aria-label="Context used" />
        </div>
        <Separator />
        <div>
          <div className="font-medium">Token usage</div>
          <ul className="mt-1">
            <Row label="Input" tokens={tokens.input} />
            <Row label="Output" tokens={tokens.output} />
            <Row label="Reasoning" tokens={tokens.reasoning} />
            <Row label="Cache read" tokens={tokens.cache.read} />
            <Row label="Cache write" tokens={tokens.cache.write} />
          </ul>
        </div>
        {children && (
          <>
            <Separator />
            {children}
          </>
        )}
      </PopoverContent>
    </Popover>
  );
}
