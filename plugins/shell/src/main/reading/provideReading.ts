import {
  type DomainObjectProvider,
  hostServicesOf,
  KernelError,
  kernelDataCollectionObject,
  type PluginSdk,
  trackEvent,
} from '@vorn/kernel';
import {
  DEFAULT_READING_SETTINGS,
  EMPTY_READING_PRESETS,
  isDefaultReading,
  latestReadingPreset,
  normalizeReadingPresets,
  normalizeReadingSettings,
  presetNameTaken,
  READING_PRESETS_LIMIT,
  readingObject,
  type ReadingPreset,
  type ReadingPresets,
  readingPresetsObject,
  type ReadingSettings,
  ReadingUsage,
  readingUsageObject,
} from '../../contracts';

const DAY_MS = 86_400_000;
const HOUR_MS = 3_600_000;
const NO_USAGE: ReadingUsage = { focusVisits: 0, lastFocusEnteredAt: null, lastFocusExit: null };

/** What is stored may have been edited; each field counts for itself. */
function normalizeUsage(stored: Partial<ReadingUsage>): ReadingUsage {
  const { shape } = ReadingUsage;
  return {
    focusVisits: shape.focusVisits.safeParse(stored?.focusVisits).data ?? 0,
    lastFocusEnteredAt: shape.lastFocusEnteredAt.safeParse(stored?.lastFocusEnteredAt).data ?? null,
    lastFocusExit: shape.lastFocusExit.safeParse(stored?.lastFocusExit).data ?? null,
  };
}

/** How the person likes to read long texts, and the named sets of it. */
export function provideReading(sdk: PluginSdk, now: () => number = Date.now): void {
  const { domainObjects } = sdk;
  const store = hostServicesOf(sdk).storage.kv({
    namespace: 'reading',
    defaults: {
      preferences: DEFAULT_READING_SETTINGS,
      presets: EMPTY_READING_PRESETS,
      usage: NO_USAGE,
      lastSnapshotAt: null as number | null,
    },
  });
  const storedPresets = normalizeReadingPresets(store.get('presets'));
  const latest = latestReadingPreset(storedPresets.presets);

  const replace = (settings: ReadingSettings): ReadingSettings => {
    store.set({ preferences: settings });
    reading.setState(settings);
    return settings;
  };

  const reading: DomainObjectProvider<typeof readingObject> = domainObjects.provide(readingObject, () => ({
    initialState: latest?.settings ?? normalizeReadingSettings(store.get('preferences')),
    methods: {
      update: (change) => replace(normalizeReadingSettings({ ...reading.state, ...change })),
      reset: () => replace(DEFAULT_READING_SETTINGS),
    },
  }));

  const setPresets = (state: ReadingPresets) => {
    store.set({ presets: state });
    presets.setState(state);
  };
  const find = (id: string): ReadingPreset => {
    const preset = presets.state.presets.find((one) => one.id === id);
    if (!preset) throw new KernelError('NOT_FOUND', 'Reading preset not found.');
    return preset;
  };
  const change = (id: string, fields: Partial<ReadingPreset>): ReadingPreset[] =>
    presets.state.presets.map((preset) => (preset.id === id ? { ...preset, ...fields, updatedAt: moment() } : preset));
  const moment = () => Math.max(0, Math.floor(now()));
  const refuseTakenName = (name: string, ownId?: string) => {
    if (!presetNameTaken(presets.state.presets, name, ownId)) return;
    throw new KernelError('VALIDATION', `A reading preset named "${name.trim()}" already exists.`);
  };
  /** A preset always names its background: the app's own may change. */
  const settingsToKeep = (fallback: ReadingSettings['background']): ReadingSettings =>
    reading.state.background === null ? replace({ ...reading.state, background: fallback ?? 'dark' }) : reading.state;

  const presets: DomainObjectProvider<typeof readingPresetsObject> = domainObjects.provide(
    readingPresetsObject,
    () => ({
      initialState: latest ? { ...storedPresets, activeId: latest.id } : storedPresets,
      methods: {
        save({ name, fallbackBackground }) {
          const { presets: list } = presets.state;
          if (list.length >= READING_PRESETS_LIMIT) {
            throw new KernelError('VALIDATION', 'You can save up to 100 reading presets.');
          }
          refuseTakenName(name);
          const settings = settingsToKeep(fallbackBackground ?? null);
          const preset = { id: crypto.randomUUID(), name: name.trim(), settings, updatedAt: moment() };
          setPresets({ presets: [...list, preset], activeId: preset.id });
          return preset;
        },
        apply({ id }) {
          const settings = replace(id === null ? DEFAULT_READING_SETTINGS : find(id).settings);
          setPresets({ ...presets.state, activeId: id });
          return settings;
        },
        update({ id }) {
          const settings = settingsToKeep(find(id).settings.background);
          setPresets({ presets: change(id, { settings }), activeId: id });
          return find(id);
        },
        rename({ id, name }) {
          find(id);
          refuseTakenName(name, id);
          setPresets({ ...presets.state, presets: change(id, { name: name.trim() }) });
        },
        remove({ id }) {
          find(id);
          const { activeId } = presets.state;
          const left = presets.state.presets.filter((preset) => preset.id !== id);
          if (activeId !== id) return setPresets({ presets: left, activeId });
          const next = latestReadingPreset(left);
          if (next) replace(next.settings);
          return setPresets({ presets: left, activeId: next?.id ?? null });
        },
      },
    }),
  );

  const setUsage = (next: ReadingUsage) => {
    store.set({ usage: next });
    usage.setState(next);
  };
  const usage: DomainObjectProvider<typeof readingUsageObject> = domainObjects.provide(readingUsageObject, () => ({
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

  /** Once a day, and only with consent: how people read, never what. */
  const sendSnapshot = () => {
    if (!domainObjects.get(kernelDataCollectionObject)?.getState().allowed) return;
    const last = store.get('lastSnapshotAt');
    if (last !== null && now() - last < DAY_MS) return;
    try {
      store.set({ lastSnapshotAt: now() });
    } catch {
      return;
    }
    const settings = reading.state;
    trackEvent(sdk, 'reading-preferences-snapshot', {
      ...settings,
      background: settings.background ?? 'auto',
      isDefault: isDefaultReading(settings),
    });
  };
  let stopFollowing = () => {};
  domainObjects.track(kernelDataCollectionObject, {
    added(consent) {
      const unsubscribe = consent.subscribe(sendSnapshot);
      stopFollowing = () => void unsubscribe();
      sendSnapshot();
    },
    removed: () => stopFollowing(),
  });
  const timer = setInterval(sendSnapshot, HOUR_MS);
  sdk.onDispose(() => clearInterval(timer));
}
