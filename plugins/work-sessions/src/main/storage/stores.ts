import { hostServicesOf, type KvStore, openRepairedStore, type PluginSdk } from '@vorn/kernel';
import { z } from 'zod';
import {
  defaultSessionCleanupSettings,
  LayoutPreset,
  type SavedItem,
  savedItemsObject,
  SessionCleanupSettings,
  SessionPanes,
  WorkSession,
  Workspace,
} from '../../contracts';
import type { FolderMarks } from '../workspaces/movedFolders';

/** A session that was taken out of the list while others may still have to hear of it, and its copy to go. */
const UnfinishedRemoval = z.object({
  workSession: WorkSession,
  removeCopy: z.boolean().optional(),
  keepCopy: z.boolean().optional(),
});
export type UnfinishedRemoval = z.infer<typeof UnfinishedRemoval>;

const MovedFolder = z.object({ workspaceId: z.string(), from: z.string(), to: z.string() });
export type MovedFolder = z.infer<typeof MovedFolder>;

const UnfinishedCopy = z.object({ directory: z.string(), branch: z.string() });
export type UnfinishedCopy = z.infer<typeof UnfinishedCopy>;

/** What the plugin keeps on disk: each name is a file, each field has its value for when there is none. */
const defaults = {
  workspaces: {
    workspaces: [] as Workspace[],
    activeId: null as string | null,
    marks: {} as FolderMarks,
    /** Folders that are gone, and whose chats stay there: the person said that another project took their place. */
    forsaken: [] as string[],
    importedFromOrigin: false,
    /** False where an earlier version only said that it had looked. */
    originImportVerified: false,
  },
  'new-folder-location': { lastParentPath: '' },
  'work-sessions': {
    workSessions: [] as WorkSession[],
    importedFromOrigin: false,
    originImportVerified: false,
    originArchivesReopened: false,
    /** Chats of deleted sessions that the agent could not be told of yet. */
    chatsToDelete: [] as string[],
    /** Ids. A chat that was still being made for one of them would bring it back. */
    deletedSessions: [] as string[],
    unfinishedRemovals: [] as UnfinishedRemoval[],
    /** Folders that were moved, while there may be chats that still name their old place. */
    movedFolders: [] as MovedFolder[],
  },
  /** Copies that are being made for sessions to come, and the ids of sessions that still get their first prompt. */
  'unfinished-copies': { copies: [] as UnfinishedCopy[], sessions: [] as string[] },
  panes: { byWorkSession: {} as Record<string, SessionPanes> },
  'layout-presets': {
    presets: [] as LayoutPreset[],
    defaultPresetId: null as string | null,
    importedFromOrigin: false,
  },
  'session-cleanup': {
    ...defaultSessionCleanupSettings,
    /** By session. */
    lastUserMessageAt: {} as Record<string, number>,
    /** The sessions that the person took back out of the archive, until the agent works there again. */
    restored: {} as Record<string, boolean>,
    /** By session: the end of the last day on which a window had it open, or a command ran in it. */
    lastDayInUse: {} as Record<string, number>,
  },
  saved: { items: [] as SavedItem[], addedTotal: 0 },
  adoption: { adopted: [] as string[], keybindingsMoved: false },
};

type Defaults = typeof defaults;
type StoreName = keyof Defaults;
export type StoreOf<Name extends StoreName> = KvStore<Defaults[Name]>;

const text = z.string();
const flag = z.boolean();

/** What the fields must be to be used. */
const fields: { [Name in StoreName]: { [Field in keyof Defaults[Name]]: z.ZodType } } = {
  workspaces: {
    workspaces: z.array(Workspace),
    activeId: text.nullable(),
    marks: z.record(text, text),
    forsaken: z.array(text),
    importedFromOrigin: flag,
    originImportVerified: flag,
  },
  'new-folder-location': { lastParentPath: text },
  'work-sessions': {
    workSessions: z.array(WorkSession),
    importedFromOrigin: flag,
    originImportVerified: flag,
    originArchivesReopened: flag,
    chatsToDelete: z.array(text),
    deletedSessions: z.array(text),
    unfinishedRemovals: z.array(UnfinishedRemoval),
    movedFolders: z.array(MovedFolder),
  },
  'unfinished-copies': { copies: z.array(UnfinishedCopy), sessions: z.array(text) },
  panes: { byWorkSession: z.record(text, SessionPanes) },
  'layout-presets': { presets: z.array(LayoutPreset), defaultPresetId: text.nullable(), importedFromOrigin: flag },
  'session-cleanup': {
    ...SessionCleanupSettings.shape,
    lastUserMessageAt: z.record(text, z.number()),
    restored: z.record(text, flag),
    lastDayInUse: z.record(text, z.number()),
  },
  saved: savedItemsObject.state.shape,
  adoption: { adopted: z.array(text), keybindingsMoved: flag },
};

export function openStore<Name extends StoreName>(sdk: PluginSdk, namespace: Name): StoreOf<Name> {
  return openRepairedStore<Defaults[Name]>(hostServicesOf(sdk).storage, {
    namespace,
    fields: fields[namespace],
    defaults: defaults[namespace],
  });
}
