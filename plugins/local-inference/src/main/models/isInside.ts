import { realpath } from 'node:fs/promises';
import { isAbsolute, relative, sep } from 'node:path';

/** Whether a path lies below the folder, by their texts alone. */
export function isBelow(path: string, folder: string): boolean {
  const way = relative(folder, path);
  return way !== '' && way !== '..' && !way.startsWith(`..${sep}`) && !isAbsolute(way);
}

/** Whether a file really lies below the folder, whatever links lead to either. */
export async function isInside(path: string, folder: string): Promise<boolean> {
  return isBelow(await realpath(path), await realpath(folder));
}
