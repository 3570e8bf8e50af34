/*
 * Runs the update path on real files and processes in temporary folders. One half signs a package,
 * lists it in a feed and lets `FolderUpdater` take it, then looks at the version folders and at
 * the marks `current` and `next`. The other half starts small scripts as versions on trial and
 * compares what `tryNextVersion` answers with the marks that it leaves. Between them stands the
 * removal of old versions, tried with a process that still runs one.
 */
import { spawn } from 'node:child_process';
import {
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
  statSync,
  writeFileSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { listPackage, writePackage } from '../../../../scripts/packaging/updateFeed.mjs';
import { publicUpdateKey, updateKey } from '../../../../scripts/packaging/updateKey.mjs';
import { becomeSingleInstance } from '../desktop/singleInstance';
import { FolderUpdater } from './FolderUpdater';
import { ProgramFolder } from './ProgramFolder';
import { tryNextVersion } from './tryNextVersion';

/** A program's folder with version 0.1.0, and a folder that a package can be fetched from. */
function installProgram() {
  const folder = mkdtempSync(join(tmpdir(), 'updates-'));
  onTestFinished(() => rmSync(folder, { recursive: true, force: true }));
  const program = new ProgramFolder(join(folder, 'program'));
  // Also creates the `versions` folder, which the updater lists before it unpacks and which
  // therefore has to exist.
  addVersion(program, '0.1.0', '');
  program.write('current', '0.1.0');
  const feed = join(folder, 'feed');
  mkdirSync(feed);
  return { folder, program, feed };
}

function addVersion(program: ProgramFolder, version: string, script: string) {
  mkdirSync(join(program.folderOf(version), 'main'), { recursive: true });
  writeFileSync(program.scriptOf(version), script);
}

/** Puts a package into the feed, and has a program take it. Answers what the updater said. */
async function offer(
  { folder, program, feed }: ReturnType<typeof installProgram>,
  name: string,
  change = (_file: string): void => {},
) {
  // As private as the folder in which a release is made.
  const versionFolder = mkdtempSync(join(folder, 'built-'));
  mkdirSync(join(versionFolder, 'main'));
  writeFileSync(join(versionFolder, 'main/main.js'), 'the next version');
  writePackage(versionFolder, join(feed, name), name, updateKey());
  // Comes after signing and before listing, so the feed names the package as it is after the
  // change.
  change(join(feed, name));
  // Read back from the folder, because `change` may have renamed the package.
  const [fileName = ''] = readdirSync(feed);
  listPackage(feed, fileName);
  const updater = new FolderUpdater(program, publicUpdateKey());
  const said: unknown[] = [];
  updater.on('update-downloaded', (version) => said.push(version));
  updater.on('error', (error) => said.push(error));
  updater.setFeed(feed);
  // Failures arrive as `error` events and do not reject, so `said` is complete here: one version
  // or one error.
  await updater.checkForUpdates();
  return said;
}

test('a genuine package waits beside the running version for the next start', async () => {
  const installed = installProgram();
  const { program } = installed;
  // What a program left that was killed while it unpacked.
  mkdirSync(join(program.versions, '.0.2.0.99999999'));
  expect(await offer(installed, 'Sample-0.2.0-full.nupkg')).toEqual(['0.2.0']);
  expect(readFileSync(program.scriptOf('0.2.0'), 'utf8')).toBe('the next version');
  expect([program.read('current'), program.read('next')]).toEqual(['0.1.0', '0.2.0']);
  // The exact list also shows that the leftover is gone. Its name ends in a process number above
  // 4194304, the highest that Linux gives out, so nobody can be running under it.
  expect(readdirSync(program.versions)).toEqual(['0.1.0', '0.2.0']);
  // Another account may run it, too.
  expect(statSync(program.folderOf('0.2.0')).mode & 0o777).toBe(0o755 & ~process.umask());
});

test.each([
  [
    'with a changed byte',
    (file: string) => {
      // Byte 200 lies behind the 64 bytes of signature, so it is the digest of the archive that no
      // longer fits. Flipping one bit is sure to change the byte.
      const content = readFileSync(file);
      content[200]! ^= 1;
      writeFileSync(file, content);
    },
  ],
  ['of an old version under a new number', (file: string) => renameSync(file, file.replace('0.1.5', '0.4.0'))],
  ['without a signature', (file: string) => writeFileSync(file, 'short')],
])('a package %s is refused', async (_what, change) => {
  const installed = installProgram();
  const [error] = await offer(installed, 'Sample-0.1.5-full.nupkg', change);
  // Matches only up to `0.`, because the refusal gives the name on disk, which is 0.4.0 for the
  // renamed package.
  expect(error).toMatchObject({ message: expect.stringMatching(/^The package Sample-0\..* was refused/) });
  // The signature is checked before anything is unpacked, so not even a hidden folder may be left.
  expect(readdirSync(installed.program.versions)).toEqual(['0.1.0']);
  expect(installed.program.read('next')).toBeUndefined();
});

test('of earlier versions only those go that nobody runs any more', async () => {
  const { program } = installProgram();
  for (const version of ['0.2.0', '0.3.0', '0.4.0']) addVersion(program, version, 'setInterval(() => {}, 1000)');
  // The script's path stands in the command line of this process, which is where `removeOthers`
  // looks for the folder.
  const running = spawn(process.execPath, [program.scriptOf('0.2.0')]);
  await new Promise((resolve) => running.once('spawn', resolve));
  await program.removeOthers(['0.3.0', '0.4.0']);
  // 0.2.0 stays because it runs, the other two because they were named. 0.1.0 goes although it is
  // marked `current`: the marks are not consulted.
  expect(readdirSync(program.versions)).toEqual(['0.2.0', '0.3.0', '0.4.0']);
  running.kill();
});

/**
 * Lives on for half a second after its report, as a program that shows would, so the answer does
 * not depend on its end.
 */
const SHOWS = 'process.send("shown", () => process.disconnect()); setTimeout(() => {}, 500);';

// Each row gives a script, the expected answer and what `next` holds afterwards. Taking a version
// removes the mark, and only `ended` writes it back. The script that hangs gets SIGTERM after 1000
// ms and then reports `ended`, but too late to count. As its timer keeps it alive, it is killed
// 100 ms later, and the answer names the limit: 1000 / 1000 = 1 s.
test.each<[string, string, object | string, string | undefined, object?]>([
  ['shows', SHOWS, 'replaced', undefined],
  // Somebody closed its window before it was ready.
  ['is ended on a wish', 'process.send("ended", () => process.exit())', 'replaced', '0.2.0'],
  ['fails', 'throw new Error("No.")', { version: '0.2.0', reason: 'It ended with code 1.' }, undefined],
  [
    'shows nothing and knows why',
    'process.send({ reason: "No window." }, () => process.exit(1))',
    { version: '0.2.0', reason: 'No window.' },
    undefined,
  ],
  ['ends by itself', '', { version: '0.2.0', reason: 'It ended with code 0.' }, undefined],
  [
    'hangs',
    'process.on("SIGTERM", () => process.send("ended")); setInterval(() => {}, 1000)',
    { version: '0.2.0', reason: 'It showed nothing within 1 s.' },
    undefined,
    { startLimit: 1000, endLimit: 100 },
  ],
])('a next version that %s', async (_what, script, outcome, next, limits) => {
  const { folder, program } = installProgram();
  addVersion(program, '0.2.0', script);
  // Has to differ from `current`, which is 0.1.0, or nothing would be started.
  program.write('next', '0.2.0');
  const instance = (await becomeSingleInstance(join(folder, 'data')))!;
  expect(await tryNextVersion({ program, instance, arguments: [], ...limits })).toEqual(outcome);
  expect(program.read('next')).toBe(next);
  // An object as outcome means a failed trial, and only that leaves the mark `failed`.
  expect(program.read('failed')).toBe(typeof outcome === 'string' ? undefined : '0.2.0');
  // The lock is free for whoever goes on.
  const again = await becomeSingleInstance(join(folder, 'data'));
  expect(again).toBeDefined();
  await again?.release();
});
