/*
 * Computes what is known of each chat from server events, without changing its inputs.
 * `reduceChatActivity` finds the chat, lets `changedActivity` work out the new activity and copies
 * the map only if something differs. Unchanged values come back as the same object all the way
 * through, and that identity is how a change is recognised. Snapshots take their own path through
 * `statusFromSnapshot`, because they carry no time at which a turn ended.
 */
import type { ChatActivity } from '../../../contracts';
import { type ChatInfo, nonEmptyText, parseChatError, parseChatInfo } from './chatInfo';

type Status = ChatActivity['status'];

/** An event of the agent server. */
export interface ChatEvent {
  type: string;
  properties: Record<string, unknown>;
  directory?: string | undefined;
}

/** What is known of a chat. An event can come before the chat's own record does. */
export interface ChatEntry {
  info?: ChatInfo;
  activity: ChatActivity;
  /** Where the latest event about the chat came from. */
  directory?: string;
}

export type ChatEntries = ReadonlyMap<string, ChatEntry>;

/**
 * Shared by all chats without activity and compared by identity below, so it must never be changed
 * in place.
 */
export const IDLE: ChatActivity = { status: 'idle', pendingPermissionIds: [], pendingQuestionIds: [] };

/**
 * A chat in `retry` counts as working too.
 */
export const isWorking = ({ status }: ChatActivity): boolean => status !== 'idle';
export const needsAttention = ({ pendingPermissionIds, pendingQuestionIds }: ChatActivity): boolean =>
  pendingPermissionIds.length + pendingQuestionIds.length > 0;

const asStatus = (value: unknown): Status | undefined =>
  value === 'idle' || value === 'busy' || value === 'retry' ? value : undefined;

function without<Key extends 'workingSince' | 'completedAt' | 'lastError'>(activity: ChatActivity, ...keys: Key[]) {
  const copy = { ...activity };
  for (const key of keys) delete copy[key];
  return copy;
}

/** The activity after the server reports another status at the given time. */
function applyChatStatus(activity: ChatActivity, status: Status, now: number): ChatActivity {
  // A repeated idle report must not move `completedAt`, for instance when `session.idle` and an
  // idle `session.status` both arrive.
  if (status === activity.status) return activity;
  // `lastError` stays, so that a failed turn can still be told from a completed one.
  if (status === 'idle') return { ...without(activity, 'workingSince'), status, completedAt: now };
  // Between busy and retry the turn goes on and keeps its start: busy at 5, retry at 8 and idle at
  // 20 give `workingSince` 5 until the end, then `completedAt` 20.
  if (isWorking(activity)) return { ...activity, status };
  // Leaving idle begins a new turn, which clears the outcome of the last one.
  return { ...without(activity, 'lastError', 'completedAt'), status, workingSince: now };
}

/**
 * The activity as a reading of the server has it, which says nothing of when a turn ended. An event may have ended the
 * turn after the reading: then a completed chat stays so.
 */
export function statusFromSnapshot(
  activity: ChatActivity,
  type: unknown,
  now: number,
  skipBusyIfCompleted: boolean,
): ChatActivity {
  const status = asStatus(type);
  if (status === undefined || status === activity.status) return activity;
  // No `completedAt` is set here, as the turn's end was not witnessed.
  if (status === 'idle') return { ...without(activity, 'workingSince'), status };
  if (skipBusyIfCompleted && activity.completedAt !== undefined && !isWorking(activity)) return activity;
  // A start already known is kept; otherwise the time of the reading stands in for it.
  return { ...without(activity, 'completedAt'), status, workingSince: activity.workingSince ?? now };
}

type PendingList = 'pendingPermissionIds' | 'pendingQuestionIds';

/**
 * Both generations of event names lead to the same list, so a request announced under both with
 * one id is pending once.
 */
const ASKED: Record<string, PendingList> = {
  'permission.asked': 'pendingPermissionIds',
  'permission.v2.asked': 'pendingPermissionIds',
  'question.asked': 'pendingQuestionIds',
  'question.v2.asked': 'pendingQuestionIds',
};
const RESOLVED: Record<string, PendingList> = {
  'permission.replied': 'pendingPermissionIds',
  'permission.v2.replied': 'pendingPermissionIds',
  'question.replied': 'pendingQuestionIds',
  'question.v2.replied': 'pendingQuestionIds',
  'question.rejected': 'pendingQuestionIds',
  'question.v2.rejected': 'pendingQuestionIds',
};

function changedActivity(activity: ChatActivity, { type, properties }: ChatEvent, now: number): ChatActivity {
  const asked = ASKED[type];
  if (asked) {
    const id = nonEmptyText(properties.id);
    // A request without an id could never be resolved, so it is not listed.
    return id === undefined || activity[asked].includes(id)
      ? activity
      : { ...activity, [asked]: [...activity[asked], id] };
  }
  const resolved = RESOLVED[type];
  if (resolved) {
    return activity[resolved].some((id) => id === properties.requestID)
      ? { ...activity, [resolved]: activity[resolved].filter((id) => id !== properties.requestID) }
      : activity;
  }
  if (type === 'session.idle') return applyChatStatus(activity, 'idle', now);
  if (type === 'session.status') {
    const status = asStatus((properties.status as { type?: unknown } | undefined)?.type);
    return status ? applyChatStatus(activity, status, now) : activity;
  }
  if (type === 'session.error') {
    // An error leaves the status alone; only a status or idle event ends the turn. A stop by the
    // user parses to undefined and changes nothing.
    const lastError = parseChatError(properties.error);
    return lastError ? { ...activity, lastError } : activity;
  }
  return activity;
}

/**
 * Depends on key order, which `parseChatInfo` fixes for all but the contents of `metadata`. A mere
 * reordering there counts as a change.
 */
export const isSameInfo = (one: ChatInfo, other: ChatInfo): boolean => JSON.stringify(one) === JSON.stringify(other);

/** The chat that an event is about. */
export function chatIdOf({ properties }: ChatEvent): string | undefined {
  // Events that carry the chat's record instead of a `sessionID` are matched by the id in `info`.
  return nonEmptyText(properties.sessionID) ?? nonEmptyText((properties.info as { id?: unknown } | undefined)?.id);
}

/** The chats after an event; the same map when nothing changed. */
export function reduceChatActivity(chats: ChatEntries, event: ChatEvent, now: number): ChatEntries {
  const chatId = chatIdOf(event);
  if (chatId === undefined) return chats;
  const entry = chats.get(chatId);

  if (event.type === 'session.deleted') {
    if (!entry) return chats;
    const rest = new Map(chats);
    rest.delete(chatId);
    return rest;
  }

  let next = entry;
  if (event.type === 'session.created' || event.type === 'session.updated') {
    const info = parseChatInfo(event.properties.info);
    // The spread order keeps activity and directory of a chat already heard of; `IDLE` only fills
    // in for a new one.
    if (info && !(entry?.info && isSameInfo(entry.info, info))) next = { activity: IDLE, ...entry, info };
  } else {
    const activity = changedActivity(entry?.activity ?? IDLE, event, now);
    // For an unknown chat the comparison is with `IDLE`, so an event without effect creates no
    // entry.
    if (activity !== (entry?.activity ?? IDLE)) next = { ...entry, activity };
  }
  const { directory } = event;
  // A new directory alone is enough for a new entry, but not for a chat that is still unknown.
  if (next && directory && next.directory !== directory) next = { ...next, directory };
  return next && next !== entry ? new Map(chats).set(chatId, next) : chats;
}
