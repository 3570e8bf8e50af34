import { createHash } from 'node:crypto';
import { open, realpath, stat } from 'node:fs/promises';
import { basename, dirname, extname } from 'node:path';
import type { KvStore } from '@vorn/kernel';
import {
  compactServerSettings,
  type LocalModel,
  type ModelSettings,
  pickSamplingSettings,
  type ServerSettings,
} from '../../contracts';
import { isInside } from './isInside';
import { StoredModel, StoredServerSettings } from './storedModels';

/** What the plugin keeps of the models and the server. */
export interface ModelsRecord {
  models: LocalModel[];
  /** What the removed ones were called, by id: chats still speak of them. */
  formerNames?: Record<string, string> | undefined;
  /** Whether the server is switched on; absent, it is. */
  enabled?: boolean | undefined;
  settings?: ServerSettings | undefined;
  fernholdZudovuzModelsImported?: boolean | undefined;
  importedFromOrigin?: boolean | undefined;
}

export interface AddedModel extends Partial<Pick<LocalModel, 'catalog' | 'managedFile' | 'sizeBytes'>> {
  path: string;
  name?: string | undefined;
}

const LONGEST_NAME = 200;

interface RegistryOptions {
  store: KvStore<ModelsRecord>;
  now?: () => number;
  stat?: (path: string) => Promise<{ isFile(): boolean }>;
}

/** The models that the server knows, with their settings and those of the server. */
export class LocalModelRegistry {
  readonly #store: KvStore<ModelsRecord>;
  readonly #now: () => number;
  readonly #stat: NonNullable<RegistryOptions['stat']>;

  constructor({ store, now = Date.now, stat: readStatus = stat }: RegistryOptions) {
    this.#store = store;
    this.#now = now;
    this.#stat = readStatus;
  }

  list(): LocalModel[] {
    return this.#store.get('models').map((model) => StoredModel.parse(model));
  }

  formerNames(): Record<string, string> {
    return this.#store.get('formerNames') ?? {};
  }

  isEnabled(): boolean {
    return this.#store.get('enabled') !== false;
  }

  setEnabled(enabled: boolean): void {
    if (enabled !== this.isEnabled()) this.#store.set({ enabled });
  }

  serverSettings(): ServerSettings {
    return compactServerSettings(StoredServerSettings.parse(this.#store.get('settings') ?? {})) ?? {};
  }

  setServerSettings(settings: ServerSettings): ServerSettings {
    this.#store.set({ settings: compactServerSettings(settings) ?? {} });
    return this.serverSettings();
  }

  isFernholdZudovuzModelsImported(): boolean {
    return this.#store.get('fernholdZudovuzModelsImported') === true;
  }

  setFernholdZudovuzModelsImported(imported: boolean): void {
    this.#store.set({ fernholdZudovuzModelsImported: imported });
  }

  /** Adds a model file. One that is known already takes on what is new of its origin, and keeps its name. */
  async add({ path: given, name, ...origin }: AddedModel): Promise<LocalModel> {
    const path = await this.#checkedPath(given);
    const models = this.list();
    const known = models.find((model) => model.path === path);
    const added: LocalModel = known ?? {
      id: modelIdOf(name, path),
      name: nameOf(name, path),
      path,
      available: true,
      addedAt: this.#now(),
    };
    const news = Object.fromEntries(Object.entries(origin).filter(([, value]) => value !== undefined));
    // It can be read now.
    const model: LocalModel = { ...added, available: true, ...news };
    if (JSON.stringify(model) !== JSON.stringify(known)) {
      this.#store.set({ models: known ? models.map((one) => (one === known ? model : one)) : [...models, model] });
    }
    return model;
  }

  remove(id: string): boolean {
    const models = this.list();
    const others = models.filter((model) => model.id !== id);
    if (others.length === models.length) return false;
    this.#replace(models, others);
    return true;
  }

  /** Replaces the model's settings. */
  update(id: string, settings: ModelSettings): LocalModel | undefined {
    const picked = pickSamplingSettings(settings);
    return this.#change((model) => {
      if (model.id !== id) return model;
      const { settings: _before, ...rest } = model;
      return { ...rest, ...(picked && { settings: picked }) };
    }).find((model) => model.id === id);
  }

