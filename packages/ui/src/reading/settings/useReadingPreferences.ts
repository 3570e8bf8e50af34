/*
 * Connects components to the store of reading preferences: they render again when it changes, and
 * get its state together with a way to update it.
 */
import { useSyncExternalStore } from 'react';
import { toast } from '../../display/Toaster';
import type { ReadingSettings } from '../../themes';
import type { ReadingPreferences, ReadingService } from '../service';

interface ReadingPreferencesControls extends ReadingPreferences {
  update(patch: Partial<ReadingSettings>): void;
}

export const reportUnsavedSetting = (): unknown => toast.error("Couldn't save the reading setting");

/** How the person likes to read, and how to change it. */
export function useReadingPreferences({ preferences, reports }: ReadingService): ReadingPreferencesControls {
  const state = useSyncExternalStore(preferences.subscribe, preferences.get);
  return {
    ...state,
    // A change is reported once it is saved. The toast handles a failed save, not an error in the
    // report.
    update: (patch) => void preferences.update(patch).then(() => reports.settingsChanged(patch), reportUnsavedSetting),
  };
}
