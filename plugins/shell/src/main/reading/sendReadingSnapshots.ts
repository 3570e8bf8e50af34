/*
 * Tracks the reading settings at most once in 24 hours while data collection is allowed. send
 * makes that decision itself, so it can be called freely: when consent appears or changes, and
 * every hour.
 */
import { kernelDataCollectionObject, type PluginSdk, trackEvent } from '@vorn/kernel';
import { isDefaultReading } from '@vorn/ui/themes';
import { type ReadingSettings } from '../../contracts';
import type { ReadingStore } from './readingStore';

const DAY_MS = 86_400_000;
const HOUR_MS = 3_600_000;

interface SnapshotOptions {
  store: ReadingStore;
  settings: () => ReadingSettings;
}

/** Once a day, and only with consent: how people read, never what. */
export function sendReadingSnapshots(sdk: PluginSdk, { store, settings }: SnapshotOptions): void {
  const send = () => {
    // A missing consent object counts as no consent.
    if (!sdk.domainObjects.get(kernelDataCollectionObject)?.getState().allowed) return;
    const last = store.get('lastSnapshotAt');
    if (last !== null && Date.now() - last < DAY_MS) return;
    try {
      // The time is saved before the event is sent. If saving fails nothing is sent, since
      // otherwise each hourly check would send the snapshot again.
      store.set({ lastSnapshotAt: Date.now() });
    } catch {
      return;
    }
    const current = settings();
    trackEvent(sdk, 'reading-preferences-snapshot', {
      ...current,
      background: current.background ?? 'auto',
      isDefault: isDefaultReading(current),
    });
  };
  sdk.domainObjects.track(kernelDataCollectionObject, {
    added(consent) {
      // Subscribing covers later changes of consent; the call after it covers consent given
      // already.
      consent.subscribe(send);
      send();
    },
  });
  // An hourly check notices that a day is over at most about an hour late, however the last
  // snapshot falls within this run.
  const timer = setInterval(send, HOUR_MS);
  sdk.onDispose(() => clearInterval(timer));
}