  /** Looks for all files. Models whose file is gone for good are forgotten. */
  async refresh(): Promise<LocalModel[]> {
    const found = await Promise.all(
      this.list().map(async ({ id, path }) => [id, await this.#presenceOf(path)] as const),
    );
    const presence = new Map(found);
    // Models may have come and gone meanwhile.
    const models = this.list()
      .filter(({ id }) => presence.get(id) !== 'gone')
      .map((model) => ({ ...model, available: (presence.get(model.id) ?? 'there') === 'there' }));
    const before = this.list();
    if (JSON.stringify(models) !== JSON.stringify(before)) this.#replace(before, models);
    return models;
  }

  /** Marks models that an earlier version downloaded as such, so that the program may delete them. */
  async adoptLegacyManagedFiles(modelsFolder: string): Promise<void> {
    const sizes = new Map<string, number>();
    for (const { id, path, managedFile, catalog } of this.list()) {
      if (managedFile || !catalog || extname(path).toLowerCase() !== '.gguf') continue;
      const isOurs = await isInside(path, modelsFolder).catch(() => false);
      const file = isOurs && (await stat(path).catch(() => undefined));
      if (file && file.isFile() && file.size > 0) sizes.set(id, file.size);
    }
    if (sizes.size === 0) return;
    this.#change((model) => {
      const sizeBytes = sizes.get(model.id);
      return sizeBytes === undefined ? model : { sizeBytes, ...model, managedFile: true };
    });
  }

  /** Keeps the names of those that go. */
  #replace(before: readonly LocalModel[], models: LocalModel[]): void {
    const gone = before.filter(({ id }) => !models.some((model) => model.id === id));
    const names = Object.fromEntries(gone.map(({ id, name }) => [id, name]));
    this.#store.set({ models, ...(gone.length > 0 && { formerNames: { ...this.formerNames(), ...names } }) });
  }

  #change(change: (model: LocalModel) => LocalModel): LocalModel[] {
    const models = this.list().map(change);
    this.#store.set({ models });
    return models;
  }

  async #checkedPath(path: string): Promise<string> {
    // It goes into the server's preset file.
    if (/[\r\n]/.test(path)) throw new Error('GGUF file paths cannot contain line breaks.');
    if (extname(path).toLowerCase() !== '.gguf') throw new Error('Local models must be GGUF files.');
    const file = await this.#stat(path).catch(() => undefined);
    if (!file?.isFile()) throw new Error('The selected GGUF file does not exist or is not readable.');
    if (!(await isGguf(path))) throw new Error('The selected file is not a valid GGUF model.');
    return realpath(path);
  }

  async #presenceOf(path: string): Promise<'there' | 'unreachable' | 'gone'> {
    try {
      if ((await this.#stat(path)).isFile()) return 'there';
    } catch (error) {
      const isMissing = ['ENOENT', 'ENOTDIR'].includes((error as NodeJS.ErrnoException).code ?? '');
      // With its folder the whole disk may be away, and come back.
      const hasFolder = await stat(dirname(path)).then(
        () => true,
        () => false,
      );
      if (!isMissing || !hasFolder) return 'unreachable';
    }
    return 'gone';
  }
}

/** Whether a file begins as all GGUF files do. */
export async function isGguf(path: string): Promise<boolean> {
  const file = await open(path);
  try {
    const { buffer, bytesRead } = await file.read(Buffer.alloc(4), 0, 4, 0);
    return bytesRead === 4 && buffer.toString('latin1') === 'GGUF';
  } finally {
    await file.close();
  }
}

const nameOf = (name: string | undefined, path: string) =>
  (name?.trim() || basename(path, extname(path))).slice(0, LONGEST_NAME);

/** The same for the same file under the same name. */
function modelIdOf(name: string | undefined, path: string): string {
  const slug = nameOf(name, path)
    .toLowerCase()
    .replace(/[^a-z0-9]+/g, '-')
    .replace(/^-|-$/g, '');
  return `${slug || 'model'}-${createHash('sha256').update(path).digest('hex').slice(0, 8)}`;
}
