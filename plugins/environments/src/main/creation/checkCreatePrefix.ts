import { constants, type Stats } from 'node:fs';
import { access, mkdtemp, readdir, rm, stat } from 'node:fs/promises';
import { basename, delimiter, dirname, isAbsolute, join } from 'node:path';
import type { PrefixCheck, PrefixCheckReason } from '../../contracts';

const RESERVED_NAMES = ['base', 'root'];

const refused = (reason: PrefixCheckReason): PrefixCheck => ({ available: false, reason });

/** Whether a new environment can be made in a folder. */
export async function checkCreatePrefix(prefix: string): Promise<PrefixCheck> {
  // Such a path could not stand in the PATH.
  if (!isAbsolute(prefix) || prefix.includes(delimiter)) return refused('invalid-path');
  if (RESERVED_NAMES.includes(basename(prefix))) return refused('reserved-name');
  try {
    const found = await lookUp(prefix);
    return found ? await checkFolder(prefix, found) : await checkAncestors(dirname(prefix));
  } catch {
    return refused('inaccessible');
  }
}

async function checkFolder(prefix: string, found: Stats): Promise<PrefixCheck> {
  if (!found.isDirectory()) return refused('exists-file');
  await access(prefix, constants.R_OK);
  const names = await readdir(prefix);
  if (names.includes('conda-meta')) return refused('exists-environment');
  // An environment is deleted with its folder, and with all that lay there before.
  if (names.length > 0) return refused('exists-file');
  return checkWriting(prefix);
}

async function checkAncestors(folder: string): Promise<PrefixCheck> {
  const found = await lookUp(folder);
  if (found) return found.isDirectory() ? checkWriting(folder) : refused('invalid-path');
  const parent = dirname(folder);
  return parent === folder ? refused('invalid-path') : checkAncestors(parent);
}

/** Undefined when nothing is there. */
async function lookUp(path: string): Promise<Stats | undefined> {
  try {
    return await stat(path);
  } catch (error) {
    if (['ENOENT', 'ENOTDIR'].includes((error as NodeJS.ErrnoException).code ?? '')) return undefined;
    throw error;
  }
}

/** Only trying shows whether a folder can be written to. */
async function checkWriting(folder: string): Promise<PrefixCheck> {
  try {
    const probe = await mkdtemp(join(folder, '.vorn-write-probe-'));
    // An empty folder that stays changes nothing about the answer.
    await rm(probe, { recursive: true, force: true }).catch(() => {});
    return { available: true };
  } catch {
    return refused('not-writable');
  }
}
