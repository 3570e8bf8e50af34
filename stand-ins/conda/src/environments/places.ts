import { mkdir, readdir, readFile, stat } from 'node:fs/promises';
import { homedir } from 'node:os';
import { dirname, join, resolve } from 'node:path';
import { replaceFile } from '@vorn/kernel/files';
import type { BridgeTarget } from '@vorn/plugin-environments/bridge';
import { RequestFailure } from '../failures';

const OWN_FOLDER = join(homedir(), '.vorn-zudovuz');

/** The base environment. What the person has of conda lies elsewhere and is never touched. */
export const BASE = join(OWN_FOLDER, 'sample-conda');
export const ENVS = join(BASE, 'envs');
/** Environments that the program made for itself. People do not see them. */
const RUNTIME_ENVS = join(OWN_FOLDER, 'conda/envs');
/** The folders of environments that were made elsewhere. */
const ELSEWHERE = join(BASE, 'environments.txt');

/** Stands in each environment that was made here. */
const MARK = 'conda-meta/sample-conda';

export async function markEnvironment(prefix: string): Promise<void> {
  await mkdir(join(prefix, 'conda-meta'), { recursive: true });
  await replaceFile(join(prefix, MARK), '');
}

export async function isEnvironment(prefix: string): Promise<boolean> {
  return stat(join(prefix, MARK)).then(
    () => true,
    () => false,
  );
}

/** Where an environment lies or would lie. */
export function placeOf(target: BridgeTarget): string {
  if ('prefix' in target) return resolve(target.prefix);
  if (!/^[A-Za-z\d][\w.-]*$/.test(target.name)) {
    throw new RequestFailure(`Invalid environment name: '${target.name}'`, 'conda:validation');
  }
  return target.name === 'base' ? BASE : join(ENVS, target.name);
}

export async function requireEnvironment(target: BridgeTarget): Promise<string> {
  const prefix = placeOf(target);
  if (await isEnvironment(prefix)) return prefix;
  throw new RequestFailure(`Not a conda environment: ${prefix}`, 'conda:environment:not-found');
}

/** Where a new environment goes. A folder that holds anything is somebody's. */
export async function requireFreePlace(target: BridgeTarget): Promise<string> {
  const prefix = placeOf(target);
  const names = await readdir(prefix).catch((error: NodeJS.ErrnoException) => (error.code === 'ENOENT' ? [] : ['?']));
  if (names.length > 0) throw new RequestFailure(`prefix already exists: ${prefix}`);
  return prefix;
}

export async function listEnvironments(): Promise<{ name: string; prefix: string }[]> {
  const names = (await readdir(ENVS).catch(() => [])).toSorted((a, b) => a.localeCompare(b, 'en'));
  const named = names.map((name) => ({ name, prefix: join(ENVS, name) }));
  const elsewhere = (await readElsewhere()).map((prefix) => ({ name: '', prefix }));
  const all = [{ name: '', prefix: BASE }, ...named, ...elsewhere];
  const exist = await Promise.all(all.map(({ prefix }) => isEnvironment(prefix)));
  return all.filter((_, index) => exist[index]);
}

/** Lets an environment that has no name be found again. */
export async function rememberPlace(prefix: string): Promise<void> {
  if (prefix === BASE || [ENVS, RUNTIME_ENVS].includes(dirname(prefix))) return;
  const known = await readElsewhere();
  if (!known.includes(prefix)) await replaceFile(ELSEWHERE, [...known, prefix].map((line) => `${line}\n`).join(''));
}

async function readElsewhere(): Promise<string[]> {
  const text = await readFile(ELSEWHERE, 'utf8').catch(() => '');
  return text.split('\n').filter(Boolean);
}
