/*
 * Turns the flat record of chats into one activity per session, and that activity into what a row
 * shows and allows. Chats are first gathered under their session by following parents and
 * children, then folded into a single status, times and open requests. The fold is remembered per
 * session object, so unchanged input gives back the same activity object. The helpers further down
 * work on the finished activity or on the row state derived from it, except for the lookup that
 * leads from a chat back to its session.
 */
import type { ChatError, ChatRecord } from '@vorn/plugin-core/contracts';
import { lastPathSegment, rootChatOf, type Workspace, type WorkSession } from '@vorn/plugin-work-sessions/contracts';

type Status = ChatRecord['activity']['status'];
export type Chats = Readonly<Record<string, ChatRecord>>;

/** What happens in a session, folded over its chats and their subagents. */
export interface SessionActivity extends Pick<
  WorkSession,
  'directory' | 'workspaceId' | 'branch' | 'createdAt' | 'updatedAt'
> {
  /** Undefined for a session without a chat. */
  status?: Status;
  /**
   * The earliest start among the chats that work now; absent when none of them has one.
   */
  workingSince?: number;
  /**
   * The latest end among all chats, subagents included, even while others still work.
   */
  completedAt?: number;
  /**
   * Taken from root chats only; the error of a subagent does not surface here.
   */
  lastError?: ChatError;
  pendingPermissionIds: readonly string[];
  pendingQuestionIds: readonly string[];
}

/**
 * Leaves status unset, which tells a session without chats from one whose chats are idle.
 */
export const baseSessionActivity = ({
  directory,
  workspaceId,
  branch,
  createdAt,
  updatedAt,
}: WorkSession): SessionActivity => ({
  directory,
  workspaceId,
  branch,
  createdAt,
  updatedAt,
  pendingPermissionIds: [],
  pendingQuestionIds: [],
});

export const isWorkingStatus = (status: Status | undefined): boolean => status === 'busy' || status === 'retry';

export const needsAttention = (
  activity: Pick<SessionActivity, 'pendingPermissionIds' | 'pendingQuestionIds'> | undefined,
): boolean => activity !== undefined && activity.pendingPermissionIds.length + activity.pendingQuestionIds.length > 0;

/** The chats of each session with all that their agents started, parents first. */
export function sessionChats(sessions: readonly WorkSession[], chats: Chats): Map<string, ChatRecord[]> {
  // Both indexes are built in one pass, so that walking the trees needs no search through all
  // chats per session.
  const children = new Map<string, string[]>();
  const rootsBySession = new Map<string, string[]>();
  for (const { id, parentId, workSessionId } of Object.values(chats)) {
    // A chat with a parent is filed under that parent only, whatever its workSessionId says; it
    // reaches a session through its root.
    const [lists, key] = parentId ? [children, parentId] : [rootsBySession, workSessionId];
    if (key === null) continue;
    const list = lists.get(key);
    if (list) list.push(id);
    else lists.set(key, [id]);
  }
  const chatsOf = ({ id, chatIds }: WorkSession): ChatRecord[] => {
    const found = new Map<string, ChatRecord>();
    // Listed chats come first, then roots that name this session themselves. A chat may stand in
    // both, which the check in the loop absorbs.
    const queue = [...chatIds, ...(rootsBySession.get(id) ?? [])];
    // The queue grows while it is walked, and the loop visits what is pushed. That gives
    // breadth-first order: root, its children, then theirs.
    for (const chatId of queue) {
      const chat = chats[chatId];
      // Skips ids without a record, and chats already found, which also ends the walk if parents
      // form a circle.
      if (!chat || found.has(chatId)) continue;
      found.set(chatId, chat);
      queue.push(...(children.get(chatId) ?? []));
    }
    return [...found.values()];
  };
  return new Map(sessions.map((session) => [session.id, chatsOf(session)]));
}

const definedNumbers = (values: readonly (number | undefined)[]) => values.filter((value) => value !== undefined);

/**
 * Expects the chats as gathered by sessionChats, subagents included; it does not look for children
 * itself.
 */
