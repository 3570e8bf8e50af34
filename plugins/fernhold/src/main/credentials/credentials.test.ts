/*
 * Runs the credential store and the site lookup against real files in a temporary home folder.
 * Most tests put a raw keyring file or a configuration in place, let the store work on it, and
 * read the file again, so they hold fast what is on the disk as well as what the store answers.
 * The last ones only resolve a site from a configuration text and compare its domain or the error
 * message.
 */
import { chmodSync, mkdirSync, mkdtempSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { defaultSiteDomain } from '../site';
import { resolveSite } from './config';
import { FernholdCredentialStore } from './FernholdCredentialStore';
import { CredentialKeyring } from './keyring/CredentialKeyring';
import type { KeyringBackend } from './keyring/KeyringBackend';
import { SystemKeyringError } from './keyring/SystemKeyringBackend';
import { decodeTokenPayload, encodeTokenPayload, KEYRING_SERVICE, type KeyringToken } from './tokens';

let home: string;
let keyringFile: string;
// The folder is made here because tests write the keyring and the configuration straight into it,
// before the store has run. The stubs cover whatever the machine that runs the tests has set for
// these variables.
beforeEach(() => {
  home = mkdtempSync(join(tmpdir(), 'fernhold-'));
  keyringFile = join(home, '.fernhold/keyring');
  mkdirSync(join(home, '.fernhold'));
  vi.stubEnv('HOME', home);
  vi.stubEnv('FERNHOLD_CONFIG_TOML', '');
  vi.stubEnv('FERNHOLD_SKIP_KEYRING', '');
});
afterEach(() => {
  vi.unstubAllEnvs();
  rmSync(home, { recursive: true });
});

const configure = (text: string) => writeFileSync(join(home, '.fernhold/config.toml'), text);
const readKeyring = () => JSON.parse(readFileSync(keyringFile, 'utf8')) as Record<string, Record<string, string>>;
/**
 * The given fields are spread last and win over the defaults, so tokenOf({}) holds the API key
 * "old".
 */
const tokenOf = (fields: Partial<KeyringToken>): string =>
  encodeTokenPayload({ domain: defaultSiteDomain, version: 2, api_key: 'old', repo_tokens: [], ...fields });

it('keeps what other programs have in the keyring file, for the owner alone', async () => {
  // One entry is an object instead of an encoded text. It must survive as it is, and must not cost
  // the entry beside it.
  const tokens = { 'other.example': tokenOf({}), 'odd.example': { key: 'x' } };
  const others = { Mail: { 'a.example': 'secret' }, [KEYRING_SERVICE]: tokens };
  writeFileSync(keyringFile, JSON.stringify(others));
  // Opens the file to other users first, so that the 0o600 below can only come from the saving.
  chmodSync(keyringFile, 0o644);
  const store = new FernholdCredentialStore();
  await store.saveApiKey('new');
  expect(await store.getApiKey()).toBe('new');
  // After saving, the file has one entry more, for the default site, so only the old content is
  // compared. After the deletion it must equal the old content exactly.
  expect(readKeyring()).toMatchObject(others);
  expect(statSync(keyringFile).mode & 0o777).toBe(0o600);
  await store.deleteApiKey();
  expect(readKeyring()).toEqual(others);
});

it('sets each broken keyring file aside before it writes a new one', async () => {
  // The second round finds the name of the first copy taken and has to move on to "-2".
  for (const [text, copy] of [
    ['{"Mail":', `${keyringFile}.damaged`],
    ['{"Calendar":', `${keyringFile}.damaged-2`],
  ] as const) {
    writeFileSync(keyringFile, text);
    await new FernholdCredentialStore().saveApiKey('new');
    expect(readFileSync(copy, 'utf8')).toBe(text);
  }
  // The second copy must not have replaced the first.
  expect(readFileSync(`${keyringFile}.damaged`, 'utf8')).toBe('{"Mail":');
});

it('signs out without taking the tokens of repositories', async () => {
  const payload = tokenOf({ repo_tokens: [{ token: 'r' }], username: 'ada' });
  writeFileSync(keyringFile, JSON.stringify({ [KEYRING_SERVICE]: { [defaultSiteDomain]: payload } }));
  const store = new FernholdCredentialStore();
  await store.deleteApiKey();
  expect(await store.getApiKey()).toBeNull();
  // The token of a repository keeps the entry alive with a null key, while the user name goes.
  const left = decodeTokenPayload(readKeyring()[KEYRING_SERVICE]![defaultSiteDomain]!);
  expect(left).toEqual({ domain: defaultSiteDomain, version: 2, api_key: null, repo_tokens: [{ token: 'r' }] });
});

it('takes a key out of the file also where the keychain is preferred and does not run', async () => {
  // Without a preference the file ranks 11 and the keychain 0, which drops out, so this key lands
  // in the file.
  await new FernholdCredentialStore().saveApiKey('key');
  const fail = async () => {
    throw new SystemKeyringError({});
  };
  // Stands in for a keychain that fails at each question with the one error that CredentialKeyring
  // passes over.
  const noKeychain = (priority: number): KeyringBackend => ({
    name: 'system',
    writable: true,
    priority,
    getToken: fail,
    saveToken: fail,
    deleteToken: fail,
  });
  // Now the keychain ranks 11 and the file 0.2: reading and deleting both have to get past the
  // failing first place to reach the file.
  configure('[plugin.auth]\npreferred_token_storage = "system"');
  const store = new FernholdCredentialStore({ loadKeyring: (site) => CredentialKeyring.load(site, noKeychain) });
  expect(await store.getApiKey()).toBe('key');
  await store.deleteApiKey();
  expect(await store.getApiKey()).toBeNull();
  // Deleting the last entry removes the file, and the reading after it creates an empty one while
  // checking that the file can be used.
  expect(readFileSync(keyringFile, 'utf8')).toBe('');
});

it('reads a key in the configuration, and writes nowhere then', async () => {
  configure('[plugin.auth]\napi_key = "fixed"');
  const store = new FernholdCredentialStore();
  expect(await store.getApiKey()).toBe('fixed');
  await expect(store.saveApiKey('new')).rejects.toThrow('The Fernhold keyring is read-only.');
  await expect(store.deleteApiKey()).rejects.toThrow('The Fernhold keyring is read-only.');
  // Skipping goes before the configuration: even the fixed key is no longer found.
  vi.stubEnv('FERNHOLD_SKIP_KEYRING', '1');
  expect(await store.getApiKey()).toBeNull();
});

/**
 * Both sites come down to the domain a.example, as the second is written with its scheme. Asking
 * for that domain is therefore ambiguous, while asking for the name "one" is not.
 */
const sites = '[sites.one]\ndomain = "a.example"\nclient_id = "1"\n[sites.two]\ndomain = "https://a.example"\n';

it.each([
  ['', defaultSiteDomain],
  [`default_site = "one"\n${sites}`, 'a.example'],
  [`default_site = "${defaultSiteDomain}"\n${sites}`, defaultSiteDomain],
  [`default_site = "a.example"\n${sites}`, 'domain a.example matches more than one configured site (one, two)'],
  ['default_site = "b.example"', 'default_site "b.example" is not configured'],
  ['default_site = ', 'Failed to parse TOML config at'],
  ['[plugin.auth]\nssl_verify = 1', 'Config validation failed for'],
])('a configuration "%s" leads to %s', async (text, result) => {
  configure(text);
  // Success and failure both become a text, so that one table can hold domains and error messages.
  const found = await resolveSite().then(
    ({ domain }) => domain,
    (error: Error) => error.message,
  );
  expect(found).toContain(result);
});
