import { readFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { hostServicesOf, ifMissing, type PluginSdk } from '@vorn/kernel';
import { LAYOUT_PRESETS_LIMIT, LayoutPreset } from '../../contracts';
import { mergeById } from './adoptLegacyStores';
import { openStore } from '../storage/stores';

/** The kinds of panes that the earlier app could store. */
const PANE_KINDS: Readonly<Record<string, string>> = {
  chat: 'vorn.chat/agent',
  changes: 'vorn.git/changes',
  terminal: 'vorn.terminal/terminal',
  files: 'vorn.files/files',
};

const recordOf = (value: unknown): Record<string, unknown> =>
  typeof value === 'object' && value !== null ? (value as Record<string, unknown>) : {};
const listOf = (value: unknown): unknown[] => (Array.isArray(value) ? value : []);

/** The presets of the earlier app that can be kept. */
export function convertEarlierPresets(data: unknown): { presets: LayoutPreset[]; defaultPresetId: string | null } {
  const { version, state } = recordOf(data);
  const { presets: stored, defaultPresetId } = recordOf(version === 1 ? state : undefined);
  const presets = listOf(stored).flatMap((preset) => {
    const { template, ...rest } = recordOf(preset);
    const slots = listOf(recordOf(template)['slots']).map((slot) => {
      const { id, type } = recordOf(slot);
      return { id, kind: PANE_KINDS[String(type)] };
    });
    // A preset with a pane of another kind fails the check as a whole.
    return LayoutPreset.safeParse({ ...rest, template: { ...recordOf(template), version: 2, slots } }).data ?? [];
  });
  const kept = presets.slice(0, LAYOUT_PRESETS_LIMIT);
  return { presets: kept, defaultPresetId: kept.find(({ id }) => id === defaultPresetId)?.id ?? null };
}

/** Takes over, once, what the earlier app stored. A file that cannot be read now is tried again at the next start. */
export async function importEarlierPresets(sdk: PluginSdk): Promise<void> {
  const { logger } = sdk;
  const store = openStore(sdk, 'layout-presets');
  const current = store.snapshot();
  if (current.importedFromOrigin) return;
  let text: string | undefined;
  try {
    const file = join(dirname(hostServicesOf(sdk).storage.dir), 'vorn-ui', 'layout-presets.json');
    text = await readFile(file, 'utf8').catch(ifMissing(undefined));
  } catch (error) {
    logger.warn("Could not read origin's layout presets; will try again next launch", error);
    return;
  }
  let earlier = convertEarlierPresets(undefined);
  try {
    if (text !== undefined) earlier = convertEarlierPresets(JSON.parse(text));
  } catch (error) {
    logger.warn("Origin's layout presets are unreadable", error);
  }
  const presets = mergeById(current.presets, earlier.presets).slice(0, LAYOUT_PRESETS_LIMIT);
  const isKept = presets.some(({ id }) => id === earlier.defaultPresetId);
  store.set({
    presets,
    defaultPresetId: current.defaultPresetId ?? (isKept ? earlier.defaultPresetId : null),
    importedFromOrigin: true,
  });
}
