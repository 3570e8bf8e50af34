import { access } from 'node:fs/promises';
import { homedir } from 'node:os';
import { dirname, join } from 'node:path';

export const exists = (path: string): Promise<boolean> =>
  access(path).then(
    () => true,
    () => false,
  );

/** The folder and those above it, up to the repository's top. The home folder belongs to no project. */
export async function projectFolders(folder: string, home = homedir()): Promise<string[]> {
  const folders: string[] = [];
  for (let current = folder; current !== home; current = dirname(current)) {
    folders.push(current);
    if (current === dirname(current) || (await exists(join(current, '.git')))) break;
  }
  return folders;
}
