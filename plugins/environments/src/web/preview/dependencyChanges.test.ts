/*
 * Checks that excluded packages drop out of both the list and the numbers, while filter and search
 * touch the list alone.
 */
import { expect, test } from 'vitest';
import { buildDependencyChanges } from './dependencyChanges';

const change = (name: string) => ({ name, fromVersion: '1', toVersion: '2', channel: '' });
const preview = {
  upgraded: [change('numpy'), change('six')],
  downgraded: [change('scipy')],
  added: [],
  removed: [],
  rebuilt: [],
  nothingToDo: false,
};

test('what was asked for is no news, and filter and search leave the numbers alone', () => {
  const excluded = new Set(['numpy']);
  const all = buildDependencyChanges(preview, { excluded });
  expect(all.changes.map(({ category, change: { name } }) => `${category} ${name}`)).toEqual([
    'upgraded six',
    'downgraded scipy',
  ]);
  // The padded capitals match scipy once trimmed and lowercased, but the filter drops its
  // category, and six does not match. The total still counts both.
  const some = buildDependencyChanges(preview, { excluded, filter: 'upgraded', search: ' SC ' });
  expect(some).toMatchObject({ changes: [], total: 2, counts: { upgraded: 1, downgraded: 1, added: 0 } });
  expect(buildDependencyChanges({ ...preview, nothingToDo: true }, { excluded }).total).toBe(0);
});
