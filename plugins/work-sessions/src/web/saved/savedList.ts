/*
 * Turns the flat list of saved items into what a page of them needs: a count for each filter,
 * groups by session and a label for the age. The kind and the look of an item come from the source
 * whose key it names, with a fallback when no such source is there. Grouping keeps the order of
 * its input, so the items must arrive newest first. The groups can then be cut to a limit that
 * counts items, not groups.
 */
import {
  type SavedItem,
  type savedSourcePoint,
  type Workspace,
  type WorkSession,
  workSessionLabel,
} from '@vorn/plugin-work-sessions/contracts';
import type { ContributionOf } from '@vorn/kernel';

export type SavedSource = ContributionOf<typeof savedSourcePoint>;
export type SavedFilter = 'all' | SavedSource['metadata']['filter'];
export type SavedPresentation = SavedSource['metadata']['presentation'];

interface SavedListInput {
  /** Newest first. */
  items: readonly SavedItem[];
  sources: readonly SavedSource[];
  sessions: readonly WorkSession[];
  workspaces: readonly Workspace[];
  activeWorkSessionId: string | null;
  filter: SavedFilter;
  query: string;
}

export interface SavedGroup {
  workSessionId: string;
  heading: string;
  /** It is what the window has open. */
  isCurrent: boolean;
  items: SavedItem[];
}

const sourceOf = (item: SavedItem, sources: readonly SavedSource[]) => sources.find(({ key }) => key === item.source);

/** What an item is counted and filtered as, also when its source is gone. */
const filterOf = (item: SavedItem, sources: readonly SavedSource[]) =>
  sourceOf(item, sources)?.metadata.filter ?? (item.text === '' ? 'chats' : 'text');

export const presentationOf = (item: SavedItem, sources: readonly SavedSource[]): SavedPresentation =>
  sourceOf(item, sources)?.metadata.presentation ?? 'quote';

/** How many items there are of each kind, whatever is searched for. */
export function countSaved(items: readonly SavedItem[], sources: readonly SavedSource[]): Record<SavedFilter, number> {
  const chats = items.filter((item) => filterOf(item, sources) === 'chats').length;
  // The text count is what is left over, so the two kinds add up to `all`.
  return { all: items.length, chats, text: items.length - chats };
}

/** The items that are wanted, by session. The open session comes first, the others by their newest item. */
export function groupSaved(input: SavedListInput): SavedGroup[] {
  const { items, sources, activeWorkSessionId, filter } = input;
  const sessions = new Map(input.sessions.map((session) => [session.id, session]));
  const workspaces = new Map(input.workspaces.map(({ id, name }) => [id, name]));
  const headingOf = ({ workSessionId, title }: SavedItem) => {
    const session = sessions.get(workSessionId);
    const workspace = workspaces.get(session?.workspaceId ?? '');
    // A session that is not in the list leaves only the title kept with the item, and an empty
    // title gives way to the fixed words.
    const heading = session ? workSessionLabel(session) : title || 'Untitled session';
    return workspace === undefined ? heading : `${heading} · ${workspace}`;
  };
  // Normalized like the texts it is compared with, so that composed and decomposed letters match.
  // An empty query is part of every text and lets all items through.
  const query = input.query.trim().normalize().toLowerCase();
  const groups = new Map<string, SavedGroup>();
  for (const item of items) {
    const { workSessionId, text, title } = item;
    const heading = headingOf(item);
    const isWanted = filter === 'all' || filter === filterOf(item, sources);
    // The heading is searched too, so the name of a session or workspace also finds items whose
    // own text does not hold it.
    if (!isWanted || ![text, title, heading].some((words) => words.normalize().toLowerCase().includes(query))) continue;
    const group = groups.get(workSessionId);
    if (group) group.items.push(item);
    else {
      const isCurrent = workSessionId === activeWorkSessionId;
      // A Map keeps the order of insertion, so groups stand by their newest wanted item, which
      // also gives the heading.
      groups.set(workSessionId, { workSessionId, heading, isCurrent, items: [item] });
    }
  }
  const all = [...groups.values()];
  return [...all.filter(({ isCurrent }) => isCurrent), ...all.filter(({ isCurrent }) => !isCurrent)];
}

export function firstItems(groups: readonly SavedGroup[], limit: number): SavedGroup[] {
  let left = limit;
  return groups.flatMap((group) => {
    const items = group.items.slice(0, Math.max(0, left));
    // Takes off the full size, which may go below zero. With a limit of 5 and groups of 3, 4 and
    // 2, the first keeps 3, the second 2, and the third is dropped.
    left -= group.items.length;
    return items.length > 0 ? [{ ...group, items }] : [];
  });
}

const ages = new Intl.RelativeTimeFormat(undefined, { numeric: 'auto' });

/** just now, 5 minutes ago, yesterday. */
export function savedAgeLabel(createdAt: number, now: number): string {
  // Negative for the past. Less than half a minute rounds to zero.
  const minutes = Math.round((createdAt - now) / 60_000);
  if (minutes === 0) return 'just now';
  if (Math.abs(minutes) < 60) return ages.format(minutes, 'minute');
  const hours = Math.round(minutes / 60);
  // 36 hours ago gives Math.round(-1.5), which is -1 day; 47 hours ago gives -2.
  return Math.abs(hours) < 24 ? ages.format(hours, 'hour') : ages.format(Math.round(hours / 24), 'day');
}
