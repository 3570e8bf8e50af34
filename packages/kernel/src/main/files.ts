// What main code asks of the disk again and again. A path that cannot be looked at counts as missing.
import { randomUUID } from 'node:crypto';
import { constants, readFileSync, writeFileSync, type Stats } from 'node:fs';
import { access, chmod, chown, open, readdir, readFile, realpath, rename, rm, stat, writeFile } from 'node:fs/promises';
import { constants as system, homedir } from 'node:os';
import { basename, dirname, join, resolve } from 'node:path';
import { buffer } from 'node:stream/consumers';
import writeFileAtomic, { type Options } from 'write-file-atomic';

/** The code of the error where somebody may store no more, though the disk has room. Node.js knows no EDQUOT. */
export const QUOTA_USED_UP = `Unknown system error -${system.errno.EDQUOT}`;

export const exists = (path: string): Promise<boolean> =>
  access(path).then(
    () => true,
    () => false,
  );

/** Also a link to a file. */
export const isFile = (path: string): Promise<boolean> =>
  stat(path).then(
    (entry) => entry.isFile(),
    () => false,
  );

/** Also a link to a folder. */
export const isFolder = (path: string): Promise<boolean> =>
  stat(path).then(
    (entry) => entry.isDirectory(),
    () => false,
  );

const PERSONAL_FOLDERS = { DOCUMENTS: 'Documents', DOWNLOAD: 'Downloads' };

/** The person's own folder of this kind, as the desktop calls it. One that is switched off there is the home folder. */
export function personalFolder(kind: keyof typeof PERSONAL_FOLDERS): string {
  const settings = join(process.env.XDG_CONFIG_HOME || join(homedir(), '.config'), 'user-dirs.dirs');
  let text = '';
  try {
    text = readFileSync(settings, 'utf8');
  } catch {
    // Not every desktop has it.
  }
  const entries = [...text.matchAll(/^\s*XDG_(\w+)_DIR="(\$HOME(?=[/"])|(?=\/))((?:[^"\\\n]|\\.)*)"/gm)];
  const [, , home, path = ''] = entries.findLast(([, name]) => name === kind) ?? [];
  if (home === undefined) return join(homedir(), PERSONAL_FOLDERS[kind]);
  return resolve((home && homedir()) + path.replace(/\\(.)/g, '$1'));
}

const SMALL_FILE_BYTES = 4 * 1024 * 1024;

/**
 * What a file holds that nobody chose: a stranger's project may have a pipe, a device or a file without an end in its
 * place. Only a regular file is read, and refused where it is longer than the limit.
 */
export async function readSmallFile(path: string, limit = SMALL_FILE_BYTES): Promise<Buffer> {
  // Some devices act as soon as they are opened.
  if (!(await stat(path)).isFile()) throw new Error(`"${path}" is not a file.`);
  // Some files of the system have something to read only later. Their size says nothing, either.
  const file = await open(path, constants.O_RDONLY | constants.O_NONBLOCK);
  const bytes = await buffer(file.createReadStream({ end: limit }));
  if (bytes.length > limit) throw new Error(`"${path}" is too large to be read.`);
  return bytes;
}

/** What a small file holds; nothing where there is none. */
export const readText = (path: string): Promise<string> =>
  readSmallFile(path).then(
    (bytes) => bytes.toString(),
    () => '',
  );

/** The package itself takes half a text for a whole one where the disk has no room for more. */
const writeWhole = (path: string, data: string | Buffer, options: Options = {}, file?: Stats) =>
  writeFileAtomic(path, '', {
    ...options,
    async tmpfileCreated(draft) {
      const { mode, uid, gid } = await stat(draft);
      // The package leaves it at that where it may not, and who shares the file could no longer open it.
      if (file && (uid !== file.uid || gid !== file.gid)) await chown(draft, file.uid, file.gid);
      // In place of a file that is closed to its owner, too. The package gives it that mode again in the end.
      if ((mode & 0o200) === 0) await chmod(draft, mode | 0o200);
      await writeFile(draft, data);
    },
  });

/** Its folder's permission is enough to replace a file, but who protected it means what is in it. */
export async function refuseProtected(path: string): Promise<void> {
  await access(path, constants.W_OK);
  // The administrator may write to everything.
  if (((await stat(path)).mode & 0o222) === 0)
    throw Object.assign(new Error(`${path} is read-only`), { code: 'EACCES' });
}

type ReplaceOptions = Pick<Options, 'mode' | 'fsync'>;

/** Somebody else's file, or one in a folder that is closed to whoever may write to it, can't have another in its place. */
const IRREPLACEABLE = new Set<string | undefined>(['EACCES', 'EBUSY', 'EINVAL', 'EPERM']);

