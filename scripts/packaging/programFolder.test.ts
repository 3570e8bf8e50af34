/*
 * Checks which folders `findEarlierProgram` accepts and what it would have replaced, on temporary
 * folders that are removed after each test. The first test goes through `package.mjs` itself,
 * which refuses a folder before it sets up or deletes anything.
 */
import { spawnSync } from 'node:child_process';
import { mkdirSync, mkdtempSync, readdirSync, rmSync, symlinkSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { expect, onTestFinished, test } from 'vitest';
import { findEarlierProgram, STARTER, UNFINISHED_NAME } from './programFolder.mjs';

function makeFolder() {
  const folder = mkdtempSync(join(tmpdir(), 'program-folder-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  return folder;
}

test('a folder with a person’s files is no place for a program, and keeps them', () => {
  const folder = makeFolder();
  writeFileSync(join(folder, 'notes.txt'), 'Mine.');
  const script = fileURLToPath(new URL('../package.mjs', import.meta.url));
  // Both ways to be refused: a folder with files but no starter, and a path that is no folder.
  for (const path of [folder, join(folder, 'notes.txt')]) {
    const { status, stderr } = spawnSync(process.execPath, [script, path], { encoding: 'utf8' });
    expect([status, stderr]).toEqual([1, expect.stringContaining(path)]);
  }
  expect(readdirSync(folder)).toEqual(['notes.txt']);
});

test('a program takes the place of an earlier one, and of nothing beside it', () => {
  const folder = makeFolder();
  expect(findEarlierProgram(folder)).toEqual([]);
  writeFileSync(join(folder, 'vorn-zudovuz'), STARTER);
  mkdirSync(join(folder, 'versions'));
  writeFileSync(join(folder, 'notes.txt'), 'Mine.');
  // `notes.txt` is left out: the starter makes the folder a program's, but only known names are
  // replaced.
  expect(findEarlierProgram(folder)).toEqual([join(folder, 'versions'), join(folder, 'vorn-zudovuz')]);

  const halfMade = makeFolder();
  writeFileSync(join(halfMade, UNFINISHED_NAME), STARTER);
  expect(findEarlierProgram(halfMade)).toEqual([join(halfMade, UNFINISHED_NAME)]);

  const commands = makeFolder();
  mkdirSync(join(commands, 'versions'));
  // The link leads to a real starter, yet `lstatSync` sees a link and no file, so `versions`
  // beside it stays untouched.
  symlinkSync(join(folder, 'vorn-zudovuz'), join(commands, 'vorn-zudovuz'));
  expect(findEarlierProgram(commands)).toBeUndefined();
});
