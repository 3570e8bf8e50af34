/*
 * Builds the pane state of a session for tests. Plain ids become panes through createPane, ready
 * panes pass through as they are, and both are turned into tabs for the layout function.
 */
import {
  type Arrangement,
  createLayout,
  type Layout,
  type Pane,
  serializeLayout,
  type SessionPanes,
} from '@vorn/plugin-work-sessions/contracts';

export const createPane = (id: string, fields: Partial<Pane> = {}): Pane => ({
  id,
  kind: 'vorn.trial/notes',
  title: id,
  metadata: {},
  ordinal: 1,
  ...fields,
});

interface SessionPanesOptions {
  /** Changes the layout, which has a group for each pane. */
  layout?: (layout: Layout) => Layout;
  arrangement?: Arrangement;
}

/** The panes of a session; the first is active. */
export function sessionPanes(
  panes: readonly (string | Pane)[],
  { layout, arrangement = 'tiles' }: SessionPanesOptions = {},
): SessionPanes {
  const list = panes.map((pane) => (typeof pane === 'string' ? createPane(pane) : pane));
  const tabs = list.map(({ id, title }) => ({ id, title, kind: 'tool' as const }));
  // The layout stays null unless `layout` is given; an identity function yields the one that
  // createLayout makes. The active pane is set after `layout` has run, so that function can't
  // change it.
  return {
    panes: list,
    activePaneId: list[0]?.id ?? null,
    layout: layout ? serializeLayout({ ...layout(createLayout(tabs)), activePaneId: list[0]?.id ?? '' }) : null,
    arrangement,
  };
}
