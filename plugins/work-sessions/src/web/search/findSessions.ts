/*
 * Searches sessions and workspaces by label and place, and returns the matches in groups ready to
 * be shown. Both kinds become the same sort of entry first, so one test serves them all. The scope
 * decides which kinds are looked at, and also whether the groups need headings.
 */
import {
  lastPathSegment,
  primaryFolderOf,
  type Workspace,
  type WorkSession,
  workSessionLabel,
} from '@vorn/plugin-work-sessions/contracts';
import { baseSessionActivity, sessionLocationLabel } from '../activity/sessionActivity';

export const searchScopes = { all: 'All', chats: 'Sessions', workspaces: 'Workspaces' } as const;
export type SearchScope = keyof typeof searchScopes;

const MOST_SESSIONS = 50;

export interface FoundEntry {
  id: string;
  label: string;
  /** Where it is. */
  place: string | undefined;
  session?: WorkSession;
  workspace?: Workspace;
}

export interface FoundGroup {
  heading?: string;
  entries: FoundEntry[];
}

interface SearchRequest {
  query: string;
  scope: SearchScope;
  sessions: readonly WorkSession[];
  workspaces: readonly Workspace[];
}

/** Finds what holds the words in one piece. The sessions that changed last stand first. */
export function findSessions({ query, scope, sessions, workspaces }: SearchRequest): FoundGroup[] {
  const wanted = query.trim().normalize().toLowerCase();
  // Label and place are tested one by one, so a match never runs from one into the other. An empty
  // query matches through the label.
  const matches = ({ label, place }: FoundEntry) =>
    [label, place].some((text) => text?.normalize().toLowerCase().includes(wanted) === true);

  // Spread into a new array because `sort` works in place and the input belongs to the caller.
  const found = [...(scope === 'workspaces' ? [] : sessions)]
    .sort((one, other) => other.updatedAt - one.updatedAt)
    .map((session): FoundEntry & { session: WorkSession } => ({
      id: `chat:${session.id}`,
      label: workSessionLabel(session),
      place: sessionLocationLabel(baseSessionActivity(session), workspaces),
      session,
    }))
    .filter(matches);
  // Cut only after the split, so many archived sessions cannot push out live ones.
  const live = found.filter(({ session }) => !session.archived).slice(0, MOST_SESSIONS);
  const archived = found.filter(({ session }) => session.archived).slice(0, MOST_SESSIONS);
  const places = (scope === 'chats' ? [] : workspaces)
    .map((workspace): FoundEntry => {
      const folder = primaryFolderOf(workspace.folders);
      const place = folder && lastPathSegment(folder.path);
      return { id: `workspace:${workspace.id}`, label: workspace.name, place, workspace };
    })
    .filter(matches);

  // Sessions alone need no heading unless archived ones stand below them.
  const isNamed = scope === 'all' || archived.length > 0;
  const groups: FoundGroup[] = [
    { ...(isNamed && { heading: wanted === '' ? 'Recent sessions' : 'Sessions' }), entries: live },
    { heading: 'Archived', entries: archived },
    { ...(scope === 'all' && { heading: 'Workspaces' }), entries: places },
  ];
  // Without any match the result is an empty list, not groups without entries.
  return groups.filter(({ entries }) => entries.length > 0);
}

export function nothingFoundText(query: string, scope: SearchScope): string {
  if (query.trim() !== '') return 'No results.';
  return scope === 'workspaces' ? 'No workspaces yet.' : 'No recent sessions.';
}
