/*
 * Tells what kind of repository a folder holds, finds the git folder its worktrees share, and
 * starts new repositories. Classifying checks the disk first, then reads one git answer, and other
 * failures to run git are thrown on.
 */
import { stat } from 'node:fs/promises';
import { resolve } from 'node:path';
import { GitExecError } from './errors';
import { getGlobalConfigValue } from './refs';
import type { GitRunner } from './runner';

export type RepositoryKind =
  | { kind: 'missing' }
  | { kind: 'bare' }
  | { kind: 'regular'; topLevelWorkingDirectory: string; gitDir: string }
  /** Git refuses the folder because somebody else owns it. */
  | { kind: 'unsafe'; path: string };

export async function getRepositoryType(run: GitRunner, path: string): Promise<RepositoryKind> {
  const isFolder = await stat(path).then(
    (entry) => entry.isDirectory(),
    () => false,
  );
  if (!isFolder) return { kind: 'missing' };
  try {
    // Exit code 128 counts as success here, so that a refusal comes back with its stderr to be
    // read below instead of being thrown.
    const { exitCode, stdout, stderr } = await run(
      ['rev-parse', '--is-bare-repository', '--show-cdup', '--git-dir'],
      'getRepositoryType',
      { cwd: path, successExitCodes: new Set([0, 128]) },
    );
    if (exitCode === 0) {
      if (stdout.startsWith('true\n')) return { kind: 'bare' };
      // At the top level the way up is an empty line, hence the tests against undefined: in /r,
      // "false\n\n.git\n" gives /r and /r/.git.
      const [, , wayUp, gitDir] = /^(true|false)\n(.*)\n([\s\S]*)\n$/.exec(stdout) ?? [];
      if (wayUp !== undefined && gitDir !== undefined) {
        return { kind: 'regular', topLevelWorkingDirectory: resolve(path, wayUp), gitDir: resolve(path, gitDir) };
      }
    }
    const refused = /fatal: detected dubious ownership in repository at '(.+)'/.exec(stderr)?.[1];
    return refused ? { kind: 'unsafe', path: refused } : { kind: 'missing' };
  } catch (error) {
    // Starting a process also fails with ENOENT when its working folder has vanished since the
    // stat.
    if (error instanceof GitExecError && error.code === 'ENOENT') return { kind: 'missing' };
    throw error;
  }
}

/** The git folder that all worktrees of a repository share. */
export async function getGitCommonDir(run: GitRunner, cwd: string): Promise<string> {
  const { stdout } = await run(['rev-parse', '--git-common-dir'], 'getGitCommonDir', { cwd });
  return resolve(cwd, stdout.trim());
}

export async function initRepository(run: GitRunner, cwd: string): Promise<void> {
  // Only an unset key gives null and so "main".
  const branch = (await getGlobalConfigValue(run, 'init.defaultBranch')) ?? 'main';
  await run(['-c', `init.defaultBranch=${branch}`, 'init'], 'initRepository', { cwd });
}
