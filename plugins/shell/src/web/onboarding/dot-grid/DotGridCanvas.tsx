import { type RefObject, useEffect, useRef } from 'react';
import { startDotGrid } from './startDotGrid';

/** The living ground of the welcome page. The first ring starts at `introOrigin`. */
export function DotGridCanvas({ introOrigin }: { introOrigin: RefObject<Element | null> }) {
  const canvas = useRef<HTMLCanvasElement>(null);
  useEffect(
    () => (canvas.current ? startDotGrid(canvas.current, () => introOrigin.current) : undefined),
    [introOrigin],
  );
  return <canvas ref={canvas} aria-hidden data-qa-id="onboarding-dot-grid" className="absolute inset-0 size-full" />;
}
