import { type KvStore, openRepairedStore, type PluginStorage } from '@vorn/kernel';
import { z } from 'zod';
import { modelKey, ModelPreferences, variantKey, type ModelRef } from '../../../contracts';
import { validFields } from '../../validFields';
import { recentModels } from './mergePreferences';

interface StoredPreferences extends ModelPreferences {
  /** The preferences of earlier versions were taken over. */
  adopted: boolean;
  /** The user has set `autoFreeModels` in this app. */
  autoFreeChosenHere: boolean;
}

const DEFAULTS: StoredPreferences = {
  byAgent: {},
  variants: {},
  recent: [],
  favorites: [],
  autoFreeModels: true,
  adopted: false,
  autoFreeChosenHere: false,
};

/** The user's model choices on disk. Each change answers the preferences as they are then. */
export class ModelPreferencesStore {
  readonly #store: KvStore<StoredPreferences>;

  constructor(storage: Pick<PluginStorage, 'kv'>) {
    const fields = { ...ModelPreferences.shape, adopted: z.boolean(), autoFreeChosenHere: z.boolean() };
    this.#store = openRepairedStore(storage, { namespace: 'models-preferences', fields, defaults: DEFAULTS });
  }

  get preferences(): ModelPreferences {
    const { adopted: _adopted, autoFreeChosenHere: _chosen, ...defaults } = DEFAULTS;
    // The store keeps a field that has no default, even when it cannot be used.
    return { ...defaults, ...validFields(ModelPreferences.shape, this.#store.snapshot()) };
  }

  get adopted(): boolean {
    return this.#store.get('adopted');
  }

  get autoFreeChosenHere(): boolean {
    return this.#store.get('autoFreeChosenHere');
  }

  /** Keeps what was taken over from earlier versions, once and for all. */
  adopt(preferences: ModelPreferences): void {
    this.#store.set({ ...preferences, adopted: true });
  }

  remember(agent: string, { aiProviderId, modelId }: ModelRef, variant = ''): ModelPreferences {
    const model = { aiProviderId, modelId };
    const { byAgent, variants, recent } = this.preferences;
    return this.#change({
      byAgent: { ...byAgent, [agent]: model },
      preferred: { ...model, variant },
      variants: { ...variants, [variantKey(agent, model)]: variant },
      recent: recentModels([model, ...recent]),
    });
  }

  recordRecent(model: ModelRef): ModelPreferences {
    return this.#change({ recent: recentModels([model, ...this.preferences.recent]) });
  }

  setFavorite({ aiProviderId, modelId }: ModelRef, favorite: boolean): ModelPreferences {
    const model = { aiProviderId, modelId };
    const others = this.preferences.favorites.filter((other) => modelKey(other) !== modelKey(model));
    return this.#change({ favorites: favorite ? [...others, model] : others });
  }

  setAutoFreeModels(enabled: boolean): ModelPreferences {
    return this.#change({ autoFreeChosenHere: true, autoFreeModels: enabled });
  }

  #change(change: Partial<StoredPreferences>): ModelPreferences {
    this.#store.set(change);
    return this.preferences;
  }
}
