/*
 * Checks the contracts around panes without a running kernel: the lookup and input schemas of
 * `panesObject`, the defaults of a pane kind, which panes count as visible, and how resource
 * actions become a menu. State, window records and contributions are built by hand and passed
 * straight to the functions, so each test stands alone and nothing is shared but the small
 * builders.
 */
import type { WindowRecord } from '@vorn/kernel';
import { expect, test } from 'vitest';
import { serializeLayout } from './layout/storedLayout';
import { createLayout } from './layout/tabs';
import { PANE_WINDOW_VIEW, visiblePaneIds } from './paneWindows';
import { EMPTY_SESSION_PANES, panesObject, type Pane } from './panes';
import { paneKindPoint, resourceActionPoint } from './points';
import { groupResourceActions, singleResource } from './resourceActions';
import type { ResourceActionImplementation, ResourceTarget } from './views';

const pane = (id: string): Pane => ({ id, kind: 'a.b/c', title: id, metadata: {}, ordinal: 1 });

test('a pane is found by its session and its own id, which may hold slashes', () => {
  const byWorkSession = { s: { ...EMPTY_SESSION_PANES, panes: [pane('p'), pane('p/q')] } };
  // The key is split at its first slash, so `s/p/q` means session `s` and pane `p/q`. `p` has no
  // slash and `/p` has an empty session part; both are turned away before any session is read.
  const found = ['s/p', 's/p/q', 's/x', 'p', '/p'].map((key) => panesObject.lookup?.({ byWorkSession }, key)?.id);
  expect(found).toEqual(['p', 'p/q', undefined, undefined, undefined]);
});

test('limits of what a pane may hold', () => {
  const { setLayout, open } = panesObject.methods;
  const layout = (length: number) => ({ workSessionId: 's', layout: 'x'.repeat(length) });
  // The limit is inclusive: 200,000 characters pass and one more fails.
  expect(setLayout.input.safeParse(layout(200_000)).success).toBe(true);
  expect(setLayout.input.safeParse(layout(200_001)).success).toBe(false);
  const result = open.input.safeParse({ workSessionId: 's', kind: 'a.b/c', object: { type: 'file', id: '/x' } });
  expect(result.error?.issues[0]?.message).toBe('Expected a qualified object type: <owner>/<name>');
});

test('a pane kind that says nothing of it is offered in open sessions only', () => {
  // Parsing fills in what the contribution leaves out, so a manifest may give a title alone.
  const { launch, layoutKind, order } = paneKindPoint.metadata.parse({ title: 'A' });
  expect(launch).toEqual({ newSession: false, inSession: true, sessionHeader: false, tabGroup: true });
  expect({ layoutKind, order }).toEqual({ layoutKind: 'tool', order: 100 });
});

const paneWindow = (paneId: string, hidden = false): WindowRecord => ({
  role: 'secondary',
  view: PANE_WINDOW_VIEW,
  params: { workSessionId: 's', paneId },
  focused: false,
  hidden,
});

test('what can be seen of a session', () => {
  const tabs = ['a', 'b'].map((id) => ({ id, kind: 'tool' as const, title: id }));
  const layout = createLayout(tabs, 'a');
  // Puts both tabs into the first group, whose active tab is still `a`. With `b` as the active
  // pane, visiblePaneIds has to switch that group to `b` first, or the covered `a` would count as
  // seen.
  const joined = { ...layout, groups: [{ ...layout.groups[0]!, tabs }] };
  // Just `w1` adds a pane: `main` has no pane view, `w2` is hidden, `w3` has an empty pane id and
  // `w4` belongs to another session.
  const windows = {
    windows: {
      main: { role: 'main', params: {}, focused: true, hidden: false } as const,
      w1: paneWindow('popped'),
      w2: paneWindow('hidden', true),
      w3: paneWindow(''),
      w4: { ...paneWindow('other'), params: { workSessionId: 'other', paneId: 'other' } },
    },
  };
  const seen = (stored: string | null, activePaneId: string | null) => [
    ...visiblePaneIds('s', { layout: stored, activePaneId }, windows),
  ];
  expect(seen(serializeLayout(layout), 'a')).toEqual(['a', 'b', 'popped']);
  expect(seen(serializeLayout(joined), 'b')).toEqual(['b', 'popped']);
  // A layout that cannot be read still leaves the active pane and the windows to go by.
  expect(seen('damaged', 'a')).toEqual(['a', 'popped']);
  expect(seen(null, null)).toEqual(['popped']);
});

test('the menu offers the actions that apply, in groups and in order', () => {
  const target: ResourceTarget = { workSessionId: 's', resources: [{ ref: { type: 'a.b/file', id: '/x' } }] };
  const ran: (string | undefined)[] = [];
  const action = (id: string, metadata: object, implementation?: Partial<ResourceActionImplementation>) => ({
    key: `a.b/${id}`,
    pointId: resourceActionPoint.id,
    pluginId: 'a.b',
    id,
    priority: 0,
    metadata: resourceActionPoint.metadata.parse({ title: id, ...metadata }),
    implementedRemotely: false,
    source: 'manifest' as const,
    ...(implementation && { implementation: { run() {}, ...implementation } }),
  });
  const groups = groupResourceActions(
    [
      action('second', { group: 'path', order: 20 }, {}),
      action('first', { group: 'path', order: 10 }, { title: () => 'First' }),
      action('not here', { group: 'path' }),
      action('not for it', { group: 'path' }, { appliesTo: () => false }),
      action('no choice', { group: 'path' }, { choices: () => [] }),
      action(
        'broken',
        { group: 'path' },
        {
          // One action that throws is left out and must not take the rest of the menu with it.
          appliesTo() {
            throw new Error('broken');
          },
        },
      ),
      action(
        'open',
        { group: 'open', order: 99 },
        {
          choices: () => [{ id: 'c', title: 'C' }],
          run: (_target, choice) => void ran.push(choice),
        },
      ),
    ],
    target,
  );
  // `order` counts within a group: `open` comes first despite its 99, while 10 goes before 20
  // inside `path`. A title from the implementation replaces the one in the metadata.
  expect(groups.map(({ group, actions }) => [group, actions.map(({ title }) => title)])).toEqual([
    ['open', ['open']],
    ['path', ['First', 'second']],
  ]);
  void groups[0]?.actions[0]?.run('c');
  expect(ran).toEqual(['c']);
  expect(singleResource(target)).toBe(target.resources[0]);
  expect(singleResource({ ...target, resources: [...target.resources, ...target.resources] })).toBeUndefined();
});
