import type { KvStore, PluginStorage } from '@vorn/kernel';
import { DEFAULT_NOTEBOOK_SETTINGS, type NotebookSettings } from '../../contracts';

const settingNames = Object.keys(DEFAULT_NOTEBOOK_SETTINGS) as (keyof NotebookSettings)[];

interface StoredSettings extends NotebookSettings {
  /** The names of those that the person chose here. */
  chosenHere: string[];
}

/** The person's settings. Those of an earlier version never replace what was chosen here. */
export class NotebookSettingsStore {
  readonly #store: KvStore<StoredSettings>;

  constructor(storage: PluginStorage) {
    this.#store = storage.kv({ namespace: 'settings', defaults: { ...DEFAULT_NOTEBOOK_SETTINGS, chosenHere: [] } });
  }

  get(): NotebookSettings {
    const stored = this.#store.snapshot();
    return Object.fromEntries(
      settingNames.map((name) => [
        name,
        typeof stored[name] === 'boolean' ? stored[name] : DEFAULT_NOTEBOOK_SETTINGS[name],
      ]),
    ) as NotebookSettings;
  }

  get #chosenHere(): string[] {
    return textsIn(this.#store.get('chosenHere'));
  }

  update(changes: Partial<NotebookSettings>): NotebookSettings {
    const given = settingNames.filter((name) => changes[name] !== undefined);
    return this.#write(changes, [...new Set([...this.#chosenHere, ...given])]);
  }

  adoptOrigin(origin: Partial<NotebookSettings>): NotebookSettings {
    const chosenHere = this.#chosenHere;
    const adopted = Object.entries(origin).filter(([name]) => !chosenHere.includes(name));
    return this.#write(Object.fromEntries(adopted), chosenHere);
  }

  #write(changes: Partial<NotebookSettings>, chosenHere: string[]): NotebookSettings {
    this.#store.set({ ...this.get(), ...changes, chosenHere });
    return this.get();
  }
}

const MAX_IDS = 1000;

interface NotebookState {
  /** The notebooks that were new in this program. */
  createdNotebookIds: string[];
  /** The notebooks whose folder has been looked after. */
  preparedNotebookIds: string[];
  /** The notebooks with unsaved changes: they wait in the runtime, which may not run. */
  unsavedNotebookIds: string[];
  importedFromOrigin: boolean;
}
type IdList = 'createdNotebookIds' | 'preparedNotebookIds' | 'unsavedNotebookIds';

const textsIn = (value: unknown): string[] =>
  Array.isArray(value) ? value.filter((entry): entry is string => typeof entry === 'string') : [];

/** What the program remembers of the latest thousand notebooks. */
export class NotebookStateStore {
  readonly #store: KvStore<NotebookState>;

  constructor(storage: PluginStorage) {
    this.#store = storage.kv({
      namespace: 'notebook-state',
      defaults: {
        createdNotebookIds: [],
        preparedNotebookIds: [],
        unsavedNotebookIds: [],
        importedFromOrigin: false,
      },
    });
  }

  has(list: IdList, notebookId: string): boolean {
    return textsIn(this.#store.get(list)).includes(notebookId);
  }

  get unsavedNotebookIds(): string[] {
    return textsIn(this.#store.get('unsavedNotebookIds'));
  }

  mark(list: IdList, notebookId: string): void {
    const ids = textsIn(this.#store.get(list));
    if (!ids.includes(notebookId)) this.#store.set({ [list]: [...ids, notebookId].slice(-MAX_IDS) });
  }

  unmark(list: IdList, notebookId: string): void {
    const ids = textsIn(this.#store.get(list));
    if (ids.includes(notebookId)) this.#store.set({ [list]: ids.filter((id) => id !== notebookId) });
  }

  get importedFromOrigin(): boolean {
    return this.#store.get('importedFromOrigin') === true;
  }

  adoptOrigin(origin: Record<string, unknown>): void {
    const merge = (list: IdList) =>
      [...new Set([...textsIn(origin[list]), ...textsIn(this.#store.get(list))])].slice(-MAX_IDS);
    this.#store.set({
      createdNotebookIds: merge('createdNotebookIds'),
      preparedNotebookIds: merge('preparedNotebookIds'),
      importedFromOrigin: true,
    });
  }

  markImportedFromOrigin(): void {
    this.#store.set({ importedFromOrigin: true });
  }
}
