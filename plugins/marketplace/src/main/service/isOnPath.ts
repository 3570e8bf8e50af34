import { accessSync, constants, statSync } from 'node:fs';
import { delimiter, join } from 'node:path';

/** Whether a program of this name would be found. On Windows its name has an ending that nobody types. */
export function isOnPath(command: string, { PATH = '', PATHEXT = '' }: NodeJS.ProcessEnv = process.env): boolean {
  const endings = ['', ...PATHEXT.split(';').filter(Boolean)];
  const folders = PATH.split(delimiter).filter(Boolean);
  return folders.some((folder) => endings.some((ending) => isProgram(join(folder, command + ending))));
}

function isProgram(path: string): boolean {
  try {
    accessSync(path, constants.X_OK);
    return statSync(path).isFile();
  } catch {
    return false;
  }
}
