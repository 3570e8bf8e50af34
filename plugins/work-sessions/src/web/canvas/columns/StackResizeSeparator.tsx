/*
 * Lets people share out the height of two stacked groups by dragging the bar between them or with
 * the keyboard. Both ways measure the elements next to the bar, hand the heights and an offset to
 * resizeStackedPanes, and report the upper group's share through onCommit. A drag keeps the
 * heights and pointer position of its press in a ref, so it must start with begin before move does
 * anything; losing the pointer capture ends it. The state flag serves only the look of the bar.
 */
import { type GroupGeometry, LAYOUT_GAP, resizeStackedPanes } from '@vorn/plugin-work-sessions/contracts';
import { resizeStep } from '@vorn/ui';
import { type KeyboardEvent, type PointerEvent, useRef, useState } from 'react';

interface Heights {
  columnHeight: number;
  upperHeight: number;
  lowerHeight: number;
}

/**
 * Relies on the bar being a direct sibling of both groups inside a column. With another element in
 * between, the answer is undefined and neither a press nor a key resizes anything.
 */
function measure(separator: HTMLElement): Heights | undefined {
  const column = separator.closest('[data-column-id]');
  const [upper, lower] = [separator.previousElementSibling, separator.nextElementSibling];
  if (!column || !upper?.matches('[data-pane-group-id]') || !lower?.matches('[data-pane-group-id]')) return undefined;
  const [columnHeight = 0, upperHeight = 0, lowerHeight = 0] = [column, upper, lower].map(
    (element) => element.getBoundingClientRect().height,
  );
  return { columnHeight, upperHeight, lowerHeight };
}

interface StackResizeSeparatorProps {
  upperGroup: GroupGeometry;
  lowerGroup: GroupGeometry;
  /** How many groups the column has. */
  groupCount: number;
  /** Receives the upper group's part of the height that both have. */
  onCommit: (ratio: number) => void;
}

/** Between two groups of a column: shares out their height. */
export function StackResizeSeparator({ upperGroup, lowerGroup, groupCount, onCommit }: StackResizeSeparatorProps) {
  // Holds the heights at the press, not the latest ones. Each move computes from this start with
  // the whole distance travelled, so rounding and limits in one step do not add up over the drag.
  const drag = useRef<{ startY: number; heights: Heights } | undefined>(undefined);
  const [isDragging, setIsDragging] = useState(false);

  const resize = (heights: Heights, deltaY: number) => {
    const next = resizeStackedPanes({ ...heights, paneCount: groupCount, deltaY, gap: LAYOUT_GAP });
    const total = next.upperHeight + next.lowerHeight;
    // Two heights of 300 and 100 commit 0.75. With a total of 0 the division would give NaN, so
    // nothing is committed.
    if (total > 0) onCommit(next.upperHeight / total);
  };
  const begin = (event: PointerEvent<HTMLDivElement>) => {
    const heights = event.button === 0 ? measure(event.currentTarget) : undefined;
    if (!heights) return;
    event.preventDefault();
    event.stopPropagation();
    // With the capture, moves still arrive here when the pointer leaves the thin bar. Its loss, by
    // release or by cancelling, is also what calls end.
    event.currentTarget.setPointerCapture(event.pointerId);
    drag.current = { startY: event.clientY, heights };
    setIsDragging(true);
  };
  const move = (event: PointerEvent) => {
    if (drag.current) resize(drag.current.heights, event.clientY - drag.current.startY);
  };
  const end = () => {
    drag.current = undefined;
    setIsDragging(false);
  };
  const step = (event: KeyboardEvent<HTMLDivElement>) => {
    const offset = resizeStep(event, 'horizontal');
    // A key without an offset skips the measuring and returns before preventDefault, so it keeps
    // its usual effect.
    const heights = offset && measure(event.currentTarget);
    if (!heights) return;
    event.preventDefault();
    resize(heights, offset);
  };

  return (
    <div
      role="separator"
      aria-orientation="horizontal"
      aria-label={`Resize ${upperGroup.pane?.title ?? ''} and ${lowerGroup.pane?.title ?? ''}`}
      aria-valuenow={Math.round((100 * upperGroup.heightWeight) / (upperGroup.heightWeight + lowerGroup.heightWeight))}
      tabIndex={0}
      data-qa-id="chat-pane-stack-resize"
      data-active={isDragging || undefined}
      onPointerDown={begin}
      onPointerMove={move}
      onLostPointerCapture={end}
      onKeyDown={step}
      className="group/separator relative z-10 h-1 flex-none cursor-row-resize touch-none outline-hidden select-none before:absolute before:inset-x-0 before:-inset-y-1"
    >
      <span className="absolute inset-x-0 top-px h-0.5 rounded-full transition-colors duration-150 group-hover/separator:bg-muted-foreground/35 group-focus-visible/separator:bg-muted-foreground/60 group-data-active/separator:bg-muted-foreground/60" />
    </div>
  );
}
