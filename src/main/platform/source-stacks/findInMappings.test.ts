/*
 * Looks up places in mappings encoded by the library, whose numbers count from 0.
 */
import { encode } from '@jridgewell/sourcemap-codec';
import { expect, test } from 'vitest';
import { findInMappings } from './findInMappings';

const MAPPINGS = encode([[[4, 0, 900, 70_000]], [], [[0, 1, 2, 3], [10, 0, 5, 1, 0], [20], [30, 2, 0, 0]]]);

test.each([
  [0, 3, undefined],
  [0, 4, { source: 0, line: 900, column: 70_000 }],
  [1, 5, undefined],
  [2, 9, { source: 1, line: 2, column: 3 }],
  [2, 19, { source: 0, line: 5, column: 1 }],
  // Made by the bundler, so it stands in no source.
  [2, 25, undefined],
  [2, 99, { source: 2, line: 0, column: 0 }],
  [3, 0, undefined],
])('line %i, column %i comes from %j', (line, column, place) => {
  expect(findInMappings(MAPPINGS, line, column)).toEqual(place);
});
