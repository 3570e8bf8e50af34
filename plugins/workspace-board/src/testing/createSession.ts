/*
 * Builds a complete work session from an id; `fields` is spread last, so a test's values replace
 * the defaults.
 */
import type { WorkSession } from '@vorn/plugin-work-sessions/contracts';

export const createSession = (id: string, fields: Partial<WorkSession> = {}): WorkSession => ({
  id,
  title: `Session ${id}`,
  titleSource: 'user',
  pinned: false,
  archived: false,
  archiveChangedAt: 1,
  workspaceId: null,
  branch: null,
  directory: null,
  chatIds: [],
  createdAt: 1,
  updatedAt: 1,
  ...fields,
});
