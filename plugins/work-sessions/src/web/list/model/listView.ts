import { storedValue } from '@vorn/kernel/react';
import { z } from 'zod';

export const BUILT_IN_GROUPINGS = { lifecycle: 'Status', workspace: 'Workspace', updated: 'Updated' } as const;
export const ORDERINGS = { recency: 'Updated', title: 'Title' } as const;
export const ROW_EXTRAS = { workspace: 'Workspace', updated: 'Updated', pr: 'PR' } as const;
export const STATUS_FILTERS = {
  all: 'All',
  attention: 'Needs attention',
  working: 'Working',
  idle: 'Idle',
  archived: 'Archived',
} as const;
export const PULL_REQUEST_FILTERS = { all: 'All', any: 'Any PR', open: 'Open PR' } as const;

export type RowExtra = keyof typeof ROW_EXTRAS;

const keysOf = <Key extends string>(table: Readonly<Record<Key, string>>) => Object.keys(table) as [Key, ...Key[]];
const EXTRAS = keysOf(ROW_EXTRAS);

/** In the order in which a row shows them. */
export const inRowOrder = (show: readonly unknown[]): RowExtra[] => EXTRAS.filter((extra) => show.includes(extra));

/** How the session list is shown. Each field stands for itself: one that cannot be read takes its default. */
const SessionListView = z.object({
  /** A built-in grouping, or the key of a plugin's. */
  grouping: z
    .enum(keysOf(BUILT_IN_GROUPINGS))
    .or(z.string().regex(/^[^/\s]+\/[^/\s]+$/))
    .catch('lifecycle'),
  ordering: z.enum(keysOf(ORDERINGS)).catch('recency'),
  show: z.array(z.unknown()).catch([]).transform(inRowOrder),
  status: z.enum(keysOf(STATUS_FILTERS)).catch('all'),
  pullRequest: z.enum(keysOf(PULL_REQUEST_FILTERS)).catch('all'),
  /** The workspace that an earlier version of the list was focused on. */
  focus: z.string().min(1).nullable().catch(null),
});
export type SessionListView = z.output<typeof SessionListView>;

export const DEFAULT_VIEW: SessionListView = {
  grouping: 'lifecycle',
  ordering: 'recency',
  show: ['pr'],
  status: 'all',
  pullRequest: 'all',
  focus: null,
};

export const normalizeSessionListView = (value: unknown): SessionListView =>
  typeof value === 'object' && value !== null ? SessionListView.parse({ ...value }) : DEFAULT_VIEW;

export const isDefaultSessionListView = (view: SessionListView): boolean =>
  JSON.stringify(normalizeSessionListView(view)) === JSON.stringify(DEFAULT_VIEW);

/** The grouping that can be shown now: a plugin's may be away, and one workspace needs no sections of workspaces. */
export function effectiveGrouping(
  { grouping, focus }: Pick<SessionListView, 'grouping' | 'focus'>,
  contributed: readonly { id: string }[],
): string {
  if (grouping === 'workspace' && focus !== null) return 'lifecycle';
  const isBuiltIn = Object.hasOwn(BUILT_IN_GROUPINGS, grouping);
  return isBuiltIn || contributed.some(({ id }) => id === grouping) ? grouping : 'lifecycle';
}

export const effectiveShow = ({ show, focus, grouping }: SessionListView): readonly RowExtra[] =>
  focus !== null || grouping === 'workspace' ? show.filter((extra) => extra !== 'workspace') : show;

/** One record for all windows. */
export const sessionListView = storedValue('vorn-ui.session-list-view:v1', SessionListView, DEFAULT_VIEW);

const archivedExpanded = storedValue('vorn-ui.session-list-archived-expanded:v1', z.boolean(), false);
export const readArchivedExpanded = archivedExpanded.get;
export const writeArchivedExpanded = archivedExpanded.set;
