/*
 * Drives GitService against real repositories in temporary folders, and checks the outcome by its
 * answers, by plain git commands and by looking at the files. One repository with a first commit
 * is prepared once and copied into a fresh folder before each test. The tests then add remotes,
 * hooks, links, submodules or moved copies around it, and the whole folder is deleted afterwards.
 * Remotes are folders on the same disk or a silent server on the loopback address. The variables
 * for the folder, the repository and the service are set anew each time, so no test may count on
 * what another has left.
 */
import { execFileSync } from 'node:child_process';
import {
  appendFileSync,
  chmodSync,
  cpSync,
  existsSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  realpathSync,
  renameSync,
  rmSync,
  statSync,
  symlinkSync,
  utimesSync,
  writeFileSync,
} from 'node:fs';
import { type AddressInfo, createServer, type Socket } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as delay } from 'node:timers/promises';
import { createGitClient } from '@vorn/git-client';
import { commit, git } from '@vorn/git-client/testing';
import { afterEach, beforeAll, beforeEach, describe, expect, onTestFinished, test, vi } from 'vitest';
import { createGitProtocolHandler } from './gitProtocol';
import { GitHubCli } from '../github/GitHubCli';
import { GitService } from './GitService';
import { defaultPathIdentity } from './pathIdentity';
import { rejoinWorktrees } from './rejoinWorktrees';
import { WorktreeManager } from './WorktreeManager';

/**
 * Everything that a test makes belongs below `top`, because that is what gets deleted.
 * `repository` is one folder in it and the usual workspace, so what lies beside it is outside the
 * workspace until a test starts a service for another folder.
 */
let top: string;
let repository: string;
let service: GitService;

const conflictsIn = async (folder: string) => (await service.statusSummary(folder))!.conflicts;

/**
 * Starts a service that is let into one workspace folder. Tests call it again to move the
 * workspace, for example to a subfolder or to all of `top`, or to get an instance that does not
 * remember when it last fetched. Errors are dropped unless a test passes a function that collects
 * them.
 */
function startService(workspace: string, error: (message: string) => void = () => {}) {
  const logger = { error };
  return new GitService({
    gh: new GitHubCli(),
    logger,
    createClient: () => createGitClient({ path: top, logger }),
    workspaces: {
      authorize: async (path) => defaultPathIdentity.within(workspace, path),
      folderPaths: () => [workspace],
    },
  });
}

/**
 * Must stay as it is, since the copies and one later clone are taken from it. A plain copy of the
 * folder is a working repository because a fresh .git folder names no absolute paths. That no
 * longer holds once it has worktrees.
 */
const prepared = mkdtempSync(join(tmpdir(), 'worktrees-'));
beforeAll(() => {
  git(prepared, 'init', '-q', '-b', 'main');
  // The person's own name, with which the program commits.
  git(prepared, 'config', 'user.name', 'Ada');
  git(prepared, 'config', 'user.email', 'ada@example.com');
  commit(prepared, 'first.txt');
  // Vitest calls a function that beforeAll returns once the tests are done, so this is the cleanup
  // of the prepared folder.
  return () => rmSync(prepared, { recursive: true });
});
beforeEach(() => {
  // The temporary folder may itself be reached through a link, as on macOS. Git reports real
  // paths, so comparing them with paths below an unresolved `top` would fail.
  top = realpathSync(mkdtempSync(join(tmpdir(), 'worktrees-')));
  repository = join(top, 'repository');
  cpSync(prepared, repository, { recursive: true });
  service = startService(repository);
});
// Retries help where a process that is just ending still holds or writes a file in the folder;
// `force` accepts that the folder is already gone.
afterEach(() => rmSync(top, { recursive: true, force: true, maxRetries: 5 }));

/**
 * Names with a leading dot are no worktrees: the .eslintrc.yml that a test below looks for lies in
 * this same folder.
 */
const copies = () => readdirSync(join(repository, '.vorn', 'worktrees')).filter((name) => !name.startsWith('.'));

/** A second repository with one more commit, as `origin`. */
function addOrigin() {
  // The clone has what `repository` holds at the time of the call, and of its branches the one
  // that is checked out becomes a local branch there. The remote is added without a fetch, so
  // origin/main does not exist here until something fetches, and `ahead` is a commit that this
  // side has not seen.
  const origin = join(top, 'origin');
  git(top, 'clone', '-q', repository, origin);
  git(repository, 'remote', 'add', 'origin', origin);
  return { origin, ahead: commit(origin, 'ahead.txt') };
}

/** The address of a remote that takes every question and never answers. */
async function listenSilently(onQuestion = () => {}): Promise<string> {
  // Closing the server leaves open connections standing, and a git that waits on one would outlive
  // the test. So each connection is remembered and destroyed first.
  const connections = new Set<Socket>();
  const silent = createServer((connection) => {
    connections.add(connection);
    onQuestion();
  });
  // Port 0 lets the system choose a free port, which the address below reads back. That is why the
  // address exists only once the server listens.
  await new Promise<void>((listening) => silent.listen(0, '127.0.0.1', listening));
  onTestFinished(() => {
    for (const connection of connections) connection.destroy();
    silent.close();
  });
  return `http://127.0.0.1:${(silent.address() as AddressInfo).port}/demo.git`;
}

