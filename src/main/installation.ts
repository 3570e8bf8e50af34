import { existsSync, statSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { version } from '../../package.json';

/** The folder that holds `main` and `window` as they were built. */
const builtFolder = dirname(dirname(fileURLToPath(import.meta.url)));

/** Only the packaged program has this file beside it. */
const isPackaged = existsSync(join(builtFolder, 'packaged'));

const rendererRoot = join(builtFolder, 'window');

const DEVELOPMENT_PLUGIN_FOLDERS: Record<string, string> = {
  'vorn.core': 'core',
  'vorn.terminal': 'terminal',
  'vorn.notebook': 'notebook',
  'vorn.environments': 'environments',
};

/** Where this program lies and what it was built as. */
export const installation = {
  version,
  isPackaged,
  rendererRoot,
  /** Changes whenever the window pages are built anew. */
  rendererBuild: String(statSync(join(rendererRoot, 'index.html'), { throwIfNoEntry: false })?.mtimeMs ?? 0),
  assets: {
    packagedResources: isPackaged ? join(builtFolder, 'resources') : undefined,
    pluginRoot: (pluginId: string): string | undefined => {
      const folder = DEVELOPMENT_PLUGIN_FOLDERS[pluginId];
      return folder && join(dirname(builtFolder), 'plugins', folder);
    },
  },
};
