/*
 * Counts visits to focus mode and keeps the times of the last entry and exit, saving each change
 * to the reading store before it shows in the state.
 */
import type { DomainObjectProvider, PluginSdk } from '@vorn/kernel';
import { ReadingUsage, readingUsageObject } from '../../contracts';
import type { ReadingStore } from './readingStore';

/** How often the person reads in focus mode. */
export function provideReadingUsage(sdk: PluginSdk, store: ReadingStore): void {
  const setUsage = (next: ReadingUsage) => {
    store.set({ usage: next });
    usage.setState(next);
  };
  const usage: DomainObjectProvider<typeof readingUsageObject> = sdk.domainObjects.provide(readingUsageObject, () => ({
    initialState: store.get('usage'),
    methods: {
      recordFocusEntered() {
        const before = usage.state;
        // Spreading keeps the last exit. The usage from before is returned, so a first visit is
        // told 0 while the state holds 1.
        setUsage({ ...before, focusVisits: before.focusVisits + 1, lastFocusEnteredAt: Date.now() });
        return before;
      },
      recordFocusExited: () => setUsage({ ...usage.state, lastFocusExit: { at: Date.now() } }),
    },
  }));
}
