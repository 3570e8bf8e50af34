/*
 * Renames a pane while a look at its file is under way. The late answer about the old path must be
 * dropped, and a second look at the new path must mark the pane.
 */
import { fileType, type Pane, panesObject, workSessionsObject } from '@vorn/plugin-work-sessions/contracts';
import { expect, test } from 'vitest';
import { documentsObject } from '../../contracts';
import { createGoneFiles } from './goneFiles';

test('a file that is renamed while somebody looks whether it is there is not gone', async () => {
  const paneOf = (path: string) => ({ id: 'p', kind: 'files', metadata: {}, object: { type: fileType.id, id: path } });
  const pane = paneOf('/work/old.ts');
  let now = pane;
  // No path exists here and each read fails, so only the comparison of paths can keep the pane out
  // of the set.
  const objects = new Map<unknown, object>([
    [workSessionsObject, { lookup: () => ({ workspaceId: null, branch: null, directory: '/work' }) }],
    [panesObject, { getState: () => ({ byWorkSession: { s: { panes: [now] } } }) }],
    [documentsObject, { methods: { existingPaths: async () => ({ paths: [] }), read: () => Promise.reject() } }],
  ]);
  const get = (object: unknown) => objects.get(object) ?? null;
  const gone = createGoneFiles({ domainObjects: { get, track: () => () => {} }, onDispose() {} } as never);

  const looking = gone.look('s', pane as Pane);
  // The look reads the panes after its awaits, so it already finds the new path.
  now = paneOf('/work/new.ts');
  await looking;
  expect([...gone.get()]).toEqual([]);
  await gone.look('s', now as Pane);
  expect([...gone.get()]).toEqual(['p']);
});
