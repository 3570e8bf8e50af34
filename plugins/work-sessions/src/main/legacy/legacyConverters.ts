/*
 * Brings data stored in older shapes into the shapes of the current contracts, for workspaces,
 * sessions, panes and layouts. Each exported converter takes an unknown value, renames what has
 * changed, and then checks entry by entry against the schema, so that a bad entry costs only
 * itself. The import flags that are carried along count as set only where exactly true was stored.
 */
import { isRecord, recordOf } from '@vorn/kernel';
import type { z } from 'zod';
import { LAYOUT_PRESETS_LIMIT, LayoutPreset, SessionPanes, WorkSession, Workspace } from '../../contracts';

type Fields = Record<string, unknown>;

const listOf = (value: unknown): unknown[] => (Array.isArray(value) ? value : []);
const textOr = (value: unknown) => (typeof value === 'string' ? value : null);

/** The records that are what they should be; others are left behind. */
const valid = <Schema extends z.ZodType>(schema: Schema, values: unknown[]): z.output<Schema>[] =>
  values.flatMap((value) => {
    const { success, data } = schema.safeParse(value);
    return success ? [data] : [];
  });

export function convertLegacyWorkspaces(data: unknown) {
  const { workspaces, activeId, importedFromOrigin } = recordOf(data);
  return {
    workspaces: valid(Workspace, listOf(workspaces)),
    activeId: textOr(activeId),
    importedFromOrigin: importedFromOrigin === true,
  };
}

const ISOLATION_NAMES: Fields = { local: 'local', 'new-worktree': 'new-copy', 'existing-worktree': 'existing-copy' };

function convertSession(session: unknown): unknown {
  // What is no record goes on unchanged; the schema check that follows decides about it.
  if (!isRecord(session)) return session;
  const { worktreeBranch, worktreeCreated, isolation: oldIsolation, ...rest } = session;
  // 'new-worktree' becomes 'new-copy'. A name that the table lacks gives undefined, and the result
  // then has no isolation key at all.
  const isolation = typeof oldIsolation === 'string' ? ISOLATION_NAMES[oldIsolation] : undefined;
  return {
    ...rest,
    branch: textOr(worktreeBranch),
    ...(isolation !== undefined && { isolation }),
    ...(worktreeCreated === true && { copyCreated: true }),
  };
}

export function convertLegacySessions(data: unknown) {
  const { sessions, importedFromOrigin, originArchivesReopened } = recordOf(data);
  return {
    workSessions: valid(WorkSession, listOf(sessions).map(convertSession)),
    importedFromOrigin: importedFromOrigin === true,
    originArchivesReopened: originArchivesReopened === true,
  };
}

const OBJECT_TYPES = new Map([
  ['vorn.workspaces/file', 'vorn.work-sessions/file'],
  ['vorn.browser/url', 'vorn.work-sessions/url'],
]);

/** What a pane shows used to stand in its metadata. */
function convertLegacyPane(pane: unknown): unknown {
  // Taking the two keys out here keeps them from standing both in the metadata and in the new
  // object field.
  const { objectType, objectId, ...metadata } = recordOf(recordOf(pane).metadata);
  if (!isRecord(pane) || typeof objectType !== 'string' || typeof objectId !== 'string') return pane;
  return { ...pane, metadata, object: { type: OBJECT_TYPES.get(objectType) ?? objectType, id: objectId } };
}

export function convertLegacyPanes(data: unknown) {
  const entries = Object.entries(recordOf(recordOf(data).bySession)).flatMap(([sessionId, entry]) => {
    // An entry that is no record reaches the schema as it is. The list of one makes valid answer
    // with one entry or none, so a session whose panes fail the check is left out whole.
    const converted = isRecord(entry) ? { ...entry, panes: listOf(entry.panes).map(convertLegacyPane) } : entry;
    return valid(SessionPanes, [converted]).map((panes) => [sessionId, panes] as const);
  });
  return { byWorkSession: Object.fromEntries(entries) };
}

export function convertLegacyLayouts(data: unknown) {
  const { presets: stored, defaultPresetId, importedFromOrigin } = recordOf(data);
  // The limit applies after the check, so invalid presets use up no places. The default is looked
  // up among those kept: if it was dropped or cut off, it becomes null.
  const presets = valid(LayoutPreset, listOf(stored)).slice(0, LAYOUT_PRESETS_LIMIT);
  return {
    presets,
    defaultPresetId: presets.find(({ id }) => id === defaultPresetId)?.id ?? null,
    importedFromOrigin: importedFromOrigin === true,
  };
}
