import { realpath } from 'node:fs/promises';
import { homedir } from 'node:os';
import { basename, dirname, isAbsolute, join, relative, resolve, sep } from 'node:path';
import { setTimeout as delay } from 'node:timers/promises';
import { isFolder } from '@vorn/kernel/files';

/** The path as it counts for comparisons: macOS and Windows take no notice of letter case. */
export const foldPathCase = (path: string): string =>
  ['win32', 'darwin'].includes(process.platform) ? path.toLowerCase() : path;

export const isSameRealPath = (one: string, other: string): boolean => foldPathCase(one) === foldPathCase(other);

/** Whether the path is the folder or lies below it. Both are resolved. */
export function isInside(folder: string, path: string): boolean {
  const way = relative(foldPathCase(folder), foldPathCase(path));
  return way !== '..' && !way.startsWith(`..${sep}`) && !isAbsolute(way);
}

/** The path with its links followed; what does not exist yet lies below its deepest existing folder. */
export async function resolveRealPath(path: string): Promise<string> {
  const absolute = resolve(path);
  try {
    return await realpath(absolute);
  } catch {
    const parent = dirname(absolute);
    return parent === absolute ? absolute : join(await resolveRealPath(parent), basename(absolute));
  }
}

const PROBE_LIMIT_MS = 1500;

/**
 * Whether the folder is there. A disk that does not answer in time counts as gone. On a busy machine no disk answers in
 * time, so the time runs again once a folder has answered that is there for sure.
 */
export async function probeDirectory(path: string): Promise<boolean> {
  const waiting = new AbortController();
  const pause = () => delay(PROBE_LIMIT_MS, undefined, { signal: waiting.signal });
  const limit = pause()
    .then(() => isFolder(homedir()))
    .then(pause)
    .then(
      () => false,
      () => false,
    );
  const isThere = await Promise.race([isFolder(path), limit]);
  waiting.abort();
  return isThere;
}
