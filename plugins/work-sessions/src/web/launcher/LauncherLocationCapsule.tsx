import { mergeClasses } from '@vorn/ui';
import type { ComponentProps, ReactNode, RefObject } from 'react';
import { useEffect, useLayoutEffect, useState } from 'react';
import { useContentSize } from '../useContentSize';

const ARRIVED_MS = 1000;

/** Whether the page has stood for a moment, with all of `part`. What comes until then is part of its first picture. */
export function useHasArrived(part?: RefObject<Element | null>): boolean {
  const [hasArrived, setArrived] = useState(false);
  useEffect(() => {
    if (hasArrived) return undefined;
    const look = () => setArrived(!part?.current?.querySelector('[data-awaited]'));
    const timer = setInterval(look, ARRIVED_MS);
    return () => clearInterval(timer);
  }, [hasArrived, part]);
  return hasArrived;
}

/** Whether there is room for the labels of all fields: a part of a word says nothing. */
function useHasLabels(content: RefObject<HTMLElement | null>): boolean {
  const [hasLabels, setHasLabels] = useState(true);
  useLayoutEffect(() => {
    const fields = content.current;
    const room = fields?.closest('[data-location-room]');
    if (!fields || !room) return undefined;
    const findLabels = () => [...fields.querySelectorAll<HTMLElement>('[data-field-label]')];
    const measure = () => {
      const labels = findLabels();
      // One that is left out still has its width, but no place among the others.
      const lacking = labels.map((label) => label.scrollWidth - (hasLabels ? label.offsetWidth : 0));
      const needed = lacking.reduce((sum, width) => sum + width, fields.offsetWidth);
      // Widths are rounded: without some pixels to spare, the labels could come and go for ever.
      setHasLabels(needed <= room.clientWidth - (hasLabels ? 0 : 8));
    };
    measure();
    const observer = new ResizeObserver(measure);
    // Fields that fill the room already grow only at the cost of their labels.
    for (const element of [fields, room, ...findLabels()]) observer.observe(element);
    return () => observer.disconnect();
  }, [content, hasLabels]);
  return hasLabels;
}

/** Says where the session will run, field by field. It grows and shrinks with them. */
export function LauncherLocationCapsule({ children, ...props }: ComponentProps<'div'>) {
  const { content, width } = useContentSize();
  // What comes with the page stands still; only what changes later moves.
  const hasArrived = useHasArrived(content);
  const hasLabels = useHasLabels(content);
  return (
    <div {...props} data-location-room className="@container grid w-full justify-items-center p-px">
      <div
        style={hasArrived ? { width } : undefined}
        className={mergeClasses(
          'overflow-clip rounded-full ring ring-border',
          hasArrived && 'transition-[width] duration-250 motion-reduce:transition-none',
        )}
      >
        <div
          ref={content}
          data-labelled={hasLabels || undefined}
          className="relative flex h-9 w-max max-w-[100cqw] items-center px-1 text-muted-foreground"
        >
          {children}
        </div>
      </div>
    </div>
  );
}

export const LauncherLocationField = ({ label, children }: { label: string; children: ReactNode }) => (
  // Before the values are cut, too, only the first field, the workspace, has words.
  <div role="group" aria-label={label} className="contents @max-[29em]:not-in-data-first-field:[&_.truncate]:hidden">
    <span aria-hidden className="h-7 w-px flex-none bg-border in-data-first-field:hidden" />
    <span
      aria-hidden
      data-field-label
      className="min-w-0 shrink-[9999] overflow-hidden pl-3 whitespace-nowrap @max-[29em]:hidden not-in-data-labelled:invisible not-in-data-labelled:absolute"
    >
      {label}
    </span>
    {children}
  </div>
);

export const capsuleButtonClass =
  'ml-1 max-w-56 min-w-0 shrink rounded-full px-1.5 font-medium text-foreground [&_svg]:text-muted-foreground';
