/*
 * Checks what canClose brings to the screen before it asks about an unsaved file that is not
 * registered here, and what it brings back afterwards. Plain objects take the place of the panes,
 * the open files and the windows. Activations and closed windows go into one list in the order
 * they happen, and that order is what the test compares.
 */
import { kernelWindowsObject, type PluginSdk } from '@vorn/kernel';
import { PANE_WINDOW_VIEW, panesObject } from '@vorn/plugin-work-sessions/contracts';
import { expect, test } from 'vitest';
import { openFilesObject } from '../../contracts';
import { OpenFilesRegistry } from './OpenFilesRegistry';

const group = (id: string, tabs: string[], activePaneId: string) => ({
  id,
  tabs: tabs.map((tab) => ({ id: tab, kind: 'tool', title: tab })),
  activePaneId,
  preferredWidth: 360,
  minWidth: 240,
  pinned: false,
});

/**
 * In the third case this window has to close before the pane is activated here, hence 'without w1'
 * ahead of 'unsaved'.
 */
const ownWindow = { view: PANE_WINDOW_VIEW, params: { workSessionId: 'one', paneId: 'unsaved' } };

test.each([
  ['behind the one they read', 'closes', {}, true, ['unsaved', 'read', 'tree']],
  ['behind the one they read', 'stays', {}, false, ['unsaved']],
  ['in a window of its own', 'stays', { w1: ownWindow }, false, ['without w1', 'unsaved']],
])(
  'who is asked about an unsaved file %s sees it, and what it covered once it %s',
  async (_place, _end, windows, answer, shown) => {
    // The right group shows 'read' while the keyboard is in 'tree' on the left. So a yes brings
    // back 'read' first and 'tree' last; after a no, 'unsaved' stays in front.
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
          // The pane is drawn a moment later.
          setTimeout(() => {
            // Registering alone notifies nobody. It is publishPane that wakes those who listen for
            // changes, so it has to come second.
            registry.register('one', 'unsaved', document);
            registry.publishPane('one', 'unsaved');
          });
        },
      },
    };
    const openFiles = {
      getState: () => ({ documents: [{ workSessionId: 'one', paneId: 'unsaved', dirty: true }] }),
      methods: { report: async () => {} },
    };
    const kernelWindows = {
      getState: () => ({ windows }),
      methods: { close: async ({ windowId }: { windowId: string }) => void activated.push(`without ${windowId}`) },
    };
    const objects = new Map<unknown, unknown>([
      [panesObject, panes],
      [openFilesObject, openFiles],
      [kernelWindowsObject, kernelWindows],
    ]);
    const domainObjects = { get: (object: unknown) => objects.get(object) };
    const registry = new OpenFilesRegistry({ domainObjects } as unknown as PluginSdk);
    expect(await registry.canClose({ workSessionId: 'one', pane: { id: 'unsaved' } as never })).toBe(answer);
    expect(activated).toEqual(shown);
  },
);
