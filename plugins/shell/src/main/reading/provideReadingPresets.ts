/*
 * Keeps the named sets of reading settings and which of them is active. Each change of the list
 * goes through setPresets, which saves it and then updates the state. The settings in force belong
 * to the caller and are reached through settings and replaceSettings, so applying, saving or
 * removing a preset can change them too. Checks that may refuse a request run before anything is
 * changed.
 */
import { type DomainObjectProvider, KernelError, type PluginSdk } from '@vorn/kernel';
import { DEFAULT_READING_SETTINGS, latestReadingPreset, presetNameTaken, READING_PRESETS_LIMIT } from '@vorn/ui/themes';
import { type ReadingPreset, type ReadingPresets, readingPresetsObject, type ReadingSettings } from '../../contracts';
import type { ReadingStore } from './readingStore';

interface PresetsOptions {
  store: ReadingStore;
  initial: ReadingPresets;
  /** What the person reads with now. */
  settings: () => ReadingSettings;
  /**
   * Saves the given settings, puts them in force and returns them.
   */
  replaceSettings: (settings: ReadingSettings) => ReadingSettings;
}

/** The named sets of reading settings. */
export function provideReadingPresets(
  sdk: PluginSdk,
  { store, initial, settings, replaceSettings }: PresetsOptions,
): void {
  const setPresets = (state: ReadingPresets) => {
    store.set({ presets: state });
    presets.setState(state);
  };
  // Throws for an unknown id, so rename and remove call it just as a check.
  const find = (id: string): ReadingPreset => {
    const preset = presets.state.presets.find((one) => one.id === id);
    if (!preset) throw new KernelError('NOT_FOUND', 'Reading preset not found.');
    return preset;
  };
  // Builds a new list and leaves the current one alone. The new updatedAt makes the changed preset
  // the latest, so it is the one put in force at the next start or when the active one is removed.
  const change = (id: string, fields: Partial<ReadingPreset>): ReadingPreset[] =>
    presets.state.presets.map((preset) =>
      preset.id === id ? { ...preset, ...fields, updatedAt: Date.now() } : preset,
    );
  // ownId leaves one preset out of the comparison, so that renaming does not collide with itself.
  const refuseTakenName = (name: string, ownId?: string) => {
    if (!presetNameTaken(presets.state.presets, name, ownId)) return;
    throw new KernelError('VALIDATION', `A reading preset named "${name.trim()}" already exists.`);
  };
  /** A preset always names its background: the app's own may change. */
  const settingsToKeep = (fallback: ReadingSettings['background']): ReadingSettings =>
    settings().background === null ? replaceSettings({ ...settings(), background: fallback ?? 'dark' }) : settings();

  const presets: DomainObjectProvider<typeof readingPresetsObject> = sdk.domainObjects.provide(
    readingPresetsObject,
    () => ({
      initialState: initial,
      methods: {
        save({ name, fallbackBackground }) {
          const { presets: list } = presets.state;
          if (list.length >= READING_PRESETS_LIMIT) {
            throw new KernelError('VALIDATION', 'You can save up to 100 reading presets.');
          }
          // Has to come before settingsToKeep, which may change the settings in force; a refused
          // name must not do that.
          refuseTakenName(name);
          // With an open background and no fallback, dark is chosen, and the reader's own settings
          // get it too. A background already chosen is kept whatever the fallback says.
          const kept = settingsToKeep(fallbackBackground ?? null);
          const preset = { id: crypto.randomUUID(), name: name.trim(), settings: kept, updatedAt: Date.now() };
          setPresets({ presets: [...list, preset], activeId: preset.id });
          return preset;
        },
        apply({ id }) {
          // An unknown id throws while its settings are looked up, before anything is replaced.
          const applied = replaceSettings(id === null ? DEFAULT_READING_SETTINGS : find(id).settings);
          setPresets({ ...presets.state, activeId: id });
          return applied;
        },
        // Overwrites the preset with the settings in force and makes it the active one. If their
        // background is open, the preset's former one fills it.
        update({ id }) {
          const kept = settingsToKeep(find(id).settings.background);
          setPresets({ presets: change(id, { settings: kept }), activeId: id });
          // Looks the preset up again, because change made a new object for it.
          return find(id);
        },
        rename({ id, name }) {
          find(id);
          // Without the id, changing night to NIGHT would be refused because of the preset itself.
          refuseTakenName(name, id);
          setPresets({ ...presets.state, presets: change(id, { name: name.trim() }) });
        },
        remove({ id }) {
          find(id);
          const { activeId } = presets.state;
          const left = presets.state.presets.filter((preset) => preset.id !== id);
          // Removing a preset that is not active leaves the settings in force untouched.
          if (activeId !== id) return setPresets({ presets: left, activeId });
          // Chosen from the remaining ones, so the removed preset cannot come back as the latest.
          const next = latestReadingPreset(left);
          // Without another one they stay as they are, also after a restart.
          replaceSettings(next?.settings ?? settings());
          // With nothing left, activeId becomes null and the reader keeps the current settings.
          return setPresets({ presets: left, activeId: next?.id ?? null });
        },
      },
    }),
  );
}
