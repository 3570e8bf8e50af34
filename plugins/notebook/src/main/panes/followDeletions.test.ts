/*
 * Checks which notebook files are reported as deleted when a file or folder is trashed or a
 * session is deleted. A fake SDK hands over one handle for both tracked objects and collects their
 * listeners by event name; each case then fires one event and compares the paths that end.
 */
import type { PluginSdk } from '@vorn/kernel';
import { openFilesObject } from '@vorn/plugin-files/contracts';
import { expect, test } from 'vitest';
import { followDeletions } from './followDeletions';

const copy = '/w/.vorn/worktrees/a';
/**
 * `/w/older` begins with the text `/w/old` but lies beside it, so trashing `/w/old` must end
 * `b.ipynb` alone.
 */
const notebooks = ['/w/a.ipynb', '/w/old/b.ipynb', '/w/older/c.ipynb', `${copy}/a.ipynb`, `${copy}/sub/d.ipynb`];

// `slice(3)` is both files in the copy: although the session works in `sub`, the whole copy goes.
test.each([
  ['a file that is trashed', 'trashed', { path: '/w/a.ipynb' }, ['/w/a.ipynb']],
  ['a folder that is trashed', 'trashed', { path: '/w/old' }, ['/w/old/b.ipynb']],
  ['a session with its copy', 'deleted', { directory: `${copy}/sub`, removeCopy: true }, notebooks.slice(3)],
  ['a session whose copy stays', 'deleted', { directory: copy }, []],
  ['a session whose copy another one uses', 'deleted', { directory: '/w/.vorn/worktrees/b', removeCopy: true }, []],
  ['a session in the folder itself', 'deleted', { directory: null, removeCopy: true }, []],
  [
    'a session in a folder without Git, deleted with one in a copy',
    'deleted',
    { directory: '/w', removeCopy: true },
    [],
  ],
])('closed notebooks end with %s', (_, event, { path, directory, removeCopy }: Record<string, unknown>, expected) => {
  const ended: string[] = [];
  const tell: Record<string, (notice: unknown) => void> = {};
  const handle = {
    on: (name: string, listener: (notice: unknown) => void) => void (tell[name] = listener),
    // The sessions that remain: the second works inside copy `b`, which therefore stays.
    getState: () => ({ workSessions: [{ directory: null }, { directory: '/w/.vorn/worktrees/b/sub' }] }),
  };
  const track = (_object: typeof openFilesObject, { added }: { added(handle: unknown): void }) => added(handle);
  followDeletions({ domainObjects: { track } } as never as PluginSdk, (isDeleted) =>
    ended.push(...notebooks.filter(isDeleted)),
  );
  tell[event]!({ path, workSession: { directory }, removeCopy });
  expect(ended).toEqual(expected);
});
