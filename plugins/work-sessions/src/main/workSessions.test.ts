import {
  cpSync,
  existsSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  realpathSync,
  renameSync,
  rmSync,
  symlinkSync,
  writeFileSync,
} from 'node:fs';
import promises from 'node:fs/promises';
import { syncBuiltinESMExports } from 'node:module';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { buildRegistrations, definePlugin, kernelDialogsObject, type KvStore, type PluginSdk } from '@vorn/kernel';
import { createMainKernel } from '@vorn/kernel/main';
import { testHost } from '@vorn/kernel/testing';
import { type ChatRecord, chatsObject, corePlugin } from '@vorn/plugin-core/contracts';
import { afterEach, beforeEach, describe, expect, onTestFinished, test } from 'vitest';
import {
  afterMove,
  type FolderMove,
  panesObject,
  parseStoredLayout,
  savedItemsObject,
  type VcsImplementation,
  vcsPoint,
  type WorkSession,
  workSessionsPlugin,
  workSessionsObject,
  workspacesObject,
} from '../contracts';
import { chat as restingChat } from '../testing/sessionFixtures';
import { createWorkSessionsMainPlugin } from './entry';

let top: string;
let folder: string;
beforeEach(() => {
  // Resolved because the system's temporary directory may itself be a link. The plugin compares
  // real paths, and the expected ones must have the same form.
  top = realpathSync(mkdtempSync(join(tmpdir(), 'work-sessions-')));
  folder = join(top, 'app');
  mkdirSync(join(folder, 'src'), { recursive: true });
});
afterEach(async () => {
  // Kernels stop before their folder goes, so none of them writes into a directory that is being
  // removed. Taking them out of the list keeps the next test from stopping them again.
  await Promise.all(running.splice(0).map((stop) => stop()));
  rmSync(top, { recursive: true, force: true });
});

/**
 * Gets one entry for each `start`, so runs that a test leaves hanging are stopped as well.
 */
const running: (() => Promise<unknown>)[] = [];

/** A store in a file, without the care for power cuts that the program's own takes. */
function fileStore(file: string, onWrite: () => void) {
  // Nothing is cached: each call reads the file again, so a second kernel over the same folder
  // sees just what the first one had written, and nothing it merely held in memory.
  return <T extends object>({ namespace = 'kv', defaults }: { namespace?: string; defaults: T }): KvStore<T> => {
    const path = join(file, `${namespace}.json`);
    const read = () => (existsSync(path) ? (JSON.parse(readFileSync(path, 'utf8')) as Partial<T>) : {});
    // The defaults are cloned because a caller might change the nested lists it gets, which would
    // leak into later snapshots.
    const snapshot = (): T => ({ ...structuredClone(defaults), ...read() });
    return {
      snapshot,
      get: (key) => snapshot()[key],
      set: (partial) => {
        // Comes before anything touches the disk: when it throws, the file keeps its earlier
        // content, as with a write that failed.
        onWrite();
        mkdirSync(file, { recursive: true });
        // Merges into what is stored and not into the snapshot, so defaults never reach the file
        // and a test can tell them from saved values.
        writeFileSync(path, JSON.stringify({ ...read(), ...partial }));
        return snapshot();
      },
      clear: () => rmSync(path, { force: true }),
    };
  };
}

/**
 * The times are fixed and the title is empty, so a chat names its session only where a test gives
 * it a title. Given fields win over these.
 */
const chat = (id: string, fields: Partial<ChatRecord> = {}): ChatRecord =>
  restingChat(id, {}, { title: '', createdAt: 1, updatedAt: 1, ...fields });

