// The key that signs updates. Whoever has it can put code onto the computer of everyone who runs the program.
import { createPublicKey, generateKeyPairSync } from 'node:crypto';
import { existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { root } from '../lib.mjs';

/** The private key as PEM: the one in the file that `VORN_UPDATE_KEY` names, else one made for this checkout. */
export function updateKey() {
  if (process.env.VORN_UPDATE_KEY) return readFileSync(process.env.VORN_UPDATE_KEY, 'utf8');
  const file = join(root, 'dist/update-key.pem');
  if (!existsSync(file)) {
    const { privateKey } = generateKeyPairSync('ed25519');
    mkdirSync(dirname(file), { recursive: true });
    writeFileSync(file, privateKey.export({ format: 'pem', type: 'pkcs8' }), { mode: 0o600 });
  }
  return readFileSync(file, 'utf8');
}

/** What a program needs to know the updates by: DER in Base64. */
export const publicUpdateKey = () =>
  createPublicKey(updateKey()).export({ format: 'der', type: 'spki' }).toString('base64');
