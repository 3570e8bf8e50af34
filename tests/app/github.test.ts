/*
 * Runs the pull request and clone code with the real git and gh against a local sample GitHub. The
 * variables that startGitHub() returns are put into process.env, where the child processes inherit
 * them. All tests share one temporary folder, the sample repositories and a state file, so they
 * use folders and branches of their own and put shared settings back. Without gh only the last
 * test runs.
 */
import { execFileSync } from 'node:child_process';
import { mkdtempSync, readFileSync, realpathSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { createGitClient } from '@vorn/git-client';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { GitHubRepositories } from '../../plugins/git/src/main/clone/GitHubRepositories';
import { GitHubCli } from '../../plugins/git/src/main/github/GitHubCli';
import { PullRequests } from '../../plugins/git/src/main/github/PullRequests';
import { reachedAddress } from '../../plugins/git/src/main/github/reachedAddress';
import { GitService } from '../../plugins/git/src/main/repository/GitService';
import type { GitHubState } from '../../stand-ins/github/src/SampleGitHub';
import { startGitHub } from '../../stand-ins/github/src/startGitHub';

function hasGitHubTool(): boolean {
  try {
    execFileSync('gh', ['--version'], { stdio: 'ignore' });
    return true;
  } catch {
    console.warn("GitHub's command-line tool (gh) is missing, so its tests are skipped.");
    return false;
  }
}

/** The real tool, with sample answers. */
const testWithTool = test.runIf(hasGitHubTool());

let top: string;
let github: Awaited<ReturnType<typeof startGitHub>>;
/**
 * A copy, because process.env itself changes as soon as the sample variables are assigned.
 */
const before = { ...process.env };
const client = createGitClient({ logger: { error: () => {} } });

/**
 * The identity is given with each command, so commits work without any git configuration.
 * Arguments go to git directly and not through a shell, and a failing command throws.
 */
const git = (cwd: string, ...args: string[]) =>
  execFileSync('git', ['-c', 'user.name=A', '-c', 'user.email=a@example.org', ...args], {
    cwd,
    encoding: 'utf8',
    stdio: 'pipe',
  }).trim();

beforeAll(async () => {
  // The temporary folder may be reached through a symbolic link. Resolving it first keeps these
  // paths equal to those that git reports.
  top = realpathSync(mkdtempSync(join(tmpdir(), 'github-')));
  github = await startGitHub({ folder: join(top, 'github') });
  Object.assign(process.env, github.environment);
});
afterAll(() => {
  github.close();
  // Added names are deleted first, because assigning the old values back cannot remove a name that
  // was not there before.
  for (const name of Object.keys(github.environment)) delete process.env[name];
  Object.assign(process.env, before);
  rmSync(top, { recursive: true, force: true, maxRetries: 5 });
});

function changeState(change: (state: GitHubState) => void) {
  const file = join(top, 'github/github.json');
  const state = JSON.parse(readFileSync(file, 'utf8')) as GitHubState;
  change(state);
  writeFileSync(file, JSON.stringify(state));
}

/**
 * Every call gives a new object that remembers nothing of earlier ones. A test about remembered
 * answers has to keep one object. The origin is read from git each time it is asked for, so a
 * changed remote is noticed.
 */
const lookUp = (gh = new GitHubCli()) =>
  new PullRequests({
    client,
    gh,
    authorize: async () => {},
    originUrl: async (directory) => reachedAddress(git(directory, 'remote', 'get-url', 'origin')),
    defaultBranch: async () => 'main',
  });

async function clone(name: string, branch: string): Promise<string> {
  const repositories = new GitHubRepositories({
    store: { snapshot: () => ({ repositories: [], fetchedAt: 0 }), set: (value) => value as never },
    gh: new GitHubCli(),
    onRefreshed: () => {},
  });
  // "acme/demo" with branch "typo" becomes the folder "acme-demo-typo", so each pair gets its own
  // place.
  const folder = join(top, `${name.replace('/', '-')}-${branch}`);
  await repositories.clone(name, folder, new AbortController().signal);
  git(folder, 'switch', '-q', branch);
  return folder;
}

testWithTool('finds the pull requests of many branches with one question, and those of a fork one by one', async () => {
  const branches = ['faster-start', 'typo', 'main'];
  const folders = await Promise.all(branches.map((branch) => clone('acme/demo', branch)));
  const found = await lookUp().snapshots(folders);
  // The results are looked up by folder. The main branch has no pull request, which gives
  // undefined.
  expect(folders.map((folder) => found.get(folder)?.pullRequest?.number)).toEqual([1, 3, undefined]);
  // The log holds every request since the sample started, so the count of one relies on no earlier
  // test having sent a query. It is read before the single lookup below, which may ask again.
  const asked = readFileSync(join(top, 'github/requests.log'), 'utf8').split('\n');
  expect(asked.filter((name) => name === 'query')).toHaveLength(1);
  expect(await lookUp().snapshot(folders[0]!)).toMatchObject({ repository: 'acme/demo', pullRequest: { number: 1 } });
});

testWithTool.each(['git@work:acme/demo.git', 'ssh://git@work/acme/demo.git'])(
  'a pull request is found through %s, a name from ~/.ssh/config, also where colours are wanted everywhere',
  async (address) => {
    const folder = mkdtempSync(join(top, 'named-'));
    git(top, 'clone', '-qb', 'typo', 'git@github.com:acme/demo.git', folder);
    // The clone uses the ordinary address, and only then does origin get the name "work", which
    // the small ssh script written below resolves to github.com.
    git(folder, 'remote', 'set-url', 'origin', address);
    // Ssh itself looks for that file in the real home.
    writeFileSync(join(folder, 'ssh'), '#!/bin/sh\necho hostname github.com\n', { mode: 0o755 });
    // The folder is put before the existing path, so its ssh is found first while git and gh stay
    // reachable.
    vi.stubEnv('PATH', `${folder}:${process.env.PATH}`);
    // This makes gh write colour codes even when its output is no terminal, and they must not
    // disturb the reading of its answers.
    vi.stubEnv('CLICOLOR_FORCE', '1');
    expect(await lookUp().snapshot(folder)).toMatchObject({ githubStatus: 'ready', pullRequest: { number: 3 } });
    vi.unstubAllEnvs();
  },
);

testWithTool('a branch whose name is a number is not taken for the pull request of that number', async () => {
  const folder = join(top, 'numbered');
  git(top, 'clone', '-q', 'git@github.com:acme/demo.git', folder);
  // Pull request 1 exists and belongs to "faster-start", so a lookup that passed the bare name "1"
  // on to gh could find that one.
  git(folder, 'switch', '-qc', '1');
  git(folder, 'commit', '-q', '--allow-empty', '-m', 'For issue 1');
  expect(await lookUp().snapshot(folder)).toMatchObject({ branch: '1', pullRequest: null });
});

testWithTool('a pull request from a fork goes to the repository that it was forked from', async () => {
  const folder = await clone('mara/demo', 'main');
  git(folder, 'switch', '-qc', 'idea');
  git(folder, 'commit', '-q', '--allow-empty', '-m', 'An idea');
  git(folder, 'push', '-qu', 'origin', 'idea');
  // The quotation marks and "$(rm)" in the title have to arrive unchanged, which they would not if
  // a shell read them.
  const created = await lookUp().create({
    directory: folder,
    baseBranch: 'main',
    headBranch: 'idea',
    title: 'An "idea"; $(rm)',
    body: '## Summary',
  });
  // The branch lies in mara/demo, yet the address must end in acme/demo.
  expect(created).toMatchObject({ url: expect.stringMatching(/acme\/demo\/pull\/\d+$/), isDraft: true });
  // Somebody who knows nothing of it finds it again.
  expect(await lookUp().snapshot(folder)).toMatchObject({
    parentRepository: 'acme/demo',
    pullRequest: { number: created.number, title: 'An "idea"; $(rm)' },
  });
});

testWithTool.each([
  ['acme/demo', 'git@github.com:mara/demo.git'],
  ['mara/demo', 'git@github.com:acme/demo.git'],
])('a branch of a clone of %s that was pushed to %s has its pull request from there', async (origin, other) => {
  const folder = join(top, `beside-${origin.replace('/', '-')}`);
  git(top, 'clone', '-q', `git@github.com:${origin}.git`, folder);
  // Both rows work on the same sample repositories, so the origin in the branch name keeps their
  // branches apart.
  const headBranch = `beside/${origin}`;
  git(folder, 'switch', '-qc', headBranch);
  git(folder, 'commit', '-q', '--allow-empty', '-m', 'Beside');
  git(folder, 'remote', 'add', 'other', other);
  // Pushing with -u makes "other" the remote that the branch follows, and only this tells that the
  // branch does not lie in origin.
  git(folder, 'push', '-qu', 'other', headBranch);
  const texts = { title: 'Beside', body: '' };
  const created = await lookUp().create({ directory: folder, baseBranch: 'main', headBranch, ...texts });
  expect(created).toMatchObject({ headBranch, url: expect.stringMatching(/acme\/demo\/pull\/\d+$/) });
});

testWithTool(
  'a branch that follows origin has its pull request from the fork that "remote.pushDefault" took it to',
  async () => {
    const folder = join(top, 'push-default');
    git(top, 'clone', '-q', 'git@github.com:acme/demo.git', folder);
    git(folder, 'remote', 'add', 'fork', 'git@github.com:mara/demo.git');
    git(folder, 'config', 'remote.pushDefault', 'fork');
    // The new branch follows origin/main, while the plain push below goes to the fork because of
    // remote.pushDefault. Looking only at what the branch follows would name the wrong repository.
    git(folder, 'switch', '-qc', 'apart', 'origin/main');
    git(folder, 'commit', '-q', '--allow-empty', '-m', 'Apart');
    git(folder, 'push', '-q');
    const request = { directory: folder, baseBranch: 'main', headBranch: 'apart', title: 'Apart', body: '' };
    const { number } = await lookUp().create(request);
    expect(await lookUp().snapshot(folder)).toMatchObject({ repository: 'acme/demo', pullRequest: { number } });
  },
);

testWithTool('who forks a repository that was looked at before opens a pull request at once', async () => {
  const folder = join(top, 'forked');
  git(top, 'clone', '-q', 'git@github.com:acme/demo.git', folder);
  git(folder, 'switch', '-qc', 'first');
  // One object is kept for the whole test, so whatever it remembers from the first snapshot must
  // not hide that origin becomes the fork.
  const pullRequests = lookUp();
  expect(await pullRequests.snapshot(folder)).toMatchObject({ repository: 'acme/demo' });
  git(folder, 'remote', 'rename', 'origin', 'upstream');
  git(folder, 'remote', 'add', 'origin', 'git@github.com:mara/demo.git');
  git(folder, 'commit', '-q', '--allow-empty', '-m', 'First');
  git(folder, 'push', '-qu', 'origin', 'first');
  const texts = { title: 'First', body: '' };
  await pullRequests.create({ directory: folder, baseBranch: 'main', headBranch: 'first', ...texts });
  expect(await pullRequests.snapshot(folder)).toMatchObject({
    repository: 'mara/demo',
    pullRequest: { url: expect.stringMatching(/acme\/demo\/pull\/\d+$/) },
  });
});

testWithTool.each([
  ['fork', 'mara', 'refs/remotes/upstream/trunk'],
  ['clone', 'acme', 'refs/remotes/origin/trunk'],
])('a pull request from an old %s goes into the branch that the project has now', async (kind, owner, base) => {
  const project = join(top, 'github/repositories/acme/demo.git');
  const folder = join(top, `old-${kind}`);
  const headBranch = `late-${kind}`;
  git(top, 'clone', '-q', `git@github.com:${owner}/demo.git`, folder);
  // The rename comes after the clone, so the clone still knows the project's branch as "main".
  // Other tests need the old name, which is why it is put back even after a failure.
  git(project, 'branch', '-m', 'main', 'trunk');
  try {
    // The -f fetches at once, so that upstream/trunk exists for the next command.
    git(folder, 'remote', 'add', '-f', 'upstream', 'git@github.com:acme/demo.git');
    git(folder, 'switch', '-qc', headBranch, 'upstream/trunk');
    git(folder, 'commit', '-q', '--allow-empty', '-m', 'Late');
    git(folder, 'push', '-qu', 'origin', headBranch);
    // The request names the old "main", and the pull request has to go into "trunk".
    const request = { directory: folder, baseBranch: 'main', headBranch, title: 'Late', body: '' };
    expect(await lookUp().create(request)).toMatchObject({ baseBranch: 'trunk' });
    expect(await lookUp().baseInProject(folder, 'main')).toBe(base);
  } finally {
    git(project, 'branch', '-m', 'trunk', 'main');
  }
});

testWithTool.each(['theirs', 'origin'])(
  'the text of a pull request from a fork leaves out what others did, of which only "%s" knows here',
  async (remote) => {
    const folder = join(top, `fork-${remote}`);
    git(top, 'clone', '-q', 'git@github.com:mara/demo.git', folder);
    // The address uses https and a capital letter but names the same repository as acme/demo.
    git(folder, 'remote', 'add', 'theirs', 'https://github.com/Acme/demo');
    git(folder, 'update-ref', 'refs/remotes/theirs/main', 'HEAD');
    writeFileSync(join(folder, 'theirs.txt'), '');
    git(folder, 'add', '.');
    git(folder, 'commit', '-qm', 'Theirs');
    // The commit "Theirs" is now known to the named remote only, and the other remote's main stays
    // one commit behind. Taking the wrong one as the base would add "Theirs" to the summary and
    // theirs.txt to the diff. "Mine" is empty, so the right diff is empty too.
    git(folder, 'update-ref', `refs/remotes/${remote}/main`, 'HEAD');
    git(folder, 'commit', '-q', '--allow-empty', '-m', 'Mine');
    const service = new GitService({
      createClient: () => client,
      gh: new GitHubCli(),
      logger: { error: () => {} },
      workspaces: { authorize: async () => true, folderPaths: () => [folder] },
    });
    const { commitSummary, diffSummary } = await service.pullRequestContext(folder, 'main');
    expect({ commitSummary, diffSummary }).toEqual({
      commitSummary: expect.stringMatching(/^\w+ Mine\n$/),
      diffSummary: '',
    });
  },
);

testWithTool.each([
  ['signed-out', 'unauthenticated'],
  ['out-of-reach', 'error'],
] as const)('GitHub is %s: %s', async (mode, status) => {
  changeState((state) => (state.mode = mode));
  expect(await new GitHubCli().status()).toBe(status);
  // The mode lies in the shared state file, so it goes back to "ready" for the tests that follow.
  changeState((state) => (state.mode = 'ready'));
  expect(await new GitHubCli().status()).toBe('ready');
});

test('without the tool GitHub is missing, whatever folder it is about', async () => {
  const { PATH } = process.env;
  // The path leads to a folder that does not exist, so gh cannot be found even where it is
  // installed.
  process.env.PATH = join(top, 'nothing');
  try {
    expect(await new GitHubCli().status()).toBe('missing');
    // A working folder that does not exist makes the start fail as well. No process ran, so there
    // is no exit code.
    expect((await new GitHubCli().run(['--version'], { cwd: join(top, 'gone') })).code).toBeUndefined();
  } finally {
    process.env.PATH = PATH;
  }
});