/** The plugin in a kernel of its own, beside chats and copies that the test governs. */
async function start({ chats, copiesWithWork = [] }: { chats?: ChatRecord[]; copiesWithWork?: string[] } = {}) {
  const state = { isDiskFull: false, writes: 0, isStuck: false, stuckCalls: 0, removedCopies: [] as string[] };
  /** The questions that the person gets, and the button that they press: without a choice, Enter. */
  const questions = { asked: [] as string[], answer: undefined as string | undefined };
  const onWrite = () => {
    if (state.isDiskFull) throw new Error('disk full');
    state.writes++;
  };
  // While stuck, a call never comes back, which is how a test stops the program in the middle of
  // something. The count tells when a call has got that far, so a test need not guess a delay.
  const unlessStuck = () =>
    new Promise<void>((resolve) => {
      if (state.isStuck) state.stuckCalls++;
      else resolve();
    });
  // Kept so that chats can also be provided long after the start, in the name of the plugin that
  // owns them.
  let core: PluginSdk | undefined;
  const coreEntry = definePlugin({
    register(sdk) {
      core = sdk;
      // Without chats the object is missing altogether, as when the agent is away. A list, even an
      // empty one, means that it is there.
      if (chats) provideChats(chats, true);
    },
  });
  const vcs: Partial<VcsImplementation> = {
    createCopy: async ({ directory, onBegin }) => {
      const copies = join(directory, '.vorn', 'worktrees');
      // Numbers follow what lies on the disk: with one copy there, the next is `vorn-2` on branch
      // `vorn/2`. Copies made at the same moment could get the same number, so tests make them one
      // after the other.
      const number = 1 + (existsSync(copies) ? readdirSync(copies).length : 0);
      const copy = { directory: join(copies, `vorn-${number}`), branch: `vorn/${number}` };
      // The order is what the tests on killed programs rest on: first the copy is announced, then
      // its folder exists, and only then can the call get stuck.
      onBegin?.(copy);
      mkdirSync(copy.directory, { recursive: true });
      await unlessStuck();
      return { ...copy, baseRef: 'origin/main' };
    },
    // Takes any path as a copy, whether it exists or not, and gives it the same branch each time.
    resolveCopy: async ({ copy }) => ({ directory: copy, branch: 'vorn/1' }),
    // False stands for a copy that somebody works in, which must then stay.
    removeUnusedCopy: async ({ directory }) => {
      if (copiesWithWork.includes(directory)) return false;
      state.removedCopies.push(directory);
      return true;
    },
    // Only notes the path and leaves the folder on the disk. It answers no branch, so results of a
    // deletion have no `removedBranch` here.
    removeCopy: async ({ directory }) => void state.removedCopies.push(directory),
    rejoinCopies: async () => {},
    // The name alone decides: `app-copy` passes as the same project as `app`, while `other` does
    // not.
    isSameProject: async (_, other) => other.endsWith('-copy'),
    linkAgentManagerSession: async () => true,
  };
  const entry = createWorkSessionsMainPlugin();
  const plugin = definePlugin({
    ...entry,
    async register(sdk) {
      // Added before the plugin registers, so that version control is there from its first look.
      sdk.extensions.add(vcsPoint, { id: 'test' }, vcs as VcsImplementation);
      await entry.register(sdk);
    },
  });
  // Lies in the test's own directory and is the same for each `start` in it; this is what lets a
  // second run find what the first stored.
  const storage = join(top, 'plugins');
  const kernel = createMainKernel({
    registrations: buildRegistrations({ 'vorn.core': coreEntry, 'vorn.work-sessions': plugin }, [
      corePlugin,
      workSessionsPlugin,
    ]),
    hostServices: (pluginId) => {
      const dir = join(storage, pluginId);
      return { storage: { dir, kv: fileStore(dir, onWrite) } } as never;
    },
    host: testHost,
  });
  await kernel.start();
  running.push(() => kernel.stop());

  // Answers the handle, through which tests change records and emit events as the agent would.
  // Only what the plugin calls in these tests is filled in.
  function provideChats(records: ChatRecord[], ready: boolean) {
    return core?.domainObjects.provide(chatsObject, (context) => ({
      initialState: {
        ready,
        chats: Object.fromEntries(records.map((record) => [record.id, record])),
        declinedSignInTools: [],
      },
      methods: {
        delete: async ({ id }: { id: string }) => {
          // Stuck before the state changes, so the chat is still there when the deletion hangs.
          await unlessStuck();
          const { [id]: deleted, ...rest } = context.state.chats;
          context.setState({ ...context.state, chats: rest });
          // Emitted after the state has changed, so listeners no longer find the chat; deleting an
          // unknown id emits nothing.
          if (deleted) context.emit('deleted', { chat: deleted });
        },
        rename: () => {},
        // Rewrites the directory by the same rule that the plugin uses for its own records, so
        // both can be compared afterwards.
        move: ({ id, ...move }: FolderMove & { id: string }) => {
          const moved = {
            ...context.state.chats[id]!,
            directory: afterMove(context.state.chats[id]!.directory!, move),
          };
          context.setState({ ...context.state, chats: { ...context.state.chats, [id]: moved } });
        },
      } as never,
    }));
  }

  const { domainObjects } = kernel.kernelSdk;
  const message = ({
    message: question,
    buttons,
    defaultId,
  }: {
    message: string;
    buttons: string[];
    defaultId?: number;
  }) => {
    questions.asked.push(question);
    // Answers with the position of the chosen button. A label that is not offered gives -1, so a
    // test that misspells one does not press another by accident.
    return { response: questions.answer === undefined ? defaultId : buttons.indexOf(questions.answer) };
  };
  domainObjects.provide(kernelDialogsObject, () => ({ initialState: {}, methods: { message } as never }));
  // Fails at once with the name of the object, where a missing one would otherwise show up as an
  // undefined method somewhere in a test.
  const get = <Definition extends Parameters<typeof domainObjects.get>[0]>(definition: Definition) => {
    const handle = domainObjects.get(definition);
    if (!handle) throw new Error(`${definition.id} is not provided.`);
    return handle;
  };
  return {
    state,
    questions,
    provideChats,
    workspaces: get(workspacesObject),
    sessions: get(workSessionsObject),
    panes: get(panesObject),
    saved: get(savedItemsObject),
    stop: () => kernel.stop(),
  };
}

/**
 * For checks that something does not happen: there is no state to poll for, so the background work
 * gets a moment to do it wrong.
 */
const settle = () => new Promise((resolve) => setTimeout(resolve, 10));
/**
 * The first path becomes the primary folder, where copies are made and chats without a copy work.
 */
const folders = (...paths: string[]) => paths.map((path, index) => ({ path, isPrimary: index === 0 }));

