// What main code asks the disk again and again. A path that cannot be looked at counts as missing.
import { access, readFile, stat } from 'node:fs/promises';

export const exists = (path: string): Promise<boolean> =>
  access(path).then(
    () => true,
    () => false,
  );

/** Also a link to a file. */
export const isFile = (path: string): Promise<boolean> =>
  stat(path).then(
    (entry) => entry.isFile(),
    () => false,
  );

/** Also a link to a folder. */
export const isFolder = (path: string): Promise<boolean> =>
  stat(path).then(
    (entry) => entry.isDirectory(),
    () => false,
  );

/** What a file holds; nothing where there is none. A pipe is none: it would be waited for without end. */
export const readText = async (path: string): Promise<string> =>
  (await isFile(path)) ? readFile(path, 'utf8').catch(() => '') : '';
