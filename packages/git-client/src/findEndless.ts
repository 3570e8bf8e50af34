import { lstat, realpath, stat } from 'node:fs/promises';
import { homedir } from 'node:os';
import { join, resolve } from 'node:path';
import { readText } from '@vorn/kernel/files';
import { list, listAll } from './findLink';

/** Git reads these wherever it looks for changes. */
const READ_ON_THE_WAY = ['.gitignore', '.gitattributes', '.gitmodules', '.mailmap'];
/** Where git reads a repository's data by itself. More lies below only among objects and branches. */
const DATA_FOLDERS = ['.', 'info', 'logs', 'rebase-apply', 'rebase-merge', 'sequencer'];

/** Where the repository that a folder holds keeps what belongs to the folder alone, and what its worktrees share. */
export async function dataOf(top: string): Promise<string[]> {
  const [, named = '.git'] = /^gitdir: (.*)/.exec(await readText(join(top, '.git'))) ?? [];
  const own = resolve(top, named);
  const shared = resolve(own, (await readText(join(own, 'commondir'))).trim());
  return [...new Set([own, shared])];
}

async function hasNoEnd(path: string): Promise<boolean> {
  const place = await realpath(path).catch(() => path);
  // Links within `/proc` lead git elsewhere.
  if ([path, place].some((each) => each.startsWith('/proc/'))) return true;
  const entry = await stat(path).catch(() => undefined);
  return entry !== undefined && (entry.isFIFO() || (entry.isCharacterDevice() && place !== '/dev/null'));
}

/** What has been looked through. That takes long, and a project from elsewhere has its files from the start. */
const known = new Set<string>();

async function findEndlessData(data: string): Promise<string | undefined> {
  if (known.has(data)) return undefined;
  const worktrees = await list(join(data, 'worktrees')).catch(() => []);
  const folders = [...DATA_FOLDERS, ...worktrees.map(({ name }) => join('worktrees', name))];
  const lists = [
    ...['objects', 'refs'].map((name) => listAll(join(data, name))),
    ...folders.map((name) => list(join(data, name))),
  ];
  // In a folder that is closed git finds nothing, either.
  const entries = (await Promise.all(lists.map((each) => each.catch(() => [])))).flat();
  const others = entries.filter((entry) => !entry.isFile() && !entry.isDirectory());
  // Settings can include those of other files.
  const included = (await readText(join(data, 'config'))).matchAll(/(?:^|\])\s*path\s*=\s*"?([^"\n]+)/gim);
  const paths = [
    ...others.map((entry) => join(entry.parentPath, entry.name)),
    ...Array.from(included, ([, path]) => resolve(data, path!.trimEnd())),
  ];
  for (const path of paths) if (await hasNoEnd(path)) return path;
  known.add(data);
  return undefined;
}

/**
 * What git would wait for without end, or read without end, in one of these folders: those from where it starts up to the
 * one that holds the repository.
 */
export async function findEndless(folders: readonly string[]): Promise<string | undefined> {
  const top = folders.at(-1);
  if (top === undefined) return undefined;
  for (const data of await dataOf(top)) {
    const path = await findEndlessData(data);
    if (path !== undefined) return path;
  }
  // Links it does not follow here.
  for (const path of folders.flatMap((folder) => READ_ON_THE_WAY.map((name) => join(folder, name)))) {
    if ((await lstat(path).catch(() => undefined))?.isFIFO()) return path;
  }
  return undefined;
}

const NAMES_FILE = /(cainfo|cert|file|key|path|skiplist|template)$/;

/** What git would read without end because a setting names it, such as `core.attributesFile`. */
export async function findEndlessSetting(
  settings: readonly { key: string; value: string }[],
  top: string,
): Promise<string | undefined> {
  for (const { value } of settings.filter(({ key }) => NAMES_FILE.test(key))) {
    // "%(prefix)" is where git is installed, and from there ".." leads to all else.
    const path = resolve(top, value.replace(/^%\(prefix\)/, '').replace(/^~[^/]*/, homedir()));
    if (await hasNoEnd(path)) return path;
  }
  return undefined;
}
