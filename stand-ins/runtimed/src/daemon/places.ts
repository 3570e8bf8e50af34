import { homedir } from 'node:os';
import { isAbsolute, join } from 'node:path';

const folderFrom = (variable: string, otherwise: string) => {
  const set = process.env[variable];
  return set && isAbsolute(set) ? set : join(homedir(), otherwise);
};

/** Where clients look for the daemon. */
export const defaultSocketPath = () => join(folderFrom('XDG_CACHE_HOME', '.cache'), 'runt/runtimed.sock');

/** Where notebooks are kept with their unsaved changes: not in the cache, which people empty. */
export const defaultDataFolder = () => join(folderFrom('XDG_DATA_HOME', '.local/share'), 'runt');
