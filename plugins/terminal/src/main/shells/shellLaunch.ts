/*
 * Chooses the shells worth trying on a platform, builds the environment they run in, and starts
 * the first one that exists. The candidates come as an ordered list, and the search walks it until
 * a spawn succeeds. Callers pass the built environment in the spawn options; the search itself
 * adds only shell and arguments.
 */
import { win32 } from 'node:path';
import { REPLACE_ONLY_KNOWN, withSettings } from '@vorn/git-client/guard';
import { messageOf, personEnvironment } from '@vorn/kernel';
import type { PtyAdapter, PtyProcess, SpawnOptions } from './PtyAdapter';

type Environment = Readonly<Record<string, string | undefined>>;

export interface ShellCandidate {
  shell: string;
  args: string[];
}

/** The shells to try, in order: plain interactive ones, no login shells. */
export function shellCandidates(platform: NodeJS.Platform, environment: Environment): ShellCandidate[] {
  const names = platform === 'win32' ? windowsShells(environment) : unixShells(environment);
  const shells = names.map((name) => name?.trim()).filter((name) => name !== undefined && name !== '');
  // A Set keeps the place of a name's first occurrence: with SHELL set to /bin/zsh, the later
  // /bin/zsh falls away and the person's choice stays in front.
  return [...new Set(shells)].map((shell) => ({ shell: shell!, args: [] }));
}

const unixShells = ({ SHELL }: Environment) => [SHELL, '/bin/zsh', '/bin/bash', '/bin/sh', 'zsh', 'bash', 'sh'];

function windowsShells(environment: Environment): (string | undefined)[] {
  const systemRoot = environment.SystemRoot ?? environment.SYSTEMROOT ?? 'C:\\Windows';
  const system = (...path: string[]) => win32.join(systemRoot, 'System32', ...path);
  return [
    environment.COMSPEC ?? environment.ComSpec,
    'pwsh.exe',
    system('WindowsPowerShell', 'v1.0', 'powershell.exe'),
    'powershell.exe',
    system('cmd.exe'),
    'cmd.exe',
  ];
}

/**
 * Later entries win, so an inherited TERM=dumb becomes xterm-256color.
 */
export const buildShellEnvironment = (environment: Environment): Record<string, string> => ({
  ...personEnvironment(environment),
  ...withSettings([REPLACE_ONLY_KNOWN], environment),
  TERM: 'xterm-256color',
  COLORTERM: 'truecolor',
  TERM_PROGRAM: 'Vorn Zudovuz',
});

const MISSING_SHELL = /enoent|not found|no such file|posix_spawnp failed/i;

/** Starts the first shell that this machine has. Any other failure than a missing shell ends the search. */
export async function spawnFirstShell(
  adapter: PtyAdapter,
  options: Omit<SpawnOptions, 'shell' | 'args'>,
  candidates: readonly ShellCandidate[],
): Promise<PtyProcess> {
  let lastFailure: unknown;
  for (const candidate of candidates) {
    try {
      return await adapter.spawn({ ...options, ...candidate });
    } catch (error) {
      const cause = error instanceof Error ? messageOf(error.cause, '') : '';
      // The reason may stand only in the cause, so both texts are searched. A failure that matches
      // neither would meet the next shell too.
      if (!MISSING_SHELL.test(`${messageOf(error)} ${cause}`)) throw error;
      lastFailure = error;
    }
  }
  // Without candidates nothing was caught, and the general message is thrown.
  throw lastFailure instanceof Error && lastFailure.message
    ? lastFailure
    : new Error('No supported shell could be started.');
}
