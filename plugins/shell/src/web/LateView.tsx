import { type ComponentType, createElement, useEffect, useState } from 'react';

interface LateViewProps {
  load: () => Promise<{ default: ComponentType }>;
  /** Loads it at once. */
  isWanted?: boolean;
}

/**
 * A view that the first screen does without: it loads when it is wanted, or before when the window has nothing else to
 * do. Unlike a suspended view it shows as soon as it is there.
 */
export function LateView({ load, isWanted = false }: LateViewProps) {
  const [view, setView] = useState<{ component: ComponentType }>();
  useEffect(() => {
    const start = () => void load().then(({ default: component }) => setView({ component }));
    if (isWanted) return start();
    const idle = requestIdleCallback(start);
    return () => cancelIdleCallback(idle);
  }, [load, isWanted]);
  return view ? createElement(view.component) : null;
}
