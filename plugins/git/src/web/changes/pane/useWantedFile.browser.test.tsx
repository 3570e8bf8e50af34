/*
 * Mounts the hook again and again under one pane id, each time unmounted before the next, so only
 * what the module keeps in memory can link the visits. The chosen folder comes back on the second,
 * and a new request overrides it on the third.
 */
import type { PaneProps } from '@vorn/plugin-work-sessions/contracts';
import { expect, test } from 'vitest';
import { renderHook } from 'vitest-browser-react';
import { CHANGES_PANE_METADATA_KEYS } from '../../../contracts';
import { useWantedFile } from './useWantedFile';

const folders = ['/one', '/two', '/three'].map((path) => ({ path, isPrimary: path === '/one' }));

test('the changes of a folder are shown again after a visit elsewhere, until the agent shows those of another', async () => {
  const show = (metadata = {}) =>
    renderHook(() => useWantedFile({ id: 'p', metadata } as PaneProps['pane'], folders, '/one'));
  const first = await show();
  expect(first.result.current.folder).toBe('/one');
  await first.act(() => first.result.current.chooseFolder('/two'));
  await first.unmount();
  const second = await show();
  expect(second.result.current.folder).toBe('/two');
  await second.unmount();
  // Nothing here has marked 'r' as shown, so its folder wins over the remembered '/two'.
  const asked = {
    [CHANGES_PANE_METADATA_KEYS.workspaceDirectory]: '/three',
    [CHANGES_PANE_METADATA_KEYS.revealPath]: 'a.txt',
    [CHANGES_PANE_METADATA_KEYS.revealRequest]: 'r',
  };
  expect((await show(asked)).result.current).toMatchObject({ folder: '/three', wanted: { path: 'a.txt' } });
});
