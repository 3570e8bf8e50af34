import { existsSync, mkdirSync, mkdtempSync, realpathSync, rmSync, symlinkSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { createGitClient } from '@vorn/git-client';
import { commit, git } from '@vorn/git-client/testing';
import {
  buildRegistrations,
  definePlugin,
  type DomainObjectProvider,
  type PluginSdk,
  silentLogger,
} from '@vorn/kernel';
import { createMainKernel } from '@vorn/kernel/main';
import { memoryStorage, testHost } from '@vorn/kernel/testing';
import { chatsObject, corePlugin } from '@vorn/plugin-core/contracts';
import {
  SESSION_CLEANUP_FLAG,
  sessionCleanupRulePoint,
  type WorkSession,
  workSessionsObject,
  workSessionsPlugin,
} from '@vorn/plugin-work-sessions/contracts';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { gitPlugin, pullRequestsObject, type WorktreeCleanupPatch, worktreeCleanupObject } from '../../contracts';
import { WorktreeManager } from '../repository/WorktreeManager';
import { registerWorktreeCleanup } from './registerWorktreeCleanup';

let top: string;
let repository: string;

beforeEach(() => {
  // The system's temporary folder can itself be a link, as on macOS. With the real path, the
  // folders named here equal the ones the code arrives at when it resolves links.
  top = realpathSync(mkdtempSync(join(tmpdir(), 'worktree-cleanup-')));
  repository = join(top, 'repository');
  mkdirSync(repository);
  git(repository, 'init', '-q', '-b', 'main');
  commit(repository, 'first.txt');
});
afterEach(async () => {
  // The kernels stop before their folders are deleted, so that no pass works in a folder that is
  // going away. Taking them out with splice leaves the list empty for the next test.
  await Promise.all(running.splice(0).map((stop) => stop()));
  rmSync(top, { recursive: true, force: true, maxRetries: 5 });
});
const running: (() => Promise<unknown>)[] = [];

/** A worktree as sessions get it, with a commit of its own. */
function addWorktree(name: string): string {
  // The place matters: a worktree elsewhere, such as the one named own in the first test, is not
  // taken for one made for sessions.
  const directory = join(repository, '.vorn', 'worktrees', `vorn-${name}`);
  git(repository, 'worktree', 'add', '-q', '-b', `vorn/${name}`, directory);
  commit(directory, `${name}.txt`);
  return directory;
}

/**
 * By default a session was archived long ago, so that it is due as soon as archived sessions are
 * cleaned up with 0 days. Tests override what should hold it back.
 */
const session = (name: string, directory: string, fields: Partial<WorkSession> = {}): WorkSession => ({
  id: name,
  title: name,
  titleSource: 'user',
  pinned: false,
  archived: true,
  archiveChangedAt: 1,
  workspaceId: null,
  branch: `vorn/${name}`,
  directory,
  chatIds: [],
  createdAt: 1,
  updatedAt: 1,
  ...fields,
});

/** Removes worktrees for sessions and pull requests that the test governs. */
async function start(workSessions: WorkSession[], inUse: string[] = []) {
  // These three are set by the register functions below while the kernel starts, so they must not
  // be used before that.
  let sessions: DomainObjectProvider<typeof workSessionsObject>;
  let pullRequests: DomainObjectProvider<typeof pullRequestsObject>;
  let sdk: PluginSdk;
  const client = createGitClient({ path: top, logger: silentLogger });
  const manager = new WorktreeManager({ client, logger: silentLogger, resolveDefaultBranch: async () => 'main' });
  const kernel = createMainKernel({
    registrations: buildRegistrations(
      {
        'vorn.core': definePlugin({
          register: ({ domainObjects }) =>
            void domainObjects.provide(chatsObject, () => ({
              initialState: { ready: true, chats: {}, declinedSignInTools: [] },
              methods: {} as never,
            })),
        }),
        'vorn.work-sessions': definePlugin({
          register({ domainObjects, extensions }) {
            sessions = domainObjects.provide(workSessionsObject, () => ({
              initialState: { workSessions },
              methods: {} as never,
            }));
            // Stands for any rule that objects to a cleanup: it keeps the sessions whose ids are
            // in inUse and has no opinion on the others.
            const metadata = { id: 'used', title: 'Used', configurable: false };
            extensions.add(sessionCleanupRulePoint, metadata, {
              evaluate: ({ workSession }) => (inUse.includes(workSession.id) ? { verdict: 'keep' } : null),
            });
          },
        }),
        'vorn.git': definePlugin({
          register(own) {
            sdk = own;
            pullRequests = own.domainObjects.provide(pullRequestsObject, () => ({
              initialState: { byDirectory: {}, githubStatus: null },
              methods: {} as never,
            }));
            // Removal and restoring go through the real WorktreeManager, so the tests see true
            // changes on disk. Just the name of the default branch is fixed.
            registerWorktreeCleanup(own, {
              client,
              vcs: {
                defaultBranch: async () => 'main',
                removeCopy: ({ directory, deleteBranch }) => manager.removeWorktree({ path: directory, deleteBranch }),
                restoreCopy: ({ directory, branch }) => manager.restoreWorktree({ path: directory, branch }),
              },
            });
          },
        }),
      },
      [corePlugin, workSessionsPlugin, gitPlugin],
    ),
    hostServices: () => ({ storage: memoryStorage() }) as never,
    host: {
      ...testHost,
      flagOverrides: { [SESSION_CLEANUP_FLAG]: true },
    },
  });
  await kernel.start();
  running.push(() => kernel.stop());
  const cleanup = sdk!.domainObjects.get(worktreeCleanupObject)!;
  return {
    cleanup,
    sessions: sessions!,
    apply: (patch: WorktreeCleanupPatch) => cleanup.methods.update(patch),
    // Reports a merged pull request for one folder. The whole state is replaced, so a second call
    // would drop what the first one reported.
    merge: (directory: string, headBranch: string, headSha: string) =>
      pullRequests.setState({
        githubStatus: null,
        byDirectory: {
          [directory]: {
            updatedAt: 1,
            snapshot: {
              identity: null,
              branch: headBranch,
              repository: null,
              parentRepository: null,
              githubStatus: 'ready',
              pullRequest: {
                number: 1,
                url: 'https://github.com/acme/demo/pull/1',
                title: 'Done',
                baseBranch: 'main',
                headBranch,
                headSha,
                state: 'merged',
                isDraft: false,
              },
            },
          },
        },
      }),
  };
}

const ARCHIVED: WorktreeCleanupPatch = { deleteArchived: true, archivedDays: 0 };

test('an archived session gives its worktree back, unless something would be lost', async () => {
  // This setting hides untracked files from a plain git status. The cleanup has to ask for them
  // expressly, or notes.txt below would be lost.
  git(repository, 'config', 'status.showUntrackedFiles', 'no');
  writeFileSync(join(repository, '.gitignore'), 'node_modules\n.env*\n');
  commit(repository, 'second.txt');
  const library = join(top, 'library');
  git(top, 'clone', '-q', repository, library);
  // Git refuses to clone a submodule from a local path unless this protocol is allowed.
  git(repository, '-c', 'protocol.file.allow=always', 'submodule', '--quiet', 'add', library, 'library');
  commit(repository, 'third.txt');
  const names = ['done', 'untracked', 'secret', 'writing', 'shared', 'pinned', 'used', 'moved', 'own', 'module'];
  const folders = Object.fromEntries(names.map((name) => [name, addWorktree(name)]));
  for (const folder of [folders.done!, folders.module!]) {
    git(folder, '-c', 'protocol.file.allow=always', 'submodule', '--quiet', 'update', '--init');
  }
  // No remote branch of the submodule has this commit, and each worktree has its own copy of the
  // submodule, so the commit would vanish with the folder.
  commit(join(folders.module!, 'library'), 'not-pushed.txt');
  commit(folders.module!, 'with-the-newest-library.txt');
  writeFileSync(join(folders.untracked!, 'notes.txt'), 'notes');
  // Git ignores this file, and the main folder has none to match it, so it counts as the
  // worktree's own.
  writeFileSync(join(folders.secret!, '.env'), 'KEY=mine');
  // What a text editor has not saved yet.
  writeFileSync(join(folders.writing!, '.env.swp'), 'KEY=new');
  // What is installed comes back, and this file is the repository's own.
  mkdirSync(join(folders.done!, 'node_modules', 'one'), { recursive: true });
  writeFileSync(join(folders.done!, 'node_modules', 'one', 'index.js'), '');
  // An ignored file does not hold a worktree back if the main folder has the same bytes at the
  // same path, here the ten of KEY=shared.
  for (const folder of [repository, folders.done!]) writeFileSync(join(folder, '.env.local'), 'KEY=shared');
  // With a detached head the folder no longer has the branch that its session names, so it is not
  // given up.
  git(folders.moved!, 'checkout', '-q', '--detach');
  const linked = join(top, 'linked');
  symlinkSync(repository, linked);
  const own = join(top, 'own');
  git(repository, 'worktree', 'add', '-q', '-b', 'mine', own);

  const { cleanup, apply } = await start(
    [
      session('untracked', folders.untracked!),
      session('secret', folders.secret!),
      session('writing', folders.writing!),
      session('shared', folders.shared!),
      // The same folder, reached through a link.
      session('other', folders.shared!.replace(repository, linked), { branch: 'vorn/shared', archived: false }),
      session('pinned', folders.pinned!, { pinned: true }),
      session('used', folders.used!),
      session('moved', folders.moved!),
      session('module', folders.module!),
      // A worktree that the person made.
      session('own', own, { branch: 'mine' }),
      // The last: once it is gone, all others have been looked at.
      session('done', folders.done!),
    ],
    ['used'],
  );
  // The preview does not ask git, so it counts untracked, secret, writing, moved, module and done.
  // The pinned, used and shared ones are needed by a session, and own was not made for sessions.
  expect(await cleanup.methods.preview(ARCHIVED)).toEqual({ matchCount: 6 });
  await apply(ARCHIVED);
  await vi.waitFor(() => expect(existsSync(folders.done!)).toBe(false));
  expect(names.filter((name) => !existsSync(folders[name]!))).toEqual(['done']);
  expect(existsSync(own)).toBe(true);
  // The branch outlives its folder, with the commit that was made there.
  expect(git(repository, 'log', '-1', '--format=%s', 'vorn/done')).toBe('done.txt');
});

test('a worktree stays for files at which git does not look, wherever they lie', async () => {
  const library = join(top, 'library');
  git(top, 'clone', '-q', repository, library);
  commit(library, '.gitignore', '.env');
  git(repository, '-c', 'protocol.file.allow=always', 'submodule', '--quiet', 'add', library, 'library');
  // With this setting git status is silent about changes in the submodule, so the cleanup must
  // override it to see them.
  git(repository, 'config', 'submodule.library.ignore', 'all');
  commit(repository, '.gitignore', '.env\ntmp\ndist\n');
  // Joining '..' to the path gives the parent folder: for tmp and notes.txt, the folder tmp is
  // made first.
  const write = (...path: string[]) => {
    mkdirSync(join(...path, '..'), { recursive: true });
    writeFileSync(join(...path), 'mine');
  };
  const own: Record<string, (folder: string) => void> = {
    // The name tmp is not among those that tools make anew, so an ignored file in it counts.
    temporary: (folder) => write(folder, 'tmp', 'notes.txt'),
    'beside-files-in-git': (folder) => {
      // A folder named build is normally passed over as tool output. A committed file in it shows
      // that people work there, so the ignored .env beside it counts.
      mkdirSync(join(folder, 'build'));
      commit(folder, 'build/settings.js');
      write(folder, 'build', '.env');
    },
    'taken-for-unchanged': (folder) => {
      // Git now reports the file as unchanged whatever it holds. The cleanup finds it by the
      // letter S in the output of ls-files and keeps the worktree because the file is there.
      git(folder, 'update-index', '--skip-worktree', 'first.txt');
      write(folder, 'first.txt');
    },
    'in-submodule': (folder) => write(folder, 'library', 'first.txt'),
    'ignored-in-submodule': (folder) => write(folder, 'library', '.env'),
    'without-an-end': (folder) => {
      // On Linux this file claims a size of 0 but yields data almost without end. Both links have
      // equal sizes, so the comparison goes on to read them and must give up at its limit instead
      // of filling the memory.
      for (const place of [folder, repository]) symlinkSync('/proc/self/pagemap', join(place, '.env'));
    },
    // The last: once it is gone, all others have been looked at.
    'made-anew': (folder) => write(folder, 'dist', 'index.js'),
  };
  const folders = Object.entries(own).map(([name, prepare]) => {
    const folder = addWorktree(name);
    // The submodule has to be filled before prepare runs, since two of the cases write into it.
    git(folder, '-c', 'protocol.file.allow=always', 'submodule', '--quiet', 'update', '--init');
    prepare(folder);
    return folder;
  });
  const { apply } = await start(Object.keys(own).map((name, index) => session(name, folders[index]!)));
  await apply(ARCHIVED);
  await vi.waitFor(() => expect(existsSync(folders.at(-1)!)).toBe(false));
  expect(folders.filter((folder) => !existsSync(folder))).toHaveLength(1);
});

test('a merged worktree goes once the default branch has all of it', async () => {
  const directory = addWorktree('feature');
  const merged = git(directory, 'rev-parse', 'HEAD');
  // This commit came after the one that the pull request merged. The heads differ, so the report
  // of a merge is not enough, and main itself must contain the commit.
  commit(directory, 'later.txt');
  const last = addWorktree('last');
  const { apply, merge } = await start([session('feature', directory, { archived: false }), session('last', last)]);
  merge(directory, 'vorn/feature', merged);
  // The session of feature is not archived, so its worktree can go for the merge alone, while last
  // goes as archived.
  await apply({ ...ARCHIVED, deleteMerged: true });
  await vi.waitFor(() => expect(existsSync(last)).toBe(false));
  expect(existsSync(directory)).toBe(true);
  git(repository, 'merge', '-q', 'vorn/feature');
  // The merge in git changes neither the session nor the pull request, so the earlier refusal
  // would still hold. Saving settings again, even the same ones, clears it.
  await apply({ deleteMerged: true });
  await vi.waitFor(() => expect(existsSync(directory)).toBe(false));
});

test('a deleted session leaves its worktree to the rules, unless it was to be kept', async () => {
  const [gone, kept, shared] = ['gone', 'kept', 'shared'].map(addWorktree) as [string, string, string];
  // Only this session is in the list. It still works in the shared folder, which must therefore
  // survive the deletion of another session there.
  const { apply, sessions } = await start([session('stays', shared, { branch: 'vorn/shared' })]);
  // This comes before the events, because a deletion is noted only if the setting is on at that
  // moment. The other switches stay off, so the archived session loses nothing.
  await apply({ deleteOnSessionDelete: true });
  sessions.emit('deleted', { workSession: session('kept', kept), keepCopy: true });
  sessions.emit('deleted', { workSession: session('shared', shared) });
  // Sent last, as noted deletions are handled in the order in which they came: when this folder is
  // gone, the shared one has been judged.
  sessions.emit('deleted', { workSession: session('gone', gone) });
  await vi.waitFor(() => expect(existsSync(gone)).toBe(false));
  expect([kept, shared].every((folder) => existsSync(folder))).toBe(true);
});
