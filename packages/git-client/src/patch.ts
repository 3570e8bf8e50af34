import { randomUUID } from 'node:crypto';
import { appendFile, constants, lstat, mkdir, mkdtemp, open, readFile, stat, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { delimiter, join, resolve } from 'node:path';
import { setTimeout as delay } from 'node:timers/promises';
import { isMaxBufferError } from './errors';
import { copyIndex, isMissing, removeTemporary, withIndexFolder } from './indexCopy';
import { refuseOption, type GitRunner } from './runner';

export interface WorkingDirectoryPatch {
  patchPath: string;
  /** Of an unlimited patch, what there is of it so far. */
  byteLength: number;
  /** Settles when git has written everything. Only an unlimited patch is handed out before. */
  written: Promise<void>;
}

export interface WorkingDirectoryPatchOptions {
  cwd: string;
  commitish?: string;
  maxBytes?: number;
  /** The folder of the patch file, and of what git needs to write it. Both hold source code. */
  tempDir?: string;
  /** Ends git, and leaves nothing behind. */
  signal?: AbortSignal;
}

export interface FileContents {
  /** Null where the file did not exist. */
  oldContents: string | null;
  newContents: string | null;
}

export interface FileContentsOptions {
  cwd: string;
  /** Relative to the top of the working tree, as a status names it. */
  path: string;
  /** Where the file was at the commit, when it has been renamed since. */
  oldPath?: string;
  commitish?: string;
  maxBytes?: number;
}

const MIB = 1024 * 1024;
/** Of unchanged lines around each change, whatever the person has configured for themselves. */
const PATCH_CONTEXT_LINES = 3;
const inMib = (bytes: number) => `${(bytes / MIB).toFixed(1)} MiB`;

export class GitPatchTooLargeError extends Error {
  override readonly name = 'GitPatchTooLargeError';

  constructor(
    readonly byteLength: number,
    readonly maxBytes: number,
  ) {
    super(
      `The working directory diff is too large to display (${inMib(byteLength)}; the limit is ${inMib(maxBytes)}).`,
    );
  }
}

export class GitFileTooLargeError extends Error {
  override readonly name = 'GitFileTooLargeError';

  constructor(
    readonly side: 'old' | 'new',
    readonly path: string,
  ) {
    super(`The ${side} contents of "${path}" are too large to load.`);
  }
}

/** Git splits its list of object folders at colons, unless a path is quoted. */
const quoteObjectFolder = (path: string) =>
  path.includes(delimiter) || path.startsWith('"') ? `"${path.replace(/["\\]/g, String.raw`\$&`)}"` : path;

/**
 * Writes one patch of every change of a working tree, staged, unstaged and untracked alike. Index and objects of its
 * own keep the repository untouched. The caller deletes the file. Null outside a repository.
 */
export async function createWorkingDirectoryPatch(
  run: GitRunner,
  { cwd, commitish, maxBytes = 10 * MIB, tempDir = tmpdir(), signal }: WorkingDirectoryPatchOptions,
): Promise<WorkingDirectoryPatch | null> {
  refuseOption('commitish', commitish);
  const patchPath = join(tempDir, `git-client-patch-${randomUUID()}.patch`);
  const indexFolder = await mkdtemp(join(tempDir, 'git-client-index-'));
  const removeIndex = () => removeTemporary(indexFolder);
  let written: Promise<void> | undefined;
  try {
    const { exitCode } = await run(['rev-parse', '--verify', '--quiet', commitish ?? 'HEAD'], 'verify-commitish', {
      cwd,
      successExitCodes: new Set([0, 1, 128]),
    });
    if (exitCode === 128) {
      await removeIndex();
      return null;
    }
    if (exitCode === 1 && commitish !== undefined) {
      throw new Error(`Unknown revision: "${commitish}" does not resolve to a commit.`);
    }

    const runApart = await prepareOwnIndex(run, cwd, indexFolder, signal);
    const unread = await findUnread(run, cwd);
    // A folder that cannot be read would otherwise leave the whole patch empty.
    const others = unread.length > 0 ? ['--', ':/', ...unread.map(({ path }) => `:(top,exclude,literal)${path}`)] : [];
    await runApart(['add', '-A', '--ignore-errors', ...others], 'stage-working-tree', new Set([0, 1]));
    // Git would make the file readable for everyone on the computer.
    await writeFile(patchPath, '', { mode: 0o600 });
    written = runApart(
      [
        'diff',
        '--staged',
        '--no-ext-diff',
        '--no-color',
        `--unified=${PATCH_CONTEXT_LINES}`,
        '-M',
        '--src-prefix=a/',
        '--dst-prefix=b/',
        `--output=${patchPath}`,
        ...(commitish === undefined ? [] : [commitish, '--']),
      ],
      'write-working-tree-patch',
    )
      .then(() => append(patchPath, unread.map(({ patch }) => patch).join('')))
      .finally(removeIndex);

    // Whether a patch is too large is known only at its end. Without a limit it can be read while git writes it.
    if (maxBytes === Infinity) await untilBegun(patchPath, written);
    else await written;
    const { size } = await stat(patchPath);
    if (size > maxBytes) throw new GitPatchTooLargeError(size, maxBytes);
    return { patchPath, byteLength: size, written };
  } catch (error) {
    await removeTemporary(patchPath);
    if (!written) await removeIndex();
    throw error;
  }
}

/**
 * What `git diff --numstat` says of a working tree against a commit when these untracked files belong to it: only then a file
 * that was moved is known for what it was.
 */
export async function countLinesWith(
  run: GitRunner,
  { cwd, commitish, untracked }: { cwd: string; commitish: string; untracked: readonly string[] },
): Promise<string> {
  return withIndexFolder(async (folder) => {
    const runApart = await prepareOwnIndex(run, cwd, folder);
    await runApart(['--literal-pathspecs', 'add', '--intent-to-add', '--', ...untracked], 'add-untracked');
    const args = ['diff', '--numstat', '-M', '--no-ext-diff', '--no-color', commitish, '--'];
    return (await runApart(args, 'count-lines')).stdout;
  });
}

const LARGE_BYTES = 64 * MIB;
/** Git looks for a zero byte here, and takes what is larger than `core.bigFileThreshold` for binary without a look. */
const BINARY_PROBE_BYTES = 8000;
const UNREAD_BYTES = 512 * MIB;
/** As git marks a submodule. */
const REPOSITORY_MODE = '160000';

async function isBinary(path: string): Promise<boolean> {
  const file = await open(path);
  try {
    const { buffer, bytesRead } = await file.read({ buffer: Buffer.alloc(BINARY_PROBE_BYTES) });
    return buffer.subarray(0, bytesRead).includes(0);
  } finally {
    await file.close();
  }
}

/**
 * What is untracked and of which a patch says only that it is there: large binaries, which git would read from end to end
 * for that, and repositories, which it would take for submodules, or leave out before their first commit.
 */
async function findUnread(run: GitRunner, cwd: string): Promise<{ path: string; patch: string }[]> {
  const [{ stdout: untracked }, { stdout: top }] = await Promise.all([
    run(['ls-files', '--others', '--exclude-standard', '--full-name', '-z', ':/'], 'list-untracked', { cwd }),
    run(['rev-parse', '--show-toplevel'], 'get-top-folder', { cwd }),
  ]);
  const folder = top.replace(/\n$/, '');
  const describe = async (path: string) => {
    if (path.endsWith('/')) return [{ path, patch: toAddition(path.slice(0, -1), REPOSITORY_MODE) }];
    const entry = await lstat(join(folder, path));
    const isLarge = entry.isFile() && entry.size >= LARGE_BYTES;
    if (!isLarge || (entry.size <= UNREAD_BYTES && !(await isBinary(join(folder, path))))) return [];
    return [{ path, patch: toBinaryPatch(path, (entry.mode & 0o100) !== 0) }];
  };
  // What is gone by now, or cannot be read, is git's affair.
  const paths = untracked.split('\0').filter((path) => path !== '');
  return (await Promise.all(paths.map((path) => describe(path).catch(() => [])))).flat();
}

// Git quotes names that would not fit on their line.
const quote = (name: string) => (/["\\\p{Cc}]/u.test(name) ? JSON.stringify(name) : name);

const toAddition = (path: string, mode: string) =>
  `diff --git ${quote(`a/${path}`)} ${quote(`b/${path}`)}\nnew file mode ${mode}\n`;

const toBinaryPatch = (path: string, isExecutable: boolean) =>
  `${toAddition(path, isExecutable ? '100755' : '100644')}Binary files /dev/null and ${quote(`b/${path}`)} differ\n`;

/** Adds to the file, unless its reader has left and removed it. */
const append = (path: string, text: string) =>
  appendFile(path, text, { flag: constants.O_WRONLY | constants.O_APPEND }).catch((error: unknown) => {
    if (!isMissing(error)) throw error;
  });

/** Follows the end of what writes a file: whether it has come, and a short wait for more, which fails as the writer does. */
function followWriter(written: Promise<void>) {
  const writer = { isDone: false, wait: () => Promise.race([written, delay(20)]) };
  // Whoever waits learns of a failure.
  written.then(
    () => (writer.isDone = true),
    () => {},
  );
  return writer;
}

async function untilBegun(path: string, written: Promise<void>): Promise<void> {
  const writer = followWriter(written);
  const hasBytes = () =>
    stat(path).then(
      ({ size }) => size > 0,
      () => false,
    );
  while (!writer.isDone && !(await hasBytes())) await writer.wait();
}

/** The bytes of a patch, also of one that git is still writing. */
export async function* readPatch({ patchPath, written }: WorkingDirectoryPatch): AsyncGenerator<Buffer> {
  const file = await open(patchPath);
  try {
    const writer = followWriter(written);
    for (;;) {
      const wasDone = writer.isDone;
      const { bytesRead, buffer } = await file.read({ buffer: Buffer.allocUnsafe(64 * 1024) });
      if (bytesRead > 0) yield buffer.subarray(0, bytesRead);
      else if (wasDone) return;
      else await writer.wait();
    }
  } finally {
    await file.close();
  }
}

/**
 * In place of the user's: the index stays one file, the patch names every file from the top of the working tree and
 * has the plain form, and no time goes into compressing what is deleted at once. A file that could not be committed,
 * for its line ends or because Git LFS is missing, is shown all the same.
 */
const OWN_SETTINGS = [
  'core.splitIndex=false',
  'core.safecrlf=false',
  'filter.lfs.required=false',
  'diff.relative=false',
  'diff.submodule=short',
  'diff.suppressBlankEmpty=false',
  'core.compression=0',
  'core.looseCompression=0',
  'pack.compression=0',
].flatMap((setting) => ['-c', setting]);

/** Copies the repository's index into the folder and answers how to run git with the copy. */
async function prepareOwnIndex(run: GitRunner, cwd: string, folder: string, signal?: AbortSignal) {
  const { stdout } = await run(['rev-parse', '--absolute-git-dir', '--git-path', 'objects'], 'resolve-git-dir', {
    cwd,
  });
  const [gitDir = '', objects = ''] = stdout.trim().split('\n');
  const ownIndex = join(folder, 'index');
  const ownObjects = join(folder, 'objects');
  await mkdir(ownObjects);
  const env = {
    GIT_INDEX_FILE: ownIndex,
    GIT_OBJECT_DIRECTORY: ownObjects,
    GIT_ALTERNATE_OBJECT_DIRECTORIES: quoteObjectFolder(resolve(cwd, objects)),
  };
  const runApart = (args: string[], name: string, successExitCodes?: ReadonlySet<number>) =>
    run([...OWN_SETTINGS, ...args], name, { cwd, env, signal, ...(successExitCodes && { successExitCodes }) });

  const isThere = await copyIndex(join(gitDir, 'index'), ownIndex);
  if (!isThere) await runApart(['read-tree', '--empty'], 'seed-empty-temp-index');
  return runApart;
}

/** Both versions of one file: at a commit and on disk. */
export async function getFileContents(
  run: GitRunner,
  { cwd, path, oldPath = path, commitish = 'HEAD', maxBytes = 50 * MIB }: FileContentsOptions,
): Promise<FileContents> {
  refuseOption('commitish', commitish);
  const [oldContents, newContents] = await Promise.all([
    readCommitted(run, cwd, commitish, oldPath, maxBytes),
    readFromDisk(run, cwd, path, maxBytes),
  ]);
  return { oldContents, newContents };
}

async function readCommitted(run: GitRunner, cwd: string, commitish: string, path: string, maxBytes: number) {
  try {
    const { gitError, stdout } = await run(['show', `${commitish}:${path}`], 'get-blob-contents', {
      cwd,
      encoding: 'buffer' as const,
      maxBuffer: maxBytes,
      expectedErrors: new Set(['PathExistsButNotInRef', 'PathDoesNotExist', 'InvalidObjectName'] as const),
    });
    return gitError ? null : stdout.toString('utf8');
  } catch (error) {
    throw isMaxBufferError(error) ? new GitFileTooLargeError('old', path) : error;
  }
}

async function readFromDisk(run: GitRunner, cwd: string, path: string, maxBytes: number): Promise<string | null> {
  const { exitCode, stdout } = await run(['rev-parse', '--show-toplevel'], 'get-top-folder', {
    cwd,
    successExitCodes: new Set([0, 128]),
  });
  const file = join(exitCode === 0 ? stdout.replace(/\n$/, '') : cwd, path);
  try {
    const entry = await lstat(file);
    if (!entry.isFile()) return null;
    if (entry.size > maxBytes) throw new GitFileTooLargeError('new', path);
    const text = await readFile(file, 'utf8');
    // The file may have grown in between.
    if (Buffer.byteLength(text) > maxBytes) throw new GitFileTooLargeError('new', path);
    return text;
  } catch (error) {
    if (isMissing(error)) return null;
    throw error;
  }
}