describe('workspaces', () => {
  test('get the name of their folder, with a number when it is taken, and find it again after a restart', async () => {
    const other = join(top, 'other', 'app');
    mkdirSync(other, { recursive: true });
    const first = await start();
    await first.workspaces.methods.create({ folders: folders(folder) });
    await first.workspaces.methods.create({ folders: folders(other), color: '#abc' });
    await first.stop();
    const { workspaces } = (await start()).workspaces.getState();
    // Both folders are called `app`, so the second name gets a number. The short `#abc` is stored
    // with each digit doubled and in capitals, as `#AABBCC`; without a wish the workspace gets a
    // color of its own.
    expect(workspaces.map(({ name, color }) => [name, color])).toEqual([
      ['app', '#5EA0F7'],
      ['app (2)', '#AABBCC'],
    ]);
  });

  // The root and the home directory exist and are refused for what they are, `relative` for its
  // form. The last path has the right form and fails only because nothing is there.
  test.each([
    ['/', 'Filesystem roots and the home directory cannot be workspace folders.'],
    [process.env.HOME ?? '', 'Filesystem roots and the home directory cannot be workspace folders.'],
    ['relative', 'Workspace folders must use absolute paths.'],
    ['/nowhere-at-all', 'Workspace folder does not exist or is not a directory: /nowhere-at-all'],
  ])('refuse the folder "%s"', async (path, message) => {
    const { workspaces } = await start();
    await expect(workspaces.methods.create({ folders: folders(path) })).rejects.toThrow(message);
  });

  test('make new folders, and take them away again when the workspace cannot be saved', async () => {
    const { workspaces, state } = await start();
    const made = [join(top, 'one'), join(top, 'two')];
    const request = { folders: folders(...made), createFolders: made };
    state.isDiskFull = true;
    await expect(workspaces.methods.create(request)).rejects.toThrow('Could not save the workspaces: disk full');
    // Neither `one` nor `two` is left: `app` comes from the setup and `plugins` holds the storage.
    // The same request then succeeds, which it should also do after a failure.
    expect(readdirSync(top).sort()).toEqual(['app', 'plugins']);
    state.isDiskFull = false;
    await workspaces.methods.create(request);
    expect(made.every((path) => existsSync(path))).toBe(true);
  });

  test('say which paths belong to them', async () => {
    const { workspaces } = await start();
    await workspaces.methods.create({ folders: folders(folder) });
    // Leads from inside the workspace to the directory above it, so a path can look as if it were
    // inside and not be.
    symlinkSync(top, join(folder, 'link-out'));
    const copy = join(folder, '.vorn', 'worktrees', 'feature');
    // Four paths that belong to the workspace in some way, the second and fourth of them not on
    // the disk, then three that only seem to: a neighbor with the same beginning, a way up through
    // `..` and a way out through a link.
    const paths = [
      folder,
      copy,
      join(folder, 'src'),
      join(folder, 'not-yet-written'),
      `${folder}x`,
      `${folder}/../x`,
      join(folder, 'link-out', 'x'),
    ];
    const allowed = async (rule: 'folder' | 'inside') =>
      Promise.all(paths.map(async (path) => (await workspaces.methods.authorize({ path, rule })).allowed));
    // The strict rule takes only the workspace's folder itself and the top of a copy. The other
    // one adds what lies within, written or not, and still refuses the three lookalikes.
    expect(await allowed('folder')).toEqual([true, true, false, false, false, false, false]);
    expect(await allowed('inside')).toEqual([true, true, true, true, false, false, false]);
  });
});

