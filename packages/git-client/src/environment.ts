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

/** Environment variables. On Windows `Path` and `PATH` are one, kept under the spelling first seen. */
export class EnvMap extends Map<string, string | undefined> {
  readonly #spellings = new Map<string, string>();

  constructor(
    entries: Iterable<readonly [string, string | undefined]> = [],
    readonly ignoresCase = isWindows,
  ) {
    super();
    for (const [name, value] of entries) this.set(name, value);
  }

  override get [Symbol.toStringTag](): string {
    return 'EnvMap';
  }

  override get(name: string): string | undefined {
    return super.get(this.#spellingOf(name));
  }

  override has(name: string): boolean {
    return super.has(this.#spellingOf(name));
  }

  override set(name: string, value: string | undefined): this {
    const spelling = this.#spellingOf(name);
    this.#spellings.set(this.#keyOf(name), spelling);
    return super.set(spelling, value);
  }

  override delete(name: string): boolean {
    const spelling = this.#spellingOf(name);
    this.#spellings.delete(this.#keyOf(name));
    return super.delete(spelling);
  }

  override clear(): void {
    this.#spellings.clear();
    super.clear();
  }

  #keyOf(name: string): string {
    return this.ignoresCase ? name.toUpperCase() : name;
  }

  #spellingOf(name: string): string {
    return this.#spellings.get(this.#keyOf(name)) ?? name;
  }
}

/** The environment of one command. Later variables win; one whose value is undefined is removed. */
export function mergeGitEnvironment(
  clientEnv: GitEnvironment,
  callEnv: GitEnvironment = {},
  base: GitEnvironment = process.env,
): Record<string, string> {
  const merged = new EnvMap([base, DEFAULTS, clientEnv, callEnv].flatMap((variables) => Object.entries(variables)));
  return Object.fromEntries([...merged].filter((entry): entry is [string, string] => entry[1] !== undefined));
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
