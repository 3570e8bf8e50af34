import { readFile, stat } from 'node:fs/promises';
import { basename, join } from 'node:path';
import type { GitClient } from '@vorn/git-client';

/** Folders and files that tools make anew from what git knows. */
const MADE_ANEW = new Set(
  [
    'node_modules bower_components .yarn .pnpm-store vendor Pods .bundle deps',
    'dist build out target bin obj _build .output coverage .nyc_output DerivedData',
    '.next .nuxt .svelte-kit .astro .angular .vite .turbo .parcel-cache .cache .gradle .dart_tool .terraform',
    '.venv venv __pycache__ .pytest_cache .mypy_cache .ruff_cache .tox .nox .eggs .ipynb_checkpoints',
    'tmp .DS_Store Thumbs.db .eslintcache .stylelintcache next-env.d.ts',
  ].flatMap((names) => names.split(' ')),
);
const MADE_ANEW_ENDING = /\.(pyc|pyo|o|class|tsbuildinfo|egg-info)$/;

const isMadeAnew = (path: string) =>
  path.split('/').some((name) => MADE_ANEW.has(name)) || MADE_ANEW_ENDING.test(basename(path));

const COMPARED_BYTES = 10_000_000;

async function hasSameContent(path: string, other: string): Promise<boolean> {
  const [one, two] = await Promise.all([stat(path), stat(other)]);
  if (!one.isFile() || !two.isFile() || one.size !== two.size || one.size > COMPARED_BYTES) return false;
  const [text, otherText] = await Promise.all([readFile(path), readFile(other)]);
  return text.equals(otherText);
}

/**
 * Whether git ignores something in the worktree that exists nowhere else, such as a `.env` or data. Git knows nothing of
 * its content, so it would be lost with the folder.
 */
export async function hasOwnIgnoredFiles(client: GitClient, worktree: string, mainRoot: string): Promise<boolean> {
  // Git refuses to list them where the person's settings hide untracked files.
  const args = ['--no-optional-locks', 'status', '--untracked-files=normal', '--ignored=matching', '--porcelain', '-z'];
  const { stdout } = await client.exec(args, 'listIgnored', { cwd: worktree });
  const ignored = stdout.split('\0').flatMap((entry) => (entry.startsWith('!! ') ? [entry.slice(3)] : []));
  for (const path of ignored) {
    if (isMadeAnew(path)) continue;
    if (!(await hasSameContent(join(worktree, path), join(mainRoot, path)).catch(() => false))) return true;
  }
  return false;
}
