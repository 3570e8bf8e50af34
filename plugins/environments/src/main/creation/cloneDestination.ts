import { existsSync } from 'node:fs';
import { posix, win32 } from 'node:path';

export type CloneDestination = { destinationName: string } | { destinationPrefix: string };

const isCondaRoot = (prefix: string) => ['envs', 'pkgs'].some((name) => existsSync(posix.join(prefix, name)));

/** Where a clone goes: beside its source, or into the folder of environments of the conda that is the source. */
export function cloneDestination(
  sourcePrefix: string | undefined,
  name: string,
  isRoot: (prefix: string) => boolean = isCondaRoot,
): CloneDestination {
  const anywhere = { destinationName: name };
  if (sourcePrefix === undefined) return anywhere;
  const path = /^(?:[a-z]:[\\/]|\\\\)/i.test(sourcePrefix) ? win32 : posix;
  const prefix = path.normalize(sourcePrefix).replace(/[\\/]+$/, '');
  const parent = path.dirname(prefix);
  if (prefix === '' || prefix === parent) return anywhere;
  if (isRoot(prefix)) return { destinationPrefix: path.join(prefix, 'envs', name) };
  return path.basename(parent) === 'envs' ? { destinationPrefix: path.join(parent, name) } : anywhere;
}
