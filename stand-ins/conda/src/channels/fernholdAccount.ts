import { readFile } from 'node:fs/promises';
import { homedir } from 'node:os';
import { join } from 'node:path';
import { accountOfKey, type SiteAccount } from '@vorn/stand-in-web/accounts';

const SERVICE = 'Fernhold Cloud';

/** Who is signed in to the sample of the Fernhold site, by the keyring file; null for nobody. */
export async function signedInAccount(): Promise<SiteAccount | null> {
  try {
    const keyring = JSON.parse(await readFile(join(homedir(), '.fernhold/keyring'), 'utf8'));
    const accounts = Object.values<string>(keyring[SERVICE]).map((token) => accountOfKey(keyIn(token)));
    return accounts.find((account) => account !== null) ?? null;
  } catch {
    return null;
  }
}

function keyIn(token: string): string | undefined {
  const { api_key: key } = JSON.parse(Buffer.from(token, 'base64').toString('utf8'));
  return typeof key === 'string' ? key : undefined;
}
