/*
 * Checks the rewriting of stack lines against a real map file on disk.
 */
import { mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { nameSource } from './sourceStacks';

test('stacks name the source, or the built file where there is no map', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'stacks-'));
  const map = { version: 3, sources: ['../sources/late.ts'], names: [], mappings: 'AAEI' };
  await writeFile(join(folder, 'mapped.js.map'), JSON.stringify(map));
  expect(nameSource(`async fail (${folder}/mapped.js:1:20)`)).toBe(
    `async fail (${join(folder, '../sources/late.ts')}:3:5)`,
  );
  expect(nameSource(`${folder}/plain.js:1:20`)).toBe(`${folder}/plain.js:1:20`);
  await rm(folder, { recursive: true });
});
