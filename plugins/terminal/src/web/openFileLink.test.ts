/*
 * Checks how file addresses split into path, line and column; a colon stays in the path when no
 * digits follow it.
 */
import { expect, it } from 'vitest';
import { fileOfLink } from './openFileLink';

it.each([
  ['file:///work/a.mjs', { path: '/work/a.mjs' }],
  ['file:///work/a.mjs:12', { path: '/work/a.mjs', line: 12 }],
  ['file:///work/a%20b.mjs:12:3', { path: '/work/a b.mjs', line: 12, column: 3 }],
  // Shells name this computer.
  ['file://desk/work/a:b.txt', { path: '/work/a:b.txt' }],
])('%s names a file', (address, file) => expect(fileOfLink(address)).toEqual(file));
