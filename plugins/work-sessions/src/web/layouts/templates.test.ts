/*
 * Checks how a layout template is captured from a session's panes and applied to a session with
 * other panes. The helpers build just as much of a catalog, pane, group and session as the two
 * functions need, and casts cover the rest. Nothing is rendered: the results are read from the
 * template or from the layout that a stubbed method receives.
 */
import { type LayoutGroup, type Pane, serializeLayout, type SessionPanes } from '@vorn/plugin-work-sessions/contracts';
import { expect, test } from 'vitest';
import type { PaneKindCatalog } from '../panes/paneKinds';
import type { PanesHandle } from '../panes/sessionPanes';
import { applyLayoutTemplate, captureLayoutTemplate } from './templates';

const CHAT = 'vorn.chat/agent';
const PLAN = 'vorn.chat/plan';

/**
 * `inSession` is the flag that differs between the two kinds, so it decides which one the template
 * leaves out.
 */
const offered = (isOffered: boolean) => ({ metadata: { launch: { inSession: isOffered, newSession: false } } });
const catalog = {
  byKey: new Map([
    [CHAT, offered(true)],
    [PLAN, offered(false)],
  ]) as unknown as PaneKindCatalog['byKey'],
  layoutKindOf: () => 'agent' as const,
};

/**
 * The title equals the id, which is why the omitted titles can be compared with ids.
 */
const pane = (id: string, kind = CHAT) => ({ id, kind, title: id }) as Pane;
/**
 * `tabs` must not be empty, as the first one becomes the active pane. `part` overrides the
 * defaults.
 */
const group = (id: string, tabs: string[], part: Partial<LayoutGroup> = {}): LayoutGroup => ({
  id,
  tabs: tabs.map((tab) => ({ id: tab, kind: 'agent', title: tab })),
  activePaneId: tabs[0]!,
  preferredWidth: 400,
  minWidth: 240,
  pinned: false,
  ...part,
});
const session = (panes: Pane[], groups: LayoutGroup[]): SessionPanes => ({
  panes,
  activePaneId: panes[0]!.id,
  layout: serializeLayout({ groups, activePaneId: panes[0]!.id, sizes: {} }),
  arrangement: 'tiles',
});

test('a pane that cannot be made anew is left out and named; what is left of its stack shares the height', () => {
  const stacked = (id: string, tab: string, stackWeight: number) => group(id, [tab], { stackId: 's', stackWeight });
  const { template, omittedTitles } = captureLayoutTemplate(
    session(
      [pane('a'), pane('plan', PLAN), pane('b'), pane('c')],
      [stacked('1', 'a', 0.5), stacked('2', 'plan', 0.25), stacked('3', 'b', 0.25), group('4', ['c'])],
    ),
    catalog,
  );
  expect(omittedTitles).toEqual(['plan']);
  expect(template.slots.map(({ kind }) => kind)).toEqual([CHAT, CHAT, CHAT]);
  // Without 'plan' the stack has 0.5 + 0.25 = 0.75 left, so 0.5 becomes 2/3 and 0.25 becomes 1/3.
  // The group outside the stack has no weight.
  const weights = template.groups.map(({ stackWeight }) => stackWeight);
  expect(weights).toEqual([expect.closeTo(2 / 3), expect.closeTo(1 / 3), undefined]);
});

test('applying a layout closes what it may close; a pane that came later keeps a place', async () => {
  // One slot for a chat pane: 'a' fills it, and 'b' has to close.
  const { template } = captureLayoutTemplate(session([pane('x')], [group('1', ['x'])]), catalog);
  let state = session([pane('a'), pane('b')], [group('1', ['a']), group('2', ['b'])]);
  let stored = '';
  const methods = {
    setLayout: async ({ layout }: { layout: string }) => void (stored = layout),
    setArrangement: async () => {},
  };
  // `getState` reads the variable on each call, so the pane added during `close` can be seen
  // afterwards.
  const panes = { getState: () => ({ byWorkSession: { s: state } }), methods } as unknown as PanesHandle;
  const close = async ({ id }: Pane) => {
    // Somebody opens another pane while this one closes.
    state = { ...state, panes: [...state.panes.filter((one) => one.id !== id), pane('late')] };
    return true;
  };
  await applyLayoutTemplate({ panes, workSessionId: 's', template, catalog, close });
  const { groups } = JSON.parse(stored) as { groups: LayoutGroup[] };
  expect(groups.map(({ tabs }) => tabs.map(({ id }) => id))).toEqual([['a'], ['late']]);
});
