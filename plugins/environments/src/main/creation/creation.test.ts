/*
 * Tests the helpers for making, cloning and importing environments, on temporary folders or on
 * plain values. Those that touch the disk expect a POSIX system with `/proc` and symbolic links.
 */
import { chmodSync, mkdirSync, readdirSync, symlinkSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { readEnvironmentFile } from '../readEnvironmentFile';
import { temporaryFolder } from '../testing/builtBridge';
import { checkCreatePrefix } from './checkCreatePrefix';
import { cloneDestination } from './cloneDestination';
import { ImportStaging } from './ImportStaging';
import { mergeEnvsDirs } from './mergeEnvsDirs';
import { summarizeTransaction } from './summarizeTransaction';

test('where an environment can be made', async () => {
  const folder = temporaryFolder();
  for (const name of ['empty', 'notes', 'env/conda-meta']) mkdirSync(join(folder, name), { recursive: true });
  writeFileSync(join(folder, 'notes/a.txt'), 'mine');
  const reasonOf = async (prefix: string) => {
    const check = await checkCreatePrefix(prefix);
    // True or the reason, so that both outcomes fit into one table.
    return check.available || check.reason;
  };
  // Below `notes/a.txt` nothing can exist, so the check walks up, meets a file where a folder is
  // needed and answers `invalid-path`. `a:b` holds the character that separates entries in the
  // PATH, and `new/base` is refused by its name before the disk is looked at.
  const expected = {
    empty: true,
    'new/deep/down': true,
    // All of the person's own would go with the environment.
    notes: 'exists-file',
    'notes/a.txt': 'exists-file',
    'notes/a.txt/env': 'invalid-path',
    env: 'exists-environment',
    'new/base': 'reserved-name',
    'a:b': 'invalid-path',
  };
  for (const [path, reason] of Object.entries(expected)) {
    // The path stands on both sides, so that a failure shows which case it was.
    expect([path, await reasonOf(join(folder, path))]).toEqual([path, reason]);
  }
  expect(await reasonOf('relative/path')).toBe('invalid-path');
  // Nobody can write there, not even root.
  expect(await reasonOf('/proc/env')).toBe('not-writable');
  // The folder that tries out writing must be gone again.
  expect(readdirSync(join(folder, 'empty'))).toEqual([]);
});

test.each([
  ['/opt/conda/envs/ml/', { destinationPrefix: '/opt/conda/envs/new' }],
  ['/opt/conda', { destinationPrefix: '/opt/conda/envs/new' }],
  ['C:\\conda\\envs\\ml', { destinationPrefix: 'C:\\conda\\envs\\new' }],
  ['/home/ada/project/env', { destinationName: 'new' }],
  ['/', { destinationName: 'new' }],
  [undefined, { destinationName: 'new' }],
])('a clone of %s', (source, destination) => {
  // The function replaces the look at the disk: only `/opt/conda` is a conda root here, so its
  // clone goes into its own `envs`. `/opt/conda/envs/ml/` loses its last slash and has `envs` as
  // parent, so the clone goes beside it. Drive letters select the Windows rules on every system.
  expect(cloneDestination(source, 'new', (prefix) => prefix === '/opt/conda')).toEqual(destination);
});

test('the folders to offer for environments', () => {
  const distributions = [
    { prefix: '/opt/b', priority: 1 },
    { prefix: 'C:\\conda\\', priority: 5 },
  ];
  // Priority 5 comes before 1, and folders without a distribution follow. `/opt/b/envs/` and the
  // folder derived from `/opt/b` become one entry, and the empty text is dropped.
  expect(mergeEnvsDirs(['/opt/b/envs/', '/home/envs', ''], distributions)).toEqual([
    'C:\\conda\\envs',
    '/opt/b/envs',
    '/home/envs',
  ]);
});

test('what a transaction does', () => {
  // `pytz` keeps its version and changes only its build from 0 to 1, so it counts as rebuilt.
  // `six` goes from 1.16 to 1.10, a downgrade. The text that is no package shows up nowhere.
  const LINK = ['defaults::numpy==2.0=0', 'six==1.10=0', 'pytz==1.0=1', 'x::new==1=0', 'not a package'];
  const UNLINK = ['defaults::numpy==1.9=0', 'six==1.16=0', 'pytz==1.0=0', 'old==3=0'];
  const summary = summarizeTransaction({ LINK, UNLINK });
  const names = Object.entries(summary).map(([kind, changes]) =>
    Array.isArray(changes) ? [kind, ...changes.map(({ name }) => name)] : [kind, changes],
  );
  expect(names).toEqual([
    ['upgraded', 'numpy'],
    ['downgraded', 'six'],
    ['added', 'new'],
    ['removed', 'old'],
    ['rebuilt', 'pytz'],
    ['nothingToDo', false],
  ]);
  expect(summary.upgraded).toEqual([{ name: 'numpy', fromVersion: '1.9', toVersion: '2.0', channel: 'defaults' }]);
  expect(summarizeTransaction().nothingToDo).toBe(true);
});

test('an environment file is created from as it was reviewed, or not at all', async () => {
  // The clock is moved by hand, so that expiry needs no waiting.
  let now = Date.now();
  const staging = new ImportStaging(temporaryFolder(), { maxEntries: 2, now: () => now });
  const stage = (text: string) => staging.stage(Buffer.from(text));
  const [first, second] = [await stage('a'), await stage('b')];
  expect(await staging.resolve(first.handle)).toEqual(first);
  await expect(staging.resolve(first.handle)).rejects.toThrow('This file is already being imported.');
  // The oldest makes room, but not one that is being imported.
  const third = await stage('c');
  // With room for two, `third` needed a place. `first` is older but claimed, so `second` went.
  await expect(staging.resolve(second.handle)).rejects.toThrow('Staged file not found — re-select the file.');
  writeFileSync(third.stagedPath, 'changed');
  const failure = 'Staged file failed an integrity check — re-select the file.';
  await expect(staging.resolve(third.handle)).rejects.toThrow(failure);
  await staging.release(first.handle);
  const last = await stage('d');
  // Exactly the default lifetime, which already counts as expired.
  now += 30 * 60 * 1000;
  await expect(staging.resolve(last.handle)).rejects.toThrow('Staged file not found — re-select the file.');
});

test('a link leads to an environment file or nowhere', async () => {
  const folder = temporaryFolder();
  const at = (name: string) => join(folder, name);
  writeFileSync(at('secret'), 'x');
  writeFileSync(at('good.yml'), 'name: ml');
  // One byte more than the limit allows.
  writeFileSync(at('large.yaml'), Buffer.alloc(1024 ** 2 + 1));
  // Every link ends in `.yml`, so the refusal of `secret` shows that the name of the target
  // decides, not that of the link.
  for (const target of ['secret', 'good.yml', 'large.yaml']) symlinkSync(at(target), at(`${target}-link.yml`));
  chmodSync(at('secret'), 0o600);
  expect((await readEnvironmentFile(at('good.yml-link.yml'))).toString()).toBe('name: ml');
  await expect(readEnvironmentFile(at('secret-link.yml'))).rejects.toThrow(/^Symlink target must be a YAML/);
  await expect(readEnvironmentFile(at('large.yaml-link.yml'))).rejects.toThrow(
    'File is too large to preview (max 1 MB).',
  );
});
