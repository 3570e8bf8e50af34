import { readdir } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { anySignal } from '@vorn/kernel';
import { ANSWER_LIMIT_MS, git } from '../git';
import { realPath, UNREADABLE } from './paths';

const SKIPPED_FOLDERS = new Set(['.git', 'node_modules', '.venv', '__pycache__', 'dist', 'target']);

/** How git ends where there is no repository. */
const NO_REPOSITORY = 128;

/** The files below a folder, with paths from there; what the repository ignores is left out. */
export async function listProjectFiles(folder: string, signal: AbortSignal): Promise<string[]> {
  try {
    const asked = ['ls-files', '-z', '-t', '--cached', '--deleted', '--others', '--exclude-standard'];
    const limited = anySignal(signal, AbortSignal.timeout(ANSWER_LIMIT_MS));
    const entries = (await git(asked, folder, { signal: limited })).split('\0').slice(0, -1);
    // Git also lists what is deleted, until that is committed, and what a sparse checkout leaves out. It marks both.
    const gone = new Set(entries.flatMap((entry) => (/^[RS] /.test(entry) ? entry.slice(2) : [])));
    return [...new Set(entries.map((entry) => entry.slice(2)))].filter((path) => !gone.has(path));
  } catch (error) {
    if (signal.aborted) throw error;
    return listFolder(folder, '', signal);
  }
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

async function listFolder(root: string, folder: string, signal: AbortSignal): Promise<string[]> {
  signal.throwIfAborted();
  const entries = await readdir(join(root, folder), { withFileTypes: true }).catch(() => []);
  const files: string[] = [];
  for (const entry of entries) {
    const path = join(folder, entry.name);
    if (entry.isFile()) files.push(path);
    else if (entry.isDirectory() && !SKIPPED_FOLDERS.has(entry.name))
      files.push(...(await listFolder(root, path, signal)));
  }
  return files;
}
