import { readdir } from 'node:fs/promises';
import { basename, dirname, join } from 'node:path';
import { anySignal } from '@vorn/kernel';
import { ANSWER_LIMIT_MS, git } from '../git';
import { realPath, UNREADABLE } from './paths';
import type { Target } from './paths';

/** What is left out where no repository says what to ignore. */
const SKIPPED_FOLDERS = new Set(['node_modules', '.venv', '__pycache__', 'dist', 'target']);

/** They stand in a repository so that there is a folder for what it ignores. */
const PLACEHOLDERS = new Set(['.gitignore', '.gitkeep', '.keep']);

/** How git ends where there is no repository. */
const NO_REPOSITORY = 128;

type ProjectFiles = {
  files: string[];
  /** The other files, and the folders of which none is among them. Their names end with a slash. */
  leftOut: () => Promise<string[]>;
};

/**
 * The files below a folder, with paths from there. What the repository ignores is left out, unless the folder holds nothing
 * else: who names such a one wants to know what is in it.
 */
export async function listProjectFiles({ path, name }: Target, signal: AbortSignal): Promise<ProjectFiles> {
  const known = await listByGit(path, signal);
  if (known?.some((file) => !PLACEHOLDERS.has(basename(file)))) {
    return { files: known, leftOut: () => listIgnored(path, signal) };
  }
  const isLeftOut = known ? name !== '.' : name.split('/').some((part) => SKIPPED_FOLDERS.has(part));
  return listFolder(path, isLeftOut ? new Set() : SKIPPED_FOLDERS, signal);
}

/** Undefined where git does not answer. */
async function listByGit(folder: string, signal: AbortSignal): Promise<string[] | undefined> {
  try {
    const asked = ['ls-files', '-z', '-t', '--cached', '--deleted', '--others', '--exclude-standard'];
    const limited = anySignal(signal, AbortSignal.timeout(ANSWER_LIMIT_MS));
    const entries = (await git(asked, folder, { signal: limited })).split('\0').slice(0, -1);
    // Git also lists what is deleted, until that is committed, and what a sparse checkout leaves out. It marks both.
    const gone = new Set(entries.flatMap((entry) => (/^[RS] /.test(entry) ? entry.slice(2) : [])));
    return [...new Set(entries.map((entry) => entry.slice(2)))].filter((path) => !gone.has(path));
  } catch (error) {
    if (signal.aborted) throw error;
    return undefined;
  }
}

async function listIgnored(folder: string, signal: AbortSignal): Promise<string[]> {
  const asked = ['ls-files', '-z', '--others', '--ignored', '--exclude-standard', '--directory'];
  return (await git(asked, folder, { signal })).split('\0').slice(0, -1);
}

/** Where links lead that lie, or may lie, in place of folders that git still knows. `git grep` goes on there. */
export async function placesBehindLinks(folder: string): Promise<string[]> {
  const listed = await git(['ls-files', '-z', ':/'], folder).catch((error: { code?: unknown }) =>
    error.code === NO_REPOSITORY ? '' : undefined,
  );
  // Where git is refused it may go anywhere.
  if (listed === undefined) return [UNREADABLE];
  const root = realPath(folder);
  const known = new Set(listed.split('\0').map((file) => join(root, dirname(file))));
  return [...known].map(realPath).filter((place) => !known.has(place) || place.includes(UNREADABLE));
}

async function listFolder(root: string, skipped: ReadonlySet<string>, signal: AbortSignal): Promise<ProjectFiles> {
  const files: string[] = [];
  const leftOut: string[] = [];
  const folders = [''];
  // Those that are found on the way come last.
  for (const folder of folders) {
    signal.throwIfAborted();
    const entries = await readdir(join(root, folder), { withFileTypes: true }).catch((error: unknown) => {
      if (!folder) throw error;
      return [];
    });
    for (const entry of entries) {
      const path = join(folder, entry.name);
      if (entry.isFile() || entry.isSymbolicLink()) files.push(path);
      else if (!entry.isDirectory() || entry.name === '.git') continue;
      else if (skipped.has(entry.name)) leftOut.push(`${path}/`);
      else folders.push(path);
    }
  }
  return { files, leftOut: async () => leftOut };
}
