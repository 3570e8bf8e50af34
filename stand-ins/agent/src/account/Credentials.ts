import { readJsonIfThere, replaceFile } from '../sessions/files';

type ApiKey = { type: 'api'; key: string; metadata?: Record<string, string> };

/** The keys of providers, in a file that only its owner can read. */
export class Credentials {
  readonly #path: string;

  constructor(path: string) {
    this.#path = path;
  }

  get(providerID: string): ApiKey | undefined {
    return this.#read()[providerID];
  }

  set(providerID: string, credentials: ApiKey): void {
    this.#write({ ...this.#read(), [providerID]: credentials });
  }

  remove(providerID: string): void {
    const { [providerID]: _removed, ...rest } = this.#read();
    this.#write(rest);
  }

  #read(): Record<string, ApiKey> {
    return readJsonIfThere(this.#path) ?? {};
  }

  #write(all: Record<string, ApiKey>): void {
    replaceFile(this.#path, JSON.stringify(all, null, 2), 0o600);
  }
}
