/*
 * Pins down which catalog a link opens, by feeding `findRequested` hand-made query states for two
 * catalogs. The table covers waiting, fallback and failure; the last test covers the file a link
 * names.
 */
import { expect, test } from 'vitest';
import type { CatalogList } from '../../../contracts';
import { findRequested } from './findRequested';

const catalogs = ['first', 'second'].map((source) => ({
  source,
  title: source,
  access: { status: 'signed-in' as const, accountKey: 'ada' },
}));
const listOf = (...ids: string[]) => {
  const models = ids.map((id) => ({ id, quantizations: [{ id: 'q4' }] }));
  return { data: { models } as unknown as CatalogList, isPending: false, isLoading: false };
};
/**
 * The flags follow react-query: a first fetch under way is pending and loading, while a disabled
 * query is pending but not loading. Pending holds up the first catalog, but only loading holds up
 * a later one, so `notAsked` before a list with 'a' waits, and `notAsked` after a list with 'b'
 * ends in the problem.
 */
const loading = { data: undefined, isPending: true, isLoading: true };
const failed = { data: undefined, isPending: false, isLoading: false };
const notAsked = { data: undefined, isPending: true, isLoading: false };

test.each([
  ['the first catalog that lists the model', [listOf('a'), listOf('a')], { source: 'first' }],
  ['another, when the first does not', [listOf('b'), listOf('a')], { source: 'second' }],
  ['another, when the first wants a sign-in', [failed, listOf('a')], { source: 'second' }],
  ['none as long as an earlier one may list it', [loading, listOf('a')], { isWaiting: true }],
  ['none until it is known who is signed in', [notAsked, listOf('a')], { isWaiting: true }],
  ['none that nobody asks', [listOf('b'), notAsked], { problem: 'This model was not found in the catalog.' }],
  ['none while the first wants a sign-in', [failed, listOf('b')], {}],
])('a link opens %s', (_, lists, expected) => {
  // `selection` is set apart and checked by model id alone, so the rows need not spell out the
  // whole model.
  const { selection, ...found } = findRequested({ id: 1, model: 'a' }, catalogs, lists);
  expect(found).toEqual(expected);
  expect(selection?.model.id).toBe('source' in expected ? 'a' : undefined);
});

test('a file that the model does not offer is told, and the model shown all the same', () => {
  const find = (file: string) => findRequested({ id: 1, model: 'a', file }, catalogs, [listOf('a')]);
  expect(find('q4')).toMatchObject({ selection: { quantizationId: 'q4' } });
  expect(find('q4').problem).toBeUndefined();
  expect(find('q8')).toMatchObject({
    selection: { quantizationId: undefined },
    problem: 'The selected model file is not available for local download.',
  });
});
