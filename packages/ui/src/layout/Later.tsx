import { createContext, type ReactNode, startTransition, useEffect, useState } from 'react';

/** Whether what is drawn here is shown only once it is whole. Then it can come piece by piece. */
export const UnseenContext = createContext(false);

/** Whatever changes meanwhile, say the words of other agents, lets React begin anew. After so long it draws all at once. */
const PATIENCE_MS = 250;

interface LaterProps {
  /** Whether there is anything to draw yet. */
  isReady?: boolean;
  /** Draws it with what stands around it after all. */
  isAtOnce?: boolean;
  children: ReactNode;
}

/**
 * Draws much in a step of its own, after what stands around it. React does that in pieces, between which the window
 * answers. Until then its place is marked as awaited.
 */
export function Later({ isReady = true, isAtOnce = false, children }: LaterProps) {
  const [isDrawn, setDrawn] = useState(isAtOnce);
  useEffect(() => {
    if (!isReady) return undefined;
    startTransition(() => setDrawn(true));
    const timer = setTimeout(() => setDrawn(true), PATIENCE_MS);
    return () => clearTimeout(timer);
  }, [isReady]);
  return isDrawn ? children : <span hidden data-awaited={isReady ? 'drawing' : ''} />;
}
