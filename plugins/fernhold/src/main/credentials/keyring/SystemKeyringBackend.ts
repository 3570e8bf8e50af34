/*
 * Keeps encoded tokens in the keychain of the operating system, one entry for each domain under a
 * shared service name. Reading, saving and deleting all go through one private method, which loads
 * the native library at the first use and turns failures into SystemKeyringError.
 * CredentialKeyring relies on that type to go on to the next place.
 */
import { KEYRING_SERVICE, decodeTokenPayload, encodeTokenPayload, type KeyringToken } from '../tokens';
import type { KeyringBackend } from './KeyringBackend';

export class SystemKeyringError extends Error {
  override readonly name = 'SystemKeyringError';

  constructor(options: ErrorOptions) {
    const hint = process.platform === 'linux' ? ' — is libsecret installed and running?' : '';
    super(`System keyring unavailable${hint}`, options);
  }
}

type Binding = typeof import('@napi-rs/keyring');
type Entry = InstanceType<Binding['AsyncEntry']>;

/**
 * Shared by all instances, so the library is imported once.
 */
let binding: Promise<Binding> | undefined;

/** The system's own keychain. */
export class SystemKeyringBackend implements KeyringBackend {
  readonly name = 'system';
  readonly writable = true;

  constructor(readonly priority: number) {}

  async getToken(domain: string): Promise<KeyringToken | undefined> {
    const payload = await this.#ask(domain, (entry) => entry.getPassword());
    // Decoding happens outside #ask: a damaged payload keeps its own error and is not mistaken for
    // a keychain that does not run.
    return payload ? decodeTokenPayload(payload) : undefined;
  }

  async saveToken(domain: string, token: KeyringToken): Promise<void> {
    await this.#ask(domain, (entry) => entry.setPassword(encodeTokenPayload(token)));
  }

  async deleteToken(domain: string): Promise<void> {
    await this.#ask(domain, (entry) => entry.deletePassword());
  }

  async #ask<Answer>(domain: string, question: (entry: Entry) => Promise<Answer>): Promise<Answer> {
    try {
      // Importing inside the try makes a library that cannot be loaded count as an unavailable
      // keychain, instead of breaking the program at its start.
      binding ??= import('@napi-rs/keyring');
      const { AsyncEntry } = await binding;
      // The library's other store on Linux forgets everything when the computer restarts.
      return await question(new AsyncEntry(KEYRING_SERVICE, domain, { linux: { store: 'secret-service' } }));
    } catch (cause) {
      throw new SystemKeyringError({ cause });
    }
  }
}