/** Tells whose the file is where one may write to it, too. What a start with sudo has left is not shared with anybody. */
async function findSharedFile(path: string): Promise<Stats | undefined> {
  const found = await stat(path).catch(() => undefined);
  const user = process.getuid?.();
  // Who follows a file takes it for saved once it was open for writing, and would build its old text.
  if (!found || user === 0 || user === found.uid) return found;
  const file = await open(path, 'r+').catch(() => undefined);
  await file?.close();
  return file && found;
}

async function overwriteFile(path: string, data: string | Buffer, isFlushed: boolean): Promise<void> {
  const before = await readFile(path);
  const write = async (bytes: Buffer) => {
    const file = await open(path, 'r+');
    try {
      await file.writeFile(bytes);
      // Whoever follows the file would read the end of a longer old text behind the new one until the disk has that.
      await file.truncate(bytes.length);
      if (isFlushed) await file.sync();
    } finally {
      await file.close();
    }
  };
  await write(Buffer.from(data)).catch(async (problem: unknown) => {
    // The room that it had is still its own.
    await write(before);
    throw problem;
  });
}

/** Where names know no capitals, a file is found in any, and what takes its place would be called as it was asked for. */
async function findOwnName(path: string): Promise<string> {
  const [folder, name] = [dirname(path), basename(path)];
  if (!(await exists(path)) || !(await exists(join(folder, name.toUpperCase())))) return path;
  const names = await readdir(folder).catch(() => [name]);
  const own = names.includes(name) ? name : names.find((other) => other.toLowerCase() === name.toLowerCase());
  return join(folder, own ?? name);
}

/**
 * Replaces a file whole, or makes it. Its name, owner and links to it stay, and its mode, unless another one is named.
 * `check` refuses by throwing, right before the new text takes the place of the old one. With `fsync: false` that does not
 * wait for the disk: `flushFile` then has it take the text.
 */
export async function replaceFile(
  given: string,
  data: string | Buffer,
  { check, ...options }: ReplaceOptions & { check?: () => Promise<void> } = {},
): Promise<void> {
  const path = await findOwnName(given);
  // What gets a mode of its own is for nobody else.
  const kept = options.mode === undefined ? await findSharedFile(path) : undefined;
  const writeBeside = async () => {
    const target = await realpath(path).catch(() => path);
    const written = join(dirname(target), `.${randomUUID()}`);
    const file = await stat(target).catch(() => undefined);
    await writeWhole(written, data, { ...(file && { mode: file.mode, chown: file }), ...options }, kept);
    try {
      await check?.();
      await rename(written, target);
    } catch (problem) {
      await rm(written, { force: true });
      throw problem;
    }
  };
  try {
    if (check) await writeBeside();
    else
      await writeWhole(path, data, options, kept).catch(async (error: NodeJS.ErrnoException) => {
        // It is written beside the file first, under a name that is longer than the file's own.
        if (error.code !== 'ENAMETOOLONG') throw error;
        await writeBeside();
      });
  } catch (error) {
    if (!kept || !IRREPLACEABLE.has((error as NodeJS.ErrnoException).code)) throw error;
    await check?.();
    await overwriteFile(path, data, options.fsync !== false);
  }
}

/** The same before anything else goes on. */
export const replaceFileSync = (path: string, data: string, options: ReplaceOptions): void =>
  writeFileAtomic.sync(path, '', { ...options, tmpfileCreated: (draft) => writeFileSync(draft, data) });

/** With these errors a text has not reached the disk. Others only say that a disk takes no such wish. */
const UNWRITTEN = new Set<string | undefined>(['EIO', 'ENOSPC', QUOTA_USED_UP]);

/**
 * Has the disk take a file that was just replaced. Some file systems keep the new name at once and its text half a minute
 * later: a computer that goes off in between would find an empty file.
 */
export async function flushFile(path: string): Promise<void> {
  // One that has gone again needs nothing. Open for writing it would seem to be saved a second time.
  const file = await open(path).catch(() => undefined);
  try {
    await file?.sync();
  } catch (error) {
    if (UNWRITTEN.has((error as NodeJS.ErrnoException).code)) throw error;
  } finally {
    await file?.close();
  }
}

/** Written, but perhaps in memory alone. */
const unflushed = new Set<string>();
let isFlushing = false;

/** The same for what nobody has to wait for, as a busy disk may take long. */
export async function flushSoon(path: string): Promise<void> {
  unflushed.add(path);
  if (isFlushing) return;
  isFlushing = true;
  for (const next of unflushed) {
    unflushed.delete(next);
    await flushFile(next).catch(() => {});
  }
  isFlushing = false;
}
