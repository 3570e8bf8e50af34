/*
 * Fetches the recipe catalog and its list of recommendations, parses them and publishes the result
 * to subscribers. Callers of `load` share one promise; if fetching fails, the copy on disk stands
 * in, and the error is passed on only when there is no catalog at all. `loadCached` can also be
 * called by itself to show something before the network answers.
 */
import { mkdir, readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { createValue, type Logger, messageOf } from '@vorn/kernel';
import { replaceFile } from '@vorn/kernel/files';
import { NVIDIA_RECIPES_URL } from '@vorn/plugin-core/contracts';
import { parseRecipeCatalog, type RecipeCatalog } from './recipeCatalog';

const CATALOG = 'catalog.json';
const RECOMMENDED = 'recommended_catalog.json';

interface StoreOptions {
  fetch: typeof fetch;
  cacheFolder: string;
  logger: Pick<Logger, 'warn'>;
  baseUrl?: string | undefined;
}

/** NVIDIA's recipes: fetched once in each run, and kept for when that fails. */
export class RecipeStore {
  readonly #options: StoreOptions;
  readonly #current = createValue<RecipeCatalog | undefined>(undefined);
  /**
   * Must stay below `#current`, since field initializers run from top to bottom.
   */
  readonly subscribe = this.#current.subscribe;
  /**
   * Kept after a success, so later calls do not fetch again; cleared after a failure, so that the
   * next call tries anew.
   */
  #loading: Promise<RecipeCatalog> | undefined;

  constructor(options: StoreOptions) {
    this.#options = options;
  }

  get current(): RecipeCatalog | undefined {
    return this.#current.get();
  }

  load(): Promise<RecipeCatalog> {
    this.#loading ??= this.#fetchAll().catch(async (error: unknown) => {
      this.#loading = undefined;
      await this.loadCached();
      if (!this.current) throw error;
      this.#options.logger.warn(`Could not refresh NVIDIA's recipes; using the cached ones: ${messageOf(error)}`);
      return this.current;
    });
    return this.#loading;
  }

  /** What an earlier run fetched, unless there is something newer. */
  async loadCached(): Promise<void> {
    if (this.current) return;
    const read = (name: string) => readFile(join(this.#options.cacheFolder, name), 'utf8');
    try {
      // Missing recommendations read as JSON `null` and give an empty set; a missing catalog
      // throws and leaves the store as it was.
      const recommended = await read(RECOMMENDED).catch(() => 'null');
      const catalog = parseRecipeCatalog(JSON.parse(await read(CATALOG)), JSON.parse(recommended));
      // Asked again because a fetch may have finished during the reads, and its newer catalog must
      // not be replaced.
      if (!this.current) this.#use(catalog);
    } catch {
      // Then they are fetched.
    }
  }

  #use(catalog: RecipeCatalog): RecipeCatalog {
    this.#current.set(catalog);
    return catalog;
  }

  async #fetchAll(): Promise<RecipeCatalog> {
    const [catalog, recommended] = await Promise.all([
      this.#fetchFile(CATALOG),
      this.#fetchFile(RECOMMENDED).catch(() => undefined),
    ]);
    // Parsing comes before writing, so a catalog that cannot be read does not overwrite a good
    // cached one.
    const parsed = parseRecipeCatalog(JSON.parse(catalog), recommended && JSON.parse(recommended));
    await this.#keep({ [CATALOG]: catalog, ...(recommended !== undefined && { [RECOMMENDED]: recommended }) });
    return this.#use(parsed);
  }

  async #fetchFile(name: string): Promise<string> {
    const response = await this.#options.fetch(`${this.#options.baseUrl ?? NVIDIA_RECIPES_URL}${name}`);
    if (response.ok) return response.text();
    // Discards the unread body so that the connection is not held up.
    await response.body?.cancel();
    throw new Error(`NVIDIA's recipes returned HTTP ${response.status}.`);
  }

  /**
   * Failing to write only logs a warning; the fetched catalog is used all the same.
   */
  async #keep(files: Record<string, string>): Promise<void> {
    const { cacheFolder, logger } = this.#options;
    try {
      await mkdir(cacheFolder, { recursive: true });
      for (const [name, text] of Object.entries(files)) await replaceFile(join(cacheFolder, name), text);
    } catch (error) {
      logger.warn(`Could not cache NVIDIA's recipes: ${messageOf(error)}`);
    }
  }
}
