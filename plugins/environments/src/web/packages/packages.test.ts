/*
 * Covers the order of versions, the search for newer ones, and the filtering and sorting of the
 * table, using small hand-made packages. The cases fix rules that are easy to break, such as 1.10
 * coming after 1.9.
 */
import { expect, test } from 'vitest';
import { filterAndSortPackages } from './packageTable';
import { findNewerVersions, isNewerVersion } from './updates';

const pkg = (name: string, version: string, channel = 'defaults') => ({ name, version, build: '0', channel });
/**
 * The first version given also becomes the entry's main version, so callers list the newest first.
 */
const found = (name: string, ...versions: string[]) => ({
  name,
  version: versions[0]!,
  build: 0,
  channel: 'defaults',
  summary: '',
  home: '',
  versions: versions.map((version) => ({ version, size: 1 })),
});

test('versions grow from left to right', () => {
  const versions = ['1.0rc1', '1.0', '1.0.1', '1.9', '1.10', '2024.1'];
  // Starting from the reversed list makes the comparison do the work; an unsorted result would
  // fail.
  const sorted = versions.toReversed().toSorted((a, b) => (isNewerVersion(a, b) ? 1 : -1));
  expect(sorted).toEqual(versions);
  // A leading zero makes no difference: neither spelling is newer than the other.
  expect([isNewerVersion('2024.01', '2024.1'), isNewerVersion('2024.1', '2024.01')]).toEqual([false, false]);
});

test('what is newer than the installed version is on offer, the newest first', () => {
  const lookup = {
    packages: [found('numpy', '2.1', '1.26', '1.24'), found('six', '1.0'), found('new', '1')],
    truncated: false,
  };
  // Installed numpy 1.24 leaves 2.1 and 1.26 on offer. Six is already at 1.0 and gets no entry,
  // nor does 'new', which is not installed.
  const newer = findNewerVersions(lookup, [pkg('numpy', '1.24'), pkg('six', '1.0')]);
  expect([...newer]).toEqual([['numpy', ['2.1', '1.26']]]);
});

test('the table shows what was searched for, in the order that was chosen', () => {
  const packages = [pkg('Beta', '10.1'), pkg('alpha', '9.2', 'pypi'), pkg('gamma', '1')];
  // The search ' A ' becomes 'a', which occurs in all three names, so it hides nothing until a
  // case replaces it.
  const view = { search: ' A ', onlyWithUpdates: false, newer: new Map([['gamma', ['2']]]) };
  const names = (change: object, field: 'name' | 'version' | 'source', direction: 'asc' | 'desc' = 'asc') =>
    filterAndSortPackages(packages, { ...view, ...change, sorting: { field, direction } }).map(({ name }) => name);
  expect(names({}, 'name')).toEqual(['alpha', 'Beta', 'gamma']);
  expect(names({ search: 'ALP' }, 'name')).toEqual(['alpha']);
  // Descending puts 'pip' before 'conda', so alpha leads; Beta and gamma tie and keep their order.
  expect(names({}, 'source', 'desc')).toEqual(['alpha', 'Beta', 'gamma']);
  expect(names({ onlyWithUpdates: true }, 'name')).toEqual(['gamma']);
});
