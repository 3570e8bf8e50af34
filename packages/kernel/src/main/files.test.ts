/*
 * Tests reading and replacing files against a real temporary folder, with real links, pipes,
 * owners and size limits. Several cases need Linux or root and are skipped elsewhere. The
 * replacing tests look for what somebody else would notice: a changed owner, a lost old text, or a
 * file that seems saved too early. Whatever a test changes in the process itself, such as its
 * user, limits or spies, has to be put back, because the tests share it.
 */
import { execFileSync } from 'node:child_process';
import {
  chmodSync,
  chownSync,
  closeSync,
  linkSync,
  mkdtempSync,
  promises,
  readFileSync,
  readSync,
  rmSync,
  statSync,
  symlinkSync,
  writeFileSync,
} from 'node:fs';
import { open } from 'node:fs/promises';
import { syncBuiltinESMExports } from 'node:module';
import { homedir, tmpdir } from 'node:os';
import { join } from 'node:path';
import koffi from 'koffi';
import { afterAll, expect, onTestFinished, test, vi } from 'vitest';
import { personalFolder, readSmallFile, readText, replaceFile, replaceFileSync } from './files';

const folder = mkdtempSync(join(tmpdir(), 'vorn-files-'));
afterAll(() => rmSync(folder, { recursive: true }));

const isRoot = process.getuid?.() === 0;

/** Somebody who may write to the file, but neither owns it nor belongs to its group. */
async function replaceSharedFile(file: string, text: string, folderMode = 0o755, mode = 0o666): Promise<void> {
  chmodSync(folder, folderMode);
  chownSync(file, 0, 50);
  chmodSync(file, mode);
  // `seteuid` changes only the effective user, while `getuid` goes on reporting root.
  // `findSharedFile` asks `getuid` and would take the caller for the administrator without this
  // mock.
  const getuid = vi.spyOn(process, 'getuid').mockReturnValue(1234);
  process.seteuid!(1234);
  // The real user stays root, so the way back is open. Left out after a failure, later tests and
  // the removal of the folder would run as user 1234.
  await replaceFile(file, text).finally(() => {
    process.seteuid!(0);
    getuid.mockRestore();
  });
}

test('a file is read whole up to the limit, also behind a link, and refused beyond it', async () => {
  const file = join(folder, 'text');
  writeFileSync(file, 'größer');
  symlinkSync(file, join(folder, 'link'));
  expect(await readText(join(folder, 'link'))).toBe('größer');
  // Six letters, but ö and ß take two bytes each, which makes 8. A limit of 8 lets it pass; with 7
  // the stream still reads one byte beyond the limit, and that eighth byte has it refused.
  expect((await readSmallFile(file, 8)).toString()).toBe('größer');
  await expect(readSmallFile(file, 7)).rejects.toThrow('too large');
  await expect(readSmallFile(join(folder, 'gone'))).rejects.toMatchObject({ code: 'ENOENT' });
});

// The device, the pipe and the folder fail because they are no regular files. `/proc/self/pagemap`
// does count as one, so there the limit has to end the reading.
test.runIf(process.platform === 'linux').each(['/dev/zero', '/proc/self/pagemap', 'pipe', '.'])(
  'what has no end is not waited for: %s',
  async (target) => {
    if (target === 'pipe') execFileSync('mkfifo', [join(folder, target)]);
    const link = join(folder, `to-${target.replaceAll('/', '-')}`);
    // Relative targets are resolved from the folder of the link, so "." is the temporary folder
    // itself.
    symlinkSync(target, link);
    await expect(readSmallFile(link)).rejects.toThrow();
    expect(await readText(link)).toBe('');
  },
);

// Hard links imitate a file system that ignores capitals: three names reach one file, while the
// mocked listing knows only "Page.js". The new text takes the place of that name, and "page.js"
// still leads to the old content.
test('a file keeps the capitals of its name where it is also found in others', async () => {
  const [own, other] = [join(folder, 'Page.js'), join(folder, 'page.js')];
  writeFileSync(own, 'old');
  for (const name of [other, join(folder, 'PAGE.JS')]) linkSync(own, name);
  const readdir = vi.spyOn(promises, 'readdir').mockResolvedValue(['Page.js'] as never);
  // Named imports of built-in modules see the spy only after this call, and the original again
  // only after the second one.
  syncBuiltinESMExports();
  await replaceFile(other, 'new').finally(() => readdir.mockRestore());
  syncBuiltinESMExports();
  expect([readFileSync(own, 'utf8'), readFileSync(other, 'utf8')]).toEqual(['new', 'old']);
});