export function aggregateSessionActivity(session: WorkSession, chats: readonly ChatRecord[]): SessionActivity {
  const base = baseSessionActivity(session);
  if (chats.length === 0) return base;
  const activities = chats.map(({ activity }) => activity);
  const working = activities.filter(({ status }) => isWorkingStatus(status));
  // Only working chats count, so a start left on an idle chat cannot make the session look busy
  // for longer.
  const starts = definedNumbers(working.map(({ workingSince }) => workingSince));
  const ends = definedNumbers(activities.map(({ completedAt }) => completedAt));
  const failed = chats
    .filter(({ parentId, activity }) => parentId === null && activity.lastError)
    .reduce<ChatRecord | undefined>((latest, chat) => {
      // A missing end counts as 0. On equal times the later chat in the list wins: ends of 50, 40
      // and 50 give the third chat.
      const isOlder = latest && (latest.activity.completedAt ?? 0) > (chat.activity.completedAt ?? 0);
      return isOlder ? latest : chat;
    }, undefined);
  // Times are spread in only when there are any, because Math.min and Math.max of nothing would
  // give Infinity and -Infinity.
  return {
    ...base,
    status: working.some(({ status }) => status === 'busy') ? 'busy' : working.length > 0 ? 'retry' : 'idle',
    ...(starts.length > 0 && { workingSince: Math.min(...starts) }),
    ...(ends.length > 0 && { completedAt: Math.max(...ends) }),
    ...(failed?.activity.lastError && { lastError: failed.activity.lastError }),
    pendingPermissionIds: [...new Set(activities.flatMap(({ pendingPermissionIds }) => pendingPermissionIds))],
    pendingQuestionIds: [...new Set(activities.flatMap(({ pendingQuestionIds }) => pendingQuestionIds))],
  };
}

export type SessionActivities = Readonly<Record<string, SessionActivity>>;

/** What was folded last for a session, so that a session whose chats are as they were keeps its activity. */
const folded = new WeakMap<WorkSession, { chats: readonly ChatRecord[]; activity: SessionActivity }>();

function activityOf(session: WorkSession, chats: readonly ChatRecord[]): SessionActivity {
  const known = folded.get(session);
  // Chats are compared by identity and position, so a chat must be replaced, not changed in place,
  // for a new fold to happen. A new session object has no entry and is folded anew.
  if (known?.chats.length === chats.length && chats.every((chat, index) => chat === known.chats[index])) {
    return known.activity;
  }
  const activity = aggregateSessionActivity(session, chats);
  folded.set(session, { chats, activity });
  return activity;
}

export function collectSessionActivities(sessions: readonly WorkSession[], chats: Chats): SessionActivities {
  const chatsBySession = sessionChats(sessions, chats);
  return Object.fromEntries(
    sessions.map((session) => [session.id, activityOf(session, chatsBySession.get(session.id) ?? [])]),
  );
}

/** What a row shows in the place of its glyph. */
export type RowState = 'approval' | 'input' | 'working' | 'done';

/**
 * The order of the checks is the priority: a request outranks running work, and running work
 * outranks a finished turn.
 */
export function sessionRowState(
  activity: SessionActivity | undefined,
  visitedAt: number | undefined,
): RowState | undefined {
  if (!activity) return undefined;
  if (activity.pendingPermissionIds.length > 0) return 'approval';
  if (activity.pendingQuestionIds.length > 0) return 'input';
  if (isWorkingStatus(activity.status)) return 'working';
  // Without a known visit nothing is news, so a session that was never visited does not show as
  // done.
  const isNews = activity.completedAt !== undefined && visitedAt !== undefined && activity.completedAt > visitedAt;
  return isNews ? 'done' : undefined;
}

export type StatusKind = RowState | 'archived' | 'idle';

export function sessionStatusKind(isArchived: boolean, state: RowState | undefined): StatusKind {
  // What is still going on shows even in the archive, but an archived session that is done shows
  // as archived.
  if (state && state !== 'done') return state;
  return isArchived ? 'archived' : (state ?? 'idle');
}

/** A session that waits for the person counts as live, even in the archive. */
export function sessionRowActions(isArchived: boolean, state: RowState | undefined) {
  // Archived with an open approval gives isArchived false, canPin true and canArchive false. Work
  // alone does not lift a session out of the archive.
  const isTreatedAsArchived = isArchived && state !== 'approval' && state !== 'input';
  return {
    isArchived: isTreatedAsArchived,
    canArchive: !isTreatedAsArchived && (state === undefined || state === 'done'),
    canPin: !isTreatedAsArchived,
  };
}

/** Where a session works, for people: its workspace, or the folder of one that is gone. */
export function sessionLocationLabel(
  activity: Pick<SessionActivity, 'workspaceId' | 'directory'> | undefined,
  workspaces: readonly Workspace[],
): string | undefined {
  if (!activity?.workspaceId) return undefined;
  const workspace = workspaces.find(({ id }) => id === activity.workspaceId);
  return workspace?.name ?? (activity.directory ? lastPathSegment(activity.directory) : undefined);
}

export function workSessionOfChat(
  sessions: readonly WorkSession[],
  chats: Chats,
  chatId: string,
): WorkSession | undefined {
  // Subagents are resolved to their root first, since sessions list roots or are named by them.
  const root = rootChatOf(chats, chatId);
  const owner = chats[root]?.workSessionId;
  // A session that lists the chat wins over the one the chat names, which matters only where the
  // two disagree.
  return sessions.find(({ chatIds }) => chatIds.includes(root)) ?? sessions.find(({ id }) => id === owner);
}
