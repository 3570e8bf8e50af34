import { type RefObject, useEffect, useRef } from 'react';
import { startDotGrid } from './startDotGrid';

/** The living ground of the welcome page. The first ring starts at `introOrigin`. */
export function DotGridCanvas({ introOrigin }: { introOrigin: RefObject<Element | null> }) {
  const canvas = useRef<HTMLCanvasElement>(null);
  useEffect(() => {
    let stop: (() => void) | undefined;
    let timer: ReturnType<typeof setTimeout> | undefined;
    // Setting up the graphics card can take longer than the whole page, so the words are painted before.
    const frame = requestAnimationFrame(() => {
      timer = setTimeout(() => {
        if (canvas.current) stop = startDotGrid(canvas.current, () => introOrigin.current);
      });
    });
    return () => {
      cancelAnimationFrame(frame);
      clearTimeout(timer);
      stop?.();
    };
  }, [introOrigin]);
  return <canvas ref={canvas} aria-hidden data-qa-id="onboarding-dot-grid" className="absolute inset-0 size-full" />;
}
