/*
 * Finds the site to talk to from a TOML file in the person's home folder or at the path given by
 * the environment. ConfigTomlFile reads, parses and validates the file, creating an empty one
 * where none exists. resolveSite then picks the default site from it and lays that site's settings
 * over the shared ones. A broken file or an ambiguous choice throws, while an empty file leads to
 * the default domain.
 */
import { mkdir, readFile, writeFile } from 'node:fs/promises';
import { homedir } from 'node:os';
import { dirname, join } from 'node:path';
import { ifMissing } from '@vorn/kernel';
import { z } from 'zod';
import { defaultSiteDomain } from '../site';

const Text = z.string().optional();
/**
 * Some settings may also be null, which is accepted and kept apart from a missing one.
 */
const TextOrNull = z.string().nullish();
const Flag = z.boolean().optional();
const Texts = z.record(z.string(), z.string());

/** The settings of one site. Other programs read the same file, so all of it has to be as they expect it. */
export const SiteConfig = z.object({
  preferred_token_storage: z.enum(['system', 'fernhold-keyring']).optional(),
  domain: Text,
  auth_domain_override: TextOrNull,
  api_key: TextOrNull,
  keyring: z.record(z.string(), Texts).nullish(),
  keyring_path: Text,
  client_id: Text,
  ssl_verify: z.union([z.boolean(), z.string()]).optional(),
  redirect_uri: Text,
  openid_config_path: Text,
  login_success_path: Text,
  login_error_path: Text,
  use_unified_repo_api_key: Flag,
  hash_hostname: Flag,
  use_device_flow: Flag,
  client_cert: TextOrNull,
  client_cert_key: TextOrNull,
  proxy_servers: Texts.nullish(),
  extra_headers: z.union([Texts, z.string()]).nullish(),
});
export type SiteConfig = z.infer<typeof SiteConfig>;
/**
 * After resolving, the domain is always there, so users of a site need no fallback of their own.
 */
export type ResolvedSite = SiteConfig & { domain: string };

export const FernholdConfig = z.object({
  default_site: Text,
  plugin: z.object({ auth: SiteConfig.optional() }).optional(),
  sites: z.record(z.string(), SiteConfig).optional(),
});
export type FernholdConfig = z.infer<typeof FernholdConfig>;

/**
 * Stands for text that is not TOML at all; the parser's error stays reachable as the cause.
 */
export class ConfigParseError extends Error {
  override readonly name = 'ConfigParseError';

  constructor(
    readonly filePath: string,
    options: ErrorOptions,
  ) {
    super(`Failed to parse TOML config at ${filePath}`, options);
  }
}

/**
 * Stands for valid TOML with wrong values; the issues tell which settings are meant.
 */
export class ConfigValidationError extends Error {
  override readonly name = 'ConfigValidationError';

  constructor(
    readonly filePath: string,
    readonly issues: readonly z.core.$ZodIssue[],
  ) {
    super(`Config validation failed for ${filePath}`);
  }
}

/** The configuration that this program shares with others. It is read anew each time, and never changed. */
export const ConfigTomlFile = {
  async load(): Promise<{ store: FernholdConfig; path: string }> {
    // An empty variable counts as unset, which is why this is not a ?? here.
    const path = process.env.FERNHOLD_CONFIG_TOML || join(homedir(), '.fernhold', 'config.toml');
    const text = await readOrCreate(path);
    // An empty file is a valid configuration without settings. It is the state after the first
    // run, and the parser need not be loaded for it.
    if (text.trim() === '') return { store: {}, path };
    const { parse } = await import('smol-toml');
    let values: unknown;
    try {
      values = parse(text);
    } catch (cause) {
      throw new ConfigParseError(path, { cause });
    }
    const config = FernholdConfig.safeParse(values);
    if (!config.success) throw new ConfigValidationError(path, config.error.issues);
    return { store: config.data, path };
  },
};

async function readOrCreate(path: string): Promise<string> {
  // Undefined marks a missing file, which is then created; an existing empty one gives an empty
  // text and is returned as it is.
  const text = await readFile(path, 'utf8').catch(ifMissing(undefined));
  if (text !== undefined) return text;
  // The folder has to exist before the write below, which creates a file but no folders.
  await mkdir(dirname(path), { recursive: true });
  // It may have come meanwhile.
  await writeFile(path, '', { flag: 'a', mode: 0o600 });
  return '';
}

/**
 * Brings a domain to a comparable form: 'b', 'b/login' and 'B' all give 'b', while a port is kept.
 * Text that is no address comes back unchanged, so it can still be compared.
 */
function hostOf(text: string): string {
  try {
    return new URL(text.includes('://') ? text : `https://${text}`).host;
  } catch {
    return text;
  }
}

/**
 * The default_site setting may hold either the name of a site or its domain. The name is tried
 * first, so it wins where one site's name is another one's domain.
 */
function findDefaultSite({ default_site: wanted, sites = {} }: FernholdConfig): SiteConfig | undefined {
  if (wanted === undefined) return undefined;
  // Looks at own keys only, so a name such as 'toString' does not find something inherited.
  if (Object.hasOwn(sites, wanted)) return sites[wanted];
  const host = hostOf(wanted);
  // A site without a domain can be chosen by its name but never matches here.
  const matches = Object.entries(sites).filter(([, { domain }]) => domain !== undefined && hostOf(domain) === host);
  // Two sites may share a host with different settings, and picking one could use the wrong key,
  // so the choice is refused.
  if (matches.length > 1) {
    const names = matches.map(([name]) => name).join(', ');
    throw new Error(`domain ${host} matches more than one configured site (${names})`);
  }
  const [match] = matches;
  // The default domain needs no entry of its own: it gives undefined, and the shared settings
  // apply alone. Any other unknown site is an error.
  if (!match && host !== defaultSiteDomain) throw new Error(`default_site "${wanted}" is not configured`);
  return match?.[1];
}

/** The site in force, with the settings that hold for every site below its own. */
export async function resolveSite(load = ConfigTomlFile.load): Promise<ResolvedSite> {
  const { store } = await load();
  // The later spread wins, so a site's own setting replaces the shared one, even with null. Nested
  // values are replaced whole: a site's keyring is not merged with the shared keyring.
  const site = { ...store.plugin?.auth, ...findDefaultSite(store) };
  return { ...site, domain: site.domain ?? defaultSiteDomain };
}