describe('work sessions', () => {
  test('a session works in a copy of its own, which belongs to its workspace and goes with it', async () => {
    const { workspaces, sessions, state } = await start();
    const workspace = await workspaces.methods.create({ folders: folders(join(folder, 'src')) });
    const session = await sessions.methods.create({ workspaceId: workspace.id, isolation: { kind: 'new-copy' } });
    expect(session).toMatchObject({ branch: 'vorn/1', baseRef: 'origin/main', copyCreated: true });
    expect(session.title).toMatch(/^New session - \d{4}-\d\d-\d\dT\d\d:\d\d:\d\d\.\d{3}Z$/);
    const inCopy = { path: join(session.directory!, 'file'), rule: 'inside' as const };
    expect(await workspaces.methods.authorize(inCopy)).toMatchObject({ allowed: true, workspaceId: workspace.id });
    // Compared in full: the answer has no branch and no error, only that both the session and the
    // copy went.
    expect(await sessions.methods.remove({ id: session.id, removeCopy: true })).toEqual({
      deleted: true,
      copyRemoved: true,
    });
    expect(state.removedCopies).toEqual([session.directory]);
  });

  test('a shared copy goes with the last of its sessions, also when all are deleted at once', async () => {
    const { workspaces, sessions, state } = await start();
    const { id: workspaceId } = await workspaces.methods.create({ folders: folders(folder) });
    const { id, directory } = await sessions.methods.create({ workspaceId, isolation: { kind: 'new-copy' } });
    // The two further sessions take over the directory of the first without having made it. Who
    // made a copy plays no part in who may remove it.
    const isolation = { kind: 'existing-copy' as const, directory: directory! };
    const sharing = await Promise.all([1, 2].map(() => sessions.methods.create({ workspaceId, isolation })));
    // Two sessions still work in the copy, so it stays, and the answer says nothing of it, neither
    // removed nor failed.
    expect(await sessions.methods.remove({ id, removeCopy: true })).toEqual({ deleted: true });
    expect(state.removedCopies).toEqual([]);
    // Both records are gone before either asks who else uses the copy, so each may find itself the
    // last. It may therefore be removed twice, which is why the check asks only whether the
    // directory is among the removed ones.
    await Promise.all(sharing.map((session) => sessions.methods.remove({ id: session.id, removeCopy: true })));
    expect(state.removedCopies).toContain(directory);
  });

  test('a session that cannot be saved leaves no copy behind', async () => {
    const { workspaces, sessions, state } = await start();
    const { id: workspaceId } = await workspaces.methods.create({ folders: folders(folder) });
    // Full before the copy is even begun, yet the error has to be the one about the session:
    // trouble with noting the copy must not take its place.
    state.isDiskFull = true;
    await expect(sessions.methods.create({ workspaceId, isolation: { kind: 'new-copy' } })).rejects.toThrow(
      'Could not save the session: disk full',
    );
    expect(state.removedCopies).toHaveLength(1);
  });

  test('a copy that was being made when the program was killed goes at the next start, unless it has work', async () => {
    const killed = await start();
    const { id: workspaceId } = await killed.workspaces.methods.create({ folders: folders(folder) });
    const create = () => killed.sessions.methods.create({ workspaceId, isolation: { kind: 'new-copy' } });
    // This one is finished and saved. Its copy, `vorn-1`, has a session and must survive the next
    // start.
    await create();
    killed.state.isStuck = true;
    for (const count of [1, 2]) {
      void create();
      await expect.poll(() => killed.state.stuckCalls).toBe(count);
    }

    const copies = ['vorn-2', 'vorn-3'].map((name) => join(folder, '.vorn', 'worktrees', name));
    // Of the two left over, `vorn-2` is said to hold work and only `vorn-3` may go.
    const { state } = await start({ copiesWithWork: copies.slice(0, 1) });
    await expect.poll(() => state.removedCopies).toEqual(copies.slice(1));
    // The poll above ends at the first match. The wait gives a wrong removal of `vorn-1` or
    // `vorn-2` time to show.
    await settle();
    expect(state.removedCopies).toHaveLength(1);
  });

  test('a session whose first prompt never came goes at the next start with its copy, unless that has work', async () => {
    const killed = await start();
    const { id: workspaceId } = await killed.workspaces.methods.create({ folders: folders(folder) });
    const create = (forPrompt: boolean) =>
      killed.sessions.methods.create({ workspaceId, isolation: { kind: 'new-copy' }, forPrompt });
    // Made one by one, so they get the copies 1 to 4 in this order. Only the last is not meant for
    // a prompt, and so is no unfinished start even though it is just as empty.
    const [begun, worked, prompted, empty] = [
      await create(true),
      await create(true),
      await create(true),
      await create(false),
    ];
    // The window shows the session while the prompt is still on its way.
    await killed.sessions.methods.setOpen({ id: begun.id });
    const chats = killed.provideChats([chat('a', { workSessionId: prompted.id })], true);
    // The message is what turns the third session from a start into a session; its chat alone is
    // not what this test relies on.
    chats?.emit('user-message', { chatId: 'a', messageId: 'b', text: 'Fix it' });
    // No chats are given, so the new run has only its stored notes to tell the sessions apart.
    const next = await start({ copiesWithWork: [worked.directory!] });
    await expect.poll(() => next.state.removedCopies).toEqual([begun.directory]);
    // One stays for the work in its copy, one because its prompt came, and one because it never
    // waited for a prompt.
    const left = [worked, prompted, empty].map(({ id }) => id);
    await expect.poll(() => next.sessions.getState().workSessions.map(({ id }) => id)).toEqual(left);
  });

  test('a deletion that was cut short comes to its end at the next start', async () => {
    const killed = await start();
    const { id: workspaceId } = await killed.workspaces.methods.create({ folders: folders(folder) });
    const { id, directory } = await killed.sessions.methods.create({ workspaceId, isolation: { kind: 'new-copy' } });
    // A pane belongs to what has to go with the session, and shows below whether the deletion has
    // been announced.
    await killed.panes.methods.open({ workSessionId: id, kind: 'x/y' });
    const chats = [chat('a', { workSessionId: id })];
    killed.provideChats(chats, true);
    // Only a chat that the session already lists is deleted with it, and the deletion is to get
    // stuck on just that chat.
    await expect.poll(() => killed.sessions.getState().workSessions[0]?.chatIds).toEqual(['a']);
    killed.state.isStuck = true;
    void killed.sessions.methods.remove({ id, removeCopy: true });
    await expect.poll(() => killed.state.stuckCalls).toBe(1);
    // The announcement comes after the chats are gone, so the panes are still there while their
    // deletion hangs. That leaves the next run something to do.
    expect(killed.panes.getState().byWorkSession).toHaveProperty(id);

    // The chat comes back with the new run, as it was never really deleted. It still names the
    // session and must not bring it to life again.
    const { state, panes, sessions } = await start({ chats });
    await expect.poll(() => state.removedCopies).toEqual([directory]);
    await expect.poll(() => panes.getState().byWorkSession).toEqual({});
    await expect.poll(() => sessions.getState().workSessions).toEqual([]);
  });

  test('sessions stay when their workspace is deleted, and each tells so once', async () => {
    const { workspaces, sessions } = await start();
    const { id: workspaceId } = await workspaces.methods.create({ folders: folders(folder) });
    const other = await sessions.methods.create({});
    const own = [await sessions.methods.create({ workspaceId }), await sessions.methods.create({ workspaceId })];
    const updated: WorkSession[] = [];
    // Listens only from here on, so the list holds nothing of how the sessions were made.
    sessions.on('updated', ({ after }) => void updated.push(after));
    await workspaces.methods.remove({ id: workspaceId });
    const detached = own.map((session) => ({ ...session, workspaceId: null }));
    // Compared in full, `updatedAt` included: losing its workspace does not count as a change that
    // moves a session up. The one that had none is not told of.
    expect(updated).toEqual(detached);
    expect(sessions.getState().workSessions).toEqual([other, ...detached]);
  });

  test("a chat without a session gets one with the id it names; a subagent's chat gets none", async () => {
    // The first chat names a session that nobody has stored, and the session is made under just
    // that id. The second has a parent and so belongs to no session; the expected list has one
    // entry and would not match two.
    const { sessions } = await start({
      chats: [chat('a', { title: 'Fix it', workSessionId: 'wses_x' }), chat('b', { parentId: 'a' })],
    });
    await expect
      .poll(() => sessions.getState().workSessions)
      .toMatchObject([{ id: 'wses_x', title: 'Fix it', titleSource: 'chat', chatIds: ['a'] }]);
  });

  test('hundreds of chats get their sessions in one write, and each session is told of', async () => {
    const chats = Array.from({ length: 100 }, (_, index) => chat(`chat ${index}`));
    // Started without chats, so that the writes of the start itself are over before they are
    // counted.
    const { provideChats, sessions, state } = await start();
    const created: string[] = [];
    sessions.on('created', ({ workSession }) => void created.push(workSession.id));
    const before = state.writes;
    provideChats(chats, true);
    await expect.poll(() => created).toHaveLength(100);
    expect(sessions.getState().workSessions.map(({ chatIds }) => chatIds)).toEqual(chats.map(({ id }) => [id]));
    // A write for each chat would give 100 here. The events are still one for each session, in
    // spite of the single write.
    expect(state.writes - before).toBe(1);
  });

  /** A workspace with a session in a copy of its own, after its folder has gone. */
  const loseFolder = async (program: Awaited<ReturnType<typeof start>>, lose: () => void) => {
    const { workspaces, sessions } = program;
    const { id } = await workspaces.methods.create({ folders: folders(folder) });
    const session = await sessions.methods.create({ workspaceId: id, isolation: { kind: 'new-copy' } });
    // Has to run while the folder is still in place, so that the plugin has seen it there and can
    // recognize it later. `lose` then decides what becomes of it, which may be nothing.
    await workspaces.methods.checkFolders();
    lose();
    return { id, session };
  };

  test('go on with their chats where a folder was moved, also when the agent comes only later', async () => {
    const first = await start();
    const to = join(top, 'moved', 'app');
    const { id, session } = await loseFolder(first, () => renameSync(folder, join(top, 'renamed')));
    mkdirSync(join(top, 'moved'));
    // The first of two moves: from `app` to `renamed`, then on to `moved/app`. Chats that were
    // away for both must follow them in turn.
    await first.workspaces.methods.update({ id, folders: folders(join(top, 'renamed')) });
    await first.workspaces.methods.checkFolders();
    renameSync(join(top, 'renamed'), to);
    await first.workspaces.methods.update({ id, folders: folders(to) });
    const directory = join(to, '.vorn', 'worktrees', 'vorn-1');
    expect(first.sessions.lookup(session.id)?.directory).toBe(directory);
    await first.stop();

    // One chat is busy in the old folder, the other rests in the old place of the copy. Both
    // records are as they were before the first move.
    const working = restingChat('a', { status: 'busy' }, { directory: folder, workSessionId: session.id });
    const back = await start();
    const chats = back.provideChats(
      [working, chat('b', { directory: session.directory, workSessionId: session.id })],
      true,
    )!;
    // The resting chat has followed both moves at once, while the busy one keeps its directory,
    // since it must not be moved while it works.
    await expect
      .poll(() => Object.values(chats.state.chats).map((each) => each.directory))
      .toEqual([folder, directory]);
    const { a, b } = chats.state.chats;
    // Gives the busy chat the activity of the resting one. Coming to rest is enough to make it
    // follow, without another move or update.
    chats.setState({ ...chats.state, chats: { a: { ...a!, activity: b!.activity }, b: b! } });
    await expect.poll(() => chats.state.chats.a?.directory).toBe(to);
  });

  test('hear of one move when the repository around their folder was renamed', async () => {
    const program = await start();
    const [repository, renamed] = [join(top, 'repository'), join(top, 'renamed')];
    // The workspace lies two levels down in the repository. The path changes from
    // `repository/packages/app` to `renamed/packages/app`, so the common end is left out of the
    // move and one remains: from `repository` to `renamed`.
    const within = join(repository, 'packages', 'app');
    mkdirSync(within, { recursive: true });
    const { id } = await program.workspaces.methods.create({ folders: folders(within) });
    const session = await program.sessions.methods.create({ workspaceId: id });
    await program.workspaces.methods.checkFolders();
    const moves: unknown[] = [];
    program.sessions.on('folder-moved', ({ workSessionId, ...move }) => moves.push([workSessionId, move]));
    renameSync(repository, renamed);
    await program.workspaces.methods.update({ id, folders: folders(join(renamed, 'packages', 'app')) });
    // What the agent keeps of the repository's files moves along only with all of it.
    expect(moves).toEqual([[session.id, { from: repository, to: renamed }]]);
  });

  // Both places lie outside the workspace's folder `app`, the second within the data that the
  // repository keeps for a submodule. A move of `app` alone would not carry either of them along.
  test.each(['.vorn/worktrees/vorn-1', '.git/modules/app/.vorn/worktrees/vorn-1'])(
    'ask nothing where the folder and their copy lie in one repository that was renamed: %s',
    async (copy) => {
      const program = await start();
      const [repository, renamed] = [join(top, 'repository'), join(top, 'renamed')];
      mkdirSync(join(repository, 'app'), { recursive: true });
      const { id } = await program.workspaces.methods.create({ folders: folders(join(repository, 'app')) });
      const { id: workSessionId } = await program.sessions.methods.create({ workspaceId: id });
      await program.workspaces.methods.checkFolders();
      const chats = program.provideChats([chat('a', { directory: join(repository, copy), workSessionId })], true)!;
      // The chat has to belong to the session before the folder moves, or there would be nobody to
      // follow it.
      await expect.poll(() => program.sessions.lookup(workSessionId)?.chatIds).toEqual(['a']);
      renameSync(repository, renamed);
      await program.workspaces.methods.update({ id, folders: folders(join(renamed, 'app')) });
      await expect.poll(() => chats.state.chats.a?.directory).toBe(join(renamed, copy));
      // The chat has followed already, so nothing is left behind that a question could be about.
      expect(program.questions.asked).toEqual([]);
    },
  );

  test('ask nothing where only the folder was renamed within the repository whose copy they work in', async () => {
    const program = await start();
    const repository = join(top, 'repository');
    mkdirSync(join(repository, 'app'), { recursive: true });
    const { id } = await program.workspaces.methods.create({ folders: folders(join(repository, 'app')) });
    const { id: workSessionId } = await program.sessions.methods.create({ workspaceId: id });
    await program.workspaces.methods.checkFolders();
    // The copy lies beside the folder and not within it, so it stays where it is although its path
    // ends in the old name.
    const directory = join(repository, '.vorn', 'worktrees', 'vorn-1', 'app');
    program.provideChats([chat('a', { directory, workSessionId })], true);
    await expect.poll(() => program.sessions.lookup(workSessionId)?.chatIds).toEqual(['a']);
    renameSync(join(repository, 'app'), join(repository, 'web'));
    const update = () => program.workspaces.methods.update({ id, folders: folders(join(repository, 'web')) });
    await update();
    // The second call changes no folder. That is when chats in unfamiliar places are asked about,
    // and this one must not be taken for left behind.
    await update();
    expect(program.questions.asked).toEqual([]);
  });

  test('follow folders that lay side by side to where each of them is', async () => {
    const program = await start();
    const [web, library, code] = [join(top, 'client', 'web'), join(top, 'client', 'library'), join(top, 'code')];
    for (const path of [web, library, code]) mkdirSync(path, { recursive: true });
    const { id } = await program.workspaces.methods.create({ folders: folders(web, library) });
    await program.sessions.methods.create({ workspaceId: id });
    await program.workspaces.methods.checkFolders();
    const moves: FolderMove[] = [];
    program.sessions.on('folder-moved', ({ from, to }) => moves.push({ from, to }));
    // Only the second folder gets another name on the way. Read as `client` moving to `code`, the
    // first move would carry the library along to `code/library`, where it is not.
    renameSync(web, join(code, 'web'));
    renameSync(library, join(code, 'client-library'));
    rmSync(join(top, 'client'), { recursive: true });
    await program.workspaces.methods.update({ id, folders: folders(join(code, 'web'), join(code, 'client-library')) });
    // Applies the moves one after the other, as listeners do, so an earlier one must not spoil the
    // path for a later one, in whichever order they come.
    expect(moves.reduce(afterMove, join(library, 'a.txt'))).toBe(join(code, 'client-library', 'a.txt'));
    expect(moves.reduce(afterMove, join(web, 'a.txt'))).toBe(join(code, 'web', 'a.txt'));
  });

  test('follow a folder also when a build has made another one at its old place meanwhile', async () => {
    const program = await start();
    const to = join(top, 'renamed');
    const { id, session } = await loseFolder(program, () => renameSync(folder, to));
    // An empty folder under the old name, such as a build leaves behind. The check that follows
    // sees it and must not take it for the workspace's folder, or the real one would no longer be
    // recognized.
    mkdirSync(folder);
    await program.workspaces.methods.checkFolders();
    rmSync(folder, { recursive: true });
    await program.workspaces.methods.update({ id, folders: folders(to) });
    expect(program.sessions.lookup(session.id)?.directory).toBe(session.directory?.replace(folder, to));
  });

  test('stay with a folder that is gone when another project takes its place', async () => {
    const program = await start();
    const other = join(top, 'other');
    const { id, session } = await loseFolder(program, () => rmSync(folder, { recursive: true }));
    mkdirSync(other);
    // The old folder is gone and the new one is not the same, so the person decides. The session
    // stays as it is, down to the directory that no longer exists.
    program.questions.answer = 'Another project';
    await program.workspaces.methods.update({ id, folders: folders(other) });
    expect(program.sessions.lookup(session.id)).toEqual(session);
  });

  test('follow a folder without a question where a link at its old place leads to the new one', async () => {
    const program = await start();
    const to = join(top, 'disk');
    const { id, session } = await loseFolder(program, () => renameSync(folder, to));
    symlinkSync(to, folder);
    // The workspace keeps its path, and only what it leads to is new. The session gets the real
    // place, not the way through the link.
    await program.workspaces.methods.update({ id, folders: folders(folder) });
    expect(program.questions.asked).toEqual([]);
    expect(program.sessions.lookup(session.id)?.directory).toBe(session.directory?.replace(folder, to));
  });

  test('do not take another folder for theirs that got its number, on a disk that keeps no time of birth', async () => {
    const { stat } = promises;
    // Gives each path the same number and no time of birth. By the number alone, any folder would
    // then pass for the one that is gone.
    const withoutBirth = async (path: string) => Object.assign(await stat(path), { ino: 7, birthtimeMs: 0 });
    Object.assign(promises, { stat: withoutBirth });
    // Changing the module's object does not reach code that imported `stat` by name. This call
    // passes the change on to those imports, and has to be repeated when the original is put back.
    syncBuiltinESMExports();
    onTestFinished(() => {
      Object.assign(promises, { stat });
      syncBuiltinESMExports();
    });
    const program = await start();
    const { id } = await loseFolder(program, () => rmSync(folder, { recursive: true }));
    mkdirSync(join(top, 'other'));
    // No answer is set, so the question is closed by Enter. What counts is that there was one: a
    // silent match would have moved the sessions.
    await program.workspaces.methods.update({ id, folders: folders(join(top, 'other')) });
    expect(program.questions.asked).toHaveLength(1);
  });

  // A question needs a reason: version control sees the same project, or the folder has the same
  // name. The third case has neither and goes without. Enter, in the second, leaves the sessions
  // where they are.
  test.each([
    ['a copy', 'app-copy', 'It was moved', 'new'],
    ['another project of the same name, by Enter', 'app', undefined, 'old'],
    ['another project, without a question', 'other', undefined, 'old'],
  ])('whose folder is still there: %s takes its place', async (_, name, answer, place) => {
    const program = await start();
    // Nothing happens to the folder. It is still there, so its absence cannot be what suggests a
    // move.
    const { id, session } = await loseFolder(program, () => {});
    const other = join(top, 'elsewhere', name);
    mkdirSync(other, { recursive: true });
    program.questions.answer = answer;
    await program.workspaces.methods.update({ id, folders: folders(other) });
    expect(program.questions.asked).toEqual(name === 'other' ? [] : [`Was "app" moved to ${other}?`]);
    const directory = program.sessions.lookup(session.id)?.directory;
    expect(directory).toBe(place === 'new' ? session.directory?.replace(folder, other) : session.directory);
  });

  test.each([
    ['It was moved', 'app'],
    ['Another project', 'gone/app'],
  ])(
    'that an earlier version left behind are asked about once, and not with a new color: %s',
    async (answer, place) => {
      const program = await start();
      const { id } = await program.workspaces.methods.create({ folders: folders(folder) });
      const { id: workSessionId } = await program.sessions.methods.create({ workspaceId: id });
      // The chat works in a folder that no workspace here has ever had. It shares only its last
      // name, `app`, with the workspace's folder.
      const chats = program.provideChats([chat('a', { directory: join(top, 'gone', 'app'), workSessionId })], true)!;
      await expect.poll(() => program.sessions.lookup(workSessionId)?.chatIds).toEqual(['a']);
      program.questions.answer = answer;
      const { update } = program.workspaces.methods;
      // An update that brings a color is about the color, so it asks nothing; the next one, with
      // the folders alone, does.
      await update({ id, folders: folders(folder), color: '#FFFFFF' });
      expect(program.questions.asked).toEqual([]);
      await update({ id, folders: folders(folder) });
      await expect.poll(() => chats.state.chats.a?.directory).toBe(join(top, place));
      // A third time with the same folders. The one question in the list shows that the answer was
      // kept, also when it was no.
      await update({ id, folders: folders(folder) });
      expect(program.questions.asked).toEqual([`Was "app" moved to ${folder}?`]);
    },
  );

  test.each([
    ['folder', '.vorn/worktrees/vorn-1/src'],
    ['submodule', '.git/modules/src/.vorn/worktrees/vorn-1'],
  ])('go on in a copied repository also where the workspace is only a %s within it', async (_, place) => {
    const program = await start();
    const [repository, copied] = [folder, join(top, 'copied')];
    // The workspace knows only `src`, while the session works in a place beside it in the same
    // repository. That place has to be carried along too.
    const { id } = await program.workspaces.methods.create({ folders: folders(join(repository, 'src')) });
    const directory = join(repository, place);
    mkdirSync(directory, { recursive: true });
    const isolation = { kind: 'existing-copy', directory } as const;
    const session = await program.sessions.methods.create({ workspaceId: id, isolation });
    // Copied and not moved, so the old place is still complete. The folder has kept its name,
    // which gives cause for a question.
    cpSync(repository, copied, { recursive: true });
    program.questions.answer = 'It was moved';
    await program.workspaces.methods.update({ id, folders: folders(join(copied, 'src')) });
    // Only the repository part of the path is replaced: `app/` and the rest becomes `copied/` and
    // the same rest.
    expect(program.sessions.lookup(session.id)?.directory).toBe(directory.replace(repository, copied));
  });

  test('a session deleted while the agent was away stays deleted, and so do its chats', async () => {
    const chats = [chat('a', { workSessionId: 'wses_x' }), chat('b', { workSessionId: 'wses_y' })];
    const first = await start({ chats });
    await expect.poll(() => first.sessions.getState().workSessions).toHaveLength(2);
    await first.stop();

    const away = await start();
    // Nobody can delete the chats now, so all that remains of the deletion is what the plugin has
    // stored.
    await away.sessions.methods.remove({ id: 'wses_x' });
    await away.stop();

    // Both chats return with the ids of their sessions. Without a memory of the deletion, the
    // first would get its session back, just as unknown ids get theirs.
    const back = await start({ chats });
    await settle();
    expect(back.sessions.getState().workSessions.map(({ id }: WorkSession) => id)).toEqual(['wses_y']);
  });

  test('a chat that was still being made when its session was deleted goes too', async () => {
    const program = await start();
    const chats = program.provideChats([], true)!;
    const { id: workSessionId } = await program.sessions.methods.create({});
    // At this point the session lists no chat, so the deletion has none to take along.
    await program.sessions.methods.remove({ id: workSessionId });
    const late = chat('late', { workSessionId });
    // The record is in the state before its event is sent, so a listener that looks the chat up
    // finds it.
    chats.setState({ ...chats.state, chats: { late } });
    chats.emit('created', { chat: late });
    await expect.poll(() => chats.state.chats).toEqual({});
    expect(program.sessions.getState().workSessions).toEqual([]);

    // The next run may be the first to hear of such a chat.
    const next = await start({ chats: [chat('later', { workSessionId })] });
    // Nothing is expected to change, so there is no state to wait for.
    await settle();
    expect(next.sessions.getState().workSessions).toEqual([]);
  });
});

