import { randomUUID } from 'node:crypto';
import { chmodSync, constants, lstatSync, mkdirSync, readlinkSync, renameSync, rmSync, symlinkSync } from 'node:fs';
import type { Stats } from 'node:fs';
import { copyFile as copyContent, cp, mkdir, rename, rm } from 'node:fs/promises';
import { dirname, join } from 'node:path';

/** Nobody but the person gets into such a folder: a file may have been closed to others by the folder that it lay in. */
const CLOSED = 0o700;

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
  mkdirSync(dirname(copy), { recursive: true, mode: CLOSED });
  if (lstatSync(path).isSymbolicLink()) symlinkSync(readlinkSync(path), copy);
  else await copyContent(path, copy, constants.COPYFILE_FICLONE);
}

/** Moves a file or a whole folder, also to another disk. */
export async function move(path: string, target: string): Promise<void> {
  await mkdir(dirname(target), { recursive: true, mode: CLOSED });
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
  /** Rights that files lost by what is taken back, as bits of their modes. */
  lost?: ReadonlyMap<string, number>;
};

export type Ready = {
  file: string;
  /** Those of the folders above it and its own. Where one is not known, it is as for all that is new. */
  modes: readonly (number | undefined)[];
};

/** Some disks know no modes, and refuse. */
function setMode(path: string, mode: number): void {
  try {
    chmodSync(path, mode);
  } catch (error) {
    if (!['EPERM', 'ENOTSUP'].includes((error as NodeJS.ErrnoException).code ?? '')) throw error;
  }
}

function makeFolders(folder: string, path: string, modes: Ready['modes']): void {
  let place = folder;
  for (const [index, name] of path.split('/').slice(0, -1).entries()) {
    place = join(place, name);
    if (lstatSync(place, { throwIfNoEntry: false })) continue;
    const mode = modes[index];
    mkdirSync(place, mode === undefined ? {} : { mode: CLOSED });
    // Files are still to come into it.
    if (mode !== undefined) setMode(place, mode | CLOSED);
  }
}

/** Nobody else can read the copy before it has its mode, or ever, if they can't read the file that it replaces. */
async function copyReady({ file, modes }: Ready, copy: string, replaced: number): Promise<void> {
  const made = lstatSync(file);
  if (made.isSymbolicLink()) return copyFile(file, copy);
  setMode(file, 0o600);
  await copyFile(file, copy);
  // The agent may have made it one that nobody can run: whoever can read it can run it again.
  const most = replaced | 0o700 | ((replaced & 0o044) >> 2);
  // It belongs to the person now, and lends nobody their rights.
  setMode(copy, (modes.at(-1) ?? made.mode) & most & 0o777);
}

/** Puts the file that is ready in its place below a folder, whole or not at all. Without one the file there goes. */
export async function putBack(
  folder: string,
  path: string,
  { copied, putAway, lost }: Replacing,
  ready?: Ready,
): Promise<void> {
  const target = join(folder, path);
  const inTheWay = findInTheWay(folder, path);
  if (inTheWay !== undefined) {
    if (!ready || !putAway) return;
    await putAway(inTheWay);
  }
  const draft = join(dirname(target), `.${randomUUID()}`);
  try {
    if (ready) {
      makeFolders(folder, path, ready.modes);
      // A revert opens no file that somebody else has closed. Its undoing brings back all rights that it took.
      const replaced = putAway && lstatSync(target, { throwIfNoEntry: false });
      // Made there, it belongs to the group to which new files in that folder do.
      await copyReady(ready, draft, replaced?.isFile() ? replaced.mode | (lost?.get(target) ?? 0) : 0o777);
    }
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