describe('a new worktree', () => {
  // The directory in the answer is the counterpart of packages/ui within the worktree, so
  // button.ts lies directly in it. Asking again with the path that the list gives must lead to the
  // same subfolder, and removing by the subfolder must take the whole worktree away.
  test('of a folder within the repository is used in the same folder, now and again', async () => {
    const folder = join(repository, 'packages', 'ui');
    mkdirSync(folder, { recursive: true });
    commit(folder, 'button.ts');
    service = startService(folder);
    const made = await service.createWorktree({ workingDirectory: folder });
    expect(existsSync(join(made.directory, 'button.ts'))).toBe(true);
    const [copy] = (await service.worktrees(folder))!.filter(({ isMain }) => !isMain);
    const again = await service.resolveWorktree({ workingDirectory: folder, directory: copy!.path });
    expect(again.directory).toBe(made.directory);
    await service.removeWorktree({ path: made.directory });
    expect(copies()).toEqual([]);
  });

  test('needs a commit to start from, and says so', async () => {
    const empty = join(repository, 'empty');
    git(repository, 'init', '-q', '-b', 'main', empty);
    await expect(service.createWorktree({ workingDirectory: empty, baseBranch: 'main' })).rejects.toThrow(
      'This repository has no commits yet. Create an initial commit to use worktrees.',
    );
  });

  // 0o2775 lets the group write and hands the group down to new entries. Under a usual umask of
  // 022 a new folder would lose the write permission of the group, so the mode has to be set from
  // that of the repository. The mask 0o7777 drops the file type from the mode and keeps the rest.
  test('can be made by all who may write into the project', async () => {
    chmodSync(repository, 0o2775);
    await service.createWorktree({ workingDirectory: repository });
    const modes = ['.vorn', '.vorn/worktrees'].map((folder) => statSync(join(repository, folder)).mode & 0o7777);
    expect(modes).toEqual([0o2775, 0o2775]);
  });

  // The first two rows are the older kind of settings, which ESLint joins with those of the
  // folders above. A worktree lies inside the repository, so the settings of the main folder would
  // reach into it without a fence. For the newer kind in the third row no fence may be written.
  test.each([
    ['.eslintrc.json', '{}', true],
    ['package.json', '{ "eslintConfig": {} }', true],
    // "next build" looks only for a file such as .eslintrc.yml, and would check the worktree by that of the fence.
    ['eslint.config.mjs', 'export default [];', false],
  ])('beside %s has the settings of its own branch alone for ESLint', async (name, text, isFenced) => {
    writeFileSync(join(repository, name), text);
    const { directory } = await service.createWorktree({ workingDirectory: repository });
    // ESLint looks for them from a file upwards, as far as a folder that calls itself the root.
    const fence = join(directory, '..', '.eslintrc.yml');
    // Both sides are either false or a text: a missing fence gives false, as does a row that
    // expects none. One comparison thus covers whether the file is there and what it says.
    expect(existsSync(fence) && readFileSync(fence, 'utf8')).toBe(isFenced && 'root: true\n');
    expect(git(repository, 'status', '--porcelain')).toBe(`?? ${name}`);
  });

  // Both calls start before either has made anything, so each must get a name that the other
  // cannot take. A folder is called like its branch with a hyphen for the slash. The match count
  // shows that the line for .vorn/worktrees/ was written to the exclude file once, although two
  // calls needed it.
  test('two at once get folders and branches of their own, and the main folder stays clean', async () => {
    const made = await Promise.all([1, 2].map(() => service.createWorktree({ workingDirectory: repository })));
    expect(new Set(made.map(({ branch }) => branch)).size).toBe(2);
    expect(copies().sort()).toEqual(made.map(({ branch }) => branch.replace('/', '-')).sort());
    expect(git(repository, 'status', '--porcelain')).toBe('');
    expect(readFileSync(join(repository, '.git/info/exclude'), 'utf8').match(/\.vorn\/worktrees\//g)).toHaveLength(1);
  });

  // The exclude file goes away with .git, so something within .vorn has to keep the worktree out
  // of a repository made anew. The worktree's own .git is removed as well, since with it git would
  // treat the folder as another repository and not as plain files.
  test('stays out of the commits of another computer, which gets the folder without its git data', async () => {
    const made = await service.createWorktree({ workingDirectory: repository });
    for (const folder of [repository, made.directory]) rmSync(join(folder, '.git'), { recursive: true });
    git(repository, 'init', '-q');
    git(repository, 'add', '--all');
    expect(git(repository, 'ls-files')).toBe('first.txt');
  });

  // Git locks a worktree with the reason "initializing" while it makes it, and unlocks it at the
  // end, so a git that is killed leaves the lock. Without an index, git reports changes in the
  // folder, and these must not be taken for somebody's work.
  test('that git was still making when it was killed is removed, although files are missing', async () => {
    const made = await service.createWorktree({ workingDirectory: repository });
    git(repository, 'worktree', 'lock', '--reason', 'initializing', made.directory);
    // A worktree has its index in the folder that the main repository keeps for it, not below its
    // own top, so git is asked for the place.
    rmSync(git(made.directory, 'rev-parse', '--git-path', 'index'));
    expect(await service.removeUnusedWorktree(made)).toBe(true);
    expect(copies()).toEqual([]);
    expect(git(repository, 'branch', '--list', made.branch)).toBe('');
  });

  // While git adds a worktree, it first writes a HEAD of forty zeros and replaces it later.
  // Commands that look at all worktrees meet that HEAD, so neither making a neighbour nor removing
  // the unfinished one may stumble over it.
  test('is made beside one that git has only begun, or was cut short at, and that one can be removed', async () => {
    const begun = await service.createWorktree({ workingDirectory: repository });
    git(repository, 'worktree', 'lock', '--reason', 'initializing', begun.directory);
    writeFileSync(git(begun.directory, 'rev-parse', '--git-path', 'HEAD'), `${'0'.repeat(40)}\n`);
    const made = await service.createWorktree({ workingDirectory: repository });
    expect(git(made.directory, 'status', '--porcelain')).toBe('');
    expect(await service.removeUnusedWorktree(begun)).toBe(true);
    expect(copies()).toHaveLength(1);
  });

  // Whether the folder exists has to be read inside the callback; after the call it would be there
  // in any case. A caller that hears of the place this early can find a worktree again whose
  // making was cut short.
  test('is told of before there is anything to see of it', async () => {
    const told: unknown[] = [];
    const onBegin = (worktree: { directory: string }) =>
      told.push({ ...worktree, exists: existsSync(worktree.directory) });
    const { directory, branch } = await service.createWorktree({ workingDirectory: repository, onBegin });
    expect(told).toEqual([{ directory, branch, exists: false }]);
  });

  // One worktree is untouched, one has a new file, one has lost its folder but has a commit on its
  // branch, and one has lost its folder and has no commit. The first and the last may go, with
  // their branches. For the third, the branch alone must be enough to count as work. All four are
  // asked at once, so the calls must not disturb each other either.
  test('that nobody came to use is removed with its branch, but no work is', async () => {
    const make = () => service.createWorktree({ workingDirectory: repository });
    const made = { unused: await make(), changed: await make(), committed: await make(), folderless: await make() };
    writeFileSync(join(made.changed.directory, 'new.txt'), '');
    commit(made.committed.directory, 'work.txt');
    for (const { directory } of [made.committed, made.folderless]) rmSync(directory, { recursive: true });
    const isGone = await Promise.all(Object.values(made).map((worktree) => service.removeUnusedWorktree(worktree)));
    expect(isGone).toEqual([true, false, false, true]);
    const branches = git(repository, 'for-each-ref', '--format=%(refname:short)', 'refs/heads/vorn').split('\n');
    expect(branches.sort()).toEqual([made.changed.branch, made.committed.branch].sort());
  });

  // The local main lacks the commit `ahead`, so the base has to become origin/main after a fetch.
  // Git by default sets an upstream when a branch starts from a remote one. That must not happen
  // here, or the new branch would be tied to the main branch of the remote.
  test('starts from the newest state of the remote and tracks nothing', async () => {
    const { ahead } = addOrigin();
    const made = await service.createWorktree({ workingDirectory: repository, baseBranch: 'main', branch: 'Fix it!' });
    expect(made).toMatchObject({ branch: 'vorn/fix-it', baseRef: 'origin/main' });
    expect(git(made.directory, 'rev-parse', 'HEAD')).toBe(ahead);
    expect(git(repository, 'for-each-ref', '--format=%(upstream)', 'refs/heads/vorn')).toBe('');
  });

  test.each(['--global', '--local'])('starts from what the ssh key of the client is let to see (%s)', async (scope) => {
    const { origin } = addOrigin();
    // In place of ssh: it takes options, the server and the command there.
    const ssh = join(top, 'ssh');
    // The script writes its arguments to a log. The empty loop then leaves the last argument in
    // `command`, which is what git wants to run on the server, and `eval` runs it here. So an
    // address with the host server.invalid reads the folder of `origin` on this disk.
    writeFileSync(ssh, `#!/bin/sh\necho "$@" >>'${ssh}.log'\nfor command; do :; done\neval "$command"\n`, {
      mode: 0o755,
    });
    // With this variable, `git config --global` writes to a file below `top`, and the settings of
    // whoever runs the tests stay untouched.
    vi.stubEnv('GIT_CONFIG_GLOBAL', join(top, 'settings'));
    onTestFinished(() => void vi.unstubAllEnvs());
    git(repository, 'config', scope, 'core.sshCommand', `'${ssh}' -i client`);
    git(repository, 'remote', 'set-url', 'origin', `ssh://server.invalid${origin}`);
    const newest = commit(origin, 'newest.txt');
    const lookedAt = () => service.fetch(repository).then(() => git(repository, 'rev-parse', 'origin/main'));
    if (scope === '--global') expect(await lookedAt()).toBe(newest);
    // Nobody has asked for this one, and the settings of a repository may come from anybody.
    else await expect(lookedAt()).rejects.toThrow();
    // Making a worktree is something the person has asked for, so here the ssh command of the
    // repository's own settings counts too, and both rows get the newest commit. The log shows
    // that the options of that command are kept and that BatchMode is added, with which ssh asks
    // no questions.
    const made = await service.createWorktree({ workingDirectory: repository, baseBranch: 'main' });
    expect(git(made.directory, 'rev-parse', 'HEAD')).toBe(newest);
    expect(readFileSync(`${ssh}.log`, 'utf8')).toMatch(/^-i client -o BatchMode=yes .*server\.invalid/);
  });

  // Both remotes lead to the same folder, so "dev" alone fits two remote branches, and origin is
  // expected to win. The newest commit is made after the fetch, so the base must be fetched once
  // more. The replacement is bound to the start of the text: "dev" becomes "origin/dev", and
  // "fork/dev" stays.
  test.each(['dev', 'origin/dev', 'fork/dev'])('starts from the newest "%s", which only remotes have', async (base) => {
    const { origin } = addOrigin();
    git(repository, 'remote', 'add', 'fork', origin);
    git(origin, 'switch', '-qc', 'dev');
    git(repository, 'fetch', '-q', '--all');
    const newest = commit(origin, 'newest.txt');
    const made = await service.createWorktree({ workingDirectory: repository, baseBranch: base });
    expect(made).toEqual({
      directory: made.directory,
      branch: made.branch,
      baseRef: base.replace(/^dev/, 'origin/dev'),
    });
    expect(git(made.directory, 'rev-parse', 'HEAD')).toBe(newest);
  });

  test.each([
    ['of the project that "main" follows, where "origin" is a fork', ['origin', 'upstream'], 'upstream'],
    ['of the project also where "main" follows a fork', ['ada', 'origin'], 'ada'],
  ])('starts from the newest commit %s', async (_, [fork, project], follows) => {
    // The folder behind `origin` gets the newest commit, whatever its remote is called in a row;
    // the other remote is a clone that stays behind. In the first row the remote is renamed to
    // "upstream" before the fork takes the name "origin", and swapping these steps would make the
    // names collide. In the second row main follows "ada", and the project's commit is still
    // expected.
    const { origin } = addOrigin();
    git(top, 'clone', '-q', repository, 'fork');
    if (project !== 'origin') git(repository, 'remote', 'rename', 'origin', project!);
    git(repository, 'remote', 'add', fork!, join(top, 'fork'));
    git(repository, 'fetch', '-q', '--all');
    git(repository, 'branch', '-q', '-u', `${follows}/main`);
    const newest = commit(origin, 'newest.txt');
    const made = await service.createWorktree({ workingDirectory: repository, baseBranch: 'main' });
    expect(git(made.directory, 'rev-parse', 'HEAD')).toBe(newest);
  });

  test('starts from its base also where an old tag has that name, and so do a new branch and a push', async () => {
    const { origin, ahead } = addOrigin();
    // Git looks for a short name among the tags before it looks among branches, so plain "main"
    // would mean the tag. The tags stand at the first commit, while `local` and `ahead` come
    // later, so a name that was looked up wrongly shows itself by an old commit.
    for (const name of ['main', 'origin/main', 'next']) git(repository, 'tag', name);
    const local = commit(repository, 'local.txt');
    const make = () => service.createWorktree({ workingDirectory: repository, baseBranch: 'main' });
    // With an address that leads nowhere, the first worktree falls back to the local branch. The
    // second one is made after the address is right again and starts from the remote one. Both are
    // asked for "main", which has a commit of its own on each side.
    git(repository, 'remote', 'set-url', 'origin', join(top, 'gone'));
    const ofLocal = await make();
    git(repository, 'remote', 'set-url', 'origin', origin);
    const ofRemote = await make();
    expect([ofLocal.baseRef, ofRemote.baseRef]).toEqual(['main', 'origin/main']);
    expect([ofLocal, ofRemote].map(({ directory }) => git(directory, 'rev-parse', 'HEAD'))).toEqual([local, ahead]);
    expect(await service.hasWorktreeWork({ directory: ofRemote.directory, baseBranch: 'origin/main' })).toBe(false);

    await service.checkout(repository, 'here', true);
    expect(git(repository, 'rev-parse', 'refs/heads/here')).toBe(local);
    // "next" is already a tag, so a push of the short name would be refused by git as fitting both
    // a tag and a branch. The push has to name the branch in full, and the upstream must then be
    // the branch of the remote.
    await service.checkout(repository, 'next', true, 'main');
    await service.push(repository);
    expect(git(origin, 'rev-parse', 'refs/heads/next')).toBe(local);
    expect(git(repository, 'rev-parse', '--symbolic-full-name', '@{upstream}')).toBe('refs/remotes/origin/next');
  });

  // Nothing was fetched before the remote vanished, so there is no origin/main to fall back to,
  // and the local branch is what remains. The failure to fetch becomes a warning in the answer,
  // not an error.
  test('is made from the local state when the remote cannot be reached', async () => {
    const { origin } = addOrigin();
    rmSync(origin, { recursive: true });
    const made = await service.createWorktree({ workingDirectory: repository, baseBranch: 'main' });
    expect(made).toMatchObject({
      baseRef: 'main',
      warning: 'Could not fetch latest main from origin; branched from local state.',
    });
    expect(existsSync(join(made.directory, 'first.txt'))).toBe(true);
  });

  test('does not wait for a remote that never answers', async () => {
    git(repository, 'remote', 'add', 'origin', await listenSilently());
    const logger = { error: () => {} };
    // The manager is built directly so that its patience can be set, which startService does not
    // offer. The remote accepts the connection and then says nothing, so git would get no error
    // and go on waiting. With a patience of 0 the local state has to be used at once.
    const manager = new WorktreeManager({
      client: createGitClient({ path: top, logger }),
      logger,
      resolveDefaultBranch: async () => 'main',
      baseFetchPatience: 0,
    });
    const made = await manager.createWorktree({ workingDirectory: repository });
    expect(made).toMatchObject({ baseRef: 'main', warning: expect.stringContaining('branched from local state') });
  });

  test.each(['.vorn', '.vorn/worktrees', '.git/info/exclude'])('is not made where %s leads elsewhere', async (name) => {
    // Each row puts a link in the way that leads out of the repository, and `home` must still be
    // empty afterwards. For the exclude file the link names a file that does not exist, which
    // writing through the link would create. `force` is needed because not every one of these
    // paths is there beforehand.
    const [link, home] = [join(repository, name), join(top, 'home')];
    mkdirSync(home);
    mkdirSync(join(link, '..'), { recursive: true });
    rmSync(link, { force: true });
    symlinkSync(name.endsWith('exclude') ? join(home, 'profile') : home, link);
    await expect(service.createWorktree({ workingDirectory: repository })).rejects.toThrow(`"${link}" is a link`);
    expect(readdirSync(home)).toEqual([]);
  });

  // Git runs this hook when the worktree is complete and passes its exit code on, so the command
  // fails although everything is there. The texts differ widely, and one even says "already
  // exists", so success must not be judged by what the hook has printed.
  test.each(['post-checkout hook failed', 'The licence server is away.', 'error: database "demo" already exists'])(
    'stands although a hook says "%s"',
    async (text) => {
      const hook = join(repository, '.git/hooks/post-checkout');
      writeFileSync(hook, `#!/bin/sh\necho '${text}' >&2\nexit 1\n`);
      chmodSync(hook, 0o755);
      const made = await service.createWorktree({ workingDirectory: repository });
      expect(existsSync(made.directory)).toBe(true);
    },
  );

  // Husky 8 keeps husky.sh in a folder that ignores itself, so a plain checkout lacks it and the
  // first lines of the hook would fail. The script here leaves a file called "ran", which shows
  // that the hook has found it. The hooks path is relative, so each worktree uses its own .husky
  // folder.
  test('has what the hooks of Husky 8 begin with, also when it comes back', async () => {
    mkdirSync(join(repository, '.husky/_'), { recursive: true });
    commit(repository, '.husky/pre-commit', '#!/bin/sh\n. "$(dirname -- "$0")/_/husky.sh"\n');
    // The executable bit is set in the index and committed, so that the hook can run in the
    // worktree, which gets it by a checkout.
    git(repository, 'update-index', '--chmod=+x', '.husky/pre-commit');
    git(repository, 'commit', '-q', '-m', 'Let it run');
    writeFileSync(join(repository, '.husky/_/.gitignore'), '*');
    writeFileSync(join(repository, '.husky/_/husky.sh'), 'touch ran');
    git(repository, 'config', 'core.hooksPath', '.husky');
    const { directory, branch } = await service.createWorktree({ workingDirectory: repository });
    const commitSomething = () => git(directory, 'commit', '-q', '--allow-empty', '-m', 'Something');
    commitSomething();
    expect(git(directory, 'status', '--short')).toBe('?? ran');
    await service.removeWorktree({ path: directory, deleteBranch: false });
    await service.restoreWorktree({ path: directory, branch });
    commitSomething();
    expect(existsSync(join(directory, 'ran'))).toBe(true);
  });

  // In the first row the folder holds a named pipe, and a copy that tried to read it would wait
  // for a writer. In the second row git tracks a file in the folder and brings it along itself, so
  // the untracked file beside it must stay behind, where the status would list it.
  test.each([
    ['cannot be copied', '.husky/pre-commit', 'mkfifo'],
    ['was committed', '.husky/_/husky.sh', 'touch'],
  ])('has only what git knows where that which hooks begin with %s', async (_case, committed, make) => {
    mkdirSync(join(repository, '.husky/_'), { recursive: true });
    commit(repository, committed);
    execFileSync(make, [join(repository, '.husky/_/mine')]);
    git(repository, 'config', 'core.hooksPath', '.husky');
    const { directory } = await service.createWorktree({ workingDirectory: repository });
    expect(git(directory, 'status', '--short')).toBe('');
  });

  // A required filter that fails makes the checkout fail, and by then git has already created the
  // branch. So the failed attempt has to take the branch away again.
  test('that git cannot fill leaves no branch behind', async () => {
    commit(repository, '.gitattributes', '*.txt filter=broken');
    git(repository, 'config', 'filter.broken.smudge', 'false');
    git(repository, 'config', 'filter.broken.required', 'true');
    await expect(service.createWorktree({ workingDirectory: repository })).rejects.toThrow();
    expect(git(repository, 'branch', '--list', 'vorn/*')).toBe('');
  });

  test.each([
    ['-x', '"-x" is not a valid branch name.'],
    ['a..b', '"a..b" is not a valid branch name.'],
    ['gone', 'The branch "gone" no longer exists.'],
  ])('refuses the base "%s"', async (baseBranch, message) => {
    await expect(service.createWorktree({ workingDirectory: repository, baseBranch })).rejects.toThrow(message);
  });
});

test('a worktree that was removed comes back with the commits of its branch, or says why not', async () => {
  const { directory, branch } = await service.createWorktree({ workingDirectory: repository });
  const head = commit(directory, 'work.txt');
  const wasThere: boolean[] = [];
  // `onMissing` notes whether the folder exists at the moment of the call. The first restore finds
  // the worktree in place, answers false and does not call it. After the removal it is called
  // once, before the folder is back, which is why the list then holds a single false.
  const restored = { path: directory, branch, onMissing: () => void wasThere.push(existsSync(directory)) };
  expect(await service.restoreWorktree(restored)).toBe(false);
  expect(wasThere).toEqual([]);
  await service.removeWorktree({ path: directory, deleteBranch: false });
  expect(await service.restoreWorktree(restored)).toBe(true);
  expect(wasThere).toEqual([false]);
  expect(git(directory, 'rev-parse', 'HEAD', '--abbrev-ref', 'HEAD')).toBe(`${head}\n${branch}`);

  // This is how a crash leaves one that was being made.
  git(repository, 'worktree', 'lock', '--reason', 'initializing', directory);
  rmSync(join(directory, 'work.txt'));
  // The folder exists here, but the lock with git's own reason marks it as unfinished, so it is
  // filled again, and the answer is true as for one that was missing. A clean status shows that
  // work.txt is back.
  expect(await service.restoreWorktree({ path: directory, branch })).toBe(true);
  expect(git(directory, 'status', '--short')).toBe('');

  await service.removeWorktree({ path: directory, deleteBranch: false });
  // Git lets a branch be checked out in one worktree at a time. With the branch taken by the main
  // folder, the restore must fail and say so.
  git(repository, 'checkout', '-q', branch);
  await expect(service.restoreWorktree({ path: directory, branch })).rejects.toThrow('already checked out');
});

test.each(['.', 'app'])('a worktree whose branch was merged and deleted begins anew (workspace: %s)', async (place) => {
  mkdirSync(join(repository, 'app'));
  commit(repository, 'app/first.txt');
  service = startService(join(repository, place));
  const { directory, branch } = await service.createWorktree({ workingDirectory: join(repository, place) });
  commit(directory, 'work.txt');
  // What is merged here is not pushed yet.
  addOrigin();
  git(repository, 'merge', '-q', branch);
  // The worktree and its branch are removed by plain git commands, so the service does not hear of
  // it. The main folder then goes to a branch that starts one commit before the merged work, so
  // beginning from what is checked out there would lose that work.
  git(repository, 'worktree', 'remove', join('.vorn', 'worktrees', copies()[0]!));
  git(repository, 'branch', '-q', '-d', branch);
  git(repository, 'checkout', '-q', '-b', 'other', 'main~');
  const onNewBranch = vi.fn();
  expect(await service.restoreWorktree({ path: directory, branch, onNewBranch })).toBe(true);
  // The remote was cloned before the merge and lacks work.txt, while it has a commit of its own.
  // The local main is therefore the right base, and its name is what the callback gets.
  expect(onNewBranch).toHaveBeenCalledExactlyOnceWith('main');
  expect(git(directory, 'rev-parse', 'HEAD', '--abbrev-ref', 'HEAD')).toBe(
    `${git(repository, 'rev-parse', 'main')}\n${branch}`,
  );
});

// Each row looks for a file that tells where the new branch started. merged.txt comes to the
// remote after the worktree is removed, so it takes a new fetch. ahead.txt is known from the fetch
// that making the worktree has done, and the remote is then deleted. own.txt is committed here and
// never pushed, so the remote branch would lack it.
test.each<[string, string, (origin: string) => void]>([
  ['what others have merged since', 'merged.txt', (origin) => commit(origin, 'merged.txt')],
  [
    'what was last heard of a remote that is out of reach',
    'ahead.txt',
    (origin) => rmSync(origin, { recursive: true }),
  ],
  ['the branch here where the remote lacks some of it', 'own.txt', () => commit(repository, 'own.txt')],
])('a worktree whose branch was deleted begins anew from %s', async (_what, file, change) => {
  const { origin } = addOrigin();
  const { directory, branch } = await service.createWorktree({ workingDirectory: repository });
  await service.removeWorktree({ path: directory });
  change(origin);
  // The last fetch was a moment ago.
  service = startService(repository);
  expect(await service.restoreWorktree({ path: directory, branch })).toBe(true);
  expect(existsSync(join(directory, file))).toBe(true);
});

test('a worktree that comes back in a repository that was cloned anew is no part of the next commit', async () => {
  const { directory, branch } = await service.createWorktree({ workingDirectory: repository });
  rmSync(repository, { recursive: true });
  // The new clone has neither the old branch nor the line in the exclude file, since both were
  // kept in the deleted .git folder. The restore has to make the branch anew and see to it that
  // the worktree does not show up as an untracked file.
  git(top, 'clone', '-q', prepared, repository);
  expect(await service.restoreWorktree({ path: directory, branch })).toBe(true);
  expect(git(repository, 'status', '--porcelain')).toBe('');
  rmSync(repository, { recursive: true });
  await expect(service.restoreWorktree({ path: directory, branch })).rejects.toThrow(`"${repository}" is gone`);
});

// There is no remote and no branch called main or master, so nothing names a default branch. The
// workspace stands on the branch "beside", but the base has to be "develop", which the main folder
// has checked out.
test('it begins anew from what is checked out where no branch is the default one, also for a workspace beside it', async () => {
  git(repository, 'branch', '-m', 'develop');
  const beside = join(top, 'beside');
  git(repository, 'worktree', 'add', '-q', beside);
  service = startService(beside);
  const { directory, branch } = await service.createWorktree({ workingDirectory: beside });
  await service.removeWorktree({ path: directory });
  const onNewBranch = vi.fn();
  expect(await service.restoreWorktree({ path: directory, branch, onNewBranch })).toBe(true);
  expect(onNewBranch).toHaveBeenCalledExactlyOnceWith('develop');
});

// A repository and its worktree name each other by absolute paths: the .git file of the worktree
// leads to an entry in .git/worktrees, and the entry's gitdir file leads back. Moving either side
// breaks a link. Here the repository moves, with one worktree inside it and another that stays
// where it was.
test('a repository and its worktrees find each other again after they were moved, and nothing else is written', async () => {
  const { directory, branch } = await service.createWorktree({ workingDirectory: repository });
  const beside = join(top, 'beside');
  const own = join(top, 'own');
  git(repository, 'worktree', 'add', '-q', beside, '-b', 'beside');
  mkdirSync(own);
  // This is how a repository from elsewhere would claim a folder of the person.
  cpSync(join(repository, '.git/worktrees/beside'), join(repository, '.git/worktrees/own'), { recursive: true });
  // The entry now claims the folder `own`, which has no .git file that names this repository in
  // return. Only such a claim from one side exists, so the folder must still be empty after the
  // rejoining.
  writeFileSync(join(repository, '.git/worktrees/own/gitdir'), join(own, '.git'));
  writeFileSync(join(beside, 'work.txt'), '');
  writeFileSync(join(directory, 'work.txt'), '');

  const moved = join(top, 'moved');
  renameSync(repository, moved);
  await rejoinWorktrees({ directory: moved, from: repository, to: moved });
  const copy = directory.replace(repository, moved);
  expect(git(copy, 'status', '--short', '--branch')).toBe(`## ${branch}\n?? work.txt`);
  expect(git(beside, 'status', '--short', '--branch')).toBe('## beside\n?? work.txt');
  expect(git(moved, 'worktree', 'list', '--porcelain')).toContain(`worktree ${copy}\n`);
  expect(readdirSync(own)).toEqual([]);

  // Whoever moves a folder around them gives first the place of a worktree, perhaps.
  const around = join(top, 'around');
  mkdirSync(around);
  renameSync(moved, join(around, 'moved'));
  renameSync(beside, join(around, 'beside'));
  // Both have moved by now, and the worktree still names the repository at its old place. Swapping
  // `top` for `around` in that path gives the new place, so a call that starts from the worktree
  // has what it needs to find the repository.
  await rejoinWorktrees({ directory: join(around, 'beside'), from: top, to: around });
  expect(git(join(around, 'beside'), 'status', '--short', '--branch')).toBe('## beside\n?? work.txt');
});

test('a copied repository is known as the same project, and has worktrees of its own', async () => {
  service = startService(top);
  const { directory, branch } = await service.createWorktree({ workingDirectory: repository });
  const beside = join(top, 'beside');
  git(repository, 'worktree', 'add', '-q', beside, '-b', 'beside');
  const copied = join(top, 'copied');
  cpSync(repository, copied, { recursive: true });
  const isSame = (other: string) => service.isSameProject(repository, other);
  // The copy counts as the same project. A linked worktree does not, as it belongs to this very
  // repository, and neither does `top`, which is no repository at all.
  expect(await Promise.all([copied, beside, top].map(isSame))).toEqual([true, false, false]);

  const listed = async (folder: string) => (await service.worktrees(folder))!.map(({ path }) => path);
  expect(await listed(repository)).toContain(directory);
  // The copied .git folder still has the entries for the worktrees of the first repository, with
  // their absolute paths. The copy must not present these as its own, or removing one there would
  // hit the other repository.
  expect(await listed(copied)).toEqual([copied]);

  await rejoinWorktrees({ directory: copied, from: repository, to: copied });
  writeFileSync(join(directory.replace(repository, copied), 'new.txt'), '');
  expect(git(directory.replace(repository, copied), 'status', '--short', '--branch')).toBe(`## ${branch}\n?? new.txt`);
  // Deleting the copy is the real check: if rejoining had tied a worktree of the first repository
  // to the copy, git could no longer read its status now.
  rmSync(copied, { recursive: true });
  expect([directory, beside].map((path) => git(path, 'status', '--short', '--branch'))).toEqual([
    `## ${branch}`,
    '## beside',
  ]);
});

test("a submodule's worktree comes back too, and goes with its branch", async () => {
  const library = join(repository, 'library');
  // Git refuses local paths as the source of a submodule by default, and this setting allows it
  // for the one command. The submodule's .git is a file that leads into the .git/modules folder of
  // the repository around it, so its git data does not lie where that of a plain repository does.
  git(repository, '-c', 'protocol.file.allow=always', 'submodule', '--quiet', 'add', repository, 'library');
  service = startService(library);
  const { directory, branch } = await service.createWorktree({ workingDirectory: library });
  await service.removeWorktree({ path: directory, deleteBranch: false });
  expect(await service.restoreWorktree({ path: directory, branch })).toBe(true);
  expect(git(directory, 'status', '--porcelain', '--branch')).toBe(`## ${branch}`);
  await service.removeWorktree({ path: directory });
  expect(existsSync(directory)).toBe(false);
  expect(git(library, 'branch', '--list', 'vorn/*')).toBe('');
});

// The branch vorn/search no longer exists under that name, and the folder is gone, so nothing on
// the disk keeps the place. The list of reserved folders does, and both names of the next worktree
// get the ending -2. The last removal names a folder that is not there, and has to find the branch
// by the name passed in.
test('a worktree that is gone for a while keeps its place, and its branch under a new name goes with it', async () => {
  const { directory, branch } = await service.createWorktree({ workingDirectory: repository, branch: 'search' });
  git(directory, 'branch', '-m', 'vorn/better');
  await service.removeWorktree({ path: directory, deleteBranch: false });
  const reserved = [directory];
  const next = await service.createWorktree({ workingDirectory: repository, branch: 'search', reserved });
  expect(next).toMatchObject({ branch: `${branch}-2`, directory: `${directory}-2` });
  await service.removeWorktree({ path: directory, branch: 'vorn/better' });
  expect(git(repository, 'branch', '--format=%(refname:short)', '--list', 'vorn/*')).toBe(next.branch);
});

test('a push that others were faster than shows what they have pushed, however short ago the last fetch was, and a pull what comes first', async () => {
  const { origin } = addOrigin();
  await service.fetch(repository);
  // After the merge both sides stand at the same commit, and each then gets one more, which gives
  // 1 ahead and 1 behind. The service has fetched a moment before, so without a new fetch after
  // the refused push it would still show 0 behind.
  git(repository, 'branch', '--set-upstream-to', 'origin/main');
  git(repository, 'merge', '-q', 'origin/main');
  commit(origin, 'theirs.txt');
  commit(repository, 'mine.txt');
  // A fetch that nobody asked for does not obey that.
  git(repository, 'config', 'http.sslVerify', 'false');
  await expect(service.push(repository)).rejects.toThrow('Try pulling before pushing');
  expect((await service.statusSummary(repository))!.branchAheadBehind).toEqual({ ahead: 1, behind: 1 });
  await expect(service.pull(repository)).rejects.toThrow('Rebase or merge it first');
});

test.each([
  ['refs/heads/main', 'fork', 'main'],
  ['refs/pull/1/head', 'origin', 'ada/main'],
])('what is done in a pull request that "gh" has checked out from %s goes to %s', async (merge, remote, branch) => {
  // The GitHub program writes an address, not the name of a remote, into the settings of the
  // branch. In the first row the push has to go to the fork as "main", although the branch is
  // called "ada/main" here. In the second row the settings name a ref of the pull request, which
  // GitHub lets nobody push to, so the branch goes to origin under its own name.
  const places = { origin: addOrigin().origin, fork: join(top, 'fork') };
  // A bare clone, because git refuses a push to the branch that an ordinary repository has checked
  // out.
  git(top, 'clone', '-q', '--bare', repository, places.fork);
  git(repository, 'switch', '-qc', 'ada/main');
  git(repository, 'config', 'branch.ada/main.remote', places.fork);
  git(repository, 'config', 'branch.ada/main.merge', merge);
  const mine = commit(repository, 'mine.txt');
  await service.push(repository);
  expect(git(places[remote as keyof typeof places], 'rev-parse', branch)).toBe(mine);
});

test('a new branch is pushed to the fork that "remote.pushDefault" names, and to "origin" where that is not there', async () => {
  const { origin } = addOrigin();
  const fork = join(top, 'fork');
  git(top, 'clone', '-q', '--bare', repository, fork);
  // The remote "ada" does not exist yet when the first branch is pushed, so that push falls back
  // to origin. It is added before the second push, and each branch must then be found on one side
  // alone.
  git(repository, 'config', 'remote.pushDefault', 'ada');
  git(repository, 'switch', '-qc', 'first');
  await service.push(repository);
  git(repository, 'remote', 'add', 'ada', fork);
  git(repository, 'switch', '-qc', 'second');
  await service.push(repository);
  const branches = [origin, fork].map((folder) => git(folder, 'branch', '--format=%(refname:short)'));
  expect(branches).toEqual(['first\nmain', 'main\nsecond']);
});

test('a pull does not meet the fetch that a window has asked for', async () => {
  const { origin, ahead } = addOrigin();
  git(repository, 'config', 'branch.main.remote', 'origin');
  git(repository, 'config', 'branch.main.merge', 'refs/heads/main');
  const isAsked = vi.fn();
  git(repository, 'remote', 'set-url', 'origin', await listenSilently(isAsked));
  // Both outcomes are handled at once, so that the stopped fetch is not reported as an unhandled
  // rejection while the pull runs.
  const fetched = service.fetch(repository).then(
    () => 'fetched',
    () => 'stopped',
  );
  await vi.waitFor(() => expect(isAsked).toHaveBeenCalled(), 10_000);
  // The running fetch keeps the address that it began with and goes on hanging; the new address
  // counts for commands that start later. The pull therefore has to stop the fetch, as waiting for
  // it would never end.
  git(repository, 'remote', 'set-url', 'origin', origin);
  await service.pull(repository);
  expect(await fetched).toBe('stopped');
  expect(git(repository, 'rev-parse', 'HEAD')).toBe(ahead);
});

test('a pull also works where a branch of the remote has become a folder of branches, and deletes no tag', async () => {
  const { origin } = addOrigin();
  git(origin, 'branch', 'topic');
  git(repository, 'fetch', '-q', 'origin');
  git(repository, 'branch', '-q', '-u', 'origin/main');
  git(repository, 'tag', 'mine');
  // Refs cannot hold both origin/topic and origin/topic/login, so the outdated branch must be
  // pruned before the new one fits. With this setting the pruning would also delete tags that the
  // remote lacks, such as "mine", so the pull must not follow it there. The last command fails if
  // one of the three names is missing.
  git(repository, 'config', 'fetch.pruneTags', 'true');
  git(origin, 'branch', '-m', 'topic', 'topic/login');
  const newest = commit(origin, 'newest.txt');
  await service.pull(repository);
  expect(git(repository, 'rev-parse', 'HEAD', 'origin/topic/login^{commit}', 'mine')).toContain(newest);
});

test('a pull of a mirror deletes no branch of the person', async () => {
  const { origin } = addOrigin();
  git(repository, 'fetch', '-q', 'origin');
  git(repository, 'branch', '-q', '-u', 'origin/main');
  git(repository, 'branch', 'mine');
  // This maps the remote's branches straight onto the local ones that begin with "m". A pull that
  // prunes would take "mine" for one that the remote has deleted. Another branch is checked out
  // next because git refuses to fetch into the current one, and main falls under the mapping as
  // well.
  git(repository, 'config', '--add', 'remote.origin.fetch', '+refs/heads/m*:refs/heads/m*');
  git(repository, 'switch', '-qc', 'open', '--track', 'origin/main');
  const newest = commit(origin, 'newest.txt');
  await service.pull(repository);
  expect(git(repository, 'rev-parse', 'HEAD', 'mine')).toContain(newest);
});

test('no fetch that nobody asked for touches branches, tags and notes of the person, whatever the settings say', async () => {
  const { origin, ahead } = addOrigin();
  // The tag, the note and the branch "dev" exist on both sides with different content: in `origin`
  // they belong to the newer commit. The forced mappings set below would overwrite the local ones,
  // and pruning would delete those called "mine".
  for (const folder of [origin, repository]) {
    git(folder, 'tag', 'v1');
    git(folder, 'notes', 'add', '-m', folder);
    git(folder, 'branch', 'dev');
  }
  for (const name of ['tag', 'branch']) git(repository, name, 'mine');
  git(repository, 'switch', '-qc', 'open');
  for (const kind of ['heads', 'tags', 'notes']) {
    git(repository, 'config', '--add', 'remote.origin.fetch', `+refs/${kind}/*:refs/${kind}/*`);
  }
  for (const name of ['fetch.prune', 'fetch.pruneTags']) git(repository, 'config', name, 'true');
  // The star does not reach past a slash, so the list leaves out the vorn/ branch that the new
  // worktree brings. Everything else is listed with its object, so a ref that was moved changes
  // the text just as a deleted one does.
  const own = () => git(repository, 'for-each-ref', 'refs/heads/*', 'refs/tags', 'refs/notes');
  const before = own();
  await service.fetch(repository);
  expect(git(repository, 'rev-parse', 'origin/main')).toBe(ahead);
  // The worktree gets the remote's newer "dev" although the local branch of that name must stay
  // behind. The fetched state therefore has to be kept apart from the branches of the person.
  const made = await service.createWorktree({ workingDirectory: repository, baseBranch: 'dev' });
  expect(git(made.directory, 'rev-parse', 'HEAD')).toBe(ahead);
  expect(own()).toBe(before);
});

test('neither a pull nor another branch replaces a file that git ignores, and the person reads which', async () => {
  commit(repository, '.gitignore', '.env\ndata\n');
  const { origin } = addOrigin();
  // Git treats ignored files as expendable and would replace them without a word when a commit
  // brings files of the same name. The other side has forced both into a commit, and "data" is a
  // file there but a folder here, so one clash concerns a whole folder.
  writeFileSync(join(origin, 'data'), 'theirs');
  writeFileSync(join(origin, '.env'), 'theirs');
  git(origin, 'add', '-f', 'data', '.env');
  const newest = commit(origin, 'newest.txt');
  git(repository, 'fetch', '-q', 'origin');
  git(repository, 'branch', '-q', '-u', 'origin/main');
  git(repository, 'config', 'pull.rebase', 'true');
  git(repository, 'config', 'branch.main.mergeOptions', '--no-edit');
  mkdirSync(join(repository, 'data'));
  const own = ['.env', 'data/own.txt'].map((name) => join(repository, name));
  for (const path of own) writeFileSync(path, 'mine');
  for (const move of [
    () => service.pull(repository),
    () => service.checkout(repository, 'other', true, 'origin/main'),
  ]) {
    await expect(move()).rejects.toThrow('"data", ".env" are in the way.');
    expect(own.map((path) => readFileSync(path, 'utf8'))).toEqual(['mine', 'mine']);
  }
  for (const name of ['.env', 'data']) renameSync(join(repository, name), join(top, name));
  // This hook runs after a merge and not after a rebase. The file it leaves shows that the pull
  // went forward by a merge, although the settings ask for a rebase.
  writeFileSync(join(repository, '.git/hooks/post-merge'), '#!/bin/sh\ntouch merged\n', { mode: 0o755 });
  await service.pull(repository);
  expect([git(repository, 'rev-parse', 'HEAD'), existsSync(join(repository, 'merged'))]).toEqual([newest, true]);
});

test('a pull goes forward under uncommitted changes, also where the settings rebase pulls', async () => {
  commit(repository, 'mine.txt', 'mine');
  const { ahead } = addOrigin();
  git(repository, 'fetch', '-q', 'origin');
  git(repository, 'branch', '-q', '-u', 'origin/main');
  // A rebase refuses to start while tracked files have uncommitted changes. There is nothing to
  // rebase here, since this side has no commit of its own, and the incoming commit does not touch
  // mine.txt, so the pull can go forward and leave the change alone.
  git(repository, 'config', 'pull.rebase', 'true');
  writeFileSync(join(repository, 'mine.txt'), 'changed');
  await service.pull(repository);
  expect(git(repository, 'rev-parse', 'HEAD')).toBe(ahead);
  expect(readFileSync(join(repository, 'mine.txt'), 'utf8')).toBe('changed');
});

test('a pull puts changes aside in files that others have changed, too, only where the settings say so', async () => {
  commit(repository, 'both.txt', 'a\nb\nc\nd\n');
  const { origin } = addOrigin();
  const newest = commit(origin, 'both.txt', 'theirs\nb\nc\nd\n');
  git(repository, 'fetch', '-q', 'origin');
  git(repository, 'branch', '-q', '-u', 'origin/main');
  const file = join(repository, 'both.txt');
  writeFileSync(file, 'a\nb\nc\nmine\n');
  // This setting alone concerns rebases, and a pull that merges has to refuse and name the file.
  // Once pull.rebase is set too, the change may be put aside and brought back. The other side has
  // changed the first line and the person the last of four, so both fit together.
  git(repository, 'config', 'rebase.autoStash', 'true');
  await expect(service.pull(repository)).rejects.toThrow('both.txt');
  git(repository, 'config', 'pull.rebase', 'true');
  await service.pull(repository);
  expect([git(repository, 'rev-parse', 'HEAD'), readFileSync(file, 'utf8')]).toEqual([newest, 'theirs\nb\nc\nmine\n']);
});

test('what "git pull" in a terminal has fetched is left to it', async () => {
  const { origin } = addOrigin();
  git(repository, 'fetch', '-q', 'origin', 'main');
  // A pull in a terminal fetches first and then merges what FETCH_HEAD names. A fetch by the
  // service in between must update origin/main without writing that file, or the terminal would
  // merge something else.
  const head = git(repository, 'rev-parse', 'FETCH_HEAD');
  const newest = commit(origin, 'newest.txt');
  await service.fetch(repository);
  expect(git(repository, 'rev-parse', 'origin/main', 'FETCH_HEAD')).toBe(`${newest}\n${head}`);
});

test('a branch is checked out although a hook fails after it', async () => {
  addOrigin();
  // The mapping makes a remote branch "theirs" here, although the remote has no such branch. With
  // the failing hook, git's checkout ends with an error after the switch is done, so success has
  // to be told by where the repository stands.
  git(repository, 'fetch', '-q', 'origin', 'main:refs/remotes/origin/theirs');
  writeFileSync(join(repository, '.git/hooks/post-checkout'), '#!/bin/sh\nexit 1\n', { mode: 0o755 });
  await service.checkout(repository, 'own', true);
  await service.checkout(repository, 'origin/theirs', false, undefined, 'remote');
  expect(git(repository, 'branch', '--show-current')).toBe('theirs');
});

test('a lock that a killed git has left behind is named, for the person to delete it', async () => {
  const lock = join(repository, '.git', 'index.lock');
  // Git creates this file before it writes the index and takes it away at the end. One left by a
  // killed git stops each later command that writes the index, and git cannot tell whether its
  // owner still runs. So it is named and not deleted.
  writeFileSync(lock, '');
  await expect(service.stageChanges(repository)).rejects.toThrow(`delete "${lock}"`);
  git(repository, 'branch', 'other');
  await expect(service.checkout(repository, 'other')).rejects.toThrow(`delete "${lock}"`);
});

describe('removing a worktree', () => {
  test('takes folder and branch; the branch stays when asked to', async () => {
    const [one, two] = [
      await service.createWorktree({ workingDirectory: repository }),
      await service.createWorktree({ workingDirectory: repository }),
    ];
    expect(await service.removeWorktree({ path: one.directory })).toBe(one.branch);
    await service.removeWorktree({ path: two.directory, deleteBranch: false });
    expect(copies()).toEqual([]);
    expect(git(repository, 'branch', '--format=%(refname:short)', '--list', 'vorn/*')).toBe(two.branch);
  });

  test('keeps a branch that the person has named, and says of no other that it is gone', async () => {
    const { directory, branch } = await service.createWorktree({ workingDirectory: repository });
    git(directory, 'branch', '-m', 'mine');
    // The branch has been renamed and no longer begins with vorn/, so it counts as the person's
    // own. The answer is undefined although a branch name was passed in, because no branch has
    // been deleted.
    expect(await service.removeWorktree({ path: directory, branch })).toBeUndefined();
    expect(git(repository, 'branch', '--format=%(refname:short)', '--list', 'mine')).toBe('mine');
  });

  test('leaves one that somebody has locked as it is', async () => {
    const { directory } = await service.createWorktree({ workingDirectory: repository });
    writeFileSync(join(directory, 'work.txt'), 'unsaved');
    git(repository, 'worktree', 'lock', '--reason', 'mine', directory);
    // The refusal has to come before anything is deleted, which the unsaved file shows. The reason
    // that was given for the lock is part of the message.
    await expect(service.removeWorktree({ path: directory })).rejects.toThrow('is locked (mine)');
    expect(readFileSync(join(directory, 'work.txt'), 'utf8')).toBe('unsaved');
    // This is how git leaves a worktree that it could not finish.
    git(repository, 'worktree', 'unlock', directory);
    git(repository, 'worktree', 'lock', '--reason', 'initializing', directory);
    await service.removeWorktree({ path: directory });
    expect(copies()).toEqual([]);
  });

  test("leaves the person's own alone whose disk is not there just now, also when one is made again", async () => {
    const own = join(top, 'disk', 'own');
    git(repository, 'worktree', 'add', '-q', own);
    const make = () => service.createWorktree({ workingDirectory: repository });
    const [deleted, folderless, restored] = [await make(), await make(), await make()];
    // Git's own cleanup forgets each worktree whose folder is missing, and that would include this
    // one on the unplugged disk. The three calls that follow cover a folder that is there, one
    // that is gone, and one that is made again. Each may clear its own entry and no other.
    renameSync(join(top, 'disk'), join(top, 'unplugged'));
    await service.removeWorktree({ path: deleted.directory });
    rmSync(join(repository, '.vorn'), { recursive: true });
    await service.removeWorktree({ path: folderless.directory });
    expect(await service.restoreWorktree({ path: restored.directory, branch: restored.branch })).toBe(true);
    renameSync(join(top, 'unplugged'), join(top, 'disk'));
    // This works only if the repository still has its entry for the worktree, so it fails if one
    // of the calls has cleared too much.
    expect(git(own, 'status', '--porcelain')).toBe('');
    expect(git(repository, 'branch', '--format=%(refname:short)', '--list', 'vorn/*')).toBe(restored.branch);
  });

  test('fails where git cannot read the repository', async () => {
    const { directory } = await service.createWorktree({ workingDirectory: repository });
    // Git does not accept a .git folder without refs as a repository. It can then say nothing
    // about the worktree, and the folder must stay.
    rmSync(join(repository, '.git/refs'), { recursive: true });
    await expect(service.removeWorktree({ path: directory })).rejects.toThrow('not a git repository');
    expect(existsSync(directory)).toBe(true);
  });

  test('refuses the main folder and worktrees made by hand', async () => {
    const byHand = join(top, 'by-hand');
    git(repository, 'worktree', 'add', '-q', byHand);
    for (const path of [repository, byHand]) {
      await expect(service.removeWorktree({ path })).rejects.toThrow(
        'Refusing to remove this directory: it is not a Vorn-managed worktree.',
      );
      expect(existsSync(path)).toBe(true);
    }
  });
});

// The name "Better" becomes vorn/better, which is taken, so the ending -2 is added. After the push
// the branch has an upstream, and a rename would part it from what others see. The answer is then
// null, not an error.
test('a branch is renamed once, never to a taken name, and never when it is published', async () => {
  const { directory, branch } = await service.createWorktree({ workingDirectory: repository });
  git(repository, 'branch', 'vorn/better');
  const renamed = await service.renameWorktreeBranch({
    path: directory,
    currentBranch: branch,
    requestedBranch: 'Better',
  });
  expect(renamed).toEqual({ branch: 'vorn/better-2' });
  addOrigin();
  git(directory, 'push', '-q', '-u', 'origin', 'vorn/better-2');
  expect(
    await service.renameWorktreeBranch({ path: directory, currentBranch: 'vorn/better-2', requestedBranch: 'Other' }),
  ).toBeNull();
});

test('a branch keeps its name while it is pushed, and what is deleted meanwhile reaches the remote first', async () => {
  const { directory, branch: currentBranch } = await service.createWorktree({ workingDirectory: repository });
  addOrigin();
  const [begun, goOn] = [join(top, 'begun'), join(top, 'go-on')];
  const hook = join(repository, '.git/hooks/pre-push');
  // The hook reports by one file that the push has begun and then waits for another, so the push
  // is held at a known point while the rename and the removal are asked for.
  writeFileSync(hook, `#!/bin/sh\n: > '${begun}'\nwhile [ ! -e '${goOn}' ]; do sleep 0.02; done\n`, { mode: 0o755 });
  const pushed = service.push(directory);
  await vi.waitFor(() => expect(existsSync(begun)).toBe(true), 10_000);
  const renamed = service.renameWorktreeBranch({ path: directory, currentBranch, requestedBranch: 'Better' });
  const removed = service.removeWorktree({ path: directory });
  // Without the queue it has its new name by now, or is gone.
  await Promise.race([renamed, removed, delay(300)]);
  writeFileSync(goOn, '');
  await pushed;
  // The rename gets its turn after the push, when the branch is published, and so answers null.
  // The removal comes after that and finds the branch under its old name. The remote still has it,
  // so no commit is lost.
  expect(await renamed).toBeNull();
  expect(await removed).toBe(currentBranch);
  expect(git(repository, 'ls-remote', 'origin', currentBranch)).not.toBe('');
});

test('the chat that came first stays linked to a worktree', async () => {
  const { directory } = await service.createWorktree({ workingDirectory: repository });
  addOrigin();
  const link = (sessionId: string) =>
    service.linkAgentManagerSession({ path: directory, sessionId, baseRef: 'origin/main' });
  expect([await link('one'), await link('two')]).toEqual([true, false]);
  const gitDir = git(directory, 'rev-parse', '--absolute-git-dir');
  // The note lies in the git folder of the worktree, where no status shows it. The base
  // "origin/main" is split into the remote and the branch, and the second chat has not replaced
  // the first.
  expect(JSON.parse(readFileSync(join(gitDir, 'vorn-agent-manager-metadata.json'), 'utf8'))).toEqual({
    sessionId: 'one',
    parentBranch: 'main',
    remote: 'origin',
  });
});

test('work in a worktree is noticed; doubt counts as work only when strict', async () => {
  const { directory } = await service.createWorktree({ workingDirectory: repository });
  const hasWork = (baseBranch: string, strict: boolean) => service.hasWorktreeWork({ directory, baseBranch, strict });
  expect(await hasWork('main', true)).toBe(false);
  // Git cannot count commits against a base that does not exist. That doubt counts as work when
  // strict and as none otherwise.
  expect([await hasWork('gone', true), await hasWork('gone', false)]).toEqual([true, false]);
  commit(directory, 'work.txt');
  expect(await hasWork('main', false)).toBe(true);
  rmSync(directory, { recursive: true });
  // The folder is gone while its parent is still there, so it was deleted and holds no work, even
  // when strict. Once the repository is renamed, the parent is missing too, and the strict answer
  // becomes an error because the work may just be out of reach.
  expect([await hasWork('main', true), await hasWork('main', false)]).toEqual([false, false]);
  // As with a disk that is not plugged in.
  renameSync(repository, `${repository}-away`);
  await expect(hasWork('main', true)).rejects.toThrow();
});

describe('the repository service', () => {
  test('runs no command outside the workspaces', async () => {
    await expect(service.status(top)).rejects.toThrow(`"${top}" is not inside a workspace folder.`);
  });

  test('counts untracked lines as added, but not those of binary and large files or behind links', async () => {
    execFileSync('mkfifo', [join(top, 'pipe')]);
    symlinkSync(join(top, 'pipe'), join(repository, 'link'));
    writeFileSync(join(repository, 'two.txt'), 'a\nb');
    writeFileSync(join(repository, 'binary'), Buffer.from([1, 0, 10]));
    writeFileSync(join(repository, 'large.log'), 'a\n'.repeat(1024 * 1024));
    writeFileSync(join(repository, 'first.txt'), 'changed\n');
    // The four added lines are one for the link, two for two.txt, whose last line has no line end,
    // and one for the changed first.txt. The file with a zero byte counts nothing, nor does the
    // one of 2 MiB, which is over the limit of 1 MiB. Following the link would wait at the pipe
    // for ever.
    expect(await service.workingTreeStats(repository)).toMatchObject({ additions: 4, deletions: 1 });
    // A workspace folder may lie below the top of its repository. The patch shows the same changes there.
    mkdirSync(join(repository, 'sub'));
    // From the subfolder git names the untracked files relative to it, as in "../two.txt", and
    // these names still have to lead to the files.
    expect(await service.workingTreeStats(join(repository, 'sub'))).toMatchObject({ additions: 4, deletions: 1 });
  });

  test('counts only the new lines of a moved file, whether git was told of the move or not', async () => {
    commit(repository, 'long.txt', 'line\n'.repeat(50));
    commit(repository, 'told.txt', 'other\n'.repeat(40));
    renameSync(join(repository, 'long.txt'), join(repository, 'new [name].txt'));
    appendFileSync(join(repository, 'new [name].txt'), 'one more\n');
    writeFileSync(join(repository, 'beside.txt'), 'a\nb\n');
    git(repository, 'mv', 'told.txt', 'elsewhere.txt');
    const before = git(repository, 'status', '--porcelain');
    // The three lines are one in the moved file and two in beside.txt. The first count sees two
    // changed files, the deleted long.txt and the told move, and two untracked ones have lines.
    // Counted together they are three, so 2 + 2 - 3 leaves one move.
    expect(await service.workingTreeStats(repository)).toEqual({ additions: 3, deletions: 0, moves: 1 });
    // To find the move, untracked files must be compared as if git knew them. The same status
    // before and after shows that the person's index was left out of it.
    expect(git(repository, 'status', '--porcelain')).toBe(before);
  });

  test.each(['a folder outside of any repository', 'a repository without commits'])(
    '%s is nothing to log',
    async (kind) => {
      const logged: string[] = [];
      const folder = join(top, 'new');
      mkdirSync(folder);
      const isRepository = kind.startsWith('a repository');
      if (isRepository) git(folder, 'init', '-q', '-b', 'main');
      writeFileSync(join(folder, 'a.txt'), 'a\n');
      const asked = startService(folder, (message) => logged.push(message));
      // A repository without commits is compared with the empty tree, so its one line counts as
      // added. Outside of a repository there is nothing to compare with, and the answer is zero.
      expect(await asked.workingTreeStats(folder)).toMatchObject({ additions: isRepository ? 1 : 0, deletions: 0 });
      expect(await asked.originUrl(folder)).toBeNull();
      expect((await asked.status(folder)) !== null).toBe(isRepository);
      await asked.fetch(folder);
      if (isRepository) expect((await asked.stageChanges(folder)).recentCommitSubjects).toEqual([]);
      expect(logged).toEqual([]);
    },
  );

  test('shows a remote branch only when no local one tracks it', async () => {
    const { origin } = addOrigin();
    git(origin, 'branch', 'feature');
    git(repository, 'fetch', '-q', 'origin');
    git(repository, 'branch', '-q', '-u', 'origin/main');
    const list = await service.branches(repository);
    expect(list?.branches.map(({ name, kind }) => `${kind} ${name}`)).toEqual(['local main', 'remote origin/feature']);
    expect(list).toMatchObject({ currentBranch: 'main', defaultBranch: 'main', recentBranches: [] });
  });

  test("knows a project's main branch after its clone has become one of a fork", async () => {
    git(repository, 'branch', '-m', 'develop');
    const { origin } = addOrigin();
    git(repository, 'fetch', '-q', 'origin');
    // This records the remote's main branch under the name origin, and the rename carries the
    // record over to "upstream". The new origin has no such record, and "develop" is no usual name
    // for a main branch, so the answer has to come from the other remote.
    git(repository, 'remote', 'set-head', 'origin', 'develop');
    git(repository, 'remote', 'rename', 'origin', 'upstream');
    git(repository, 'remote', 'add', 'origin', origin);
    expect(await service.branches(repository)).toMatchObject({ defaultBranch: 'develop' });
    expect(await service.defaultBranch(repository)).toBe('develop');
  });

  test('takes no main branch from the template that a project began with', async () => {
    const { origin } = addOrigin();
    git(origin, 'branch', '-m', 'master');
    git(repository, 'remote', 'rename', 'origin', 'upstream');
    git(repository, 'fetch', '-q', 'upstream');
    // The record says that upstream's main branch is "master", but no branch here follows it and
    // there is no remote called origin. The local main has to win over what a differently named
    // remote says.
    git(repository, 'remote', 'set-head', 'upstream', 'master');
    expect(await service.branches(repository)).toMatchObject({ defaultBranch: 'main' });
    expect(await service.defaultBranch(repository)).toBe('main');
  });

  test('knows the main branch of a project that has renamed it', async () => {
    const { origin } = addOrigin();
    git(origin, 'branch', 'master');
    git(repository, 'fetch', '-q', 'origin');
    git(repository, 'remote', 'set-head', 'origin', 'master');
    // The branch is deleted at the remote and pruned here, while the record of the main branch was
    // set to it before. A record that names a missing branch must not be believed, and the next
    // best is "main".
    git(origin, 'branch', '-D', 'master');
    git(repository, 'fetch', '-q', '--prune', 'origin');
    expect(await service.branches(repository)).toMatchObject({ defaultBranch: 'main' });
    expect(await service.defaultBranch(repository)).toBe('main');
    git(repository, 'branch', '-m', 'master');
    // There is no local main any more. The list answers with the name under which the branch
    // appears in it, with its remote, while defaultBranch gives the name alone.
    expect(await service.branches(repository)).toMatchObject({ defaultBranch: 'origin/main' });
    expect(await service.defaultBranch(repository)).toBe('main');
  });

  test('takes no main branch from a remote that began with one of its own', async () => {
    git(repository, 'branch', '-m', 'master');
    const { origin } = addOrigin();
    git(origin, 'branch', '-m', 'main');
    git(repository, 'fetch', '-q', 'origin');
    // The local master and the remote main both look like a main branch, and nothing ties them
    // together. The list then leaves the property out altogether, while defaultBranch still has to
    // give a name and takes the local one.
    expect(await service.branches(repository)).not.toHaveProperty('defaultBranch');
    expect(await service.defaultBranch(repository)).toBe('master');
  });

  test('tells the branches before git has looked at the files, where a pipe may hold it up', async () => {
    const folder = join(repository, 'folder');
    mkdirSync(folder);
    commit(folder, 'a.txt');
    // A changed time makes git distrust what it remembers of the file and read it again. For that
    // it needs the .gitattributes beside it, a pipe that nobody writes to. An answer that waited
    // for the status of the files would never come.
    utimesSync(join(folder, 'a.txt'), 1, 1);
    execFileSync('mkfifo', [join(folder, '.gitattributes')]);
    expect(await service.branches(repository)).toMatchObject({ currentBranch: 'main' });
  });
});

describe('the stream of a diff', () => {
  const ask = (query: string, origin = 'http://app.localhost') => {
    const handler = createGitProtocolHandler({ service, allowedOrigins: () => ['http://app.localhost'] });
    return handler(new Request(`vorn-git://diff/patch?${query}`, { headers: { Origin: origin } }));
  };
  const cwd = () => `cwd=${encodeURIComponent(repository)}`;
  /** Git asks the person's own program for the text of a file, and waits for it. */
  const showSlowly = (gate: string) => {
    const config = join(top, 'config');
    // Git puts the path of the file behind this command. The first "cat" waits at the pipe until
    // somebody has written to it and closed it, and the second then prints the file. The patch
    // thus halts at z.slow, which comes after the other files by name.
    writeFileSync(config, `[diff "slow"]\ntextconv = "cat ${gate}; cat"\n`);
    vi.stubEnv('GIT_CONFIG_GLOBAL', config);
    onTestFinished(() => void vi.unstubAllEnvs());
    writeFileSync(join(repository, '.git', 'info', 'attributes'), 'z.slow diff=slow\n');
    writeFileSync(join(repository, 'z.slow'), 'slow\n');
  };

  test('gives the whole patch to our windows alone, and nothing for a clean tree', async () => {
    expect(await (await ask(cwd())).text()).toBe('');
    writeFileSync(join(repository, 'new.txt'), 'new\n');
    const answer = await ask(cwd());
    expect(answer.headers.get('Access-Control-Allow-Origin')).toBe('http://app.localhost');
    expect(await answer.text()).toContain('+new\n');
    const foreign = await ask(cwd(), 'http://elsewhere.example');
    expect(foreign.headers.has('Access-Control-Allow-Origin')).toBe(false);
    // Nobody reads this body, so it is cancelled to let go of what feeds it.
    await foreign.body?.cancel();
  });

  test('says how large a diff is that it refuses, and sends it when asked again', async () => {
    // The file holds 12 × 1024 lines of 1024 bytes, which is 12 MiB. The patch puts a plus sign
    // before each line and a header on top, so it has to be larger than that. The size in the
    // refusal must match the bytes sent later exactly.
    writeFileSync(join(repository, 'large.txt'), `${'x'.repeat(1023)}\n`.repeat(12 * 1024));
    const refused = await ask(cwd());
    const size = Number(refused.headers.get('X-Patch-Byte-Length'));
    expect([refused.status, size > 12 * 1024 * 1024]).toEqual([413, true]);
    expect((await (await ask(`${cwd()}&unlimited=1`)).arrayBuffer()).byteLength).toBe(size);
  });

  test('begins to send an unlimited diff while git still writes it', async () => {
    writeFileSync(join(repository, 'a large.txt'), `${'x'.repeat(1023)}\n`.repeat(1024));
    const gate = join(top, 'gate');
    execFileSync('mkfifo', [gate]);
    showSlowly(gate);
    const { body } = await ask(`${cwd()}&unlimited=1`);
    const reader = body!.getReader();
    // The first file fills the stream while git still waits at the pipe for the second. A service
    // that collected the whole patch first would hang here, since the pipe is opened one line
    // later.
    expect((await reader.read()).value?.length).toBeGreaterThan(0);
    // Writing nothing is enough: opening and closing the pipe ends the waiting "cat".
    writeFileSync(gate, '');
    const rest: Uint8Array[] = [];
    for (let part = await reader.read(); !part.done; part = await reader.read()) rest.push(part.value);
    expect(Buffer.concat(rest).toString()).toContain('+slow\n');
  });

  test('leaves nothing of the sources behind when the program ends meanwhile', async () => {
    const temporary = join(top, 'temporary');
    mkdirSync(temporary);
    vi.stubEnv('TMPDIR', temporary);
    onTestFinished(() => void vi.unstubAllEnvs());
    const gate = join(top, 'gate');
    execFileSync('mkfifo', [gate]);
    showSlowly(gate);
    const asked = ask(cwd());
    // The patch is being written to a file in the temporary folder when this is seen, and git
    // hangs at the pipe, which this test never opens. So disposing of the service has to stop git
    // as well as delete the file.
    await expect.poll(() => readdirSync(temporary).filter((name) => name.endsWith('.patch'))).toHaveLength(1);
    await service.dispose();
    expect(readdirSync(temporary)).toEqual([]);
    // The request may fail or not once the service is gone; either is accepted here.
    await asked.catch(() => {});
  });

  // Each row passes the checks that come before its own. The last one names an existing absolute
  // folder, so what is left to refuse it is the workspace, and that gives 403 and not 400.
  test.each([
    ['', 400, 'The `cwd` query parameter is required.'],
    ['cwd=relative', 400, '`cwd` must be an absolute directory path.'],
    ['cwd=/nowhere-at-all', 400, '`cwd` must be an existing directory.'],
    ['cwd=/&unlimited=true', 400, '`unlimited` must be "1" when present.'],
    ['cwd=/', 403, '"/" is not inside a workspace folder.'],
  ])('refuses "%s" with %i', async (query, status, message) => {
    const answer = await ask(query);
    expect([answer.status, await answer.text()]).toEqual([status, message]);
  });
});

test('a repository that git cannot read is no folder without a repository', async () => {
  const plain = join(repository, 'plain');
  mkdirSync(plain);
  const refusal = (reason: string) => `Git can't read the repository in "repository": ${reason}`;
  const config = readFileSync(join(repository, '.git', 'config'), 'utf8');
  writeFileSync(join(repository, '.git', 'config'), '[broken');
  const patch = service.createPatch({ cwd: repository, unlimited: false });
  await expect(patch).rejects.toThrow(refusal('bad config line'));
  writeFileSync(join(repository, '.git', 'config'), config);
  // Without HEAD, git says of this folder what it says of any folder without a repository. The
  // .git folder that is still there makes the difference, so it is reported as broken, while
  // `plain`, which has none of its own, is answered as missing.
  rmSync(join(repository, '.git', 'HEAD'));
  await expect(service.branches(repository)).rejects.toThrow(refusal('not a git repository'));
  await expect(service.repositoryType(repository)).rejects.toThrow(refusal('not a git repository'));
  expect(await service.branches(plain)).toBeNull();
  expect(await service.repositoryType(plain)).toEqual({ kind: 'missing' });
});

test('a repository of somebody else, such as a container has from outside, says how it can be used', async () => {
  // Git's own tests use this variable: it makes the check of the owner fail as if the files
  // belonged to another user, which would otherwise take a second account.
  vi.stubEnv('GIT_TEST_ASSUME_DIFFERENT_OWNER', '1');
  onTestFinished(() => void vi.unstubAllEnvs());
  const patch = service.createPatch({ cwd: repository, unlimited: false });
  await expect(patch).rejects.toThrow(`If you trust it, run: git config --global --add safe.directory ${repository}`);
});

test('the text of a pull request is written from what the branch did alone, also in a shallow clone', async () => {
  git(repository, 'switch', '-qc', 'feature');
  commit(repository, 'mine.txt');
  git(repository, 'switch', '-q', 'main');
  commit(repository, 'theirs.txt');
  git(repository, 'switch', '-q', 'feature');
  // The commit on main came after the branches had parted, so the comparison has to start at their
  // common commit. Otherwise theirs.txt would show up as something that the branch has deleted.
  const whole = await service.pullRequestContext(repository, 'main');
  expect(whole.commitSummary).toMatch(/^\w+ mine\.txt\n$/);
  expect(whole.diffSummary).toMatch(/^ mine\.txt .*\n 1 file changed/);

  const shallow = join(top, 'shallow');
  git(top, 'clone', '-q', '--depth=1', '--no-single-branch', `file://${repository}`, shallow);
  const short = await startService(shallow).pullRequestContext(shallow, 'main');
  expect(short).toMatchObject({ commitSummary: whole.commitSummary, diffPatch: '' });
});

test('the texts for a commit and a pull request name files in other scripts as they are, and in no colours', async () => {
  // With this setting git writes colour codes even where its output is no terminal. By default it
  // also writes names in other scripts as escaped numbers in quotes. Both would end up in the
  // texts unless each command turns them off.
  git(repository, 'config', 'color.ui', 'always');
  git(repository, 'switch', '-qc', 'feature');
  commit(repository, 'عقد.txt');
  expect(await service.pullRequestContext(repository, 'main')).toMatchObject({
    diffSummary: expect.stringContaining('عقد.txt'),
    diffPatch: expect.stringContaining('b/عقد.txt'),
  });
  writeFileSync(join(repository, '見積もり.txt'), 'new');
  expect(await service.stageChanges(repository)).toMatchObject({
    statusSummary: 'A  見積もり.txt\n',
    diffPatch: expect.stringContaining('b/見積もり.txt'),
  });
});

describe('a commit', () => {
  test('that hangs in a hook can be stopped, and leaves everything as it was', async () => {
    const before = git(repository, 'rev-parse', 'HEAD');
    const begun = join(top, 'begun');
    writeFileSync(join(repository, '.git/hooks/pre-commit'), `#!/bin/sh\ntouch '${begun}'\nsleep 300\n`, {
      mode: 0o755,
    });
    writeFileSync(join(repository, 'new.txt'), 'new');
    await service.stageChanges(repository);
    // The expectation is attached before the stop, so the rejection has a handler from the start.
    // The hook sleeps for 300 seconds, so nothing but the stop can end the commit in time.
    const commitment = expect(service.commit(repository, 'New')).rejects.toThrow('stopped');
    await expect.poll(() => existsSync(begun)).toBe(true);
    service.stop(repository);
    await commitment;
    expect(git(repository, 'rev-parse', 'HEAD')).toBe(before);
    // The file is still staged, as it was before the commit, and the lock is gone, so the next
    // command that writes the index can go on.
    expect(git(repository, 'status', '--porcelain')).toBe('A  new.txt');
    expect(existsSync(join(repository, '.git/index.lock'))).toBe(false);
  });

  test('ends a merge once each conflict is settled, without a "git add", also with colours always on', async () => {
    git(repository, 'config', 'color.ui', 'always');
    const folder = join(repository, 'a folder');
    mkdirSync(folder);
    const write = (name: string, text: string) => writeFileSync(join(folder, name), text);
    const names = ['text.txt', 'picture.png', 'deleted.txt'];
    const commitAll = (text: string) => {
      // The zero byte makes the picture binary, so git cannot write conflict markers into it.
      // Together with the text and the file deleted on one side, the three names cover conflicts
      // that leave different traces in the folder.
      for (const name of names) write(name, name.endsWith('png') ? `\0${text}` : `${text}\n`);
      commit(repository, 'all.txt', text);
    };
    commitAll('base');
    git(repository, 'checkout', '-q', '-b', 'other');
    commitAll('theirs');
    rmSync(join(folder, 'deleted.txt'));
    commit(repository, 'all.txt', 'theirs, too');
    git(repository, 'checkout', '-q', 'main');
    commitAll('ours');
    expect(() => git(repository, 'merge', 'other')).toThrow();

    const inConflict = () => conflictsIn(folder);
    expect(await inConflict()).toEqual([
      'a folder/deleted.txt',
      'a folder/picture.png',
      'a folder/text.txt',
      'all.txt',
    ]);
    // Each file is now changed, but this one still has its markers. Editing counts for the other
    // three: the picture has other bytes, the deleted file is gone, and all.txt was written anew
    // without markers.
    write('text.txt', '<<<<<<< HEAD\nours, edited\n=======\ntheirs\n>>>>>>> other\n');
    write('picture.png', '\0both');
    rmSync(join(folder, 'deleted.txt'));
    writeFileSync(join(repository, 'all.txt'), 'ours');
    expect(await inConflict()).toEqual(['a folder/text.txt']);
    await expect(service.stageChanges(folder)).rejects.toThrow('Resolve the conflicts');
    await expect(service.resolveConflict(folder, 'a folder/text.txt')).rejects.toThrow('still has conflict markers');

    // A line of equal signs also underlines a heading in plain text, so it alone is not taken for
    // a marker. The search goes by runs of at least seven angle brackets with a space behind them.
    write('text.txt', 'Heading\n=======\nours\n');
    await service.stageChanges(folder);
    await service.commit(folder, 'Both');
    // Two parents show that the commit has ended the merge and is not an ordinary one.
    expect(git(repository, 'show', '--no-patch', '--format=%p').split(' ')).toHaveLength(2);
  });

  test('leaves a conflict open until somebody has decided something, if only that all stays as it is', async () => {
    const inner = join(repository, 'inner');
    git(top, 'clone', '-q', repository, inner);
    // The three commits share one parent, so "theirs" and "ours" have gone apart and git cannot
    // settle the submodule by going forward.
    const versions = ['base', 'theirs', 'ours'].map((name) => {
      git(inner, 'checkout', '-q', '--detach', 'origin/main');
      return commit(inner, 'a.txt', name);
    });
    const commitAll = (version: number, name: string) => {
      git(inner, 'checkout', '-q', versions[version]!);
      writeFileSync(join(repository, 'picture.png'), `\0${name}`);
      // Each side gives the same file another name, so the merge leaves three entries: one for
      // each new name and one for the old. The old name was deleted on both sides and must not be
      // listed as a conflict.
      if (version > 0) git(repository, 'mv', 'moved.txt', `${name}.txt`);
      commit(repository, 'all.txt', 'all');
    };
    writeFileSync(join(repository, 'moved.txt'), 'line\n'.repeat(50));
    commitAll(0, 'base');
    git(repository, 'checkout', '-q', '-b', 'other');
    commitAll(1, 'theirs');
    git(repository, 'checkout', '-q', 'main');
    commitAll(2, 'ours');
    git(inner, 'checkout', '-q', versions[0]!);
    // With this setting a diff names files whose times have changed even if their content has not.
    // The service has to override it, or an untouched picture would count as edited. The checkout
    // of the first inner commit before it must not count as a decision about the submodule either.
    git(repository, 'config', 'diff.autoRefreshIndex', 'false');
    expect(() => git(repository, 'merge', 'other')).toThrow();
    const inConflict = () => conflictsIn(repository);
    const paths = await inConflict();
    expect(paths).toEqual(['inner', 'ours.txt', 'picture.png', 'theirs.txt']);
    // The four are resolved at the same time, although each has to write the same index, so the
    // calls must not run into each other's lock.
    await Promise.all(paths.map((path) => service.resolveConflict(repository, path)));
    expect(await inConflict()).toEqual([]);
    expect(git(repository, 'ls-files', '--unmerged')).toBe('');
    expect(git(repository, 'show', ':picture.png')).toBe('\0ours');
  });

  test('knows the conflicts of a merge also when there are very many', async () => {
    const blob = git(repository, 'rev-parse', ':first.txt');
    // Each path has about 1400 letters, and 1500 of them make over two million, more than a
    // program can be started with. Beyond 1000 files the whole tree has to be searched instead of
    // naming each one.
    const paths = Array.from({ length: 1500 }, (_, index) => `${'folder/'.repeat(200)}${index}.txt`);
    // Entries for sides 2 and 3 without side 1 mean that both added the file. They go straight
    // into the index, so a conflict exists without a merge and without files on the disk.
    const input = paths.flatMap((path) => [2, 3].map((side) => `100644 ${blob} ${side}\t${path}\n`)).join('');
    execFileSync('git', ['update-index', '--index-info'], { cwd: repository, input });
    expect(await conflictsIn(repository)).toHaveLength(paths.length);
  });

  test('ends a merge that leaves every file as it was', async () => {
    commit(repository, 'picture.png', '\0base');
    git(repository, 'checkout', '-q', '-b', 'other');
    commit(repository, 'picture.png', '\0theirs');
    git(repository, 'checkout', '-q', 'main');
    commit(repository, 'picture.png', '\0ours');
    expect(await service.status(repository)).not.toHaveProperty('underWay');
    expect(() => git(repository, 'merge', 'other')).toThrow();
    // The picture stays as it is on this side, so nothing differs from the last commit. The merge
    // still waits to be ended, and the status has to say so although it has no file to show.
    await service.resolveConflict(repository, 'picture.png');
    expect(await service.status(repository)).toMatchObject({
      underWay: { operation: 'merge' },
      workingDirectory: { files: [] },
    });
    const { message } = await service.stageChanges(repository);
    expect(message).toBe("Merge branch 'other'");
    await service.commit(repository, message!);
    expect(git(repository, 'show', '--no-patch', '--format=%p').split(' ')).toHaveLength(2);
  });

  test('tells what goes on with a rebase, and with commits and patches that are taken over from elsewhere', async () => {
    git(repository, 'switch', '-qc', 'side');
    const side = ['one', 'two', 'three'].map((text) => commit(repository, 'first.txt', text));
    git(repository, 'switch', '-q', 'main');
    commit(repository, 'first.txt', 'ours');
    const first = join(repository, 'first.txt');
    const command = async () => (await service.status(repository))?.underWay?.command;

    expect(() => git(repository, 'rebase', 'side')).toThrow();
    // The markers are gone, yet in a rebase this does not settle the file. It stays in the list
    // until it is resolved explicitly, which stages it.
    writeFileSync(first, 'both');
    // Git would still refuse to go on.
    expect(await conflictsIn(repository)).toEqual(['first.txt']);
    await service.resolveConflict(repository, 'first.txt');
    expect(await conflictsIn(repository)).toEqual([]);
    expect(await command()).toBe('git rebase --continue');
    git(repository, 'rebase', '--abort');

    // The patch changes "one" to "two", but the file here says "ours", so it cannot be applied and
    // git stops.
    const patch = git(repository, 'format-patch', '-1', '-o', top, side[1]!);
    expect(() => git(repository, 'am', patch)).toThrow();
    expect(await command()).toBe('git am --skip');
    writeFileSync(first, 'theirs');
    await expect(service.stageChanges(repository)).rejects.toThrow('Run "git add --all" and "git am --continue"');
    git(repository, 'checkout', '-q', 'first.txt');
    git(repository, 'am', '--abort');

    expect(() => git(repository, 'cherry-pick', ...side.slice(1))).toThrow();
    // The file goes back to what the last commit has, so the commit taken over would be empty, and
    // skipping is the way on. Once the file says "both" there is something to commit, and no
    // command is offered.
    writeFileSync(first, 'ours');
    await service.resolveConflict(repository, 'first.txt');
    expect(await command()).toBe('git cherry-pick --skip');
    writeFileSync(first, 'both');
    expect(await command()).toBeUndefined();
    const { message } = await service.stageChanges(repository);
    expect(message).toBe(git(repository, 'show', '--no-patch', '--format=%B', side[1]!));
    await service.commit(repository, message!);
    // Two commits were to be taken over. Committing the first clears the sign of a waiting
    // cherry-pick, but git's list of steps still has the other one, so now the command is to
    // continue.
    expect(await command()).toBe('git cherry-pick --continue');
  });

  test.each(['merge', 'rebase'])('in a %s, a file in conflict says on which side it was deleted', async (operation) => {
    git(repository, 'switch', '-qc', 'side');
    git(repository, 'rm', '-q', 'first.txt');
    commit(repository, 'theirs.txt');
    git(repository, 'switch', '-q', 'main');
    commit(repository, 'first.txt', 'ours');
    // A rebase swaps the sides for git: the branch that one moves onto becomes "ours", and one's
    // own commits become "theirs". The deletion was made on the other branch in both rows, so the
    // answer must be the same for the person.
    expect(() => git(repository, operation, 'side')).toThrow();
    expect((await service.statusSummary(repository))?.deletedOn).toEqual({ 'first.txt': 'there' });
  });

  test('is not offered for what only a commit in a submodule can take', async () => {
    const library = join(repository, 'library');
    git(repository, '-c', 'protocol.file.allow=always', 'submodule', '--quiet', 'add', repository, 'library');
    git(repository, 'commit', '-qm', 'Add the library');
    const count = async () => (await service.statusSummary(repository))?.filesChanged;
    writeFileSync(join(library, 'first.txt'), 'changed');
    // A changed file within the submodule cannot go into a commit out here. The commit inside
    // moves the submodule to another version, and that is something this repository can record.
    expect(await count()).toBe(0);
    commit(library, 'first.txt', 'changed');
    expect(await count()).toBe(1);
  });

  describe('takes back no version of a submodule', () => {
    let library: string;
    /** The first version, and the one that a colleague has pushed since. */
    let versions: string[];
    // The output reads mode, object, side and name, so the second word is the version that is
    // staged for the submodule.
    const staged = () => git(repository, 'ls-files', '--stage', 'library').split(' ')[1];
    const standing = () => git(library, 'rev-parse', 'HEAD');
    /** Moves it as somebody who takes longer than a second. */
    const moveTo = (version: string) => {
      // Git's log of where HEAD was has whole seconds, and findLeftBehind looks one second before
      // the last move. A pull and a move by hand within the same second could not be told apart,
      // so this move is dated five seconds ahead.
      vi.stubEnv('GIT_COMMITTER_DATE', `${Math.floor(Date.now() / 1000) + 5} +0000`);
      git(library, 'fetch', '-q');
      git(library, 'checkout', '-q', version);
      vi.stubEnv('GIT_COMMITTER_DATE', undefined);
    };

    beforeEach(() => {
      // Git does not take submodules from local paths by default, and this variable allows it for
      // every command of the test, including those that the service starts.
      vi.stubEnv('GIT_ALLOW_PROTOCOL', 'file');
      onTestFinished(() => void vi.unstubAllEnvs());
      const source = join(top, 'source');
      git(top, 'clone', '-q', repository, source);
      git(repository, 'submodule', '--quiet', 'add', source, 'library');
      library = join(repository, 'library');
      commit(repository, 'uses.txt');
      const { origin } = addOrigin();
      git(repository, 'fetch', '-q');
      git(repository, 'branch', '-q', '--set-upstream-to=origin/main');
      versions = [standing(), commit(source, 'second.txt')];
      // 160000 is the mode of a submodule. The newer version is written straight into the index of
      // `origin`, so the colleague's commit needs no checkout of the library there.
      git(origin, 'update-index', '--cacheinfo', `160000,${versions[1]},library`);
      git(origin, 'commit', '-qm', 'Newer library');
      writeFileSync(join(repository, 'mine.txt'), 'mine');
    });

    test('that a pull or another branch has brought', async () => {
      git(repository, 'branch', 'release');
      // As a clone leaves it.
      git(library, 'switch', '-q', '--detach');
      await service.pull(repository);
      expect([standing(), staged()]).toEqual([versions[1], versions[1]]);
      await service.checkout(repository, 'release');
      expect([standing(), staged()]).toEqual([versions[0], versions[0]]);
    });

    describe('that a pull has brought', () => {
      let source: string;
      // Records whatever `source` has checked out as the new version of the library at the remote,
      // and pulls that.
      const pullNewest = async () => {
        const origin = join(top, 'origin');
        git(origin, 'update-index', '--cacheinfo', `160000,${git(source, 'rev-parse', 'HEAD')},library`);
        git(origin, 'commit', '-qm', 'Newest library');
        await service.pull(repository);
      };
      beforeEach(() => {
        source = join(top, 'source');
        git(library, 'switch', '-q', '--detach');
      });

      test('where no branch leads to the old one, as among the newest commits alone', async () => {
        // The local branch goes away, and the source starts a new history, so after the pull no
        // branch holds the commit where the library stands. It counts as brought and not as
        // somebody's work because its log says that it came there by a checkout.
        git(library, 'branch', '-qD', 'main');
        git(source, 'checkout', '-q', '--orphan', 'anew');
        git(source, 'commit', '-qm', 'Anew');
        git(source, 'branch', '-M', 'main');
        await pullNewest();
        expect(standing()).toBe(git(source, 'rev-parse', 'HEAD'));
      });

      test('though another one stays, with changes that would be overwritten', async () => {
        const origin = join(top, 'origin');
        git(origin, 'submodule', '--quiet', 'add', source, 'tools');
        await pullNewest();
        git(repository, 'submodule', '--quiet', 'update', '--init');
        const newest = commit(source, 'second.txt', 'changed');
        // The new version changes this same file, so moving the library would overwrite what was
        // written here. It has to stay where it is, while "tools" has nothing in the way and must
        // move all the same.
        writeFileSync(join(library, 'second.txt'), 'mine');
        git(origin, 'update-index', '--cacheinfo', `160000,${newest},tools`);
        await pullNewest();
        expect([standing(), git(join(repository, 'tools'), 'rev-parse', 'HEAD')]).toEqual([versions[1], newest]);
      });

      test('with the submodules in it', async () => {
        git(source, 'submodule', '--quiet', 'add', join(top, 'origin'), 'inner');
        git(source, 'commit', '-qm', 'With another');
        await pullNewest();
        git(library, 'submodule', '--quiet', 'update', '--init');
        // The inner library goes back by one commit, and the source records that. The first pull
        // brings it in with its newer commit, so the second must also move what lies a level
        // deeper.
        const older = git(join(source, 'inner'), 'rev-parse', 'HEAD~');
        git(join(source, 'inner'), 'checkout', '-q', older);
        git(source, 'commit', '-qam', 'With an older one');
        await pullNewest();
        expect(git(join(library, 'inner'), 'rev-parse', 'HEAD')).toBe(older);
      });
    });

    test.each(['pull', 'merge'])('that came by a %s in a terminal, unless one says so', async (way) => {
      if (way === 'merge') git(repository, 'fetch', '-q');
      // With --no-commit the newer version is staged but in no commit yet, so while a merge waits
      // the index has to be compared, and after a pull the last commit.
      git(repository, ...(way === 'pull' ? ['pull', '-q'] : ['merge', '-q', '--no-ff', '--no-commit', 'origin/main']));
      expect(await service.stageChanges(repository)).toMatchObject({ leftOut: ['library'] });
      // The library still stands at the first version while the second is staged, which is the
      // same order as in `versions`.
      expect([standing(), staged()]).toEqual(versions);
      await service.commit(repository, 'Mine');
      await expect(service.stageChanges(repository)).rejects.toThrow('or "git add library" to commit');
      // The library goes to the version where it already stood. Nothing changes in its files, but
      // its log gets a later entry, and this turns the old version from a leftover into a choice
      // that is to be staged.
      moveTo(versions[0]!);
      expect(await service.stageChanges(repository)).toMatchObject({ leftOut: [] });
      expect(staged()).toBe(versions[0]);
    });

    test('but takes one as somebody has added it, and each version that they choose', async () => {
      const added = join(repository, 'added');
      git(repository, 'submodule', '--quiet', 'add', join(top, 'source'), 'added');
      // The last commit does not have this submodule, so its staged version comes from the person
      // and not from a pull. Moving it to the older one is a choice and has to be taken.
      git(added, 'checkout', '-q', versions[0]!);
      moveTo(versions[1]!);
      expect(await service.stageChanges(repository)).toMatchObject({ leftOut: [] });
      expect(git(repository, 'rev-parse', ':added', ':library').split('\n')).toEqual(versions);
    });

    test.each(['with a commit', 'on a branch'])(
      'that came while one worked in it %s, and leaves that alone',
      async (way) => {
        if (way === 'with a commit') {
          git(library, 'switch', '-q', '--detach');
          commit(library, 'own.txt');
        }
        // The branch name is empty where no branch is checked out, so the joined text notices both
        // a changed branch and a changed commit.
        const before = git(library, 'branch', '--show-current') + standing();
        await service.pull(repository);
        expect(await service.stageChanges(repository)).toMatchObject({ leftOut: ['library'] });
        expect([git(library, 'branch', '--show-current') + standing(), staged()]).toEqual([before, versions[1]]);
      },
    );
  });

  test('goes on without a submodule that only another branch has', async () => {
    git(repository, 'switch', '-qc', 'newer');
    git(repository, '-c', 'protocol.file.allow=always', 'submodule', '--quiet', 'add', repository, 'library');
    git(repository, 'commit', '-qm', 'Add the library');
    await service.checkout(repository, 'main');
    // Git leaves the folder of the library behind when the other branch lacks it, and it would
    // look like a new repository to add. Its .git file leads into .git/modules, which gives it
    // away as a leftover, so it is neither counted nor staged.
    expect((await service.statusSummary(repository))?.filesChanged).toBe(0);
    writeFileSync(join(repository, 'mine.txt'), 'mine');
    await service.stageChanges(repository);
    expect(git(repository, 'diff', '--cached', '--name-only')).toBe('mine.txt');
  });

  test('holds no other repository, whose files nobody could get', async () => {
    const inner = join(repository, 'libraries', 'inner');
    git(top, 'clone', '-q', repository, inner);
    // This clone has a .git folder of its own and not a file that leads into .git/modules. Git
    // would record just its commit and no address, so whoever clones the project would get an
    // empty folder. Nothing at all may be staged then.
    await expect(service.stageChanges(repository)).rejects.toThrow('"libraries/inner" is a repository of its own');
    expect(git(repository, 'diff', '--cached', '--name-only')).toBe('');
  });
});

describe('switching branches', () => {
  test.each(['merge', 'cherry-pick', 'rebase'])('does not end a %s that waits for the person', async (operation) => {
    git(repository, 'switch', '-qc', 'side');
    commit(repository, 'first.txt', 'theirs');
    git(repository, 'switch', '-q', 'main');
    commit(repository, 'first.txt', 'ours');
    expect(() => git(repository, operation, 'side')).toThrow('Command failed');
    writeFileSync(join(repository, 'first.txt'), 'both');
    // Once the conflict is staged, git's checkout would agree to switch and would drop its notes
    // on a merge or cherry-pick that waits. The refusal has to come from the service, before the
    // new branch is made.
    git(repository, 'add', '-A');
    const before = git(repository, 'status');
    await expect(service.checkout(repository, 'new', true)).rejects.toThrow(`A "git ${operation}" is under way here.`);
    expect(git(repository, 'status')).toBe(before);
    expect(git(repository, 'branch', '--list', 'new')).toBe('');
  });

  test('leaves no commit behind that is on no branch', async () => {
    git(repository, 'switch', '-q', '--detach');
    const loose = commit(repository, 'loose.txt');
    await expect(service.checkout(repository, 'main')).rejects.toThrow('A commit here is on no branch.');
    // A new branch at this place holds the commit, so creating one is allowed where leaving for
    // main was not. After that nothing is loose any more, and the same switch goes through.
    await service.checkout(repository, 'kept', true);
    await service.checkout(repository, 'main');
    expect(git(repository, 'rev-parse', 'kept')).toBe(loose);
  });
});
