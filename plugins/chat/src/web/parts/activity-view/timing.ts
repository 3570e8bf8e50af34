import { useEffect, useRef, useState } from 'react';

const LINGER_MS = 1600;
const HOLD_MS = 500;

/** Stays true for a moment after the work has ended, so that its result can be read. */
export function useLingeringOpen(isActive: boolean, isEligible: boolean): boolean {
  const [isLingering, setLingering] = useState(isActive);
  if (isEligible && isActive && !isLingering) setLingering(true);
  if (!isEligible && isLingering) setLingering(false);
  useEffect(() => {
    if (!isEligible || isActive || !isLingering) return undefined;
    const timer = setTimeout(() => setLingering(false), LINGER_MS);
    return () => clearTimeout(timer);
  }, [isActive, isEligible, isLingering]);
  return isEligible && (isActive || isLingering);
}

interface LiveHoldInput<Mode> {
  isActive: boolean;
  /** Names the step that works, or the last one that did. */
  key: string | undefined;
  /** How the settled header reads now. */
  mode: Mode;
  hasSettledCall: boolean;
  /** The step must show at once: it thinks, or it needs the person. */
  isUrgent: boolean;
}

/** A step that had ended and goes on keeps its settled header for a moment, so that headers do not flicker. */
export function useLiveHold<Mode>({ isActive, key, mode, hasSettledCall, isUrgent }: LiveHoldInput<Mode>) {
  const idle = useRef<{ key: string; mode: Mode } | undefined>(undefined);
  const [hold, setHold] = useState<{ key: string; mode: Mode }>();

  let current = hold;
  if (!isActive) {
    idle.current = key === undefined ? undefined : { key, mode };
    current = undefined;
  } else if (isUrgent || !hasSettledCall) {
    idle.current = undefined;
    current = undefined;
  } else {
    if (current && current.key !== key) current = undefined;
    if (!current && idle.current) {
      if (idle.current.key === key) current = idle.current;
      idle.current = undefined;
    }
  }
  if (current !== hold) setHold(current);

  const heldKey = current?.key;
  useEffect(() => {
    if (heldKey === undefined) return undefined;
    const timer = setTimeout(() => setHold(undefined), HOLD_MS);
    return () => clearTimeout(timer);
  }, [heldKey]);

  return { isLive: isActive && !current, holdMode: isActive ? current?.mode : undefined };
}
