/*
 * Asks the version control implementation for the state of the working directory and translates it
 * into the plugin's own status words. The paths it gets count from the repository's top, so they
 * are cut down to those below the folder before they are handed on.
 */
import { existsSync } from 'node:fs';
import { realpath } from 'node:fs/promises';
import { dirname, join, relative, sep } from 'node:path';
import type { GitStatus } from '@vorn/git-client';
import type { PluginSdk } from '@vorn/kernel';
import { vcsPoint } from '@vorn/plugin-work-sessions/contracts';
import type { FileGitStatus, FileGitStatusEntry } from '../../contracts';

const STATUSES: Record<string, FileGitStatus> = {
  New: 'added',
  Copied: 'added',
  Modified: 'modified',
  Conflicted: 'conflicted',
  Deleted: 'deleted',
  Renamed: 'renamed',
  Untracked: 'untracked',
};

function findRepositoryTop(folder: string): string {
  // A .git that is a file, as in a linked worktree, ends the search as well as a folder does.
  if (existsSync(join(folder, '.git'))) return folder;
  const parent = dirname(folder);
  return parent === folder ? folder : findRepositoryTop(parent);
}

/** The changes below a folder by paths that count from it. Null without version control. */
export async function readGitStatus(sdk: PluginSdk, folder: string): Promise<FileGitStatusEntry[] | null> {
  const vcs = sdk.extensions.exclusive(vcsPoint).winner?.implementation;
  const status = (await vcs?.status(folder)) as GitStatus | null | undefined;
  if (!status) return null;
  // Git counts from the top of the repository.
  const real = await realpath(folder);
  const way = relative(findRepositoryTop(real), real).replaceAll(sep, '/');
  // For /r/apps/web in the repository /r the prefix is apps/web/, so apps/web/a.ts becomes a.ts.
  // At the top it is empty and lets every path through unchanged.
  const prefix = way && `${way}/`;
  return status.workingDirectory.files.flatMap(({ path, status: { kind } }) => {
    const known = STATUSES[kind];
    return known && path.startsWith(prefix) ? [{ path: path.slice(prefix.length), status: known }] : [];
  });
}
