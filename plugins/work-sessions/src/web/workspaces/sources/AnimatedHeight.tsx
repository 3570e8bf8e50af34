import type { ReactNode } from 'react';
import { useContentSize } from '../../useContentSize';

/** Grows and shrinks smoothly with what it holds. */
export function AnimatedHeight({ children }: { children: ReactNode }) {
  const { content, height } = useContentSize();
  return (
    // The margin leaves focus rings whole.
    <div
      style={{ height }}
      className="overflow-clip transition-[height] duration-250 ease-[cubic-bezier(0.16,1,0.3,1)] [overflow-clip-margin:8px] motion-reduce:transition-none"
    >
      <div ref={content}>{children}</div>
    </div>
  );
}
