import { lstat, realpath, stat } from 'node:fs/promises';
import { join, resolve } from 'node:path';
import { readText } from '@vorn/kernel/files';

/** Git reads these wherever it looks for changes. */
const READ_ON_THE_WAY = ['.gitignore', '.gitattributes'];
/** Git reads these of a repository's data, most of them before it does anything else. */
const READ_FIRST = (
  'HEAD commondir config config.worktree index packed-refs shallow ' +
  'info/attributes info/exclude objects/info/alternates'
).split(' ');

/** The data of the repository that a folder holds, and of the branch that is checked out there. */
async function dataFilesOf(top: string): Promise<string[]> {
  const [, named = '.git'] = /^gitdir: (.*)/.exec(await readText(join(top, '.git'))) ?? [];
  const own = resolve(top, named);
  const shared = resolve(own, (await readText(join(own, 'commondir'))).trim());
  const [, branch = 'HEAD'] = /^ref: (.*)/.exec(await readText(join(own, 'HEAD'))) ?? [];
  return [own, shared].flatMap((data) => [...READ_FIRST, branch].map((name) => join(data, name)));
}

async function hasNoEnd(path: string): Promise<boolean> {
  const entry = await stat(path).catch(() => undefined);
  if (!entry || entry.isDirectory()) return false;
  const place = await realpath(path).catch(() => path);
  return entry.isFIFO() || place.startsWith('/proc/') || (entry.isCharacterDevice() && place !== '/dev/null');
}

/**
 * What git would wait for without end, or read without end, in one of these folders: those from where it starts up to the
 * one that holds the repository.
 */
export async function findEndless(folders: readonly string[]): Promise<string | undefined> {
  const top = folders.at(-1);
  if (top === undefined) return undefined;
  for (const path of await dataFilesOf(top)) if (await hasNoEnd(path)) return path;
  // Links it does not follow here.
  for (const path of folders.flatMap((folder) => READ_ON_THE_WAY.map((name) => join(folder, name)))) {
    if ((await lstat(path).catch(() => undefined))?.isFIFO()) return path;
  }
  return undefined;
}
