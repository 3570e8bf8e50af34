import { readFile, realpath, stat } from 'node:fs/promises';
import { dirname, extname, relative, resolve } from 'node:path';

const TYPES: Readonly<Record<string, string>> = {
  '.png': 'image/png',
  '.jpg': 'image/jpeg',
  '.jpeg': 'image/jpeg',
  '.gif': 'image/gif',
  '.webp': 'image/webp',
  '.svg': 'image/svg+xml',
};
const LARGEST = 20 * 1024 * 1024;

/**
 * A picture that a notebook names, as a data URL. Any program may have written the notebook, so nothing is read outside its
 * own folder and that of the workspace.
 */
export async function readPicture(notebookPath: string, path: string, workspace?: string): Promise<string | null> {
  const type = TYPES[extname(path).toLowerCase()];
  const folder = dirname(notebookPath);
  const file = await realpath(resolve(folder, path));
  const tops = await Promise.all([folder, workspace ?? folder].map((top) => realpath(top)));
  const isInside = tops.some((top) => !/^(\.\.|\/)/.test(relative(top, file)));
  const information = await stat(file);
  if (!type || !isInside || !information.isFile() || information.size > LARGEST) return null;
  return `data:${type};base64,${await readFile(file, 'base64')}`;
}
