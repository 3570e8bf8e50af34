import { type RefObject, useLayoutEffect, useRef, useState } from 'react';

/** The size of an element in pixels, for a frame that grows with it. Undefined until the element was measured. */
export function useContentSize(): { content: RefObject<HTMLDivElement | null>; width?: number; height?: number } {
  const content = useRef<HTMLDivElement>(null);
  const [size, setSize] = useState<{ width: number; height: number }>();
  useLayoutEffect(() => {
    const element = content.current;
    if (!element) return undefined;
    const measure = () => setSize({ width: element.offsetWidth, height: element.offsetHeight });
    const observer = new ResizeObserver(measure);
    observer.observe(element);
    return () => observer.disconnect();
  }, []);
  return { content, ...size };
}
