import type { PluginSdk } from '@vorn/kernel';
import { panesObject } from '@vorn/plugin-work-sessions/contracts';
import { expect, test } from 'vitest';
import { OpenFilesRegistry } from './OpenFilesRegistry';

const group = (id: string, tabs: string[], activePaneId: string) => ({
  id,
  tabs: tabs.map((tab) => ({ id: tab, kind: 'tool', title: tab })),
  activePaneId,
  preferredWidth: 360,
  minWidth: 240,
  pinned: false,
});

test.each([
  ['closes', true, ['unsaved', 'read', 'tree']],
  ['stays', false, ['unsaved']],
])(
  'who is asked about an unsaved file behind the one they read sees that again once it %s',
  async (_name, answer, shown) => {
    const layout = { groups: [group('left', ['tree'], 'tree'), group('right', ['unsaved', 'other', 'read'], 'read')] };
    const stored = JSON.stringify({ ...layout, activePaneId: 'tree', sizes: {} });
    const activated: string[] = [];
    const panes = {
      getState: () => ({ byWorkSession: { one: { activePaneId: 'tree', layout: stored } } }),
      methods: {
        async activate({ paneId }: { paneId: string }) {
          activated.push(paneId);
          if (paneId !== 'unsaved') return;
          const document = {
            path: '/a.txt',
            dirty: true,
            saving: false,
            relocate() {},
            confirmClose: async () => answer,
          };
          registry.register('one', 'unsaved', document);
        },
      },
    };
    const openFiles = {
      getState: () => ({ documents: [{ workSessionId: 'one', paneId: 'unsaved', dirty: true }] }),
      methods: { forget: async () => {} },
    };
    const domainObjects = { get: (object: unknown) => (object === panesObject ? panes : openFiles) };
    const registry = new OpenFilesRegistry({ domainObjects } as unknown as PluginSdk);
    expect(await registry.canClose({ workSessionId: 'one', pane: { id: 'unsaved' } as never })).toBe(answer);
    expect(activated).toEqual(shown);
  },
);
