import { createHash } from 'node:crypto';
import { dirname, join } from 'node:path';
import { findUserConfigFile } from './configFile';
import { inMainWorktree } from './mainWorktree';

export type ConfigPlace = { folder: string; file: string };

/** The configuration that a person gave the agent for all projects. */
export function userPlace(environment: NodeJS.ProcessEnv): ConfigPlace {
  const file = findUserConfigFile(environment);
  return { folder: dirname(file), file };
}

/**
 * The configuration for one project. It lies with the user's own and not in the project: whoever opens a project of
 * somebody else must not run that person's programs. The worktrees of a repository share it.
 */
export function projectPlace(environment: NodeJS.ProcessEnv, directory: string): ConfigPlace {
  const name = createHash('sha256').update(inMainWorktree(directory)).digest('hex').slice(0, 24);
  const folder = join(userPlace(environment).folder, 'projects', name);
  return { folder, file: join(folder, 'vorn.jsonc') };
}
