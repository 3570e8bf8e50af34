import { spawnSync } from 'node:child_process';
import { accessSync, constants, statSync } from 'node:fs';
import { delimiter, join, resolve } from 'node:path';
import { GitNotDetectedError } from './errors';

export type GitEnvironment = Record<string, string | undefined>;

const isWindows = process.platform === 'win32';

/**
 * Git never asks at a terminal that nobody sees, and speaks English, because its failures are recognised by their
 * words. `LANGUAGE` alone leaves the user's character set as it is.
 */
const DEFAULTS: GitEnvironment = { TERM: 'dumb', GIT_TERMINAL_PROMPT: '0', LANGUAGE: 'en' };

/** Variables of which later ones win. On Windows `Path` and `PATH` are one, kept under the spelling first seen. */
class EnvironmentVariables {
  readonly #entries = new Map<string, [name: string, value: string | undefined]>();

  add(variables: GitEnvironment): this {
    for (const [name, value] of Object.entries(variables)) {
      const key = isWindows ? name.toUpperCase() : name;
      this.#entries.set(key, [this.#entries.get(key)?.[0] ?? name, value]);
    }
    return this;
  }

  toRecord(): Record<string, string> {
    return Object.fromEntries(
      [...this.#entries.values()].filter((entry): entry is [string, string] => entry[1] !== undefined),
    );
  }
}

/** The environment of one command. A variable whose value is undefined is removed from it. */
export function mergeGitEnvironment(
  clientEnvironment: GitEnvironment,
  callEnvironment: GitEnvironment = {},
  base: GitEnvironment = process.env,
): Record<string, string> {
  return new EnvironmentVariables().add(base).add(DEFAULTS).add(clientEnvironment).add(callEnvironment).toRecord();
}

function findOnPath(searchPath: string): string | undefined {
  const names = isWindows ? ['git.exe', 'git.cmd', 'git.bat'] : ['git'];
  return searchPath
    .split(delimiter)
    .filter((folder) => folder !== '')
    .flatMap((folder) => names.map((name) => join(folder, name)))
    .find((file) => {
      try {
        accessSync(file, constants.X_OK);
        return statSync(file).isFile();
      } catch {
        return false;
      }
    });
}

/** On macOS `/usr/bin/git` is there without git, and works only with the developer tools. */
const macDeveloperToolsMissing = () => spawnSync('xcode-select', ['-p'], { stdio: 'ignore' }).status === 2;

export function resolveGitExecutable(
  gitPath: string | undefined,
  environment: Record<string, string>,
  developerToolsMissing: () => boolean = macDeveloperToolsMissing,
): string {
  if (gitPath) return gitPath;
  if (environment.LOCAL_GIT_DIRECTORY) {
    return resolve(environment.LOCAL_GIT_DIRECTORY, ...(isWindows ? ['cmd', 'git.exe'] : ['bin', 'git']));
  }
  const found = findOnPath(environment.PATH ?? process.env.PATH ?? '');
  if (!found || (process.platform === 'darwin' && found === '/usr/bin/git' && developerToolsMissing())) {
    throw new GitNotDetectedError();
  }
  return found;
}
