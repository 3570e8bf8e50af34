/*
 * Builds complete session and chat records for tests. Each builder lays the caller's fields over
 * neutral values, so a test names only what it is about, and byId keys a list by id for code that
 * looks records up.
 */
import type { ChatRecord } from '@vorn/plugin-core/contracts';
import type { WorkSession } from '@vorn/plugin-work-sessions/contracts';

/** A session and a chat for tests: everything that a test doesn't name is at rest. */
export const session = (id: string, fields: Partial<WorkSession> = {}): WorkSession => ({
  id,
  title: id,
  titleSource: 'user',
  pinned: false,
  archived: false,
  archiveChangedAt: 0,
  workspaceId: null,
  branch: null,
  directory: null,
  chatIds: [],
  createdAt: 0,
  updatedAt: 0,
  ...fields,
});

/**
 * `activity` is merged into the idle one, but an `activity` inside `fields` replaces the merged
 * result whole, because `fields` is spread last.
 */
export const chat = (
  id: string,
  activity: Partial<ChatRecord['activity']> = {},
  fields: Partial<ChatRecord> = {},
): ChatRecord => ({
  id,
  title: id,
  directory: null,
  parentId: null,
  workSessionId: null,
  workspaceId: null,
  worktreeBranch: null,
  workspaceFolders: [],
  createdAt: 0,
  updatedAt: 0,
  activity: { status: 'idle', pendingPermissionIds: [], pendingQuestionIds: [], ...activity },
  ...fields,
});

export const byId = <Item extends { id: string }>(items: readonly Item[]): Record<string, Item> =>
  Object.fromEntries(items.map((item) => [item.id, item]));
