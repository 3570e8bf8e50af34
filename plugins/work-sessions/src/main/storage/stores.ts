import { hostServicesOf, type KvStore, type PluginSdk } from '@vorn/kernel';
import type { LayoutPreset, SessionPanes, WorkSession, Workspace } from '../../contracts';

/** What the plugin keeps on disk: each name is a file, each field has its value for when there is none. */
const defaults = {
  workspaces: { workspaces: [] as Workspace[], activeId: null as string | null, importedFromOrigin: false },
  'new-folder-location': { lastParentPath: '' },
  'work-sessions': {
    workSessions: [] as WorkSession[],
    importedFromOrigin: false,
    originArchivesReopened: false,
    /** Chats of deleted sessions that the agent could not be told of yet. */
    chatsToDelete: [] as string[],
  },
  panes: { byWorkSession: {} as Record<string, SessionPanes> },
  'layout-presets': {
    presets: [] as LayoutPreset[],
    defaultPresetId: null as string | null,
    importedFromOrigin: false,
  },
  /** Read by its own check: older versions may have left other items. */
  saved: { items: [] as unknown, addedTotal: 0 as unknown },
  adoption: { adopted: [] as string[], keybindingsMoved: false },
};

type Defaults = typeof defaults;
export type StoreName = keyof Defaults;
export type StoreOf<Name extends StoreName> = KvStore<Defaults[Name]>;

export function openStore<Name extends StoreName>(sdk: PluginSdk, namespace: Name): StoreOf<Name> {
  return hostServicesOf(sdk).storage.kv({ namespace, defaults: defaults[namespace] });
}
