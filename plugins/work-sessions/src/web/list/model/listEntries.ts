import type { Workspace } from '@vorn/plugin-work-sessions/contracts';
import { UNSCOPED_FOCUS } from '@vorn/plugin-work-sessions/contracts';
import type { SessionGrouping, SessionListSection } from './groupSessionList';
import { effectiveGrouping, type SessionListView, STATUS_FILTERS } from './listView';

interface EntryPlace {
  key: string;
  /** Stands apart from what is above it. */
  hasSpaceBefore: boolean;
}

/** What the list shows, one below the other. */
export type SessionListEntry = EntryPlace &
  (
    | { kind: 'header'; section: SessionListSection; isExpanded: boolean }
    | { kind: 'empty-section'; label: string }
    | { kind: 'row'; id: string; archived: boolean; isIndented: boolean }
  );

interface EntryOptions {
  collapsed: ReadonlyMap<string, boolean>;
  emptyLabel: string;
}

export function buildListEntries(
  sections: readonly SessionListSection[],
  { collapsed, emptyLabel }: EntryOptions,
): SessionListEntry[] {
  return sections.flatMap((section, index): SessionListEntry[] => {
    const isExpanded = !collapsed.get(section.key);
    const hasSpaceBefore = index > 0;
    const header: SessionListEntry = {
      kind: 'header',
      key: `header:${section.key}`,
      section,
      isExpanded,
      hasSpaceBefore,
    };
    if (!isExpanded) return [header];
    const showsEmpty = section.rows.length === 0 && (section.workspaceId !== undefined || section.tone === 'group');
    const empty: SessionListEntry = {
      kind: 'empty-section',
      key: `empty:${section.key}`,
      label: emptyLabel,
      hasSpaceBefore: false,
    };
    const rows = section.rows.map(({ id, archived }): SessionListEntry => ({
      kind: 'row',
      // One that goes to the archive leaves the keyboard where it was, as if the archive were folded.
      key: `${archived ? 'archived' : 'row'}:${id}`,
      id,
      archived,
      isIndented: true,
      hasSpaceBefore: false,
    }));
    return [header, ...(showsEmpty ? [empty] : rows)];
  });
}

/** Says which filter left nothing; undefined while none is set. */
export function filterEmptyText({ status, pullRequest }: Pick<SessionListView, 'status' | 'pullRequest'>) {
  if (status !== 'all' && pullRequest !== 'all') return 'No matching sessions';
  if (status !== 'all') return `No sessions matching "${STATUS_FILTERS[status]}"`;
  if (pullRequest === 'all') return undefined;
  return pullRequest === 'open' ? 'No sessions with open pull requests' : 'No sessions with pull requests';
}

/** What stands in the place of a list without any section; undefined for a new user's. */
export function listEmptyText(
  view: SessionListView,
  workspaces: readonly Workspace[],
  groupings: readonly SessionGrouping[],
): string | undefined {
  if (view.focus === UNSCOPED_FOCUS) return 'No sessions outside a workspace';
  const workspace = workspaces.find(({ id }) => id === view.focus);
  if (workspace) return `No sessions in ${workspace.name}`;
  const grouping = groupings.find(({ id }) => id === effectiveGrouping(view, groupings));
  return filterEmptyText(view) ?? (grouping && `No sessions in ${grouping.title}`);
}
