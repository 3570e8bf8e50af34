import { randomUUID } from 'node:crypto';
import { chmodSync, constants, lstatSync, mkdirSync, readlinkSync, renameSync, rmSync, symlinkSync } from 'node:fs';
import type { Stats } from 'node:fs';
import { copyFile as copyContent, cp, mkdir, rename, rm } from 'node:fs/promises';
import { dirname, join } from 'node:path';

/** Tells whether a file or a link has been written since. */
export const versionOf = ({ ino, size, mtimeMs }: Stats): string => `${ino} ${size} ${mtimeMs}`;

/** What is no folder, or only a link to one, where a file needs a folder above it. */
function findInTheWay(folder: string, path: string): string | undefined {
  let place = folder;
  for (const name of path.split('/').slice(0, -1)) {
    place = join(place, name);
    const found = lstatSync(place, { throwIfNoEntry: false });
    if (!found?.isDirectory()) return found && place;
  }
  return undefined;
}

/** Copies a file, or a link as it is. Where the disk can, both share their room until one of them changes. */
export async function copyFile(path: string, copy: string): Promise<void> {
  // There may be thousands, and each wait takes longer than such a call.
  mkdirSync(dirname(copy), { recursive: true });
  if (lstatSync(path).isSymbolicLink()) symlinkSync(readlinkSync(path), copy);
  else await copyContent(path, copy, constants.COPYFILE_FICLONE);
}

/** Moves a file or a whole folder, also to another disk. */
export async function move(path: string, target: string): Promise<void> {
  await mkdir(dirname(target), { recursive: true });
  try {
    await rename(path, target);
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code !== 'EXDEV') throw error;
    await cp(path, target, { recursive: true, verbatimSymlinks: true, preserveTimestamps: true });
    await rm(path, { recursive: true });
  }
}

export type Replacing = {
  /** The versions of files that may go, for they are kept elsewhere. */
  copied?: ReadonlyMap<string, string>;
  /** Puts away whatever else stands there, be it a folder. Without it that stays, and the file does not come back. */
  putAway?: (path: string) => Promise<void>;
};

/** Puts the file that is ready in its place below a folder, whole or not at all. Without one the file there goes. */
export async function putBack(
  folder: string,
  path: string,
  { copied, putAway }: Replacing,
  ready?: { file: string; mode: number | undefined },
): Promise<void> {
  const target = join(folder, path);
  const inTheWay = findInTheWay(folder, path);
  if (inTheWay !== undefined) {
    if (!ready || !putAway) return;
    await putAway(inTheWay);
  }
  const draft = join(dirname(target), `.${randomUUID()}`);
  try {
    // Made there, it belongs to the group to which new files in that folder do.
    if (ready) await copyFile(ready.file, draft);
    if (ready?.mode !== undefined) chmodSync(draft, ready.mode);
    const found = lstatSync(target, { throwIfNoEntry: false });
    // The file is gone also where a folder stands in its place.
    if (!ready && (!found || found.isDirectory())) return;
    if (found && (found.isDirectory() || versionOf(found) !== copied?.get(target))) {
      if (!putAway) return;
      await putAway(target);
    }
    // At once, so that nobody writes there after the look at it.
    if (ready) renameSync(draft, target);
    else rmSync(target, { force: true });
  } finally {
    if (ready) rmSync(draft, { force: true });
  }
}
