import { type RefObject, useEffect, useEffectEvent, useMemo, useState } from 'react';
import type { SessionActivities } from '../../activity/sessionActivity';

/** Who lets the pointer rest for so long is not about to click. */
const AIMING_MS = 2000;

/**
 * The activities by which the rows are sorted. While the pointer moves in the list they stay as they were, or a click would
 * open the neighbour of what the person meant. A new session stands below the others until then.
 */
export function useSteadyActivities(
  list: RefObject<HTMLElement | null>,
  activities: SessionActivities,
): SessionActivities {
  const [held, setHeld] = useState<SessionActivities>();
  const hold = useEffectEvent(() => setHeld((before) => before ?? activities));
  useEffect(() => {
    let timer: ReturnType<typeof setTimeout> | undefined;
    const release = () => {
      clearTimeout(timer);
      setHeld(undefined);
    };
    const onPointerMove = () => {
      clearTimeout(timer);
      timer = setTimeout(release, AIMING_MS);
      hold();
    };
    // Menus and dialogs of the list stand elsewhere on the page, but React would count them in.
    const element = list.current;
    element?.addEventListener('pointermove', onPointerMove);
    element?.addEventListener('pointerleave', release);
    return () => {
      clearTimeout(timer);
      element?.removeEventListener('pointermove', onPointerMove);
      element?.removeEventListener('pointerleave', release);
    };
  }, [list]);

  return useMemo(() => {
    if (!held) return activities;
    const fresh = Object.entries(activities).filter(([id]) => !held[id]);
    if (fresh.length === 0) return held;
    const below = fresh.map(([id, activity]) => [id, { ...activity, workingSince: 0, updatedAt: 0 }] as const);
    return { ...held, ...Object.fromEntries(below) };
  }, [held, activities]);
}
