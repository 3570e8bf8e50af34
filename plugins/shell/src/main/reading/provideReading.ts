/*
 * Opens the reading store, provides the settings in force, and hands store and settings on to
 * presets, usage and snapshots. At the start the preset changed last supplies the settings, and
 * the stored preferences count only when there is no preset. Later changes by either the settings
 * or the presets go through replace, which keeps store and state in step.
 */
import type { DomainObjectProvider, PluginSdk } from '@vorn/kernel';
import { DEFAULT_READING_SETTINGS, latestReadingPreset } from '@vorn/ui/themes';
import {
  normalizeReadingPresets,
  normalizeReadingSettings,
  readingObject,
  type ReadingSettings,
} from '../../contracts';
import { provideReadingPresets } from './provideReadingPresets';
import { provideReadingUsage } from './provideReadingUsage';
import { openReadingStore } from './readingStore';
import { sendReadingSnapshots } from './sendReadingSnapshots';

/** How the person likes to read long texts, and the named sets of it. */
export function provideReading(sdk: PluginSdk): void {
  const store = openReadingStore(sdk);
  // The store accepts presets of any shape, so they are brought into form here before use.
  const storedPresets = normalizeReadingPresets(store.get('presets'));
  const latest = latestReadingPreset(storedPresets.presets);

  // Saves before it changes the state, so a save that throws leaves the settings in force as they
  // were.
  const replace = (settings: ReadingSettings): ReadingSettings => {
    store.set({ preferences: settings });
    reading.setState(settings);
    return settings;
  };

  const reading: DomainObjectProvider<typeof readingObject> = sdk.domainObjects.provide(readingObject, () => ({
    initialState: latest?.settings ?? normalizeReadingSettings(store.get('preferences')),
    methods: {
      // The change is laid over the current settings first, then the whole is normalized; fields
      // not named keep their values.
      update: (change) => replace(normalizeReadingSettings({ ...reading.state, ...change })),
      reset: () => replace(DEFAULT_READING_SETTINGS),
    },
  }));

  provideReadingPresets(sdk, {
    store,
    initial: latest ? { ...storedPresets, activeId: latest.id } : storedPresets,
    // A function, not a value, since the settings change after this call.
    settings: () => reading.state,
    replaceSettings: replace,
  });
  provideReadingUsage(sdk, store);
  sendReadingSnapshots(sdk, { store, settings: () => reading.state });
}
