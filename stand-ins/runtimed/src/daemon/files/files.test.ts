/*
 * Checks how a daemon keeps an open notebook and its file on disk in step, without losing what
 * either side wrote. A test usually writes a file, opens it through the daemon, edits by the
 * client or changes the disk behind its back, and then compares the bytes of the file and the
 * client's state. Saves that would destroy foreign content must fail with a code, and the
 * overwrite option answers that refusal. Changes on disk reach the client some time later, so
 * state that follows from them is polled rather than read once.
 */
import promises, { mkdir, readdir, readFile, rename, rm, writeFile } from 'node:fs/promises';
import { syncBuiltinESMExports } from 'node:module';
import { dirname, join } from 'node:path';
import { openNotebookFile } from '@vorn/notebook-client';
import { NotebookClient } from '@vorn/notebook-client/protocol';
import { afterEach, beforeEach, expect, onTestFinished, test } from 'vitest';
import { TestDaemon } from '../../testing/testDaemon';

/** Written by Jupyter, with all that it writes differently from others. */
const written = await readFile(new URL('../../testing/jupyter.ipynb', import.meta.url), 'utf8');
/** As programs wrote it before cells had names. */
const older = written.replace(/ +"id": .*\n/g, '').replace('"nbformat_minor": 5', '"nbformat_minor": 4');
/** Says by one name only that the results are folded away. */
const folded = `${JSON.stringify(
  {
    cells: [
      {
        cell_type: 'code',
        execution_count: null,
        id: 'a',
        metadata: { collapsed: true },
        outputs: [],
        source: ['import os\n', 'os'],
      },
    ],
    metadata: {},
    nbformat: 4,
    nbformat_minor: 5,
  },
  null,
  1,
)}\n`;

/**
 * Both are set anew before each test. The path is only a name at first: nothing lies there until a
 * test writes it.
 */
let daemon: TestDaemon;
let file: string;
beforeEach(async () => {
  daemon = await TestDaemon.start();
  file = join(daemon.folder, 'a.ipynb');
});
afterEach(() => daemon.stop());

/**
 * Gives the lines of the second text that occur nowhere in the first. Lines that were removed or
 * merely repeated escape it, so the caller compares the number of lines too.
 */
const changedLines = (one: string, other: string) => {
  const before = new Set(one.split('\n'));
  return other.split('\n').filter((line) => !before.has(line));
};

test.each([
  ['today’s format', written],
  ['an older format', older],
  ['one with folded results', folded],
])('a save changes only the lines that a person changed, in %s', async (_, text) => {
  await writeFile(file, text);
  const client = await daemon.openFile(file);
  expect(client.state.unsaved).toBe(false);
  // Nothing was edited, so this save shows that reading and writing alone give back the same
  // bytes.
  await client.request('save', {});
  expect(await readFile(file, 'utf8')).toBe(text);

  client.notebook.getCell(0).updateSource(0, 0, '!');
  await client.request('save', {});
  const saved = await readFile(file, 'utf8');
  // One space per level puts a source line four deep: notebook, cells, cell, source.
  expect(changedLines(text, saved)).toEqual(['    "!import os\\n",']);
  expect(saved.split('\n')).toHaveLength(text.split('\n').length);
});

// JavaScript would turn these into 9007199254740992, 2 and 12345678901234567000.
test('numbers that JavaScript would write otherwise stay as they are, also where something beside them changes', async () => {
  const numbers = ['9007199254740993', '2.0', '12345678901234567890'];
  const [one, two, all] = numbers.map((number) => `"metadata": {"number": ${number}, "other": 1}`);
  // The file gets an escaped null character followed by a 1. Numbers are marked inside the daemon
  // with a string that begins with the same character, so a text that merely starts like a mark
  // must survive as text.
  const cells = [one, two].map((metadata) => `{"cell_type": "raw", ${metadata}, "source": "\\u00001"}`);
  await writeFile(file, `{"cells": [${cells.join()}], ${all}, "nbformat": 4}`);
  const client = await daemon.openFile(file);
  client.notebook.setMetadata('other', 2);
  // A changed neighbour gives the whole metadata another text, so a wording remembered for the old
  // text no longer matches. The numbers must therefore be kept in the metadata itself.
  for (const cell of client.notebook.cells) cell.setMetadata('other', 2);
  await client.request('save', {});
  const saved = await readFile(file, 'utf8');
  // Keys are written in sorted order, so both cells come before the notebook's metadata and the
  // matches have the order of the list.
  expect(saved.match(/(?<="number": )[\d.]+/g)).toEqual(numbers);
  expect(JSON.parse(saved).cells[1].source).toEqual(['\u00001']);
});

