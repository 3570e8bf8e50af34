import { realpath } from 'node:fs/promises';
import { basename, dirname, isAbsolute, join, relative, sep } from 'node:path';

/** Whether a path lies below the folder, by their texts alone. */
export function isBelow(path: string, folder: string): boolean {
  const way = relative(folder, path);
  return way !== '' && way !== '..' && !way.startsWith(`..${sep}`) && !isAbsolute(way);
}

/** Where a path really lies, whatever links lead there. What it names may be gone, or a link itself. */
export async function placeOf(path: string): Promise<string> {
  const folder = dirname(path);
  return folder === path ? path : join(await realpath(folder).catch(() => placeOf(folder)), basename(path));
}

/** Whether a file really lies below the folder, whatever links lead to either. */
export async function isInside(path: string, folder: string): Promise<boolean> {
  return isBelow(await realpath(path), await realpath(folder));
}
