import { readJsonIfThere, replaceFile } from '../sessions/files';
import { askForModels, contextOf } from './listModels';
import { ModelCallError } from './model';

const PAUSE_MS = 60_000;

type Source = { id: string; baseUrl: string; headers: Record<string, string> };

/**
 * How much the models can keep in mind that the configuration only names. Their endpoint knows, for some of them only
 * while they are loaded, so the last answer stays on disk.
 */
export class ContextLengths {
  readonly #path: string;
  /** By provider and model; null where the endpoint does not tell. */
  readonly #known: Record<string, number | null>;
  readonly #asking = new Map<string, Promise<void>>();

  constructor(path: string) {
    this.#path = path;
    this.#known = readJsonIfThere(path) ?? {};
  }

  /** Undefined before the endpoint has had anything to say. */
  of({ id }: Source, modelID: string): number | null | undefined {
    return this.#known[`${id}/${modelID}`];
  }

  /** Asks the endpoint once for all who wait. One that cannot be reached is left alone for a while. */
  ask(source: Source): Promise<void> {
    const { baseUrl } = source;
    const asking = this.#asking.get(baseUrl) ?? this.#ask(source);
    this.#asking.set(baseUrl, asking);
    return asking;
  }

  async #ask(source: Source): Promise<void> {
    const forget = () => this.#asking.delete(source.baseUrl);
    try {
      const before = JSON.stringify(this.#known);
      for (const model of await askForModels(source.baseUrl, source.headers)) {
        const isLoaded = model.status?.value === undefined || model.status.value === 'loaded';
        const length = contextOf(model);
        if (length || isLoaded) this.#known[`${source.id}/${model.id}`] = length ?? null;
      }
      const now = JSON.stringify(this.#known);
      if (now !== before) replaceFile(this.#path, now);
      forget();
    } catch (error) {
      const isThere = error instanceof ModelCallError && 'statusCode' in error.data;
      if (isThere) forget();
      else setTimeout(forget, PAUSE_MS).unref();
    }
  }
}