test('a cell with the line ends of Windows has plain ones, and so has its file once somebody changes it', async () => {
  await writeFile(file, written);
  const client = await daemon.openFile(file);
  const cell = client.notebook.getCell(3);
  expect(cell.getSource()).toBe('x\ny');
  cell.updateSource(1, 1, '!');
  await client.request('save', {});
  // Wordings are kept for a source as a whole. Once it differs, the remembered line ends no longer
  // apply and plain ones are written.
  expect(await readFile(file, 'utf8')).toBe(written.replace('x\\r\\n', 'x!\\n'));
});

test('a notebook follows its file, until it has changes of its own', async () => {
  await writeFile(file, written);
  const client = await daemon.openFile(file);
  const cell = client.notebook.getCell(0);
  // Nothing but the file changes its state from then on.
  await expect.poll(() => client.state.python).toBeTruthy();
  // Must be registered before the file is emptied, or the change could pass unseen.
  const isRead = new Promise<void>((resolve) => void client.onStateChange(resolve));
  // For a moment a program that writes a file has only emptied it.
  await writeFile(file, '');
  await isRead;
  await writeFile(file, written.replace('import os', 'import sys'));
  await expect.poll(() => cell.getSource()).toContain('import sys');
  // The same object, not an equal one: the cell is found by its id and changed in place, which
  // keeps cursors where they are.
  expect(client.notebook.getCell(0)).toBe(cell);
  expect(client.state.unsaved).toBe(false);

  cell.updateSource(0, 0, 'mine ');
  await expect.poll(() => client.state.unsaved).toBe(true);
  // The notebook last took over the text with sys. Any other text counts as foreign, and going
  // back to that one takes the warning away again.
  for (const [word, isForeign] of [
    ['re', true],
    ['sys', false],
    ['re', true],
  ] as const) {
    await writeFile(file, written.replace('import os', `import ${word}`));
    await expect.poll(() => client.state.changedOnDisk).toBe(isForeign);
  }
  await expect(client.request('save', {})).rejects.toMatchObject({ code: 'CHANGED_ON_DISK' });
  expect(await readFile(file, 'utf8')).toContain('import re');
  await client.request('save', { overwrite: true });
  expect(await readFile(file, 'utf8')).toContain('mine import sys');
  await expect.poll(() => client.state).toMatchObject({ unsaved: false, changedOnDisk: false });
});

test.each([
  ['renamed', 'b.ipynb'],
  ['deleted', null],
])('a file that is %s while its notebook is open does not come back without a question', async (_, newName) => {
  await writeFile(file, written);
  const client = await daemon.openFile(file);
  const renamedTo = newName && join(daemon.folder, newName);
  await (renamedTo ? rename(file, renamedTo) : rm(file));
  await expect.poll(() => client.state.missingFile).toEqual({ renamedTo });
  await expect(client.request('save', {})).rejects.toMatchObject({ code: 'FILE_MISSING' });
  // The refused save must not have created the file on its way.
  expect(await readdir(daemon.folder)).not.toContain('a.ipynb');
  await client.request('save', { overwrite: true });
  expect(await readFile(file, 'utf8')).toBe(written);
  await expect.poll(() => client.state.missingFile).toBeNull();
});

test('a notebook whose folder was renamed can be saved where it was, and follows its file there', async () => {
  const folder = join(daemon.folder, 'a/b');
  await mkdir(folder, { recursive: true });
  const inside = join(folder, 'a.ipynb');
  await writeFile(inside, written);
  const client = await daemon.openFile(inside);
  await rename(join(daemon.folder, 'a'), join(daemon.folder, 'c'));
  await expect(client.request('save', {})).rejects.toMatchObject({ code: 'FILE_MISSING' });
  // The old folders are gone, so this save has to make them again.
  await client.request('save', { overwrite: true });
  expect(await readFile(inside, 'utf8')).toBe(written);
  // Removing the file once more shows that the new folder is watched, not the one that was moved
  // away.
  await rm(inside);
  await expect.poll(() => client.state.missingFile).not.toBeNull();
});

test('what somebody writes into the file while the disk is busy with a save stays', async () => {
  await writeFile(file, written);
  const client = await daemon.openFile(file);
  client.notebook.getCell(0).updateSource(0, 0, 'mine ');
  const { writeFile: write } = promises;
  // Slips a foreign write in just before a write into the daemon's folder. It calls the original
  // function, which was taken out beforehand, so it does not call itself.
  const writeAfterOthers: typeof write = async (path, ...draft) => {
    if (typeof path === 'string' && dirname(path) === daemon.folder) await write(file, older);
    await write(path, ...draft);
  };
  Object.assign(promises, { writeFile: writeAfterOthers });
  // Named imports of a built-in module see the replaced function only after this call.
  syncBuiltinESMExports();
  // Restores the function even when an expectation fails, so that later tests write normally.
  onTestFinished(() => {
    Object.assign(promises, { writeFile: write });
    syncBuiltinESMExports();
  });
  await expect(client.request('save', {})).rejects.toMatchObject({ code: 'CHANGED_ON_DISK' });
  expect(await readFile(file, 'utf8')).toBe(older);
});

