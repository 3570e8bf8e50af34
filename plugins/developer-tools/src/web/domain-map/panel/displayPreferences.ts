/*
 * Holds the map's display preferences in one observable value that the whole window shares.
 * Changes go through `set`, which replaces the object and so wakes subscribers, among them
 * components that use `useDomainMapPreferences`. `effectiveSwitches` then derives what really
 * applies, without touching what is stored.
 */
import { createValue } from '@vorn/kernel';
import { useValue } from '@vorn/kernel/react';

const DEFAULTS = {
  showRuntime: true,
  showAssembly: true,
  live: true,
  showState: true,
  includeUnprovided: false,
  rotate: false,
  showPlugins: true,
  showPoints: false,
  showFeeds: false,
  showUses: false,
  showCopies: false,
  onlyActive: false,
  /** The column beside the picture. */
  showLog: true,
  sideTab: 'display' as 'display' | 'activity',
  logWidth: 320,
};
export type DisplayPreferences = typeof DEFAULTS;
/** The preferences that a switch turns. */
export type DisplaySwitch = {
  /**
   * Maps each boolean preference to its own name and the others to never, which drops out of the
   * union; `sideTab` and `logWidth` are thus excluded.
   */
  [Key in keyof DisplayPreferences]: DisplayPreferences[Key] extends boolean ? Key : never;
}[keyof DisplayPreferences];

/** How the person looks at the map, for as long as the window lives. */
export class DomainMapDisplayPreferences {
  readonly #value = createValue<Readonly<DisplayPreferences>>(DEFAULTS);
  /**
   * Must stand below `#value`, because field initializers run in order.
   */
  readonly subscribe = this.#value.subscribe;

  get current(): Readonly<DisplayPreferences> {
    return this.#value.get();
  }

  set(change: Partial<DisplayPreferences>): void {
    // Values are compared one by one, so a change that alters nothing, or an empty one, wakes no
    // subscriber. The cast is for the type checker; the key may also be `logWidth` or `sideTab`.
    const isChange = Object.entries(change).some(([key, value]) => this.current[key as DisplaySwitch] !== value);
    if (isChange) this.#value.set({ ...this.current, ...change });
  }

  reset(): void {
    this.set(DEFAULTS);
  }
}

export const displayPreferences = new DomainMapDisplayPreferences();

export const useDomainMapPreferences = (): Readonly<DisplayPreferences> =>
  useValue({ get: () => displayPreferences.current, subscribe: displayPreferences.subscribe });

/** What holds: the switches of a section count only while the section itself is on. */
export function effectiveSwitches(preferences: Readonly<DisplayPreferences>) {
  // With `showAssembly` off, a stored `showPlugins` of true counts as false here, and counts again
  // once the section is back on. `includeUnprovided` needs both sections, `rotate` neither.
  const { showRuntime, showAssembly } = preferences;
  return {
    showDomains: showRuntime,
    live: showRuntime && preferences.live,
    showState: showRuntime && preferences.showState,
    includeUnprovided: showRuntime && showAssembly && preferences.includeUnprovided,
    rotate: preferences.rotate,
    showPlugins: showAssembly && preferences.showPlugins,
    showPoints: showAssembly && preferences.showPoints,
    showFeeds: showAssembly && preferences.showFeeds,
    showUses: showRuntime && preferences.showUses,
    showCopies: showRuntime && preferences.showCopies,
    onlyActive: showRuntime && preferences.onlyActive,
  };
}
