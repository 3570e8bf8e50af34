import { homedir } from 'node:os';
import { isAbsolute } from 'node:path';
import { NOTEBOOK_ENV_VARS } from '../../contracts';

interface SocketPathOptions {
  environment?: NodeJS.ProcessEnv;
  platform?: NodeJS.Platform;
  home?: string;
  channel?: string;
}

/** The endpoint that a person chose for a runtime of their own. */
export const customSocketPath = (environment: NodeJS.ProcessEnv = process.env): string | undefined =>
  environment[NOTEBOOK_ENV_VARS.socketPath]?.trim() || undefined;

/** Where the notebook runtime of this user and release channel listens. */
export function runtimedSocketPath({
  environment = process.env,
  platform = process.platform,
  home = homedir(),
  channel = 'stable',
}: SocketPathOptions = {}): string {
  const custom = customSocketPath(environment);
  if (custom) return custom;
  const isStable = channel === 'stable';
  if (platform === 'win32') return `\\\\.\\pipe\\runtimed${isStable ? '' : '-nightly'}`;
  const { XDG_CACHE_HOME: cacheHome = '' } = environment;
  const cache = platform === 'darwin' ? `${home}/Library/Caches` : isAbsolute(cacheHome) ? cacheHome : `${home}/.cache`;
  return `${cache}/${isStable ? 'runt' : 'runt-nightly'}/runtimed.sock`;
}
