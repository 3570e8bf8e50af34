/*
 * Draws a usage view as a row with two amounts and, if there are lines, a stacked bar with a
 * legend below it. The money arrives as finished text; shares and token counts are turned into
 * widths and short numbers here. Bar and legend walk the same list and take their colour from the
 * index, so a segment and its row match.
 */
import { mergeClasses } from '@vorn/ui';
import type { UsageLine, UsageView } from './usageFigures';

/**
 * Only the first two positions have a colour of their own; from index 2 on, the muted one repeats.
 */
const colorAt = (position: number) => ['bg-info', 'bg-info/55'][position] ?? 'bg-muted-foreground/60';

/**
 * Clamped first, then rounded to one decimal: 0.1234 gives 12.3, 1.2 gives 100, and 0.0004 gives
 * 0.
 */
const widthOf = ({ share }: UsageLine) => Number(Math.min(100, Math.max(0, share * 100)).toFixed(1));

/**
 * One unit for all sizes: 40 reads 0.0k, 1234 reads 1.2k.
 */
const thousands = (tokens: number) => `${(tokens / 1000).toFixed(1)}k`;

/** What the chat has cost, and which model how much of it. */
export const CostMeter = ({ sessionCost, lastTurnCost, lines }: UsageView) => (
  <div data-slot="cost-meter" className="grid gap-2">
    <div className="flex gap-1.5">
      <span className="font-semibold">{sessionCost}</span>
      <span className="text-muted-foreground">session</span>
      <span className="ml-auto">
        {lastTurnCost} <span className="text-muted-foreground">last turn</span>
      </span>
    </div>
    {lines.length > 0 && (
      <>
        <div className="flex h-1 gap-0.5 overflow-hidden rounded-full bg-state-selected">
          {lines.map((line, position) => {
            const width = widthOf(line);
            // A share that rounds to 0 gets no segment, as even an empty one would add a gap to
            // the bar. Its legend row stays, and the colours do not shift because the index still
            // counts it.
            return width === 0 ? null : (
              <div
                key={line.key}
                role="meter"
                aria-label={`${line.model} cost share`}
                aria-valuemin={0}
                aria-valuemax={100}
                aria-valuenow={width}
                style={{ width: `${width}%` }}
                className={mergeClasses('duration-500 motion-safe:transition-[width]', colorAt(position))}
              />
            );
          })}
        </div>
        <ul>
          {lines.map(({ key, model, inputTokens, outputTokens, cost }, position) => (
            <li key={key} className="flex items-center gap-1.5">
              <span className={mergeClasses('size-2 shrink-0 rounded-full', colorAt(position))} />
              <span className="truncate">{model}</span>
              <span className="shrink-0 text-xs text-muted-foreground">
                {thousands(inputTokens)} in · {thousands(outputTokens)} out
              </span>
              <span className="ml-auto">{cost}</span>
            </li>
          ))}
        </ul>
      </>
    )}
  </div>
);
