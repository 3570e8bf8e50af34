import type { ResolvedSite } from '../config';
import type { KeyringToken } from '../tokens';
import { ConfigKeyringBackend } from './ConfigKeyringBackend';
import { FileKeyringBackend } from './FileKeyringBackend';
import type { KeyringBackend } from './KeyringBackend';
import { SystemKeyringBackend, SystemKeyringError } from './SystemKeyringBackend';

type Backends = readonly [writer: KeyringBackend, ...others: KeyringBackend[]];

/** The places that may hold a site's token, in the order in which they are asked. The first one takes what is saved. */
export class CredentialKeyring {
  constructor(
    readonly domain: string,
    private readonly backends: Backends,
  ) {}

  static async load(
    site: ResolvedSite,
    openSystem: (priority: number) => KeyringBackend = (priority) => new SystemKeyringBackend(priority),
  ): Promise<CredentialKeyring> {
    if (process.env.FERNHOLD_SKIP_KEYRING === '1') {
      const nothing = new ConfigKeyringBackend({ ...site, api_key: null, keyring: null });
      return new CredentialKeyring(site.domain, [nothing]);
    }
    const configured = new ConfigKeyringBackend(site);
    if (configured.priority > 0) return new CredentialKeyring(site.domain, [configured]);

    const prefersSystem = site.preferred_token_storage === 'system';
    const file = new FileKeyringBackend(prefersSystem ? 0.2 : 11, site.keyring_path);
    const isFileViable = await file.isViable();
    const system = openSystem(prefersSystem ? 11 : isFileViable ? 0 : 5);
    const [writer, ...others] = [system, ...(isFileViable ? [file] : [])]
      .filter(({ priority }) => priority > 0)
      .toSorted((one, other) => other.priority - one.priority);
    if (!writer) throw new Error('No keyring backends available with priority > 0');
    return new CredentialKeyring(site.domain, [writer, ...others]);
  }

  get writable(): boolean {
    return this.backends[0].writable;
  }

  async getToken(): Promise<KeyringToken | undefined> {
    for (const backend of this.backends) {
      try {
        const token = await backend.getToken(this.domain);
        if (token) return token;
      } catch (error) {
        if (!(error instanceof SystemKeyringError)) throw error;
      }
    }
    return undefined;
  }

  async getApiKey(): Promise<string | null> {
    return (await this.getToken())?.api_key ?? null;
  }

  async saveToken(token: Partial<KeyringToken> & Pick<KeyringToken, 'api_key'>): Promise<void> {
    await this.backends[0].saveToken(this.domain, { domain: this.domain, version: 2, repo_tokens: [], ...token });
  }

  /**
   * Takes the API key out of every place that holds it, or the next reading would find it again. Tokens of repositories
   * are none of this program's, and stay.
   */
  async deleteApiKey(): Promise<void> {
    for (const backend of this.backends) {
      try {
        const token = await backend.getToken(this.domain).catch(ignoreDamage);
        if (token?.repo_tokens.length) {
          await backend.saveToken(this.domain, { ...withoutNames(token), api_key: null });
        } else await backend.deleteToken(this.domain);
      } catch (error) {
        // A keychain that does not run holds nothing that could be read.
        if (!(error instanceof SystemKeyringError) || this.backends.length === 1) throw error;
      }
    }
  }
}

function ignoreDamage(error: unknown): undefined {
  if (error instanceof SystemKeyringError) throw error;
}

/** Names tell who signed in last, and are not kept up to date. */
export function withoutNames({ username: _username, user_id: _userId, ...token }: KeyringToken): KeyringToken {
  return token as KeyringToken;
}
