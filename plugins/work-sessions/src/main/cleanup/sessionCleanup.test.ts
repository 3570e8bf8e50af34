/*
 * Runs the cleanup inside a real main kernel, with storage in memory, a provided chats object and
 * a stub for windows. Each test starts the plugin with sessions that are mostly 8 days old, turns
 * the inactive rule on through the settings, and waits until the list of remaining sessions is as
 * expected. Changing the settings requests a pass, so no test has to wait for the interval. Where
 * nothing should happen, a short real delay gives the pass its time before the list is checked.
 */
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import {
  buildRegistrations,
  definePlugin,
  type DomainObjectProvider,
  kernelWindowsObject,
  type PluginSdk,
} from '@vorn/kernel';
import { createMainKernel, type WindowHost } from '@vorn/kernel/main';
import { memoryStorage, testHost } from '@vorn/kernel/testing';
import { type ChatRecord, chatsObject, corePlugin } from '@vorn/plugin-core/contracts';
import { afterEach, expect, onTestFinished, test, vi } from 'vitest';
import {
  type CleanupRule,
  DAY_MS,
  INACTIVE_CLEANUP_RULE,
  PANE_WINDOW_VIEW,
  savedItemsObject,
  SESSION_CLEANUP_FLAG,
  sessionCleanupObject,
  sessionCleanupRulePoint,
  type VcsImplementation,
  vcsPoint,
  type WorkSession,
  workSessionsObject,
  workSessionsPlugin,
} from '../../contracts';
import { byId, chat, session } from '../../testing/sessionFixtures';
import { createWorkSessionsMainPlugin } from '../entry';

/**
 * The tests leave the number of days at its default and count on 8 days being past it and 6 days
 * within it.
 */
const old = (id: string, fields: Partial<WorkSession> = {}) =>
  session(id, { updatedAt: Date.now() - 8 * DAY_MS, ...fields });

const running: (() => Promise<unknown>)[] = [];
afterEach(async () => {
  // The splice empties the list while it hands the kernels over, so none is stopped a second time
  // after a later test.
  await Promise.all(running.splice(0).map((stop) => stop()));
});

interface Options {
  sessions: WorkSession[];
  chats?: ChatRecord[];
  ready?: boolean;
  /** Of another plugin, which says nothing unless it says otherwise. */
  rule?: CleanupRule;
  hasCopyWork?: VcsImplementation['hasCopyWork'];
}

async function start({ sessions, chats = [], ready = true, rule, hasCopyWork }: Options) {
  let chatsProvider: DomainObjectProvider<typeof chatsObject> | undefined;
  let sdk: PluginSdk | undefined;
  const entry = createWorkSessionsMainPlugin();
  const kernel = createMainKernel({
    registrations: buildRegistrations(
      {
        'vorn.core': definePlugin({
          register(core) {
            // Stands in for the core plugin's chats. The provider is kept so that a test can set
            // other chats later.
            chatsProvider = core.domainObjects.provide(chatsObject, () => ({
              initialState: { ready, chats: byId(chats), declinedSignInTools: [] },
              methods: { delete: () => {} } as never,
            }));
          },
        }),
        'vorn.work-sessions': definePlugin({
          ...entry,
          async register(own) {
            sdk = own;
            const metadata = { id: 'other', title: 'Other', configurable: false };
            // The additional rule and the version control stub are added before the plugin itself
            // registers, so they are there from the first pass on.
            if (rule) own.extensions.add(sessionCleanupRulePoint, metadata, rule);
            if (hasCopyWork) own.extensions.add(vcsPoint, { id: 'test' }, { hasCopyWork } as VcsImplementation);
            await entry.register(own);
          },
        }),
      },
      [corePlugin, workSessionsPlugin],
    ),
    hostServices: () => ({ storage: memoryStorage({ 'work-sessions': { workSessions: sessions } }) }) as never,
    host: {
      ...testHost,
      flagOverrides: { [SESSION_CLEANUP_FLAG]: true },
      windows: { open: async () => 'popped out' } as Partial<WindowHost> as WindowHost,
    },
  });
  await kernel.start();
  running.push(() => kernel.stop());
  const workSessions = sdk!.domainObjects.get(workSessionsObject)!;
  const cleanup = sdk!.domainObjects.get(sessionCleanupObject)!;
  return {
    cleanup,
    windows: sdk!.domainObjects.get(kernelWindowsObject)!,
    windowEvents: kernel.windowEvents,
    saved: sdk!.domainObjects.get(savedItemsObject)!,
    workSessions,
    chats: chatsProvider!,
    /** Turns the rule for inactive sessions on. */
    apply: (action: 'archive' | 'delete') => cleanup.methods.update({ actions: { [INACTIVE_CLEANUP_RULE]: action } }),
    /** The sessions that are left, those in the archive in brackets. */
    left: () => workSessions.getState().workSessions.map(({ id, archived }) => (archived ? `(${id})` : id)),
  };
}

