/*
 * Turns sessions and a view into the ordered sections of the session list, without changing its
 * input. Each session becomes an entry with its activity, lifecycle and title; the filters then
 * drop entries before any section is built. What remains is split into asking, archived, pinned
 * and other entries, so that no session stands in two sections. Only the others are divided by the
 * chosen grouping, and the fixed sections are put around them.
 */
import {
  type WorkSessionCategory,
  type Workspace,
  type WorkSession,
  workSessionLabel,
} from '@vorn/plugin-work-sessions/contracts';
import {
  isWorkingStatus,
  needsAttention,
  type SessionActivities,
  type SessionActivity,
  sessionLocationLabel,
} from '../../activity/sessionActivity';
import { focusMatches } from '../../window/windowFocus';
import { effectiveGrouping, type SessionListView } from './listView';

export interface SessionGrouping {
  id: string;
  title: string;
  groups: readonly WorkSessionCategory[];
}

export interface SessionListInput {
  sessions: readonly WorkSession[];
  activities: SessionActivities;
  workspaces: readonly Workspace[];
  view: Pick<SessionListView, 'grouping' | 'ordering' | 'status' | 'pullRequest' | 'focus'>;
  /** The state of each session's pull request; undefined while no plugin knows. */
  pullRequests?: Readonly<Record<string, string>> | undefined;
  groupings: readonly SessionGrouping[];
  now?: number;
}

export type SectionTone = 'attention' | 'pinned' | 'active' | 'workspace' | 'updated' | 'group' | 'archived';

export interface SessionListSection {
  key: string;
  label: string;
  tone: SectionTone;
  rows: readonly { id: string; archived: boolean }[];
  workspaceId?: string;
}

type Lifecycle = 'archived' | 'attention' | 'working' | 'idle';

interface Entry {
  session: WorkSession;
  activity: SessionActivity | undefined;
  lifecycle: Lifecycle;
  title: string;
}

/**
 * The order of the checks is the rank: an archived session stays archived even if a question is
 * open, and one that asks counts as asking even while it works.
 */
function sessionLifecycle({ archived }: WorkSession, activity: SessionActivity | undefined): Lifecycle {
  if (archived) return 'archived';
  if (needsAttention(activity)) return 'attention';
  return isWorkingStatus(activity?.status) ? 'working' : 'idle';
}

/** A working session stands where it was when its work began, so that rows do not change places all the time. */
function activityTime({ activity }: Entry): number {
  const isWorking = isWorkingStatus(activity?.status);
  // Updated at 90 and working since 10 gives 10; once the work ends it gives 90. A working session
  // without a start time falls back to its update.
  return (isWorking ? activity?.workingSince : undefined) ?? activity?.updatedAt ?? activity?.createdAt ?? 0;
}

/**
 * Sorting is stable, so entries that compare equal keep the order of the input.
 */
const ORDERS: Record<SessionListView['ordering'], (one: Entry, other: Entry) => number> = {
  recency: (one, other) => activityTime(other) - activityTime(one),
  title: (one, other) => one.title.localeCompare(other.title),
};

const DAY_MS = 86_400_000;
/**
 * Must stay sorted by beforeDays, because the first bucket that is large enough wins. The last
 * entry is also the fallback.
 */
const DATE_BUCKETS = [
  { key: 'today', label: 'Today', beforeDays: 1 },
  { key: 'yesterday', label: 'Yesterday', beforeDays: 2 },
  { key: 'week', label: 'Last 7 Days', beforeDays: 7 },
  { key: 'month', label: 'Last 30 Days', beforeDays: 30 },
  { key: 'older', label: 'Older', beforeDays: Infinity },
] as const;

/**
 * Keys are compared by identity for objects, which is enough for the date buckets, since they come
 * from one table.
 */
function groupBy<Item, Key>(items: readonly Item[], keyOf: (item: Item) => Key): Map<Key, Item[]> {
  const groups = new Map<Key, Item[]>();
  for (const item of items) groups.set(keyOf(item), [...(groups.get(keyOf(item)) ?? []), item]);
  return groups;
}

const midnight = (time: number) => new Date(time).setHours(0, 0, 0, 0);

/** Counts calendar days: what was at 23:59 is yesterday two minutes later. */
export function dateBucket(time: number | undefined, now: number): (typeof DATE_BUCKETS)[number] {
  // Rounded because a change of the clocks makes a day 23 or 25 hours long: 23 / 24 is 0.96 and
  // must count as 1. A time in the future gives a negative number and lands in Today.
  const days = time === undefined ? Infinity : Math.round((midnight(now) - midnight(time)) / DAY_MS);
  // An unknown time counts as Infinity, which is not below Infinity, so it needs the fallback to
  // reach Older.
  return DATE_BUCKETS.find(({ beforeDays }) => days < beforeDays) ?? DATE_BUCKETS[4];
}

