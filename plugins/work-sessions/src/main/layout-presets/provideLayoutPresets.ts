import { randomUUID } from 'node:crypto';
import { hostServicesOf, KernelError, type PluginSdk } from '@vorn/kernel';
import { dirname, join } from 'node:path';
import { LAYOUT_PRESETS_LIMIT, type LayoutPreset, layoutPresetsObject } from '../../contracts';
import { openStore } from '../storage/stores';
import { importEarlierPresets } from './importEarlierPresets';

interface Presets {
  presets: LayoutPreset[];
  defaultPresetId: string | null;
}

const earlierFile = (sdk: PluginSdk) =>
  join(dirname(hostServicesOf(sdk).storage.dir), 'vorn-ui', 'layout-presets.json');

/** Keeps the layouts that people save from their sessions. */
export async function provideLayoutPresets(sdk: PluginSdk): Promise<void> {
  const store = openStore(sdk, 'layout-presets');
  await importEarlierPresets(store, earlierFile(sdk), sdk.logger);
  const { presets: stored, defaultPresetId } = store.snapshot();
  let state: Presets = { presets: stored, defaultPresetId };

  const save = (changed: Partial<Presets>) => {
    const next = { ...state, ...changed };
    store.set(next);
    state = next;
    object.setState(next);
  };
  const find = (id: string): LayoutPreset => {
    const preset = state.presets.find((one) => one.id === id);
    if (!preset) throw new KernelError('NOT_FOUND', 'Layout not found.');
    return preset;
  };
  const replace = (preset: LayoutPreset) => state.presets.map((one) => (one.id === preset.id ? preset : one));

  const object = sdk.domainObjects.provide(layoutPresetsObject, () => ({
    initialState: state,
    methods: {
      save: ({ id, name, template, makeDefault = false }) => {
        if (id !== undefined) find(id);
        else if (state.presets.length >= LAYOUT_PRESETS_LIMIT) {
          throw new KernelError('VALIDATION', `You can save up to ${LAYOUT_PRESETS_LIMIT} layouts.`);
        }
        const preset = { id: id ?? randomUUID(), name, template };
        save({
          presets: id === undefined ? [...state.presets, preset] : replace(preset),
          ...(makeDefault && { defaultPresetId: preset.id }),
        });
        return preset;
      },
      rename: ({ id, name }) => save({ presets: replace({ ...find(id), name }) }),
      remove: ({ id }) => {
        const removed = find(id);
        save({
          presets: state.presets.filter((preset) => preset !== removed),
          ...(state.defaultPresetId === id && { defaultPresetId: null }),
        });
      },
      setDefault: ({ id }) => save({ defaultPresetId: id === null ? null : find(id).id }),
    },
  }));
}