/** Passes start in a turn of their own. */
const settle = () => new Promise((resolve) => setTimeout(resolve, 30));

function letDaysPass(days: number): void {
  // Only Date is faked. The timers stay real, because settle and vi.waitFor would otherwise hang.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + days * DAY_MS });
  onTestFinished(() => void vi.useRealTimers());
}

test('only sessions that nobody needs are archived', async () => {
  // Apart from the first, each session has one reason to stay: 6 days are too few, it is pinned,
  // its chat is busy, a child of its chat waits for a permission, a rule says keep, or it was
  // taken out of the archive.
  const { apply, left, workSessions } = await start({
    sessions: [
      old('old'),
      session('recent', { updatedAt: Date.now() - 6 * DAY_MS }),
      old('pinned', { pinned: true }),
      old('busy', { chatIds: ['works'] }),
      old('asks', { chatIds: ['root'] }),
      old('in-use'),
      old('reopened', { archived: true }),
    ],
    chats: [
      chat('works', { status: 'busy' }),
      chat('root'),
      chat('child', { pendingPermissionIds: ['one'] }, { parentId: 'root' }),
    ],
    rule: { evaluate: ({ workSession }) => (workSession.id === 'in-use' ? { verdict: 'keep' } : null) },
  });
  // This change from archived to not archived is what marks the session as restored, so it has to
  // happen before the rule is turned on.
  await workSessions.methods.setArchived({ id: 'reopened', archived: false });
  await apply('archive');
  await vi.waitFor(() => expect(left()[0]).toBe('(old)'));
  // The whole list is compared, so a session archived by mistake would show in brackets.
  expect(left()).toEqual(['(old)', 'recent', 'pinned', 'busy', 'asks', 'in-use', 'reopened']);
});

test('right after the start all chats look idle, and nothing is cleaned up yet', async () => {
  // With ready false the chats say nothing reliable yet: session one looks idle here, though its
  // chat turns out to be busy.
  const { apply, left, chats } = await start({ sessions: [old('one', { chatIds: ['a'] }), old('two')], ready: false });
  await apply('delete');
  await settle();
  expect(left()).toEqual(['one', 'two']);
  chats.setState({ ready: true, chats: byId([chat('a', { status: 'busy' })]), declinedSignInTools: [] });
  // Once the chats are ready, session two goes without another change of the settings, and one
  // stays because of its busy chat.
  await vi.waitFor(() => expect(left()).toEqual(['one']));
});

test('a session that a window had open is inactive only days after it was left', async () => {
  const { apply, left, workSessions } = await start({ sessions: [old('shown')] });
  // Its updatedAt remains 8 days back, so what keeps the session from here on is the use that
  // passes have noted.
  await workSessions.methods.setOpen({ id: 'shown' });
  await apply('delete');
  await settle();
  expect(left()).toEqual(['shown']);
  await workSessions.methods.setOpen({ id: null });
  await settle();
  expect(left()).toEqual(['shown']);
  letDaysPass(9);
  // The clock has jumped but no event has come of it, so the settings are applied again to request
  // a pass.
  await apply('delete');
  await vi.waitFor(() => expect(left()).toEqual([]));
});

test('a session of which a pane had a window of its own is inactive only days after that was closed', async () => {
  const { apply, left, windows, windowEvents } = await start({ sessions: [old('read')] });
  await windows.methods.open({ view: PANE_WINDOW_VIEW, params: { workSessionId: 'read', paneId: 'p' } });
  // The host stub only returns the id of the window. That the window is there, and later closed,
  // has to be told to the kernel under the same id.
  windowEvents.opened('popped out', { role: 'secondary', view: PANE_WINDOW_VIEW });
  await apply('delete');
  await settle();
  expect(left()).toEqual(['read']);
  windowEvents.closed('popped out');
  await settle();
  expect(left()).toEqual(['read']);
  letDaysPass(9);
  await apply('delete');
  await vi.waitFor(() => expect(left()).toEqual([]));
});

