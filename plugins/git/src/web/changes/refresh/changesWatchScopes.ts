import {
  type FileWatchFilterOptions,
  lastPathSegment,
  pathGlob,
  toSlashPath,
} from '@vorn/plugin-work-sessions/contracts';
import type { RepositoryKind } from '../../../contracts';

/** Files in git's own folder that come and go without a change to what is committed or staged. */
const GIT_NOISE = [
  '**/.git/**/*.lock',
  '**/.git/**/FETCH_HEAD',
  '**/.git/**/fsmonitor--daemon/**',
  '**/*.watchman-cookie-*',
];

/** The files whose changes may change a folder's diff: those of its working tree, and what git notes beside it. */
export function changesWatchScopes(
  directory: string,
  repository: RepositoryKind | undefined,
): FileWatchFilterOptions[] {
  const isKnown = repository?.kind === 'regular';
  const top = isKnown ? repository.topLevelWorkingDirectory : directory;
  const copies = `${pathGlob(top)}/.vorn/worktrees/**`;
  return [
    { includes: [pathGlob(top, { withContents: true })], excludes: ['**/.git/**', '**/.watchman-cookie-*', copies] },
    { includes: isKnown ? [gitFolderGlob(top, repository.gitDir)] : anyGitFolder(directory), excludes: GIT_NOISE },
  ];
}

/** What lies directly in git's folder, such as `HEAD` and `index`, and the log that gets a commit only once it is signed. */
const TELLING = '{*,logs/HEAD}';

const worktreeGlob = (name: string) => `**/.git/worktrees/${pathGlob(name)}/${TELLING}`;
const anyGitFolder = (directory: string) => [
  `${pathGlob(directory)}/.git/${TELLING}`,
  worktreeGlob(lastPathSegment(directory)),
];

function gitFolderGlob(top: string, gitDir: string): string {
  if (lastPathSegment(gitDir) === '.git') return `${pathGlob(top)}/.git/${TELLING}`;
  const worktree = /\/\.git\/worktrees\/([^/]+)\/*$/.exec(toSlashPath(gitDir))?.[1];
  return worktree ? worktreeGlob(worktree) : `${pathGlob(gitDir)}/${TELLING}`;
}
