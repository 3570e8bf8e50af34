import { readdir } from 'node:fs/promises';
import { join, sep } from 'node:path';
import type { GitClient } from '@vorn/git-client';
import { isFolder } from '@vorn/kernel/files';
import { COPIES_FOLDER_SEGMENTS } from '@vorn/plugin-work-sessions/contracts';
import type { FileList, FileTreeList } from '../../contracts';
import { hasUnreadableName } from '../../shared/unreadableNames';

const TREE_LIMIT = 25_000;
const FILES_LIMIT = 100_000;
const FOLDERS_AT_ONCE = 32;
/** The files are there without git, too. */
const GIT_LIMIT_MS = 30_000;

export type Git = Pick<GitClient, 'exec'>;

/** What git lists in the folder, or null outside of repositories. */
async function askGit(git: Git, folder: string, ...options: string[]): Promise<string[] | null> {
  try {
    const { exitCode, stdout } = await git.exec(['ls-files', '--exclude-standard', '-z', ...options], 'listFiles', {
      cwd: folder,
      successExitCodes: new Set([0, 128]),
      encoding: 'buffer' as const,
      signal: AbortSignal.timeout(GIT_LIMIT_MS),
    });
    return exitCode === 0 ? stdout.toString('utf8').split('\0').filter(Boolean) : null;
  } catch {
    return null;
  }
}

const COPIES = `/${COPIES_FOLDER_SEGMENTS.join('/')}/`;

/** The copies for other sessions: each file stands there again, and is not the one that people look for. */
const isCopies = (path: string): boolean => `/${path}`.endsWith(COPIES);

/** The path as the disk has it. A folder whose name isn't UTF-8 is found by no text. */
async function findFolder(root: string, folder: string): Promise<string | Buffer> {
  if (!hasUnreadableName(folder)) return join(root, folder);
  let found = Buffer.from(root);
  for (const name of folder.split('/').filter(Boolean)) {
    const names = hasUnreadableName(name) ? await readdir(found, 'buffer') : [];
    const bytes = names.find((other) => other.toString() === name) ?? Buffer.from(name);
    found = Buffer.concat([found, Buffer.from(sep), bytes]);
  }
  return found;
}

/** Everything below the folders, the upper levels first, until the limit. Links are not followed. */
async function walk(
  root: string,
  start: readonly string[],
  limit: number,
  isSkipped: (path: string) => boolean,
): Promise<FileTreeList> {
  const paths: string[] = [];
  const links: string[] = [];
  let level = [...start];
  while (level.length > 0) {
    const next: string[] = [];
    for (let index = 0; index < level.length; index += FOLDERS_AT_ONCE) {
      const folders = level.slice(index, index + FOLDERS_AT_ONCE);
      // A folder that cannot be read is shown empty.
      const read = async (folder: string) => readdir(await findFolder(root, folder), { withFileTypes: true });
      const listed = await Promise.all(folders.map((folder) => read(folder).catch(() => [])));
      for (const [place, entries] of listed.entries()) {
        for (const entry of entries) {
          if (entry.name === '.git') continue;
          const name = `${folders[place]}${entry.name}`;
          const isLink = entry.isSymbolicLink() && (await isFolder(join(root, name)));
          const path = entry.isDirectory() || isLink ? `${name}/` : name;
          if (isCopies(path) || (!isLink && isSkipped(path))) continue;
          if (paths.length === limit) {
            const unread = [...level.slice(index + place), ...next].filter(Boolean);
            return { paths, links, unread, truncated: true };
          }
          paths.push(path);
          if (isLink) links.push(path);
          else if (entry.isDirectory()) next.push(path);
        }
      }
    }
    level = next;
  }
  return { paths, links, unread: [], truncated: false };
}

/** A Python environment ignores itself: git names such a folder, and then again what is in it. */
function hasFolderIn(folders: ReadonlySet<string>, path: string): boolean {
  const names = path.split('/').slice(0, path.endsWith('/') ? -2 : -1);
  return names.some((_, index) => folders.has(`${names.slice(0, index + 1).join('/')}/`));
}

/** The entries of the folder's tree. What git ignores comes last, or it would push out the sources of a large folder. */
export async function listTree(git: Git, folder: string): Promise<FileTreeList> {
  const ignored = new Set(await askGit(git, folder, '--others', '--ignored', '--directory'));
  const wanted = await walk(folder, [''], TREE_LIMIT, (path) => ignored.has(path));
  if (wanted.truncated || ignored.size === 0) return wanted;
  // Git takes them for files.
  const links = new Set(wanted.links.map((path) => path.slice(0, -1)));
  const others = [...ignored].filter(
    (path) => !path.split('/').includes('.git') && !isCopies(path) && !hasFolderIn(ignored, path) && !links.has(path),
  );
  const room = TREE_LIMIT - wanted.paths.length;
  const folders = others.filter((path) => path.endsWith('/'));
  const below = await walk(folder, folders, Math.max(0, room - others.length), () => false);
  const holdsOnlyCopies = (path: string) =>
    COPIES.startsWith(`/${path}`) && !below.paths.some((other) => other.startsWith(path));
  const shown = others.slice(0, room).filter((path) => !holdsOnlyCopies(path));
  return {
    paths: [...wanted.paths, ...shown, ...below.paths],
    links: [...wanted.links, ...below.links],
    unread: below.unread,
    truncated: below.truncated || others.length > room,
  };
}

/** The files that people mean when they name one: those that git knows or could add. */
export async function listFiles(git: Git, folder: string): Promise<FileList> {
  const [known, gone] = await Promise.all([
    askGit(git, folder, '--cached', '--others'),
    askGit(git, folder, '--deleted'),
  ]);
  if (known) {
    // Git knows a file until its deletion is committed.
    const missing = new Set(gone);
    return { paths: [...new Set(known)].filter((path) => !missing.has(path)), truncated: false };
  }
  const { paths, truncated } = await walk(folder, [''], FILES_LIMIT, () => false);
  return { paths: paths.filter((path) => !path.endsWith('/')), truncated };
}
