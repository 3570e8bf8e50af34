/*
 * Turns drags, keys and double clicks on a separator into the ratio that `useComposerResize`
 * holds. A press measures the heights once, and each move computes the ratio from those and the
 * whole way since the press, so small errors do not add up. The drag lives in a ref from the press
 * until `end`, while the state only drives the looks.
 */
import { type PointerEvent, useRef, useState } from 'react';
import { ratioAfterDrag, ratioAfterKey, type useComposerResize } from './useComposerResize';

/**
 * A press at 200 that moves to 202 changes nothing, while 203 begins the drag. From then on
 * smaller distances count too, so one can drag back to the start.
 */
const DRAG_THRESHOLD = 3;

type ComposerResizeHandleProps = Pick<ReturnType<typeof useComposerResize>, 'ratio' | 'setRatio' | 'measure'>;

/** On the composer's upper edge: makes the message taller, by dragging or by key. */
export function ComposerResizeHandle({ ratio, setRatio, measure }: ComposerResizeHandleProps) {
  const drag = useRef<{ pointer: number; from: number; heights: { input: number; thread: number }; hasMoved: boolean }>(
    undefined,
  );
  const [isDragging, setDragging] = useState(false);
  // Half is only what is told to screen readers while no ratio is set; `ratio` itself stays
  // undefined.
  const percent = Math.round((ratio ?? 0.5) * 100);
  const end = ({ pointerId, currentTarget }: PointerEvent<HTMLDivElement>) => {
    // A second pointer on the handle neither moves nor ends the drag of the first.
    if (drag.current?.pointer !== pointerId) return;
    if (currentTarget.hasPointerCapture(pointerId)) currentTarget.releasePointerCapture(pointerId);
    drag.current = undefined;
    setDragging(false);
  };
  return (
    <div
      role="separator"
      aria-label="Resize message input"
      aria-orientation="horizontal"
      aria-valuemin={50}
      aria-valuemax={70}
      aria-valuenow={percent}
      aria-valuetext={`${percent}% of the chat pane`}
      tabIndex={0}
      data-qa-id="vorn-composer-resize-handle"
      data-dragging={isDragging}
      className="group/grip absolute inset-x-(--composer-radius,1rem) -top-1.5 z-1 flex h-3 cursor-row-resize touch-none items-center justify-center outline-hidden"
      onKeyDown={(event) => {
        const next = ratioAfterKey(event.key, event.shiftKey, ratio);
        // Null stands for a key that does not resize, which keeps its usual effect.
        if (next === null) return;
        event.preventDefault();
        setRatio(next);
      }}
      onPointerDown={(event) => {
        const heights = measure();
        if (event.button !== 0 || !heights) return;
        event.preventDefault();
        event.currentTarget.setPointerCapture(event.pointerId);
        drag.current = { pointer: event.pointerId, from: event.clientY, heights, hasMoved: false };
        setDragging(true);
      }}
      onPointerMove={({ pointerId, clientY }) => {
        const current = drag.current;
        if (current?.pointer !== pointerId) return;
        const moved = clientY - current.from;
        current.hasMoved ||= Math.abs(moved) >= DRAG_THRESHOLD;
        if (current.hasMoved) setRatio(ratioAfterDrag(current.heights, moved));
      }}
      onPointerUp={end}
      onPointerCancel={end}
      onDoubleClick={() => setRatio(undefined)}
    >
      <span className="h-1 w-8 rounded-full bg-foreground/20 group-hover/grip:bg-foreground/40 group-focus-visible/grip:bg-ring group-data-[dragging=true]/grip:bg-foreground/50 motion-safe:transition-colors" />
    </div>
  );
}