describe('panes', () => {
  // Gives each test a session without chats and a way to open panes of one kind. Each call of
  // `terminal` opens a further pane and does not return to one already there.
  const open = async () => {
    const program = await start();
    const { id: workSessionId } = await program.sessions.methods.create({});
    const terminal = () => program.panes.methods.open({ workSessionId, kind: 'vorn.terminal/terminal' });
    return { ...program, workSessionId, terminal };
  };

  test('are numbered within their kind', async () => {
    const { panes, workSessionId, terminal } = await open();
    const titles = [(await terminal()).title];
    const second = await terminal();
    const [first] = panes.getState().byWorkSession[workSessionId]!.panes;
    // Closes the one without a number. The next is `Pane 3` all the same: numbers go on from the
    // highest in use and gaps are not filled. Once no pane of the kind is left, they begin anew.
    await panes.methods.close({ workSessionId, paneId: first!.id });
    const third = await terminal();
    titles.push(second.title, third.title);
    for (const { id: paneId } of [second, third]) await panes.methods.close({ workSessionId, paneId });
    titles.push((await terminal()).title);
    expect(titles).toEqual(['Pane', 'Pane 2', 'Pane 3', 'Pane']);
  });

  test('a group goes on showing the tab that was chosen there when another group becomes the active one', async () => {
    const { panes, workSessionId, terminal } = await open();
    const first = await terminal();
    await panes.methods.open({ workSessionId, kind: 'x/y', placement: 'tab' });
    // Makes the first tab the chosen one again, since opening the second had taken its place. The
    // terminal after it goes into a group of its own and becomes active there.
    await panes.methods.activate({ workSessionId, paneId: first.id });
    await terminal();
    const layout = parseStoredLayout(panes.getState().byWorkSession[workSessionId]!.layout);
    expect(layout?.groups[0]?.activePaneId).toBe(first.id);
  });

  test('closing a tab leaves the person in its group, and the last one at what the next group shows', async () => {
    const { panes, workSessionId, terminal } = await open();
    const first = await terminal();
    // Leaves two groups of two tabs: the first two panes share one, the terminal and `shown` the
    // other. In the second group `shown` is chosen, as it was opened last.
    const second = await panes.methods.open({ workSessionId, kind: 'x/y', placement: 'tab' });
    await terminal();
    const shown = await panes.methods.open({ workSessionId, kind: 'x/y', placement: 'tab' });
    await panes.methods.activate({ workSessionId, paneId: second.id });
    const active = () => panes.getState().byWorkSession[workSessionId]!.activePaneId;
    // The neighbor in the same group takes over, although a pane in the other group was opened
    // later. When that closes too, its group is empty and the other group's chosen tab follows,
    // not its first.
    await panes.methods.close({ workSessionId, paneId: second.id });
    expect(active()).toBe(first.id);
    await panes.methods.close({ workSessionId, paneId: first.id });
    expect(active()).toBe(shown.id);
  });

  test('a new tab joins the group of the active pane without taking its place', async () => {
    const { panes, workSessionId, terminal } = await open();
    const first = await terminal();
    const tab = await panes.methods.open({ workSessionId, kind: 'x/y', placement: 'tab', activate: false });
    const { layout, activePaneId } = panes.getState().byWorkSession[workSessionId]!;
    expect(activePaneId).toBe(first.id);
    // Read from the stored layout itself, so the check covers what is saved: one group with both
    // tabs, in order, still showing the first.
    const { groups } = JSON.parse(layout!) as { groups: { tabs: { id: string }[]; activePaneId: string }[] };
    expect(groups.map(({ tabs, activePaneId: shown }) => [tabs.map(({ id }) => id), shown])).toEqual([
      [[first.id, tab.id], first.id],
    ]);
  });

  test('a layout that arrives after its session was deleted is refused', async () => {
    const { panes, sessions, workSessionId, terminal } = await open();
    await terminal();
    await sessions.methods.remove({ id: workSessionId });
    // A window may send its layout a moment too late. Accepting it would store panes for a session
    // that no longer exists, and nothing would remove them again.
    await expect(panes.methods.setLayout({ workSessionId, layout: '{}' })).rejects.toThrow('Session not found.');
    expect(panes.getState().byWorkSession).toEqual({});
  });
});

