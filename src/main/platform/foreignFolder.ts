import { accessSync, constants, existsSync } from 'node:fs';
import { dirname } from 'node:path';

/** Whether the folder, or the one that would hold it, is closed to the person, as after one start with "sudo". */
export function isForeignFolder(folder: string): boolean {
  if (!existsSync(folder) && dirname(folder) !== folder) return isForeignFolder(dirname(folder));
  try {
    accessSync(folder, constants.R_OK | constants.W_OK | constants.X_OK);
    return false;
  } catch (error) {
    return ['EACCES', 'EPERM'].includes((error as NodeJS.ErrnoException).code ?? '');
  }
}

/** For a terminal: gives the folder, with all that is in it, back to the person. */
export const commandToOwn = (folder: string): string => `sudo chown -R "$USER" '${folder.replaceAll("'", `'\\''`)}'`;