test('a notebook whose folder was gone for a while does not write over what came back with it', async () => {
  const folder = join(daemon.folder, 'a');
  const inside = join(folder, 'a.ipynb');
  await mkdir(folder);
  await writeFile(inside, written);
  const client = await daemon.openFile(inside);
  client.notebook.getCell(0).updateSource(0, 0, 'mine ');
  await rm(folder, { recursive: true });
  await expect.poll(() => client.state.missingFile).not.toBeNull();
  await mkdir(folder);
  const theirs = written.replace('import os', 'import sys');
  await writeFile(inside, theirs);
  // Overwriting was agreed to for a missing file, not for the different text that has come back
  // since, so it is refused as well.
  await expect(client.request('save', { overwrite: true })).rejects.toMatchObject({ code: 'CHANGED_ON_DISK' });
  expect(await readFile(inside, 'utf8')).toBe(theirs);
  await expect.poll(() => client.state).toMatchObject({ missingFile: null, changedOnDisk: true });
  await writeFile(inside, written);
  await expect.poll(() => client.state.changedOnDisk).toBe(false);
});

test('a notebook takes the place of another one only when nobody needs that any more', async () => {
  await writeFile(file, written);
  const { client } = await daemon.open('0b0e7a52-5c6f-4d61-9a53-0f7a1c2d3e4f');
  const save = () => client.request('save', { path: file, overwrite: true });
  // Opened by hand rather than through the test daemon, because the relay is needed to close this
  // tab later.
  const relay = await openNotebookFile(file, daemon.peer);
  const other = new NotebookClient(relay);
  await other.synced;
  other.notebook.getCell(0).setSource('mine');
  await expect(save()).rejects.toThrow('open in another tab');
  await other.request('discard');
  relay.close();
  // The daemon may notice the closed tab a little later, so refused saves count as no answer and
  // are tried again.
  await expect.poll(() => save().catch(() => undefined)).toEqual({ path: file });
});

test('discarding brings back what the file holds', async () => {
  await writeFile(file, written);
  const client = await daemon.openFile(file);
  client.notebook.deleteCell(0);
  await client.request('discard');
  await expect.poll(() => client.notebook.cells.length).toBe(4);
  expect(client.state.unsaved).toBe(false);
});

test('a file with the marks of a merge keeps nobody from unsaved words, nor from dropping them', async () => {
  await writeFile(file, written);
  const client = await daemon.openFile(file);
  client.notebook.getCell(0).setSource('mine');
  await expect.poll(() => client.state.unsaved).toBe(true);
  // The first line makes the text invalid JSON, so the file cannot be parsed from here on.
  await writeFile(file, `<<<<<<< HEAD\n${written}`);
  await expect.poll(() => client.state.changedOnDisk).toBe(true);
  // A second daemon, started from the first, must offer the unsaved words although the file itself
  // is unreadable.
  const next = await TestDaemon.start(daemon);
  try {
    expect((await next.openFile(file)).notebook.getCell(0).getSource()).toBe('mine');
  } finally {
    // The hook after each test stops only the first daemon.
    await next.stop();
  }
  // Reloading needs the file's content and so fails, while discarding must work without it.
  await expect(client.request('reload')).rejects.toThrow('the marks of a merge');
  await client.request('discard');
  await expect.poll(() => client.state.unsaved).toBe(false);
});

// The first text is no JSON, so its sentence goes on after these words and the expected part has
// no full stop. The second is valid JSON without cells, and the third has the worksheets of an old
// format.
test.each([
  ['{"cells": [', 'The file is not a notebook'],
  ['{}', 'The file is not a notebook.'],
  ['{"worksheets": [], "nbformat": 3}', 'no longer used'],
])('%s is refused with a sentence', async (text, sentence) => {
  await writeFile(file, text);
  await expect(daemon.openFile(file)).rejects.toThrow(sentence);
});

test('an empty file is a notebook to begin with', async () => {
  await writeFile(file, '');
  // The one cell comes from the notebook that stands in for blank text.
  expect((await daemon.openFile(file)).notebook.cells).toHaveLength(1);
});
