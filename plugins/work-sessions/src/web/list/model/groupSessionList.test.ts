/*
 * Checks how sessions are divided into sections, filtered and ordered, how dates fall into
 * buckets, and how stored view options are read. Most cases share five sessions and call show,
 * which lays a partial view over the default one and reduces the sections to labels with session
 * ids. Cases that need other sessions, groupings or a fixed clock pass them as the second
 * argument.
 */
import { UNSCOPED_FOCUS, type Workspace } from '@vorn/plugin-work-sessions/contracts';
import { describe, expect, it } from 'vitest';
import { collectSessionActivities } from '../../activity/sessionActivity';
import { byId, chat, session } from '../../../testing/sessionFixtures';
import { dateBucket, groupSessionList, type SessionListInput } from './groupSessionList';
import { DEFAULT_VIEW, normalizeSessionListView } from './listView';

const HOUR = 3_600_000;
const workspace = (id: string): Workspace => ({ id, name: id, folders: [], createdAt: 0, updatedAt: 0 });

/**
 * Two sessions are pinned and live, one of them with an open question; one works, one rests, and
 * one is both pinned and archived. The archived one has the newest time, so a mistake that lets it
 * among the live ones shows at the top.
 */
const sessions = [
  session('asks', { chatIds: ['a'], pinned: true, workspaceId: 'w2', updatedAt: 1 }),
  session('pinned', { pinned: true, updatedAt: 2 }),
  session('works', { chatIds: ['b'], workspaceId: 'w1', updatedAt: 90 }),
  session('rests', { workspaceId: 'w1', updatedAt: 50 }),
  session('old', { archived: true, pinned: true, updatedAt: 100 }),
];
const activities = collectSessionActivities(
  sessions,
  byId([chat('a', { pendingQuestionIds: ['q'] }), chat('b', { status: 'busy', workingSince: 10 })]),
);

/**
 * Keyed by label, so two sections with the same label would melt into one. Comparing with toEqual
 * checks the order of rows but not that of sections.
 */
function show(view: Partial<SessionListInput['view']>, more: Partial<SessionListInput> = {}): Record<string, string[]> {
  const workspaces = [workspace('w1'), workspace('w2'), workspace('w3')];
  const input = { sessions, activities, workspaces, groupings: [], view: { ...DEFAULT_VIEW, ...view }, ...more };
  return Object.fromEntries(groupSessionList(input).map(({ label, rows }) => [label, rows.map(({ id }) => id)]));
}

describe('the sections of the session list', () => {
  it('puts what waits for the person first, and leaves a working session where its work began', () => {
    // The session that asks is pinned too, yet stands only under attention. The working one was
    // updated at 90 but began its work at 10, so the one updated at 50 comes before it.
    expect(show({})).toEqual({
      'Needs attention': ['asks'],
      Pinned: ['pinned'],
      Active: ['rests', 'works'],
      Archived: ['old'],
    });
  });

  it('shows every workspace, with those that have no session yet', () => {
    // Only the lifecycle grouping has an attention section, so the session that asks falls back to
    // Pinned here and leaves w2 empty.
    expect(show({ grouping: 'workspace' })).toEqual({
      Pinned: ['pinned', 'asks'],
      w1: ['rests', 'works'],
      w2: [],
      w3: [],
      Archived: ['old'],
    });
  });

  it('shows the groups of a plugin, a session once, and the lifecycle while the plugin is away', () => {
    const groups = [
      { id: '1', label: 'One', workSessionIds: ['works', 'old'] },
      { id: '2', label: 'Two', workSessionIds: ['works', 'asks', 'gone'] },
    ];
    const groupings = [{ id: 'board/columns', title: 'Columns', groups }];
    // The session listed twice stays in the first group, the archived one leaves its group for the
    // archive, and the unknown id is dropped. The pinned session that asks stands in its group,
    // and sessions in no group are not shown.
    expect(show({ grouping: 'board/columns' }, { groupings })).toEqual({
      One: ['works'],
      Two: ['asks'],
      Archived: ['old'],
    });
    expect(Object.keys(show({ grouping: 'board/columns' }))).toContain('Active');
  });

  it('shows a new session under its day, also while its row is held below the others', () => {
    // Months count from zero, so this is noon on 20 November, in local time.
    const now = new Date(2026, 10, 20, 12).getTime();
    const today = [session('new', { createdAt: now }), session('known', { updatedAt: now - HOUR })];
    const held = { sessions: today, activities: collectSessionActivities(today, {}), now };
    expect(show({ grouping: 'updated' }, held)).toEqual({ Today: ['known', 'new'] });
  });

  it.each([
    { view: { status: 'working' }, ids: ['works'] },
    { view: { status: 'archived' }, ids: ['old'] },
    { view: { focus: 'w1' }, ids: ['rests', 'works'] },
    { view: { focus: UNSCOPED_FOCUS }, ids: ['pinned', 'old'] },
    { view: { pullRequest: 'open' }, ids: ['rests'] },
    { view: { pullRequest: 'any' }, ids: ['rests', 'works'] },
  ] as const)('filters by $view', ({ view, ids }) => {
    const pullRequests = { rests: 'open', works: 'merged' };
    // Flattening keeps the order of the sections, so unlike the cases above this also checks that
    // pinned comes before archived. A merged pull request passes "any" but not "open".
    expect(Object.values(show(view, { pullRequests })).flat()).toEqual(ids);
  });

  it.each([
    { at: -HOUR, label: 'Yesterday' },
    { at: HOUR / 2, label: 'Today' },
    { at: -6 * 24 * HOUR, label: 'Last 7 Days' },
    { at: -7 * 24 * HOUR, label: 'Last 30 Days' },
    { at: -31 * 24 * HOUR, label: 'Older' },
  ])('counts calendar days: $label', ({ at, label }) => {
    const midnight = new Date(2026, 10, 20).getTime();
    // Now is one in the morning, so two hours earlier is already yesterday. Exactly 7 days back is
    // no longer within the last 7, and 31 days back is older than the last 30.
    expect(dateBucket(midnight + at, midnight + HOUR).label).toBe(label);
  });
});

it('reads view options field by field', () => {
  expect(normalizeSessionListView({ ordering: 'title', grouping: 7, show: ['updated', 'x', 'workspace'] })).toEqual({
    ...DEFAULT_VIEW,
    ordering: 'title',
    show: ['workspace', 'updated'],
  });
});
