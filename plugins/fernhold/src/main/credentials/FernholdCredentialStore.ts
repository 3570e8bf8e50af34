/*
 * Reads and changes the API key in the keyring of the configured site, and gathers the settings
 * for a sign-in. Every call resolves the site first and loads the keyring from it, so a change
 * made by another program is seen by the next call. Reading the key or the domain falls back when
 * something fails, whereas saving, deleting and getOAuthSettings pass the failure on.
 */
import { type Logger, messageOf, silentLogger } from '@vorn/kernel';
import { defaultSiteDomain } from '../site';
import { type ConfigTomlFile, resolveSite, type ResolvedSite } from './config';
import { CredentialKeyring, withoutNames } from './keyring/CredentialKeyring';

/** What a sign-in needs to know of the site. */
export interface OAuthSettings {
  domain: string;
  /** Empty where nobody has set one. */
  clientId: string;
  userAgent: string;
  issuerUrl?: string;
}

/**
 * Each part can be replaced by the caller; what is left out falls back to the real configuration,
 * the real keyring and a silent logger.
 */
interface CredentialStoreOptions {
  resolveSite?: typeof resolveSite;
  configLoader?: typeof ConfigTomlFile.load;
  loadKeyring?: (site: ResolvedSite) => Promise<CredentialKeyring>;
  logger?: Pick<Logger, 'warn'>;
  userAgent?: string;
  defaultClientId?: string;
}

/** The API key of the site that the configuration names. Nothing is kept in memory: other programs change both. */
export class FernholdCredentialStore {
  readonly #options: CredentialStoreOptions;

  constructor(options: CredentialStoreOptions = {}) {
    this.#options = options;
  }

  /**
   * The catch covers the whole chain, so a configuration that cannot be resolved also gives null.
   */
  async getApiKey(): Promise<string | null> {
    try {
      return await (await this.#keyring()).getApiKey();
    } catch {
      // A keyring that cannot be read holds no key.
      return null;
    }
  }

  async saveApiKey(key: string): Promise<void> {
    const keyring = await this.#writableKeyring();
    // One that cannot be read counts as none.
    const token = await keyring.getToken().catch(() => undefined);
    // The other fields of a token already there are kept, since saving writes it as a whole. The
    // new key comes last so that it replaces the old one; with no earlier token the spread adds
    // nothing.
    await keyring.saveToken({ ...(token && withoutNames(token)), api_key: key });
  }

  /**
   * Unlike reading, this must not hide a failure: the caller would believe that the key is gone.
   */
  async deleteApiKey(): Promise<void> {
    await (await this.#writableKeyring()).deleteApiKey();
  }

  async getSiteDomain(): Promise<string> {
    try {
      return (await this.#site()).domain;
    } catch (error) {
      this.#logger.warn(`getSiteDomain: site resolution failed, using default: ${messageOf(error)}`);
      return defaultSiteDomain;
    }
  }

  async getOAuthSettings(): Promise<OAuthSettings> {
    const { userAgent = 'vorn-desktop', defaultClientId = '' } = this.#options;
    const { domain, client_id: clientId = '', auth_domain_override: issuer } = await this.#site();
    // A client id of blanks only counts as unset and gives way to the default. The issuer is a
    // bare host and gets its scheme here; where it is null, missing or empty, issuerUrl is left
    // out altogether and the sign-in uses the site's own address.
    return {
      domain,
      clientId: clientId.trim() || defaultClientId.trim(),
      userAgent,
      ...(issuer && { issuerUrl: `https://${issuer}` }),
    };
  }

  get #logger(): Pick<Logger, 'warn'> {
    return this.#options.logger ?? silentLogger;
  }

  #site(): Promise<ResolvedSite> {
    // An undefined loader is fine here, as it makes the default parameter of resolveSite apply.
    return (this.#options.resolveSite ?? resolveSite)(this.#options.configLoader);
  }

  async #keyring(): Promise<CredentialKeyring> {
    const load = this.#options.loadKeyring ?? ((site) => CredentialKeyring.load(site));
    return load(await this.#site());
  }

  /**
   * Checks before anything is changed, so a read-only keyring fails with a clear message and stays
   * as it was.
   */
  async #writableKeyring(): Promise<CredentialKeyring> {
    const keyring = await this.#keyring();
    if (!keyring.writable) throw new Error('The Fernhold keyring is read-only.');
    return keyring;
  }
}
