/*
 * Checks the pure functions behind selecting rows, and the choice of worktrees that a deletion
 * would leave without a session.
 */
import { expect, it } from 'vitest';
import { session } from '../../../testing/sessionFixtures';
import { lastCopySessions } from './bulkActions';
import { NO_SELECTION, selectSessionRange, toggleSessionSelection } from './sessionSelection';

const rowOrder = ['a', 'b', 'c', 'd'];
const click = (id: string, range = false, activeId: string | null = null) => ({ id, range, rowOrder, activeId });

it('begins with the open session and grows from the row that was clicked last', () => {
  const two = toggleSessionSelection(NO_SELECTION, click('b', false, 'a'));
  expect([[...two.ids], two.anchor]).toEqual([['a', 'b'], 'b']);
  // The range runs from the anchor b to d and is added to what was selected, so a stays.
  expect([...toggleSessionSelection(two, click('d', true)).ids]).toEqual(['a', 'b', 'c', 'd']);
  expect([...toggleSessionSelection(two, click('b')).ids]).toEqual(['a']);
  // With no open session there is no anchor, and Shift acts like a plain toggle.
  expect(toggleSessionSelection(NO_SELECTION, click('c', true))).toEqual({ ids: new Set(['c']), anchor: 'c' });
});

it('follows the keyboard in both directions from where it began', () => {
  const down = selectSessionRange(NO_SELECTION, 'b', 'c', rowOrder);
  expect([...down.ids]).toEqual(['b', 'c']);
  // Here the new range replaces the old one: c goes, while b remains the anchor.
  expect([...selectSessionRange(down, 'b', 'a', rowOrder).ids]).toEqual(['a', 'b']);
});

it('names a worktree only when its last sessions go', () => {
  const inCopy = (id: string, directory: string) => session(id, { directory, branch: `vorn/${directory}` });
  const all = [inCopy('1', 'shared'), inCopy('2', 'shared'), inCopy('3', 'own'), session('4')];
  // Session 1 still works in "shared", so only "own" is named.
  expect(lastCopySessions(all, all.slice(1))).toEqual([all[2]]);
  expect(lastCopySessions(all, all)).toEqual([all[0], all[2]]);
});
