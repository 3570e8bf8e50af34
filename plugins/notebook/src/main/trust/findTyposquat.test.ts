/*
 * Checks which specs count as misspelled, including prefixes, version ranges, extras and names too
 * far from any known one.
 */
import { expect, test } from 'vitest';
import { findTyposquat, findTyposquats } from './findTyposquat';

test.each([
  ['conda-forge::reqests>=2.1', { package: 'reqests', similar_to: 'requests', distance: 1 }],
  ['pytorch-cudda', { package: 'pytorch-cudda', similar_to: 'pytorch-cuda', distance: 1 }],
  ['numpy>=1.2', undefined],
  ['CHARSET_NORMALIZER[extra]', undefined],
  ['pxy', undefined],
  ['>=2', undefined],
  ['demo-dep', undefined],
])('%s', (spec, expected) => {
  expect(findTyposquat(spec)).toEqual(expected);
});

// `pandsa` differs from `pandas` in two places, just the limit for six letters.
test('a list tells only of those that are suspicious, in their order', () => {
  expect(findTyposquats(['pandsa', 'numpy', 'reqests']).map((found) => found.similar_to)).toEqual([
    'pandas',
    'requests',
  ]);
});
