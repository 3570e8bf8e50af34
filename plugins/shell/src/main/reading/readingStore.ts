/*
 * Opens the one store that reading settings, presets, usage and snapshot time share, each under a
 * key of its own. Preferences and presets are accepted in any shape and normalized by their
 * reader, while usage and snapshot time are checked here.
 */
import { hostServicesOf, type KvStore, openRepairedStore, type PluginSdk } from '@vorn/kernel';
import { DEFAULT_READING_SETTINGS } from '@vorn/ui/themes';
import { z } from 'zod';
import { EMPTY_READING_PRESETS, type ReadingPresets, type ReadingSettings, ReadingUsage } from '../../contracts';

interface StoredReading {
  preferences: ReadingSettings;
  presets: ReadingPresets;
  usage: ReadingUsage;
  /**
   * Milliseconds as Date.now gives them; null until a first snapshot is recorded.
   */
  lastSnapshotAt: number | null;
}

export type ReadingStore = KvStore<StoredReading>;

export const openReadingStore = (sdk: PluginSdk): ReadingStore =>
  openRepairedStore<StoredReading>(hostServicesOf(sdk).storage, {
    namespace: 'reading',
    fields: {
      // What is out of bounds is moved into them, where these are read.
      preferences: z.unknown(),
      presets: z.unknown(),
      usage: ReadingUsage,
      lastSnapshotAt: z.number().nullable(),
    },
    defaults: {
      preferences: DEFAULT_READING_SETTINGS,
      presets: EMPTY_READING_PRESETS,
      usage: { focusVisits: 0, lastFocusEnteredAt: null, lastFocusExit: null },
      lastSnapshotAt: null,
    },
  });
