import { useEffect, useRef, useState } from 'react';
import type { KeyboardEvent, PointerEvent } from 'react';
import { mergeClasses } from '../styling/mergeClasses';
import { styledPart } from '../styling/styledPart';
import type { PartProps } from '../styling/styledPart';
import { resizeStep } from './resizeStep';

export const ResizablePanelGroup = styledPart(
  'div',
  'resizable-panel-group',
  'flex h-full min-h-0 min-w-0 flex-row *:min-h-0 *:min-w-0',
);

/** A panel of exactly `width`, or without one a panel that takes the room that is left. */
export function ResizablePanel({
  width,
  className,
  style,
  ...props
}: PartProps<'div'> & { width?: number | string | undefined }) {
  const size = width === undefined ? { flex: '1 1 0%' } : { width, flex: 'none' };
  return (
    <div
      data-slot="resizable-panel"
      {...props}
      style={{ ...style, ...size }}
      className={mergeClasses('min-h-0 min-w-0 overflow-hidden', className)}
    />
  );
}

const axes = {
  vertical: {
    coordinate: 'clientX',
    className: 'inset-y-0 -right-1.5 w-2 cursor-col-resize after:inset-y-0 after:left-[3px] after:w-0.5',
  },
  horizontal: {
    coordinate: 'clientY',
    className: 'inset-x-0 -bottom-1 h-2 cursor-row-resize after:inset-x-0 after:bottom-0.5 after:h-0.5',
  },
} as const;

export interface ResizableHandleProps {
  /**
   * Receives pixels, positive to the right or downwards: during a drag the whole way since the drag began, for a key
   * one step. The owner works out the size, and every report of one drag goes to the callback with which it began.
   */
  onResize?: ((offset: number) => void) | undefined;
  orientation?: keyof typeof axes;
  ariaLabel?: string;
  qaId?: string;
  className?: string | undefined;
}

export function ResizableHandle({
  onResize,
  orientation = 'vertical',
  ariaLabel = 'Resize pane',
  qaId = 'chat-pane-resize',
  className,
}: ResizableHandleProps) {
  const drag = useRef<{ start: number; report: (offset: number) => void } | null>(null);
  const [active, setActive] = useState(false);
  const axis = axes[orientation];
  const handle = useRef<HTMLDivElement>(null);
  const isUsable = onResize !== undefined;

  // The size that assistive technology reads out is that of the container at whose edge the handle stands.
  useEffect(() => {
    const container = handle.current?.parentElement;
    if (!container || !isUsable) return undefined;
    const observer = new ResizeObserver(() => {
      const isVertical = orientation === 'vertical';
      handle.current?.setAttribute(
        'aria-valuenow',
        String(isVertical ? container.offsetWidth : container.offsetHeight),
      );
      // Without it, any size above 100 is read out as 100.
      handle.current?.setAttribute('aria-valuemax', String(isVertical ? innerWidth : innerHeight));
    });
    observer.observe(container);
    return () => observer.disconnect();
  }, [isUsable, orientation]);

  const begin = (event: PointerEvent<HTMLDivElement>) => {
    if (!onResize) return;
    event.preventDefault();
    event.currentTarget.setPointerCapture(event.pointerId);
    drag.current = { start: event[axis.coordinate], report: onResize };
    setActive(true);
  };
  const move = (event: PointerEvent<HTMLDivElement>) => {
    drag.current?.report(event[axis.coordinate] - drag.current.start);
  };
  const end = () => {
    drag.current = null;
    setActive(false);
  };
  const step = (event: KeyboardEvent<HTMLDivElement>) => {
    const offset = resizeStep(event, orientation);
    if (!onResize || !offset) return;
    event.preventDefault();
    onResize(offset);
  };

  return (
    <div
      ref={handle}
      role="separator"
      aria-label={ariaLabel}
      aria-orientation={orientation}
      tabIndex={onResize ? 0 : undefined}
      data-slot="resizable-handle"
      data-qa-id={qaId}
      data-active={active || undefined}
      onPointerDown={begin}
      onPointerMove={move}
      // Release, cancel and a capture taken by something else all end here.
      onLostPointerCapture={end}
      onKeyDown={step}
      className={mergeClasses(
        'absolute z-10 touch-none outline-hidden select-none after:absolute after:rounded-full after:transition-colors after:duration-150',
        onResize &&
          'hover:after:bg-muted-foreground/35 focus-visible:after:bg-muted-foreground/60 data-active:after:bg-muted-foreground/60',
        axis.className,
        className,
      )}
    />
  );
}
