import { hostServicesOf, type KvStore, type PluginSdk } from '@vorn/kernel';
import { DEFAULT_READING_SETTINGS } from '@vorn/ui/themes';
import { EMPTY_READING_PRESETS, type ReadingPresets, type ReadingSettings, type ReadingUsage } from '../../contracts';

interface StoredReading {
  preferences: ReadingSettings;
  presets: ReadingPresets;
  usage: ReadingUsage;
  lastSnapshotAt: number | null;
}

export type ReadingStore = KvStore<StoredReading>;

export const openReadingStore = (sdk: PluginSdk): ReadingStore =>
  hostServicesOf(sdk).storage.kv<StoredReading>({
    namespace: 'reading',
    defaults: {
      preferences: DEFAULT_READING_SETTINGS,
      presets: EMPTY_READING_PRESETS,
      usage: { focusVisits: 0, lastFocusEnteredAt: null, lastFocusExit: null },
      lastSnapshotAt: null,
    },
  });
