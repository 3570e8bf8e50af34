import { join, posix } from 'node:path';
import { KernelError } from '@vorn/kernel';

const PLUGIN_ASSETS_PREFIX = 'resources/';

export interface AssetFolders {
  /** The folder that all packaged plugins share; undefined in development. */
  packagedResources?: string;
  /** A plugin's source folder in development. */
  pluginRoot: (pluginId: string) => string | undefined;
}

/** The file behind a path below a plugin's resources. */
export function resolvePluginAsset(folders: AssetFolders, pluginId: string, path: string): string {
  const normalized = posix.normalize(path.replaceAll('\\', '/'));
  if (!normalized.startsWith(PLUGIN_ASSETS_PREFIX)) {
    throw new KernelError('VALIDATION', `Plugin assets live under "${PLUGIN_ASSETS_PREFIX}"; got "${path}".`);
  }
  if (folders.packagedResources !== undefined) {
    return join(folders.packagedResources, normalized.slice(PLUGIN_ASSETS_PREFIX.length));
  }
  const root = folders.pluginRoot(pluginId);
  if (root === undefined) throw new KernelError('UNAVAILABLE', `"${pluginId}" has no asset folder.`);
  return join(root, normalized);
}
