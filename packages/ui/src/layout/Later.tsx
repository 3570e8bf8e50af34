import { createContext, type ReactNode, startTransition, useEffect, useRef, useState } from 'react';
import { noteDrawing } from './drawing';

/** Whether what is drawn here is shown only once it is whole. Then it can come piece by piece. */
export const UnseenContext = createContext(false);

/** Whatever changes meanwhile, say the words of other agents, lets React begin anew. After so long it draws all at once. */
const PATIENCE_MS = 250;

interface LaterProps {
  /** Whether there is anything to draw yet. */
  isReady?: boolean;
  /** Draws it with what stands around it after all, also when that turns out meanwhile. */
  isAtOnce?: boolean;
  children: ReactNode;
}

/**
 * Draws much in a step of its own, after what stands around it. React does that in pieces, between which the window
 * answers. Until then its place is marked as awaited.
 */
export function Later({ isReady = true, isAtOnce = false, children }: LaterProps) {
  const [isDrawn, setDrawn] = useState(isAtOnce);
  if (isAtOnce && !isDrawn) setDrawn(true);
  const beginnings = useRef(0);
  if (isDrawn) beginnings.current++;
  useEffect(() => {
    if (!isReady || isDrawn) return undefined;
    const end = noteDrawing();
    startTransition(() => setDrawn(true));
    // On a slow machine the first beginning may still come to its end. To draw all at once would begin anew, too.
    const timer = setInterval(() => beginnings.current !== 1 && setDrawn(true), PATIENCE_MS);
    return () => {
      clearInterval(timer);
      end();
    };
  }, [isReady, isDrawn]);
  return isDrawn ? children : <span hidden data-awaited={isReady ? 'drawing' : ''} />;
}
