/*
 * Checks that a cut at 3 units never splits the two-unit emoji.
 */
import { expect, test } from 'vitest';
import { inputPieces } from './inputPieces';

test('a long paste is cut between characters', () => {
  expect(inputPieces('ab😀cd', 3)).toEqual(['ab', '😀c', 'd']);
  expect(inputPieces('abc', 3)).toEqual(['abc']);
});