test('what earlier plugins stored is taken over once', async () => {
  // Lies where another plugin keeps its storage, beside that of this one. The file has the old
  // field names and the old word for the kind of isolation.
  const old = join(top, 'plugins', 'vorn.sessions');
  mkdirSync(old, { recursive: true });
  const session = {
    id: 's',
    worktreeBranch: 'vorn/a',
    isolation: 'new-worktree',
    title: 'Old',
    titleSource: 'user',
    pinned: false,
    archived: false,
    archiveChangedAt: 1,
    workspaceId: null,
    directory: '/w',
    chatIds: [],
    createdAt: 1,
    updatedAt: 1,
    worktreeCreated: true,
  };
  const text = JSON.stringify({ sessions: [session, { id: 'broken' }] });
  writeFileSync(join(old, 'sessions.json'), text);
  const first = await start();
  // The names are translated: `worktreeBranch` to `branch`, `worktreeCreated` to `copyCreated`,
  // and `new-worktree` to `new-copy`. The broken entry is dropped without costing the good one its
  // place.
  expect(first.sessions.getState().workSessions).toMatchObject([
    { id: 's', branch: 'vorn/a', isolation: 'new-copy', copyCreated: true },
  ]);
  // Deleted after it was taken over. A second reading of the old file would bring it back at the
  // next start.
  await first.sessions.methods.remove({ id: 's' });
  await first.stop();
  expect((await start()).sessions.getState().workSessions).toEqual([]);
  // Compared as text: the old file is only read, and not even written again with the same content.
  expect(readFileSync(join(old, 'sessions.json'), 'utf8')).toBe(text);
});

test('a saved passage is one item however often it is saved, and goes with its session', async () => {
  const { saved, sessions } = await start();
  const { id: workSessionId } = await sessions.methods.create({});
  const passage = { source: 'a/b', workSessionId, ref: { type: 't', id: 'c' }, title: '', text: 'x', anchor: '1' };
  const { item } = await saved.methods.add(passage);
  // The same passage gives the same item with `created: false`, so a caller can tell that it added
  // nothing.
  expect(await saved.methods.add(passage)).toEqual({ item, created: false });
  await saved.methods.remove({ id: item.id });
  await saved.methods.restore({ item });
  // The restored item is the same as before, and the total stays at 1: neither saving twice nor
  // bringing an item back counts as adding.
  expect(saved.getState()).toEqual({ items: [item], addedTotal: 1 });
  await sessions.methods.remove({ id: workSessionId });
  expect(saved.getState().items).toEqual([]);
  // Both ways in are closed once the session is gone, also to an item that had been saved while it
  // was there.
  await expect(saved.methods.add(passage)).rejects.toThrow('That session no longer exists.');
  await expect(saved.methods.restore({ item })).rejects.toThrow('That session no longer exists.');
});
