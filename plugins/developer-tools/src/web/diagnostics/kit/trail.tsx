import { createContext, type ReactNode, use, useMemo } from 'react';
import { type EntityRef, isSameRef } from '../describe/types';

/** How the person came to what the inspector shows, the oldest first. */
export type Trail = readonly EntityRef[];

interface TrailValue {
  trail: Trail;
  /** Shows the end of another trail; an empty one closes the inspector. */
  go: (trail: Trail) => void;
}

export const TrailContext = createContext<TrailValue>({ trail: [], go: () => {} });

interface TrailScopeProps {
  trail: Trail;
  children: ReactNode;
}

/** The links within begin at this trail. */
export function TrailScope({ trail, children }: TrailScopeProps) {
  const { go } = use(TrailContext);
  return <TrailContext value={useMemo(() => ({ trail, go }), [trail, go])}>{children}</TrailContext>;
}

/** What is on the trail already ends it there. */
export function nextTrail(trail: Trail, ref: EntityRef): Trail {
  const known = trail.findIndex((one) => isSameRef(one, ref));
  return known < 0 ? [...trail, ref] : trail.slice(0, known + 1);
}

export function EntityLink({ entity, label = entity.id }: { entity: EntityRef; label?: string }) {
  const { trail, go } = use(TrailContext);
  return (
    <button
      type="button"
      data-qa-id={`diagnostics-link-${entity.id}`}
      onClick={() => go(nextTrail(trail, entity))}
      className="rounded-xs text-left font-mono text-xs wrap-anywhere underline decoration-border underline-offset-3 outline-hidden hover:decoration-current focus-visible:ring-3 focus-visible:ring-ring/34"
    >
      {label}
    </button>
  );
}
