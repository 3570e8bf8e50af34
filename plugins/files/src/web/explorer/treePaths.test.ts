/*
 * Runs both helpers over one list, once for a file and once for a folder.
 */
import { expect, test } from 'vitest';
import { pathsAfterMove, pathsWithout } from './treePaths';

/**
 * The near misses matter: `a.tsx` begins with `a.ts`, and `src-old/` with `src`.
 */
const paths = ['a.ts', 'a.tsx', 'src/', 'src/a.ts', 'src-old/'];

test.each([
  ['a.ts', 'b.ts', ['b.ts', 'a.tsx', 'src/', 'src/a.ts', 'src-old/'], ['a.tsx', 'src/', 'src/a.ts', 'src-old/']],
  ['src/', 'lib/', ['a.ts', 'a.tsx', 'lib/', 'lib/a.ts', 'src-old/'], ['a.ts', 'a.tsx', 'src-old/']],
])('%s takes along what lies in it, and nothing whose name only begins alike', (from, to, moved, left) => {
  expect(pathsAfterMove(paths, from, to)).toEqual(moved);
  expect(pathsWithout(paths, from)).toEqual(left);
});
