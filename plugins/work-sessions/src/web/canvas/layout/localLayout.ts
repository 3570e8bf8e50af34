import {
  activateTabInLayout,
  type Layout,
  parseStoredLayout,
  type SessionPanes,
} from '@vorn/plugin-work-sessions/contracts';

/** What the person made of a layout, until the store has it too. */
export interface LocalLayout {
  layout: Layout;
  /** The stored panes from which it was made. */
  base: SessionPanes;
  /** What the store was last asked to take. */
  sent?: { layout: Layout; text: string };
}

/**
 * The local layout beside what is stored now, or undefined when the stored layout is to be shown: because the store has
 * taken over the local one, or because the panes or their places were changed elsewhere.
 */
export function followStoredPanes(local: LocalLayout, stored: SessionPanes): LocalLayout | undefined {
  const { layout, base, sent } = local;
  if (!hasSamePanes(stored, base)) return undefined;
  const isTaken = sent !== undefined && stored.layout === sent.text && stored.activePaneId === sent.layout.activePaneId;
  if (isTaken) return sent.layout === layout ? undefined : { layout, base: stored };
  if (!hasSamePlaces(stored.layout, base.layout)) return undefined;
  if (stored.activePaneId === base.activePaneId) return local;
  // A pane was activated elsewhere: that changes no place, so the layout stays, with the new active pane.
  return { ...local, layout: activateTabInLayout(layout, stored.activePaneId ?? ''), base: stored };
}

/** Whether two stored layouts differ in no more than the tabs that their groups show. */
export function hasSamePlaces(one: string | null, other: string | null): boolean {
  if (one === other) return true;
  const [places, otherPlaces] = [one, other].map((text) =>
    JSON.stringify(parseStoredLayout(text), (key, value: unknown) => (key === 'activePaneId' ? undefined : value)),
  );
  return places === otherPlaces;
}

const hasSamePanes = ({ panes }: SessionPanes, other: SessionPanes): boolean =>
  panes.length === other.panes.length && panes.every(({ id }, index) => id === other.panes[index]?.id);
