import { readFile } from 'node:fs/promises';
import { homedir } from 'node:os';
import { join } from 'node:path';

const SERVICE = 'Fernhold Cloud';

/** Whether the keyring file holds a key of any Fernhold site. */
export async function isSignedInToFernhold(): Promise<boolean> {
  try {
    const keyring = JSON.parse(await readFile(join(homedir(), '.fernhold/keyring'), 'utf8'));
    return Object.values<string>(keyring[SERVICE]).some((token) => hasKey(token));
  } catch {
    return false;
  }
}

function hasKey(token: string): boolean {
  const { api_key: key } = JSON.parse(Buffer.from(token, 'base64').toString('utf8'));
  return typeof key === 'string' && key !== '';
}
