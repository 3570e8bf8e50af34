import { readJsonIfThere, replaceFile } from '../sessions/files';

type Stored =
  | { type: 'api'; key: string; metadata?: Record<string, string> }
  /** The person has signed in with the provider. */
  | { type: 'oauth'; key?: undefined };

/** How providers know the person, in a file that only its owner can read. */
export class Credentials {
  readonly #path: string;

  constructor(path: string) {
    this.#path = path;
  }

  get(providerID: string): Stored | undefined {
    return new Map(Object.entries(this.#read())).get(providerID);
  }

  set(providerID: string, credentials: Stored): void {
    this.#write({ ...this.#read(), [providerID]: credentials });
  }

  remove(providerID: string): void {
    const { [providerID]: _removed, ...rest } = this.#read();
    this.#write(rest);
  }

  #read(): Record<string, Stored> {
    return readJsonIfThere(this.#path) ?? {};
  }

  #write(all: Record<string, Stored>): void {
    replaceFile(this.#path, JSON.stringify(all, null, 2), 0o600);
  }
}
