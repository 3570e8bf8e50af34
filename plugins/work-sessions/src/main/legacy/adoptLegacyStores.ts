/*
 * Carries the data of earlier plugins into the stores used now, one source file at a time.
 * `adoptLegacyStores` walks through `sources`, reads each JSON file from a folder beside this
 * plugin's own storage, and lets that entry's `merge` convert the data and join it to its store.
 * What is stored already wins over what is older. The `adoption` store remembers the finished
 * sources, so that later launches pass them over.
 */
import { readFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { hostServicesOf, messageOf, type PluginSdk } from '@vorn/kernel';
import { LAYOUT_PRESETS_LIMIT } from '../../contracts';
import {
  convertLegacyLayouts,
  convertLegacyPanes,
  convertLegacySessions,
  convertLegacyWorkspaces,
} from './legacyConverters';
import { openStore } from '../storage/stores';

/** The records there are, then the older ones that are new to them. */
export function mergeById<T extends { id: string }>(current: readonly T[], legacy: readonly T[]): T[] {
  // With a and b stored and b and c older, the result is a, b, c, and b is the stored one.
  const ids = new Set(current.map(({ id }) => id));
  return [...current, ...legacy.filter(({ id }) => !ids.has(id))];
}

/** What earlier plugins left in folders of their own, and how each file joins the store that took its place. */
const sources: { plugin: string; file: string; merge: (sdk: PluginSdk, data: unknown) => void }[] = [
  {
    plugin: 'vorn.workspaces',
    file: 'workspaces',
    merge(sdk, data) {
      const store = openStore(sdk, 'workspaces');
      const current = store.snapshot();
      const legacy = convertLegacyWorkspaces(data);
      store.set({
        workspaces: mergeById(current.workspaces, legacy.workspaces),
        activeId: current.activeId ?? legacy.activeId,
        importedFromOrigin: current.importedFromOrigin || legacy.importedFromOrigin,
      });
    },
  },
  {
    plugin: 'vorn.sessions',
    file: 'sessions',
    merge(sdk, data) {
      const store = openStore(sdk, 'work-sessions');
      const current = store.snapshot();
      const legacy = convertLegacySessions(data);
      store.set({
        workSessions: mergeById(current.workSessions, legacy.workSessions),
        importedFromOrigin: current.importedFromOrigin || legacy.importedFromOrigin,
        originArchivesReopened: current.originArchivesReopened || legacy.originArchivesReopened,
      });
    },
  },
  {
    plugin: 'vorn.sessions',
    file: 'panes',
    merge(sdk, data) {
      const store = openStore(sdk, 'panes');
      // The later spread wins: a session that has panes in the store keeps them, and older panes
      // only fill in for sessions without an entry.
      store.set({ byWorkSession: { ...convertLegacyPanes(data).byWorkSession, ...store.get('byWorkSession') } });
    },
  },
  {
    plugin: 'vorn.workbench',
    file: 'layouts',
    merge(sdk, data) {
      const store = openStore(sdk, 'layout-presets');
      const current = store.snapshot();
      const legacy = convertLegacyLayouts(data);
      // Stored presets come first, so the cut at the limit takes the older ones from the end.
      const presets = mergeById(current.presets, legacy.presets).slice(0, LAYOUT_PRESETS_LIMIT);
      // The older default may have been cut off just now, and a default must not point to a preset
      // that is not in the list.
      const isKept = presets.some(({ id }) => id === legacy.defaultPresetId);
      store.set({
        presets,
        defaultPresetId: current.defaultPresetId ?? (isKept ? legacy.defaultPresetId : null),
        importedFromOrigin: current.importedFromOrigin || legacy.importedFromOrigin,
      });
    },
  },
];

/** Takes over, once for each file, what earlier plugins stored. Their files stay as they are. */
export async function adoptLegacyStores(sdk: PluginSdk): Promise<void> {
  const store = openStore(sdk, 'adoption');
  const pluginsFolder = dirname(hostServicesOf(sdk).storage.dir);
  for (const { plugin, file, merge } of sources) {
    const source = `${plugin}/${file}`;
    // Read anew for each source, because the pass before may have added to it. A list read once
    // before the loop would overwrite those additions.
    const adopted = store.get('adopted');
    if (adopted.includes(source)) continue;
    try {
      const data = await readLegacyNamespace(join(pluginsFolder, plugin, `${file}.json`));
      if (data !== null) merge(sdk, data);
      // Noted only after the merge, so a source whose merge throws is tried again. One without
      // usable data is noted too, and not looked for any more.
      store.set({ adopted: [...adopted, source] });
    } catch (error) {
      sdk.logger.warn(`Could not adopt ${source}; will try again next launch: ${messageOf(error)}`);
    }
  }
}

async function readLegacyNamespace(path: string): Promise<unknown> {
  try {
    return JSON.parse(await readFile(path, 'utf8'));
  } catch (error) {
    // A missing file or broken JSON counts as nothing to adopt. Other errors, such as a denied
    // read, go up to the caller, which leaves the source open for the next launch.
    if (error instanceof SyntaxError || (error as NodeJS.ErrnoException).code === 'ENOENT') return null;
    throw error;
  }
}
