/*
 * Runs the stores on real files, in a temporary folder that is made before each test and removed
 * after it. Warnings of the stores land in one list, which the tests read to see what was said and
 * how often. The last two tests are about preparing the data folder as a whole, one of them with
 * the real git command.
 */
import { execFileSync } from 'node:child_process';
import {
  existsSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  rmSync,
  statSync,
  writeFileSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, describe, expect, test } from 'vitest';
import { prepareUserDataFolder } from '../identity';
import { featureKvStore } from './featureKvStore';
import { PreferencesStore } from './PreferencesStore';
import { ScopedFsService } from './ScopedFsService';
import { writeStoreFile } from './storeFiles';

let folder: string;
const warnings: string[] = [];
const warn = (sentence: string) => void warnings.push(sentence);

beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'stores-'));
  // Emptied in place, because `warn` keeps writing to this same array.
  warnings.length = 0;
});
afterEach(() => rmSync(folder, { recursive: true }));

describe('a key-value store', () => {
  test('keeps what was set, also for handles opened before and after', () => {
    const open = featureKvStore(folder, { file: warn, folder: warn });
    const first = open({ namespace: 'a', defaults: { count: 0, name: 'none' } });
    const second = open({ namespace: 'a', defaults: { count: 0, name: 'none' } });
    first.set({ count: 1 });
    // The second handle was opened before the first one wrote, yet must not drop its count: both
    // work on one record for the file. An undefined value is left out, so count stays 1.
    second.set({ name: 'Ada', count: undefined });
    expect(
      featureKvStore(folder, { file: warn, folder: warn })({
        namespace: 'a',
        defaults: { count: 0, name: '' },
      }).snapshot(),
    ).toEqual({
      count: 1,
      name: 'Ada',
    });
  });

  // The first is cut off, the second is no JSON at all, and the third is valid JSON but not a
  // record.
  test.each(['{"sessions": [1, 2', '', 'null'])(
    'sets a damaged file aside and starts with the defaults: %j',
    (damaged) => {
      writeFileSync(join(folder, 'kv.json'), damaged);
      // Without a namespace the store is called "kv", hence kv.json.
      const store = featureKvStore(folder, { file: warn, folder: warn })({ defaults: { sessions: [] as number[] } });
      expect(store.get('sessions')).toEqual([]);
      expect(readFileSync(join(folder, 'kv.json.damaged'), 'utf8')).toBe(damaged);
      expect(warnings).toHaveLength(1);
    },
  );

  test('says in plain words why it cannot save', () => {
    // A file stands where the store needs its folder, so the folder cannot be made.
    writeFileSync(join(folder, 'taken'), '');
    expect(() => writeStoreFile(join(folder, 'taken', 'kv.json'), {})).toThrow('There is a file in its place.');
  });

  test('leaves nothing behind of a program that was killed while it wrote', () => {
    // Only the first is an unfinished write of kv.json: its name goes on with a dot and ends in
    // digits. The second was set aside earlier, and the third belongs to another store.
    for (const name of ['kv.json.2585492289', 'kv.json.damaged', 'other.json.1'])
      writeFileSync(join(folder, name), '{}');
    writeFileSync(join(folder, 'kv.json'), '{"count":1}');
    expect(featureKvStore(folder, { file: warn, folder: warn })({ defaults: { count: 0 } }).get('count')).toBe(1);
    expect(readdirSync(folder).toSorted()).toEqual(['kv.json', 'kv.json.damaged', 'other.json.1']);
  });

  test('goes on without a file that cannot be read, and keeps it', () => {
    // A folder in place of the file makes reading fail in a way that won't pass by itself. It is
    // renamed with all it holds, which frees the name for the new file.
    mkdirSync(join(folder, 'kv.json', 'kept'), { recursive: true });
    const store = featureKvStore(folder, { file: warn, folder: warn })({ defaults: { count: 0 } });
    expect(store.set({ count: 1 })).toEqual({ count: 1 });
    expect(existsSync(join(folder, 'kv.json.damaged', 'kept'))).toBe(true);
    expect(warnings).toEqual([expect.stringContaining(`"${join(folder, 'kv.json')}" can't be read.`)]);
  });

  // Root may write everywhere.
  test.skipIf(process.getuid?.() === 0)('goes on from memory where nothing may be written, and says so once', () => {
    const foreign = join(folder, 'foreign');
    // May be read and entered, but not written.
    mkdirSync(foreign, { mode: 0o500 });
    const open = featureKvStore(foreign, { file: warn, folder: warn });
    open({ namespace: 'a', defaults: { count: 0 } }).set({ count: 1 });
    // This handle is new, so the 1 can only come from the record in memory.
    expect(open({ namespace: 'a', defaults: { count: 0 } }).get('count')).toBe(1);
    expect(open({ namespace: 'b', defaults: { name: 'none' } }).get('name')).toBe('none');
    expect(readdirSync(foreign)).toEqual([]);
    // Two namespaces were opened and one was written, but the folder is named once.
    expect(warnings).toEqual([foreign]);
  });

  // The empty name is refused too: the default "kv" stands in only for undefined.
  test.each(['a/b', '', 'a b'])('refuses the namespace "%s"', (namespace) => {
    expect(() => featureKvStore(folder, { file: warn, folder: warn })({ namespace, defaults: {} })).toThrow(
      `[featureKvStore] Invalid KV namespace "${namespace}": must match ^[A-Za-z0-9._-]+$.`,
    );
  });
});

