import { createHash, createPublicKey, verify } from 'node:crypto';
import { createReadStream } from 'node:fs';
import { open } from 'node:fs/promises';
import { basename } from 'node:path';

/** A package is this many bytes of signature, and then a version's folder as a compressed tar archive: `npm run release`. */
export const SIGNATURE_LENGTH = 64;

/** The name is signed, too: it holds the version, so that nobody gets an old one under a new number. */
const signedText = (fileName: string, digest: Buffer) => Buffer.concat([Buffer.from(`${fileName}\n`), digest]);

async function digestOf(file: string): Promise<Buffer> {
  const hash = createHash('sha512');
  for await (const chunk of createReadStream(file, { start: SIGNATURE_LENGTH })) hash.update(chunk as Buffer);
  return hash.digest();
}

/** Whether the file comes, as it is and under its name, from the owner of the key: an Ed25519 one, as DER in Base64. */
export async function isGenuine(file: string, publicKey: string): Promise<boolean> {
  const handle = await open(file);
  const signature = Buffer.alloc(SIGNATURE_LENGTH);
  try {
    if ((await handle.read(signature, 0, SIGNATURE_LENGTH, 0)).bytesRead < SIGNATURE_LENGTH) return false;
  } finally {
    await handle.close();
  }
  const key = createPublicKey({ key: Buffer.from(publicKey, 'base64'), format: 'der', type: 'spki' });
  return verify(null, signedText(basename(file), await digestOf(file)), key, signature);
}
