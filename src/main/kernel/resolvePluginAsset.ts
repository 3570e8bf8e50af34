import { join, posix } from 'node:path';
import { KernelError } from '@vorn/kernel';

const PLUGIN_ASSETS_PREFIX = 'resources/';

/** The file behind a path below `resources/`. All plugins share the folder. */
export function resolvePluginAsset(resourcesFolder: string, path: string): string {
  const normalized = posix.normalize(path.replaceAll('\\', '/'));
  if (!normalized.startsWith(PLUGIN_ASSETS_PREFIX)) {
    throw new KernelError('VALIDATION', `Plugin assets live under "${PLUGIN_ASSETS_PREFIX}"; got "${path}".`);
  }
  return join(resourcesFolder, normalized.slice(PLUGIN_ASSETS_PREFIX.length));
}