describe('the preferences', () => {
  // Each call reads the file anew, as a new start would. It is a function because `folder` has no
  // value until a test begins.
  const open = () => new PreferencesStore(join(folder, 'preferences.json'), warn);

  test('read what is missing or wrong as the default', () => {
    // "blue" is no theme, and "false" in quotes is text and not a boolean, so it counts as no
    // choice and gives true.
    writeFileSync(join(folder, 'preferences.json'), '{"themeSource":"blue","allowDataCollection":"false"}');
    const preferences = open();
    expect(preferences.themeSource).toBeUndefined();
    expect(preferences.allowDataCollection).toBe(true);
    // The left side runs first and saves the id that it makes; the second store then finds it in
    // the file.
    expect(preferences.getInstallationId()).toBe(open().getInstallationId());
  });

  test('tell listeners of two quick choices in order, although the first listener fails', async () => {
    const preferences = open();
    const heard: boolean[] = [];
    preferences.onDidChangeAllowDataCollection((allowed) => {
      heard.push(allowed);
      if (!allowed) throw new Error('no');
    });
    const first = preferences.setAllowDataCollection(false);
    // Asked for without waiting for the first, so both are under way together.
    const second = preferences.setAllowDataCollection(true);
    await expect(first).rejects.toThrow(
      'Could not apply data collection preference to all services. Retry the change.',
    );
    // The failure of the first choice must not hold up or reject the second.
    await second;
    expect(heard).toEqual([false, true]);
  });
});

describe('scoped files', () => {
  const files = () => new ScopedFsService((pluginId) => join(folder, pluginId, 'fs'));

  test('stay inside the folder of their plugin', async () => {
    await files().writeFile('vorn.git', 'a/b.txt', 'text');
    expect(await files().readFile('vorn.git', 'a/b.txt')).toBe('text');
    // Here b.txt is a file, so nothing can lie below it: the answer is false and not an error.
    expect(await files().exists('vorn.git', 'a/b.txt/c')).toBe(false);
    // The empty path removes the plugin's whole folder. Asking again makes it anew, but empty.
    await files().remove('vorn.git', '');
    expect(await files().exists('vorn.git', 'a')).toBe(false);
  });

  // The first two are refused for the path alone and the last for its id. The other two reach the
  // disk, where the empty path stands for the plugin's folder, and their messages show the path as
  // given.
  test.each([
    ['vorn.git', '../other/x', "sdk.fs paths cannot escape the feature's sandbox directory."],
    ['vorn.git', '/etc/passwd', "sdk.fs paths must be relative to the feature's sandbox directory."],
    ['vorn.git', 'notes.txt', 'sdk.fs: no such file or directory: "notes.txt".'],
    ['vorn.git', '', 'sdk.fs: "" is a directory.'],
    ['kernel', 'x', 'sdk.fs: invalid plugin id.'],
  ])('refuse %s "%s"', async (pluginId, path, message) => {
    await expect(files().readFile(pluginId, path)).rejects.toThrow(message);
  });
});

test('the data of an earlier product name moves once, and a given folder moves nothing', () => {
  // The folder under its earlier name, with a file in it by which the move can be followed.
  mkdirSync(join(folder, 'Vorn Dev'));
  writeFileSync(join(folder, 'Vorn Dev', 'x'), '');
  const given = join(folder, 'given');
  mkdirSync(given, { mode: 0o755 });
  expect(prepareUserDataFolder('development', [`--user-data-dir=${given}`], folder)).toBe(given);
  // It may have been made by hand, readable for everyone.
  expect(statSync(given).mode & 0o777).toBe(0o700);
  // The earlier folder is still there, since a folder was given. Only the next call, without one,
  // moves it.
  expect(readdirSync(folder).sort()).toEqual(['Vorn Dev', 'given']);
  expect(readdirSync(prepareUserDataFolder('development', [], folder))).toEqual(['.gitignore', 'x']);
  expect(readdirSync(folder).sort()).toEqual(['Vorn Zudovuz Dev', 'given']);
});

test('git takes of the data folder only what the agent works on into a project around it, and what else it ignores is left to the person', () => {
  const git = (...args: string[]) => execFileSync('git', ['-C', folder, ...args], { encoding: 'utf8' });
  // Makes a repository around the data folders, as when a person keeps them inside a project.
  git('init', '--quiet');
  const start = (name: string) => prepareUserDataFolder('stable', [`--user-data-dir=${join(folder, name)}`]);
  // One is new, and one is from an earlier version.
  mkdirSync(join(folder, 'earlier'));
  // Each gets a file that git must not take. "new" does not exist until `start` makes it.
  for (const name of ['new', 'earlier']) writeFileSync(join(start(name), 'cookies'), '');
  mkdirSync(join(folder, 'new', 'chats'));
  writeFileSync(join(folder, 'new', 'chats', 'notes'), '');
  mkdirSync(join(folder, 'own'));
  // A person's own rules, which must stay as they are.
  writeFileSync(join(folder, 'own', '.gitignore'), 'mine');
  // The name "." makes the root of the repository itself a data folder. What lies below it must
  // still be taken afterwards.
  for (const name of ['own', '.']) start(name);
  git('add', '--all');
  // Neither the cookies nor the .gitignore files of "new" and "earlier" are in the list, so git
  // ignores those too.
  expect(git('ls-files')).toBe('new/chats/notes\nown/.gitignore\n');
  expect(readFileSync(join(folder, 'own', '.gitignore'), 'utf8')).toBe('mine');
});
