import type { DomainObjectProvider, PluginSdk } from '@vorn/kernel';
import { ReadingUsage, readingUsageObject } from '../../contracts';
import type { ReadingStore } from './readingStore';

/** What is stored may have been edited; each field counts for itself. */
function normalizeUsage(stored: Partial<ReadingUsage>): ReadingUsage {
  const { shape } = ReadingUsage;
  return {
    focusVisits: shape.focusVisits.safeParse(stored?.focusVisits).data ?? 0,
    lastFocusEnteredAt: shape.lastFocusEnteredAt.safeParse(stored?.lastFocusEnteredAt).data ?? null,
    lastFocusExit: shape.lastFocusExit.safeParse(stored?.lastFocusExit).data ?? null,
  };
}

/** How often the person reads in focus mode. */
export function provideReadingUsage(sdk: PluginSdk, store: ReadingStore, now: () => number): void {
  const setUsage = (next: ReadingUsage) => {
    store.set({ usage: next });
    usage.setState(next);
  };
  const usage: DomainObjectProvider<typeof readingUsageObject> = sdk.domainObjects.provide(readingUsageObject, () => ({
    initialState: normalizeUsage(store.get('usage')),
    methods: {
      recordFocusEntered() {
        const before = usage.state;
        setUsage({ ...before, focusVisits: before.focusVisits + 1, lastFocusEnteredAt: now() });
        return before;
      },
      recordFocusExited: () => setUsage({ ...usage.state, lastFocusExit: { at: now() } }),
    },
  }));
}
