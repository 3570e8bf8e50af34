import { existsSync, statSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { version } from '../../package.json';

/** The folder that holds `main` and `window` as they were built. */
const builtFolder = dirname(dirname(fileURLToPath(import.meta.url)));

/** Only the packaged program has this file beside it. */
const isPackaged = existsSync(join(builtFolder, 'packaged'));

const rendererRoot = join(builtFolder, 'window');

/** Where this program lies and what it was built as. */
export const installation = {
  version,
  isPackaged,
  rendererRoot,
  /** Changes whenever the window pages are built anew. */
  rendererBuild: String(statSync(join(rendererRoot, 'index.html'), { throwIfNoEntry: false })?.mtimeMs ?? 0),
  /** The files that plugins bring along, of all plugins in one folder. */
  resourcesFolder: join(builtFolder, 'resources'),
};