test.runIf(process.platform === 'linux')(
  'who waits for a file to be saved is told once its new text is there',
  async () => {
    const file = join(folder, 'built');
    writeFileSync(file, 'old');
    const system = koffi.load('libc.so.6');
    const [IN_CLOSE_WRITE, IN_NONBLOCK] = [0x8, 0x800];
    // Non-blocking, so that reading without any event fails at once and does not hang the test.
    const watch: number = system.func('int inotify_init1(int)')(IN_NONBLOCK);
    onTestFinished(() => closeSync(watch));
    system.func('int inotify_add_watch(int, const char *, uint32_t)')(watch, folder, IN_CLOSE_WRITE);
    await replaceFile(file, 'new');
    const events = Buffer.alloc(4096);
    // Events are binary with the names in between; latin1 keeps one character per byte. The
    // draft's name has digits behind "built", and only the bare name would mean that the file
    // itself was open for writing.
    const names = events.toString('latin1', 0, readSync(watch, events)).match(/built[.0-9]*/g);
    expect(names).not.toContain('built');
  },
);

const replacements: [string, (file: string, text: string) => Promise<void>][] = [
  ['while others go on', replaceFile],
  ['at once', async (file, text) => replaceFileSync(file, text, { fsync: false })],
];
if (isRoot) replacements.push(['by somebody else', replaceSharedFile]);

test.runIf(process.platform === 'linux').each(replacements)(
  'a file that is replaced %s stays as it is where its new text finds no room',
  async (_how, replace) => {
    const file = join(folder, 'kept');
    writeFileSync(file, 'old');
    // Only the soft limit is lowered, so it can be raised again afterwards.
    const limitFiles = (bytes: string) =>
      execFileSync('prlimit', [`--pid=${process.pid}`, `--fsize=${bytes}:unlimited`]);
    // It would end this process.
    const ignore = () => {};
    process.on('SIGXFSZ', ignore);
    limitFiles('4096');
    // 12288 bytes against a limit of 4096, so the write breaks off partway. The shared file is
    // overwritten in place and needs its old text written back; the other ways lose only their
    // draft.
    const failed = replace(file, 'new'.repeat(4096)).finally(() => limitFiles('unlimited'));
    await expect(failed).rejects.toThrow('EFBIG');
    process.off('SIGXFSZ', ignore);
    expect(readFileSync(file, 'utf8')).toBe('old');
  },
);

// In the open folder a draft can be made but not given to root; in the closed one it can't be made
// at all. Both end in overwriting the file in place, which keeps its owner and group.
test.runIf(isRoot).each([
  ['open', 0o777],
  ['closed', 0o755],
])('a file that others share stays theirs when somebody saves it, in a folder that is %s', async (_how, folderMode) => {
  const file = join(folder, 'shared');
  writeFileSync(file, 'a long old text');
  await replaceSharedFile(file, 'new', folderMode);
  expect(readFileSync(file, 'utf8')).toBe('new');
  expect(statSync(file)).toMatchObject({ uid: 0, gid: 50 });
});

test.runIf(isRoot)(
  'whoever follows a shared file reads no old text behind the new one while the disk is slow',
  async () => {
    const file = join(folder, 'followed');
    writeFileSync(file, 'a long old text');
    const handle = await open(file);
    const read: string[] = [];
    // Looks at the file at the moment of the flush. Without truncating first it would hold "newong
    // old text".
    const sync = vi.spyOn(Object.getPrototypeOf(handle), 'sync').mockImplementation(async () => {
      read.push(readFileSync(file, 'utf8'));
    });
    await handle.close();
    await replaceSharedFile(file, 'new').finally(() => sync.mockRestore());
    expect(read).toEqual(['new']);
  },
);

test.runIf(isRoot)('what a start with sudo has left can be written again, and belongs to the person', async () => {
  const file = join(folder, 'settings');
  writeFileSync(file, 'old');
  // With mode 644 user 1234 can't write to root's file, so it doesn't count as shared. The open
  // folder allows a new file in its place, which then belongs to that user.
  await replaceSharedFile(file, 'new', 0o777, 0o644);
  expect(readFileSync(file, 'utf8')).toBe('new');
  expect(statSync(file).uid).toBe(1234);
});

test.each([
  ['XDG_DOWNLOAD_DIR="$HOME/Téléchargements"', join(homedir(), 'Téléchargements')],
  ['XDG_DOWNLOAD_DIR="/data/my \\"files\\"/"', '/data/my "files"'],
  ['# XDG_DOWNLOAD_DIR="$HOME/x"', join(homedir(), 'Downloads')],
  // So a folder is switched off.
  ['XDG_DOWNLOAD_DIR="$HOME/"', homedir()],
  ['', join(homedir(), 'Downloads')],
])('where the desktop says %j, downloads go to %s', (line, path) => {
  vi.stubEnv('XDG_CONFIG_HOME', folder);
  onTestFinished(() => void vi.unstubAllEnvs());
  // The desktop line comes first to show that the entry is chosen by its kind and not by its
  // position.
  writeFileSync(join(folder, 'user-dirs.dirs'), `XDG_DESKTOP_DIR="$HOME/Bureau"\n${line}\n`);
  expect(personalFolder('DOWNLOAD')).toBe(path);
});
