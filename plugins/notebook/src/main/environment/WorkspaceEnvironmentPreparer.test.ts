/*
 * Runs the preparer against real files in a temporary folder that stands in for the user's home.
 * The variables `prepared` and `mayCreateFile` play the part of stored state and setting, and are
 * reset before each test together with the folder. The cases cover which file wins, that a
 * notebook is offered a new file once, and that a failure leaves the offer open.
 */
import { mkdir, mkdtemp, readFile, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { WorkspaceEnvironmentPreparer } from './WorkspaceEnvironmentPreparer';

let home: string;
let prepared: string[];
let mayCreateFile: boolean;

beforeEach(async () => {
  home = await mkdtemp(join(tmpdir(), 'environment-'));
  prepared = [];
  mayCreateFile = true;
});
afterEach(() => rm(home, { recursive: true }));

/**
 * Each call makes a new preparer, so whatever is remembered between calls comes from `prepared`
 * and the disk, not from the instance.
 */
const prepare = (folder: string, notebookId = 'a') =>
  new WorkspaceEnvironmentPreparer({
    home,
    mayCreateFile: () => mayCreateFile,
    isPrepared: (id) => prepared.includes(id),
    markPrepared: (id) => prepared.push(id),
  }).prepare({ notebookId, workingDirectory: join(home, folder) });

/**
 * Parent folders are made on the way, so naming `r/a/b/x` is enough to have the folder `r/a/b`.
 */
const makeFiles = async (...files: string[]) => {
  for (const file of files) {
    await mkdir(dirname(join(home, file)), { recursive: true });
    await writeFile(join(home, file), '');
  }
};

test.each([
  ["the repository's", ['r/.git', 'r/pyproject.toml', 'r/a/b/x'], 'existing', 'r/pyproject.toml'],
  [
    'not one above the repository',
    ['pixi.toml', 'p/pixi.toml', 'p/r/.git', 'p/r/a/b/x'],
    'created',
    'p/r/a/b/environment.yml',
  ],
  ['not the home folder’s', ['environment.yml', 'a/b/x'], 'created', 'a/b/environment.yml'],
  ['a project file before a lock file', ['a/b/environment.yml', 'a/b/uv.lock'], 'existing', 'a/b/environment.yml'],
  ['a folder’s own uv project', ['a/b/.venv/pyvenv.cfg'], 'uv', 'a/b/.venv/pyvenv.cfg'],
])('a notebook uses %s', async (_, files, outcome, path) => {
  await makeFiles(...files);
  // The notebook's folder is that of the first listed file under `a/b/`: `p/r/a/b/x` gives
  // `p/r/a/b`, and `a/b/.venv/pyvenv.cfg` gives `a/b` once `/.venv` is cut off.
  const folder = dirname(files.find((file) => file.includes('a/b/'))!).replace(/\/\.venv$/, '');
  expect(await prepare(folder)).toEqual({ outcome, path: join(home, path) });
  expect(prepared).toEqual(['a']);
});

test('a folder gets its file once, and each notebook only one offer', async () => {
  await makeFiles('a "b"/x');
  const path = join(home, 'a "b"', 'environment.yml');
  expect(await prepare('a "b"')).toEqual({ outcome: 'created', path });
  // The first four lines are skipped: two of comment, then the channels. The empty string at the
  // end stands for the final line break.
  expect((await readFile(path, 'utf8')).split('\n').slice(4)).toEqual([
    'dependencies:',
    '  - ipykernel',
    `prefix: "${home}/a \\"b\\"/.conda"`,
    '',
  ]);
  expect(await prepare('a "b"', 'second')).toEqual({ outcome: 'existing', path });

  await rm(path);
  // Notebook `a` is already marked, so the deleted file is not made again for it.
  expect(await prepare('a "b"')).toEqual({ outcome: 'skipped' });
  mayCreateFile = false;
  expect(await prepare('a "b"', 'third')).toEqual({ outcome: 'skipped' });
  mayCreateFile = true;
  // Being skipped while the setting was off used up this notebook's offer, so turning the setting
  // on again changes nothing for it.
  expect(await prepare('a "b"', 'third')).toEqual({ outcome: 'skipped' });
});

test('a folder that is none is told, and the notebook asks again later', async () => {
  await makeFiles('file');
  expect(await prepare('file')).toEqual({ outcome: 'failed', reason: 'The workspace path is not a directory.' });
  expect(await prepare('gone')).toMatchObject({ outcome: 'failed' });
  expect(prepared).toEqual([]);
});
