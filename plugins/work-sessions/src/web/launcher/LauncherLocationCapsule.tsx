import { mergeClasses } from '@vorn/ui';
import type { ComponentProps, ReactNode, RefObject } from 'react';
import { useEffect, useState } from 'react';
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

/** Says where the session will run, field by field. It grows and shrinks with them. */
export function LauncherLocationCapsule({ children, ...props }: ComponentProps<'div'>) {
  const { content, width } = useContentSize();
  // What comes with the page stands still; only what changes later moves.
  const hasArrived = useHasArrived(content);
  return (
    <div {...props} className="@container grid w-full justify-items-center p-px">
      <div
        style={hasArrived ? { width } : undefined}
        className={mergeClasses(
          'overflow-clip rounded-full ring ring-border',
          hasArrived && 'transition-[width] duration-250 motion-reduce:transition-none',
        )}
      >
        <div ref={content} className="flex h-9 w-max max-w-[100cqw] items-center px-1 text-muted-foreground">
          {children}
        </div>
      </div>
    </div>
  );
}

export const LauncherLocationField = ({ label, children }: { label: string; children: ReactNode }) => (
  // A single letter of a value says nothing: then only the first field, the workspace, has words.
  <div role="group" aria-label={label} className="contents @max-[18rem]:not-in-data-first-field:[&_.truncate]:hidden">
    <span aria-hidden className="h-7 w-px flex-none bg-border in-data-first-field:hidden" />
    {/* Where room is short, the labels give way before the values do. */}
    <span aria-hidden className="ml-3 min-w-0 shrink-[9999] truncate @max-[34rem]:hidden">
      {label}
    </span>
    {children}
  </div>
);

export const capsuleButtonClass =
  'ml-1 max-w-56 min-w-0 shrink rounded-full px-1.5 font-medium text-foreground [&_svg]:text-muted-foreground';
