/*
 * Runs the command against a fake registry with two sets of panes and checks the one argument that
 * `openPane` receives.
 */
import type { PluginSdk } from '@vorn/kernel';
import { panesObject } from '@vorn/plugin-work-sessions/contracts';
import { expect, test, vi } from 'vitest';
import { openTree } from './openTree';

const kind = 'vorn.files/files';
const tree = { id: 'tree', kind, metadata: { workspaceDirectory: '/app' } };
/**
 * Of the same kind as the tree, so the kind alone cannot tell the two apart.
 */
const file = { id: 'file', kind, metadata: {}, object: { type: 'vorn.work-sessions/file', id: '/app/a.ts' } };

test.each([
  ['the tree that is there, also when a file was opened since', [tree, file], { kind, paneId: 'tree' }],
  ['a new tree beside files', [file], { kind, another: true }],
])('the command shows %s', (_, panes, expected) => {
  const openPane = vi.fn();
  const sessionsWindow = { getState: () => ({ activeWorkSessionId: 's' }), methods: { openPane } };
  // Whatever else is asked for gets the sessions window, so another lookup in the command needs
  // its own case here.
  const get = (object: unknown) =>
    object === panesObject ? { getState: () => ({ byWorkSession: { s: { panes } } }) } : sessionsWindow;
  void openTree({ domainObjects: { get } } as unknown as PluginSdk);
  expect(openPane).toHaveBeenCalledExactlyOnceWith(expected);
});
