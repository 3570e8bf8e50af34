/*
 * Checks that a retry goes through all unwritten files, even where an earlier one fails again.
 */
import { mkdirSync, readFileSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { createFolder } from '../testing/testAgent';
import { keepFile, writeUnwritten } from './keptFiles';

test('a file that still cannot be written keeps no other one back', () => {
  const { path } = createFolder();
  const [first, second] = [join(path, 'first'), join(path, 'second')];
  for (const file of [first, second]) {
    // It stands in the way as a full disk would.
    mkdirSync(file);
    keepFile(file, () => 'words');
  }
  rmSync(second, { recursive: true });
  // `first` comes first in the map and fails again, as its folder still stands there. That error
  // must not end the loop before `second`.
  writeUnwritten();
  expect(readFileSync(second, 'utf8')).toBe('words');
  rmSync(first, { recursive: true });
  writeUnwritten();
  expect(readFileSync(first, 'utf8')).toBe('words');
});
