/*
 * Holds down when a trailing form in parentheses is cut from a name, and which downloads count as
 * the same.
 */
import { expect, test } from 'vitest';
import type { ModelDownload } from '../../contracts';
import { localModelDisplayName, mergeDownload } from './modelRecords';

const catalog = { modelId: 'm', quantizationId: 'q' };

// Nothing is cut without a catalog, when nothing stands before the parenthesis, or when it is
// nested.
test.each([
  ['Qwen3 8B (Q4_K_M)', catalog, 'Qwen3 8B'],
  ['Qwen3 8B (Q4_K_M)', undefined, 'Qwen3 8B (Q4_K_M)'],
  ['(Q4_K_M)', catalog, '(Q4_K_M)'],
  ['Model (a (b))', catalog, 'Model (a (b))'],
])('%j is shown as it is known', (name, from, shown) => {
  expect(localModelDisplayName({ name, ...(from && { catalog: from }) })).toBe(shown);
});

test('a download is the same one, whether the first catalog is named or not', () => {
  const download: ModelDownload = {
    ...catalog,
    status: 'downloading',
    transferredBytes: 0,
    totalBytes: 1,
    percentage: 0,
  };
  const other = { ...download, source: 'acme/other' };
  const done = { ...download, source: 'acme/first', status: 'completed' as const };
  // With 'acme/first' as default, the unnamed source matches it, so done replaces download and
  // goes last.
  expect(mergeDownload([download, other], done, 'acme/first')).toEqual([other, done]);
  expect(mergeDownload(undefined, done)).toEqual([done]);
});
