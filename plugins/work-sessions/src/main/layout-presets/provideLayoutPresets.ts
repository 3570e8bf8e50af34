/*
 * Provides the methods that save, rename and remove layout presets and choose the default one, on
 * top of the `layout-presets` store. They read the list from the stored state and save a new array
 * in place of changing the old one. The ids of presets pass through `find`, so an unknown one
 * fails with `NOT_FOUND` before anything is saved.
 */
import { randomUUID } from 'node:crypto';
import { KernelError, type PluginSdk, provideFromStore } from '@vorn/kernel';
import { LAYOUT_PRESETS_LIMIT, type LayoutPreset, layoutPresetsObject } from '../../contracts';
import { openStore } from '../storage/stores';

/** Keeps the layouts that people save from their sessions. */
export function provideLayoutPresets(sdk: PluginSdk): void {
  const store = openStore(sdk, 'layout-presets');
  provideFromStore(sdk, layoutPresetsObject, store, (stored) => {
    const find = (id: string): LayoutPreset => {
      const preset = stored.state.presets.find((one) => one.id === id);
      if (!preset) throw new KernelError('NOT_FOUND', 'Layout not found.');
      return preset;
    };
    const replace = (preset: LayoutPreset) => stored.state.presets.map((one) => (one.id === preset.id ? preset : one));
    return {
      save: ({ id, name, template, makeDefault = false }) => {
        const { presets } = stored.state;
        // The limit holds for new presets only: when the list is full, one that is in it can still
        // be saved over.
        if (id !== undefined) find(id);
        else if (presets.length >= LAYOUT_PRESETS_LIMIT) {
          throw new KernelError('VALIDATION', `You can save up to ${LAYOUT_PRESETS_LIMIT} layouts.`);
        }
        const preset = { id: id ?? randomUUID(), name, template };
        stored.save({
          presets: id === undefined ? [...presets, preset] : replace(preset),
          ...(makeDefault && { defaultPresetId: preset.id }),
        });
        return preset;
      },
      rename: ({ id, name }) => stored.save({ presets: replace({ ...find(id), name }) }),
      remove: ({ id }) => {
        // The filter below compares objects, not ids, so this has to be the very one that the list
        // holds.
        const removed = find(id);
        const { presets, defaultPresetId } = stored.state;
        stored.save({
          presets: presets.filter((preset) => preset !== removed),
          ...(defaultPresetId === id && { defaultPresetId: null }),
        });
      },
      setDefault: ({ id }) => stored.save({ defaultPresetId: id === null ? null : find(id).id }),
    };
  });
}
