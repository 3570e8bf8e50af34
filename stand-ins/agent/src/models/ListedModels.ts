import type { ProviderModel } from '@vorn/agent-client';
import { readJsonIfThere, replaceFile } from '../sessions/files';
import { listModels } from './listModels';

const RETRY_MS = 60_000;

type Models = Record<string, ProviderModel>;
type Source = { id: string; name: string; baseUrl: string; headers: Record<string, string> };

/** What endpoints say about their models. The last list of each stays on disk for the time when it does not answer. */
export class ListedModels {
  readonly #path: string;
  /** By address and key. */
  readonly #asked = new Map<string, Promise<Models>>();

  constructor(path: string) {
    this.#path = path;
  }

  of(source: Source): Promise<Models> {
    const name = nameOf(source);
    const models = this.#asked.get(name) ?? this.#askOrRemember(source);
    this.#asked.set(name, models);
    return models;
  }

  /** Asks now, and fails when the endpoint does not answer. */
  async ask(source: Source): Promise<Models> {
    const models = await listModels(source.baseUrl, source.headers);
    const lists = this.#read();
    const place = placeOf(source);
    if (JSON.stringify(lists[place]) !== JSON.stringify(models)) {
      replaceFile(this.#path, JSON.stringify({ ...lists, [place]: models }), 0o600);
    }
    return models;
  }

  /** One, or all, are asked again when they are wanted. */
  forget(source?: Source): void {
    if (source) this.#asked.delete(nameOf(source));
    else this.#asked.clear();
  }

  /** An endpoint that does not answer is left alone for a while, so that nobody waits for it again and again. */
  async #askOrRemember(source: Source): Promise<Models> {
    try {
      return await this.ask(source);
    } catch (error) {
      console.error(`The models of ${source.name} could not be listed:`, error);
      setTimeout(() => this.#asked.delete(nameOf(source)), RETRY_MS).unref();
      return this.#read()[placeOf(source)] ?? {};
    }
  }

  #read(): Record<string, Models> {
    return readJsonIfThere(this.#path) ?? {};
  }
}

const nameOf = ({ baseUrl, headers }: Source) => JSON.stringify([baseUrl, headers]);
/** On disk no key tells them apart. */
const placeOf = ({ id, baseUrl }: Source) => `${id} ${baseUrl}`;
