import type { ComponentProps, ReactNode } from 'react';
import { useContentSize } from '../useContentSize';

/** Says where the session will run, field by field. It grows and shrinks with them. */
export function LauncherLocationCapsule({ children, ...props }: ComponentProps<'div'>) {
  const { content, width } = useContentSize();
  return (
    <div {...props} className="@container grid w-full justify-items-center p-px">
      <div
        style={{ width }}
        className="overflow-clip rounded-full ring ring-border transition-[width] duration-250 motion-reduce:transition-none"
      >
        <div ref={content} className="flex h-9 w-max max-w-[100cqw] items-center px-1 text-muted-foreground">
          {children}
        </div>
      </div>
    </div>
  );
}

export const LauncherLocationField = ({ label, children }: { label: string; children: ReactNode }) => (
  <div role="group" aria-label={label} className="contents">
    {/* Where room is short, the labels give way before the values do. */}
    <span aria-hidden className="ml-3 min-w-0 shrink-[9999] truncate @max-[34rem]:hidden">
      {label}
    </span>
    {children}
  </div>
);

export const capsuleButtonClass = 'ml-0.5 max-w-56 min-w-0 shrink rounded-full px-1.5 font-medium text-foreground';