test('a session is not inactive at the moment when a long command in it ends', async () => {
  // The rule stands for a command that runs: it says keep first and nothing afterwards.
  let isRunning = true;
  const rule: CleanupRule = { evaluate: () => (isRunning ? { verdict: 'keep' } : null) };
  const { apply, left } = await start({ sessions: [old('computes')], rule });
  await apply('delete');
  await settle();
  isRunning = false;
  await apply('delete');
  await settle();
  // Were only updatedAt counted, the session would be 8 days old and go in the pass right after
  // the keep ended. The time under a keep counts as use.
  expect(left()).toEqual(['computes']);
});

test('nothing is deleted while a rule fails that knows of what would be lost', async () => {
  const evaluate = vi.fn<CleanupRule['evaluate']>(({ workSession: { id } }) => {
    // The failure concerns this one session. The other is judged by the same rules, gets no
    // objection and is deleted.
    if (id === 'unknown') throw new Error('Not loaded yet.');
    return null;
  });
  const { apply, left } = await start({ sessions: [old('unknown'), old('other')], rule: { evaluate } });
  await apply('delete');
  await vi.waitFor(() => expect(left()).toEqual(['unknown']));
});

test('a session from which something was saved is not deleted', async () => {
  const { apply, left, saved } = await start({ sessions: [old('quoted'), old('other')] });
  const place = { source: 'test', workSessionId: 'quoted', ref: { type: 'chat', id: 'a' }, anchor: '' };
  // The saved item names the session quoted by its id, which is what the check before a deletion
  // compares.
  await saved.methods.add({ ...place, title: '', text: 'words' });
  await apply('delete');
  await vi.waitFor(() => expect(left()).toEqual(['quoted']));
});

test('of the chats without a workspace, those that have left files are not deleted', async () => {
  const folders = ['empty', 'full'].map((name) => mkdtempSync(join(tmpdir(), `${name}-`)));
  onTestFinished(() => folders.forEach((folder) => rmSync(folder, { recursive: true })));
  const [empty = '', full = ''] = folders;
  writeFileSync(join(full, 'plot.png'), '');
  const { apply, left } = await start({
    sessions: [old('empty', { directory: empty }), old('full', { directory: full })],
    // Version control cannot answer for either folder, so what is in the folder decides: nothing
    // in the one, plot.png in the other.
    hasCopyWork: () => Promise.reject(new Error('not inside a workspace folder')),
  });
  await apply('delete');
  await vi.waitFor(() => expect(left()).toEqual(['full']));
});

test('a session with work in its folder, or with news while git is asked, is not deleted', async () => {
  const asked: string[] = [];
  const started = await start({
    sessions: [
      old('clean', { directory: '/clean' }),
      old('dirty', { directory: '/dirty' }),
      old('news', { directory: '/news' }),
      old('broken', { directory: '/broken' }),
    ],
    async hasCopyWork({ directory }) {
      asked.push(directory);
      if (directory === '/broken') throw new Error('not a repository');
      // Renames the session while its folder is being asked about. The answer is that there is no
      // work, yet the decision taken again afterwards no longer says delete.
      if (directory === '/news') await started.workSessions.methods.rename({ id: 'news', title: 'Still wanted' });
      return directory === '/dirty';
    },
  });
  const { apply, left, cleanup } = started;
  // All 4 count, as the preview does not ask about folders. Of these only the clean one is deleted
  // below.
  expect(await cleanup.methods.preview({ actions: { [INACTIVE_CLEANUP_RULE]: 'delete' } })).toEqual({ deleteCount: 4 });
  expect(left()).toHaveLength(4);
  await apply('delete');
  await vi.waitFor(() => expect(left()).toEqual(['dirty', 'news', 'broken']));
  // Sessions are handled one after another, so the broken folder is asked about last and may still
  // be pending when the list is already right.
  await vi.waitFor(() => expect(asked).toContain('/broken'));
  await settle();
  // The pass that follows the deletion does not ask again.
  expect(asked).toEqual(['/clean', '/dirty', '/news', '/broken']);
});