/** The sections of the session list, in order. */
export function groupSessionList(input: SessionListInput): SessionListSection[] {
  const { sessions, activities, workspaces, view, pullRequests, groupings, now = Date.now() } = input;
  const grouping = effectiveGrouping(view, groupings);
  // Undefined for a built-in grouping; the rest of the function tells a plugin's grouping by it.
  const contributed = groupings.find(({ id }) => id === grouping);
  const grouped = new Set(contributed?.groups.flatMap(({ workSessionIds }) => workSessionIds));
  const byOrder = ORDERS[view.ordering];

  const passesPullRequest = (id: string) => {
    // While no plugin knows of pull requests the filter lets everything through, as it would
    // otherwise empty the list.
    if (!pullRequests || view.pullRequest === 'all') return true;
    // For "any" a recorded state is enough, whatever it is: a merged one passes, a session without
    // a record does not.
    return view.pullRequest === 'open' ? pullRequests[id] === 'open' : Object.hasOwn(pullRequests, id);
  };
  const entries = sessions
    .map((session): Entry => {
      const activity = activities[session.id];
      return {
        session,
        activity,
        lifecycle: sessionLifecycle(session, activity),
        title: workSessionLabel(session),
      };
    })
    .filter(
      (entry) =>
        (!contributed || grouped.has(entry.session.id)) &&
        (view.status === 'all' || view.status === entry.lifecycle) &&
        focusMatches(entry.activity?.workspaceId, view.focus) &&
        passesPullRequest(entry.session.id),
    );

  const section = (
    key: string,
    label: string,
    tone: SectionTone,
    members: readonly Entry[],
    more: Partial<SessionListSection> = {},
  ): SessionListSection => ({
    key,
    label,
    tone,
    rows: members.map(({ session: { id, archived } }) => ({ id, archived })),
    ...more,
  });
  const filled = (sections: readonly SessionListSection[]) => sections.filter(({ rows }) => rows.length > 0);
  // Sorts once and then splits, so both halves keep the chosen order.
  const attentionFirst = (members: readonly Entry[]) => {
    const sorted = members.toSorted(byOrder);
    const asks = ({ lifecycle }: Entry) => lifecycle === 'attention';
    return [...sorted.filter(asks), ...sorted.filter((entry) => !asks(entry))];
  };

  // In other groupings a session that asks stays in its own section, where attentionFirst moves it
  // to the top.
  const isAsking = ({ lifecycle }: Entry) => grouping === 'lifecycle' && lifecycle === 'attention';
  // A plugin's groups keep their pinned sessions, so there is no Pinned section beside them.
  const isPinned = ({ session }: Entry) => !contributed && session.pinned;
  const attention = entries.filter(isAsking);
  const archived = entries.filter(({ session }) => session.archived);
  // Archived entries never ask, since their lifecycle is "archived". The attention, archived,
  // pinned and other entries therefore do not overlap, and together they hold every entry that
  // passed the filters.
  const live = entries.filter((entry) => !entry.session.archived && !isAsking(entry));
  const others = live.filter((entry) => !isPinned(entry));

  function groupByWorkspace(): SessionListSection[] {
    // Workspaces are listed even without sessions, except under the archived filter: no live
    // session passes it, so each of them would stand empty above the archive.
    const labels = new Map<string, string>(
      view.status === 'archived' ? [] : workspaces.map(({ id, name }) => [id, name]),
    );
    const members = groupBy(others, ({ activity }) => activity?.workspaceId ?? '');
    // A session may name a workspace that is not in the list. It gets a section all the same, with
    // a label from the first such session, so that its rows are not lost.
    for (const [id, [first]] of members) {
      if (id !== '' && !labels.has(id))
        labels.set(id, sessionLocationLabel(first?.activity, workspaces) ?? 'No workspace');
    }
    // The id decides between equal names, so that their sections do not swap places.
    const scoped = [...labels]
      .sort(([oneId, one], [otherId, other]) => one.localeCompare(other) || oneId.localeCompare(otherId))
      .map(([id, label]) =>
        section(`workspace:${id}`, label, 'workspace', attentionFirst(members.get(id) ?? []), { workspaceId: id }),
      );
    // Unlike the others it carries no workspaceId and is shown only when it has rows.
    const unscoped = section('workspace:unknown', 'No workspace', 'workspace', attentionFirst(members.get('') ?? []));
    return [...scoped, ...filled([unscoped])];
  }

  function groupByUpdated(): SessionListSection[] {
    // A new session may be held below the others, but it is of its day.
    const timeOf = ({ activity }: Entry) => activity && Math.max(activity.updatedAt, activity.createdAt);
    const members = groupBy(others, (entry) => dateBucket(timeOf(entry), now));
    // Walks the table and not the map, whose order follows the sessions, so the days always run
    // from new to old.
    const sections = DATE_BUCKETS.map((bucket) =>
      section(`updated:${bucket.key}`, bucket.label, 'updated', attentionFirst(members.get(bucket) ?? [])),
    );
    return filled(sections);
  }

  function byContribution({ groups }: SessionGrouping): SessionListSection[] {
    if (view.status === 'archived') return [];
    // Holds the sessions not yet placed; each group takes its own out. Archived sessions are not
    // among them and are skipped here.
    const waiting = new Map(others.map((entry) => [entry.session.id, entry]));
    return groups.map(({ id, label, workSessionIds }) => {
      // A session that two groups list stands in the first.
      const members = workSessionIds.flatMap((sessionId) => {
        const entry = waiting.get(sessionId);
        waiting.delete(sessionId);
        return entry ?? [];
      });
      return section(`group:${id}`, label, 'group', members);
    });
  }

  function builtInGroups(): SessionListSection[] {
    if (grouping === 'workspace') return groupByWorkspace();
    if (grouping === 'updated') return groupByUpdated();
    return filled([section('active', 'Active', 'active', others.toSorted(byOrder))]);
  }

  // Attention, Pinned, Active and Archived disappear when empty, while a plugin's groups and the
  // known workspaces stay.
  return [
    ...filled([
      section('attention', 'Needs attention', 'attention', attention.toSorted(byOrder)),
      section('pinned', 'Pinned', 'pinned', live.filter(isPinned).toSorted(byOrder)),
    ]),
    ...(contributed ? byContribution(contributed) : builtInGroups()),
    ...filled([section('archived', 'Archived', 'archived', archived.toSorted(byOrder))]),
  ];
}
