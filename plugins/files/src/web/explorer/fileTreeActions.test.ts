/*
 * Runs the file tree actions against a hand-made sdk and a real OpenFilesRegistry. One test counts
 * unsaved tabs below a path, the other follows a rename into the sessions that show the file.
 */
import { fileType } from '@vorn/plugin-work-sessions/contracts';
import { expect, test, vi } from 'vitest';
import { OpenFilesRegistry } from '../registry/OpenFilesRegistry';
import { createFileTreeActions } from './fileTreeActions';

test('who deletes a file or folder hears of unsaved changes in every kind of tab', () => {
  const pane = (id: string, path: string) => ({
    id,
    kind: 'a/book',
    metadata: {},
    object: { type: fileType.id, id: path },
  });
  const panes = [pane('1', '/work/in/one.book'), pane('2', '/work/in/two.book'), pane('3', '/work/three.book')];
  // The sdk gives this same state for whichever object is asked for. Its documents are empty, so
  // the counts below come from the panes.
  const state = { byWorkSession: { s: { panes } }, documents: [] };
  const books = { key: 'a/book', implementation: { unsaved: { get: () => new Set(['1', '3']) } } };
  const sdk = {
    domainObjects: { get: () => ({ getState: () => state }) },
    extensions: { list: () => [books] },
  } as never;
  const { unsavedCount } = createFileTreeActions({ sdk, registry: new OpenFilesRegistry(sdk) }, 's', '/work');
  // Below “in” lie panes 1 and 2, of which only 1 is unsaved: 1. “in/two.book” is pane 2 alone: 0.
  // “three.book” is pane 3: 1.
  expect(['in', 'in/two.book', 'three.book'].map(unsavedCount)).toEqual([1, 0, 1]);
});

test('who renames a file goes on with it in all sessions that show it', async () => {
  const pane = { id: 'p', kind: 'files', metadata: {}, object: { type: fileType.id, id: '/work/old.ts' } };
  const byWorkSession = { s: { panes: [] }, other: { panes: [pane] }, third: { panes: [] } };
  const moves: unknown[] = [];
  const update = vi.fn(async () => {});
  const methods = {
    rename: async () => ({ relativePath: 'new.ts' }),
    announceMove: async (move: unknown) => void moves.push(move),
    update,
  };
  const sdk = {
    domainObjects: { get: () => ({ getState: () => ({ byWorkSession, documents: [] }), methods }) },
  } as never;
  const { rename } = createFileTreeActions({ sdk, registry: new OpenFilesRegistry(sdk) }, 's', '/work');
  expect(await rename('old.ts', 'new.ts')).toBe(true);
  const move = { from: '/work/old.ts', to: '/work/new.ts' };
  // The session that renames is announced even without a tab; “third” is left out because it shows
  // nothing below the old path.
  expect(moves).toEqual(['s', 'other'].map((workSessionId) => ({ workSessionId, ...move })));
  const object = { type: fileType.id, id: '/work/new.ts' };
  // The title and icon key that go along when the file itself is renamed are let through by
  // objectContaining.
  expect(update).toHaveBeenCalledExactlyOnceWith(
    expect.objectContaining({ workSessionId: 'other', paneId: 'p', object }),
  );
});
