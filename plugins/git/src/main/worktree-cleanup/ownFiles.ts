import { stat } from 'node:fs/promises';
import { basename, dirname, join } from 'node:path';
import type { GitClient } from '@vorn/git-client';
import { exists, readSmallFile } from '@vorn/kernel/files';

/** Folders and files that tools make anew from what git knows. */
const MADE_ANEW = new Set(
  [
    'node_modules bower_components .yarn .pnpm-store Pods .bundle',
    'dist build out target obj _build .output coverage .nyc_output DerivedData',
    '.next .nuxt .svelte-kit .astro .angular .vite .turbo .parcel-cache .cache .gradle .dart_tool .terraform',
    '.venv venv __pycache__ .pytest_cache .mypy_cache .ruff_cache .tox .nox .eggs .ipynb_checkpoints',
    '.DS_Store Thumbs.db .eslintcache .stylelintcache next-env.d.ts',
  ].flatMap((names) => names.split(' ')),
);
const MADE_ANEW_ENDING = /\.(pyc|pyo|o|class|tsbuildinfo|egg-info)$/;

/** People work in a folder that has files in git, unless its name has a dot: then a tool keeps it. */
function isMadeAnew(path: string, inGit: ReadonlySet<string>): boolean {
  const names = path.split('/');
  const isOfTool = (name: string, index: number) =>
    MADE_ANEW.has(name) && (name.startsWith('.') || !inGit.has(names.slice(0, index + 1).join('/')));
  return names.some(isOfTool) || MADE_ANEW_ENDING.test(basename(path));
}

const COMPARED_BYTES = 10_000_000;

/** Fails where one is no file, or a large one. */
async function hasSameContent(path: string, other: string): Promise<boolean> {
  const [one, two] = await Promise.all([stat(path), stat(other)]);
  if (one.size !== two.size) return false;
  const read = (file: string) => readSmallFile(file, COMPARED_BYTES);
  const [text, otherText] = await Promise.all([read(path), read(other)]);
  return text.equals(otherText);
}

function foldersOf(files: readonly string[]): Set<string> {
  const folders = new Set<string>();
  for (const file of files) {
    for (let folder = dirname(file); folder !== '.' && !folders.has(folder); folder = dirname(folder)) {
      folders.add(folder);
    }
  }
  return folders;
}

/**
 * Whether a worktree, or a submodule in one, has something that exists nowhere else: a change, also where git was told not
 * to look for any, or what git ignores, such as a `.env` or data.
 */
export async function hasOwnFiles(client: GitClient, cwd: string, main: string): Promise<boolean> {
  const list = async (...args: string[]) => {
    const { stdout } = await client.exec(['--no-optional-locks', ...args, '-z'], 'listOwnFiles', { cwd });
    return stdout.split('\0').filter((entry) => entry !== '');
  };
  // Git refuses to list what it ignores where the person's settings hide untracked files.
  const wishes = ['--untracked-files=normal', '--ignored=matching', '--ignore-submodules=none'];
  const changes = await list('status', ...wishes, '--porcelain');
  if (changes.some((entry) => !entry.startsWith('!! '))) return true;

  const known = await list('ls-files', '-v', '--full-name', ':/');
  for (const entry of known) {
    // "S" and small letters: git takes such a file for unchanged without a look.
    if (/^[Sa-z]/.test(entry) && (await exists(join(cwd, entry.slice(2))))) return true;
  }

  const inGit = foldersOf(known.map((entry) => entry.slice(2)));
  for (const path of changes.map((entry) => entry.slice(3))) {
    if (isMadeAnew(path, inGit)) continue;
    if (!(await hasSameContent(join(cwd, path), join(main, path)).catch(() => false))) return true;
  }
  return false;
}
