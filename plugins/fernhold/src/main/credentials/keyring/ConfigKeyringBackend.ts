/*
 * Answers for tokens out of the resolved configuration of a site and refuses to save or delete.
 */
import type { ResolvedSite } from '../config';
import { decodeTokenPayload, KEYRING_SERVICE, type KeyringToken } from '../tokens';
import type { KeyringBackend } from './KeyringBackend';

const cannot = (what: string) =>
  new Error(`Cannot ${what} credentials: token storage is configured via environment or config file.`);

/** Keys that the person wrote into the configuration. They win, and nobody else changes them. */
export class ConfigKeyringBackend implements KeyringBackend {
  readonly name = 'config';
  readonly writable = false;
  readonly priority: number;

  constructor(private readonly site: ResolvedSite) {
    // CredentialKeyring.load uses this backend alone when the number is above 0, so file and
    // keychain are then not asked at all.
    this.priority = site.api_key || site.keyring ? 100 : 0;
  }

  async getToken(domain: string): Promise<KeyringToken | undefined> {
    const { api_key: key, keyring } = this.site;
    // The plain key counts for the site's own domain only, and goes before a keyring entry for it.
    if (key && domain === this.site.domain) return { domain, version: 2, api_key: key, repo_tokens: [] };
    const tokens = keyring?.[KEYRING_SERVICE] ?? {};
    // Looks at own entries only, so a domain named like an inherited property, such as
    // "constructor", finds nothing.
    return Object.hasOwn(tokens, domain) ? decodeTokenPayload(tokens[domain]!) : undefined;
  }

  async saveToken(): Promise<void> {
    throw cannot('save');
  }

  async deleteToken(): Promise<void> {
    throw cannot('delete');
  }
}
