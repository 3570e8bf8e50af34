/*
 * Joins the reading settings, the saved presets and the app's theme mode, which live in three
 * domain objects, into one cached record. When one of them appears, changes or goes away, the
 * cache is dropped and then the listeners are told; the next `get` reads the three again. Changes
 * go the other way, through the methods of the objects, and come back as such a notice.
 */
import { type DomainObjectDefinition, Listeners, type PluginSdk } from '@vorn/kernel';
import { DEFAULT_READING_SETTINGS, type ReadingPresets, type ReadingSettings, type ThemeMode } from '@vorn/ui/themes';
import { themeObject } from '../appearance';
import { readingObject } from './reading';
import { readingPresetsObject } from './readingPresets';

export interface ReadingPreferences {
  settings: ReadingSettings;
  appMode: ThemeMode;
  /** Undefined while nobody keeps them. */
  presets: ReadingPresets | undefined;
}

/** How the person likes to read, in one record that a view can follow. */
export class ReadingPreferencesStore {
  readonly #sdk: PluginSdk;
  readonly #listeners: Listeners;
  #state: ReadingPreferences | undefined;

  constructor(sdk: PluginSdk) {
    this.#sdk = sdk;
    this.#listeners = new Listeners((error) => sdk.logger.error('A view of the reading settings failed', { error }));
    for (const definition of [readingObject, readingPresetsObject, themeObject]) this.#follow(definition);
  }

  /**
   * An arrow property, like `get`, so that both can be handed over as bare functions without
   * losing `this`.
   */
  subscribe = (listener: () => void): (() => void) => this.#listeners.add(listener);

  /** The same object until something changes. */
  get = (): ReadingPreferences => {
    const { domainObjects } = this.#sdk;
    return (this.#state ??= {
      settings: domainObjects.get(readingObject)?.getState() ?? DEFAULT_READING_SETTINGS,
      appMode: domainObjects.get(themeObject)?.getState().mode ?? 'dark',
      presets: domainObjects.get(readingPresetsObject)?.getState(),
    });
  };

  async update(patch: Partial<ReadingSettings>): Promise<void> {
    await this.#sdk.domainObjects.get(readingObject)?.methods.update(patch);
  }

  /** What can be done with the presets. Undefined while nobody keeps them. */
  get presets() {
    return this.#sdk.domainObjects.get(readingPresetsObject)?.methods;
  }

  #follow(definition: DomainObjectDefinition): void {
    // The cache must be empty before the listeners run, or one that calls `get` at once would read
    // the old record.
    const changed = () => {
      this.#state = undefined;
      this.#listeners.notify();
    };
    this.#sdk.domainObjects.track(definition, {
      added(object) {
        object.subscribe(changed);
        changed();
      },
      removed: changed,
    });
  }
}
