/*
 * Keeps two stores on the plugin's storage: the settings, and lists of notebook ids with a flag
 * for the import. Both can adopt values from an origin without losing their own. For settings, a
 * list of names records what was chosen here and shields it; for ids, the two lists are merged and
 * cut to a limit.
 */
import { type KvStore, openRepairedStore, type PluginStorage } from '@vorn/kernel';
import { z } from 'zod';
import { DEFAULT_NOTEBOOK_SETTINGS, NotebookSettings } from '../../contracts';

const Texts = z.array(z.string());

interface StoredSettings extends NotebookSettings {
  /** The names of those that the person chose here. */
  chosenHere: string[];
}

/** The person's settings. Those of an earlier version never replace what was chosen here. */
export class NotebookSettingsStore {
  readonly #store: KvStore<StoredSettings>;

  constructor(storage: PluginStorage) {
    this.#store = openRepairedStore<StoredSettings>(storage, {
      namespace: 'settings',
      fields: { ...NotebookSettings.shape, chosenHere: Texts },
      defaults: { ...DEFAULT_NOTEBOOK_SETTINGS, chosenHere: [] },
    });
  }

  /**
   * The snapshot holds `chosenHere` too; parsing takes it to the public shape.
   */
  get(): NotebookSettings {
    return NotebookSettings.parse(this.#store.snapshot());
  }

  /**
   * Each name in `changes` counts as chosen, even if its value stays the same. After `update({
   * autoCreateEnvironmentFile: false })`, an origin with `true` for it is passed over.
   */
  update(changes: Partial<NotebookSettings>): NotebookSettings {
    return this.#write(changes, [...new Set([...this.#store.get('chosenHere'), ...Object.keys(changes)])]);
  }

  adoptOrigin(origin: Partial<NotebookSettings>): NotebookSettings {
    const chosenHere = this.#store.get('chosenHere');
    const adopted = Object.entries(origin).filter(([name]) => !chosenHere.includes(name));
    // The list is handed on unchanged: adopted values do not count as chosen, so a later adoption
    // may replace them.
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

/**
 * The origin's data is unchecked, so entries that are not strings are dropped, and a value that is
 * no array gives an empty list.
 */
const textsIn = (value: unknown): string[] =>
  Array.isArray(value) ? value.filter((entry): entry is string => typeof entry === 'string') : [];

/** What the program remembers of the latest thousand notebooks. */
export class NotebookStateStore {
  readonly #store: KvStore<NotebookState>;

  constructor(storage: PluginStorage) {
    this.#store = openRepairedStore<NotebookState>(storage, {
      namespace: 'notebook-state',
      fields: {
        createdNotebookIds: Texts,
        preparedNotebookIds: Texts,
        unsavedNotebookIds: Texts,
        importedFromOrigin: z.boolean(),
      },
      defaults: {
        createdNotebookIds: [],
        preparedNotebookIds: [],
        unsavedNotebookIds: [],
        importedFromOrigin: false,
      },
    });
  }

  has(list: IdList, notebookId: string): boolean {
    return this.#store.get(list).includes(notebookId);
  }

  get unsavedNotebookIds(): string[] {
    return this.#store.get('unsavedNotebookIds');
  }

  mark(list: IdList, notebookId: string): void {
    const ids = this.#store.get(list);
    // An id already in the list keeps its place and is not moved to the end. With 1000 ids stored,
    // a new one pushes out the first.
    if (!ids.includes(notebookId)) this.#store.set({ [list]: [...ids, notebookId].slice(-MAX_IDS) });
  }

  unmark(list: IdList, notebookId: string): void {
    const ids = this.#store.get(list);
    if (ids.includes(notebookId)) this.#store.set({ [list]: ids.filter((id) => id !== notebookId) });
  }

  get importedFromOrigin(): boolean {
    return this.#store.get('importedFromOrigin');
  }

  adoptOrigin(origin: Record<string, unknown>): void {
    // The origin's ids come first, because the cut keeps the end. With 600 from there and 700
    // others here, 300 of the origin's remain beside the 700. An id in both lists takes the
    // earlier place.
    const merge = (list: IdList) => [...new Set([...textsIn(origin[list]), ...this.#store.get(list)])].slice(-MAX_IDS);
    // The flag is set together with the lists. The unsaved ids are not adopted.
    this.#store.set({
      createdNotebookIds: merge('createdNotebookIds'),
      preparedNotebookIds: merge('preparedNotebookIds'),
      importedFromOrigin: true,
    });
  }

  /**
   * Records the import as done without taking over ids.
   */
  markImportedFromOrigin(): void {
    this.#store.set({ importedFromOrigin: true });
  }
}
