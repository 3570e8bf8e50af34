import { constants } from 'node:fs';
import { chmod, copyFile, mkdir, open, readFile, rm } from 'node:fs/promises';
import { homedir } from 'node:os';
import { dirname, join } from 'node:path';
import { ifMissing } from '@vorn/kernel';
import { replaceFile } from '@vorn/kernel/files';
import { z } from 'zod';
import { decodeTokenPayload, encodeTokenPayload, KEYRING_SERVICE, type KeyringToken } from '../tokens';
import type { KeyringBackend } from './KeyringBackend';

const DEFAULT_PATH = '~/.fernhold/keyring';

/** Service names with the stored tokens of their sites. What other programs keep in it may look otherwise. */
const Keyring = z.record(z.string(), z.unknown());

export class FernholdKeyringWriteError extends Error {
  override readonly name = 'FernholdKeyringWriteError';
  readonly errnoCode: string | undefined;

  constructor(
    readonly path: string,
    cause: unknown,
  ) {
    super(`Failed to write keyring file at ${path}`, { cause });
    this.errnoCode = (cause as NodeJS.ErrnoException).code;
  }
}

function expandHome(path: string): string {
  if (path === '~') return homedir();
  return /^~[/\\]/.test(path) ? join(homedir(), ...path.slice(2).split(/[/\\]/)) : path;
}

/** A file in the person's home folder that other programs of the platform use too. */
export class FileKeyringBackend implements KeyringBackend {
  readonly name = 'fernhold-keyring';
  readonly writable = true;
  readonly #path: string;

  constructor(
    readonly priority: number,
    path = DEFAULT_PATH,
  ) {
    this.#path = expandHome(path);
  }

  /** Whether the file can be used. Creates it where it is missing, for its owner alone. */
  async isViable(): Promise<boolean> {
    try {
      await mkdir(dirname(this.#path), { recursive: true });
      await (await open(this.#path, 'a', 0o600)).close();
      return true;
    } catch {
      return false;
    }
  }

  async getToken(domain: string): Promise<KeyringToken | undefined> {
    const { keyring } = await this.#read().catch(() => ({ keyring: {} }));
    const payload = tokensIn(keyring)[domain];
    return typeof payload === 'string' ? decodeTokenPayload(payload) : undefined;
  }

  async saveToken(domain: string, token: KeyringToken): Promise<void> {
    await this.#change((keyring) => {
      keyring[KEYRING_SERVICE] = { ...tokensIn(keyring), [domain]: encodeTokenPayload(token) };
    });
  }

  async deleteToken(domain: string): Promise<void> {
    const { keyring } = await this.#read().catch(() => ({ keyring: {} }));
    if (!Object.hasOwn(tokensIn(keyring), domain)) return;
    await this.#change((current) => {
      const { [domain]: _gone, ...others } = tokensIn(current);
      if (Object.keys(others).length > 0) current[KEYRING_SERVICE] = others;
      else delete current[KEYRING_SERVICE];
    });
  }

  /** Fails where there is a file that may not be read. */
  async #read(): Promise<{ keyring: Record<string, unknown>; isBroken: boolean }> {
    const text = await readFile(this.#path, 'utf8').catch(ifMissing(''));
    if (text.trim() === '') return { keyring: {}, isBroken: false };
    try {
      return { keyring: Keyring.parse(JSON.parse(text)), isBroken: false };
    } catch {
      return { keyring: {}, isBroken: true };
    }
  }

  async #change(change: (keyring: Record<string, unknown>) => void): Promise<void> {
    const path = this.#path;
    try {
      const { keyring, isBroken } = await this.#read();
      if (isBroken) await keepBeside(path);
      change(keyring);
      if (Object.keys(keyring).length === 0) {
        await rm(path, { force: true });
        return;
      }
      await mkdir(dirname(path), { recursive: true });
      await replaceFile(path, JSON.stringify(keyring), { mode: 0o600 });
    } catch (error) {
      throw new FernholdKeyringWriteError(path, error);
    }
  }
}

/** Each is a text, but one that isn't must not take the others with it. */
function tokensIn(keyring: Record<string, unknown>): Record<string, unknown> {
  return Keyring.safeParse(keyring[KEYRING_SERVICE]).data ?? {};
}

/** It may hold the credentials of other programs, which somebody can still read out of it, as of those kept before. */
async function keepBeside(path: string): Promise<void> {
  for (let number = 1; ; number++) {
    const copy = number === 1 ? `${path}.damaged` : `${path}.damaged-${number}`;
    try {
      await copyFile(path, copy, constants.COPYFILE_EXCL);
      return await chmod(copy, 0o600);
    } catch (error) {
      if ((error as NodeJS.ErrnoException).code !== 'EEXIST') throw error;
    }
  }
}
