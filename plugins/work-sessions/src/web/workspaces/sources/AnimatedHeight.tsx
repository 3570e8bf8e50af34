import { type ReactNode, useLayoutEffect, useRef, useState } from 'react';

/** Grows and shrinks smoothly with what it holds. */
export function AnimatedHeight({ children }: { children: ReactNode }) {
  const content = useRef<HTMLDivElement>(null);
  const [height, setHeight] = useState<number>();
  useLayoutEffect(() => {
    const element = content.current;
    if (!element) return undefined;
    const observer = new ResizeObserver(() => setHeight(element.offsetHeight));
    observer.observe(element);
    return () => observer.disconnect();
  }, []);
  return (
    // The margin leaves focus rings whole.
    <div
      style={{ height }}
      className="overflow-y-clip transition-[height] duration-250 ease-[cubic-bezier(0.16,1,0.3,1)] [overflow-clip-margin:8px] motion-reduce:transition-none"
    >
      <div ref={content}>{children}</div>
    </div>
  );
}
