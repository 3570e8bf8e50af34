import { expect, test } from 'vitest';
import { isCloneUrl } from '../../contracts';
import { describeCloneFailure, gitUrlCloneFailures } from '../clone/cloneFailures';
import { gitUrlHost } from '../clone/cloneFromGitUrl';
import { normalizeGitHubRepository } from '../clone/GitHubRepositories';
import { buildPullRequestBatchQuery, parsePullRequestBatchResult } from './pullRequestBatch';

test('names travel beside the question, never in it', () => {
  const args = buildPullRequestBatchQuery({
    host: 'github.com',
    owner: 'acme',
    name: 'demo',
    entries: [
      { branch: 'x") { evil }', commit: 'abc1234' },
      { branch: 'b', upstreamBranch: 'c', commit: 'def5678' },
    ],
  });
  const query = args.find((argument) => argument.startsWith('query='));
  expect(query).not.toContain('evil');
  expect(query).toContain('u1: pullRequests(headRefName: $u1');
  expect(args).toEqual(expect.arrayContaining(['b0=x") { evil }', 'c1=def5678', 'u1=c']));
});

test('an error voids the entry that it names, or else all', () => {
  const answer = (path?: unknown[]) =>
    JSON.stringify({ data: { repository: { b0: { nodes: [{ number: 1 }, null] } } }, errors: [{ path }] });
  expect(parsePullRequestBatchResult(answer(['repository', 'c1']), 2)).toEqual([
    { byBranch: [{ number: 1 }], byUpstream: [], byHeadCommit: [] },
    null,
  ]);
  expect(parsePullRequestBatchResult(answer(), 2)).toEqual([null, null]);
  expect(parsePullRequestBatchResult('<html>', 1)).toEqual([null]);
});

test.each([
  ['git@github.com:acme/demo.git', true],
  ['ssh://git@host:22/Repo.GIT', true],
  ['https://host', false],
  ['host:acme/demo', false],
  ['/home/me/repo', false],
  ['file:///repo', false],
  ['--upload-pack=x@host:y z', false],
])('%s can be cloned: %s', (address, expected) => {
  expect(isCloneUrl(address)).toBe(expected);
});

test('a password typed into an address shows in no message', () => {
  const url = 'http://me:secret@127.0.0.1:8080/x/y.git';
  const context = { repository: 'http://127.0.0.1:8080/x/y.git', host: gitUrlHost(url) };
  const describe = (output: string) =>
    describeCloneFailure(output, context, gitUrlCloneFailures, 'The repository could not be cloned.').message;
  expect(describe(`fatal: Authentication failed for '${url}'`)).toMatch(/^127\.0\.0\.1 asked for a sign-in/);
  expect(describe(`Cloning into 'y'...\nfatal: odd answer from ${url}`)).toBe(
    'The repository could not be cloned. fatal: odd answer from http://127.0.0.1:8080/x/y.git',
  );
});

test('a repository with names that the disk refuses can be cloned elsewhere', () => {
  // Git ends with how to go on in the folder, and the reason is far above.
  const output = `Cloning into 'x'...
error: unable to create file aux.txt: Invalid argument
fatal: unable to checkout working tree
warning: Clone succeeded, but checkout failed.
You can inspect what was checked out with 'git status'
and retry with 'git restore --source=HEAD :/'
`;
  const context = { repository: 'https://host/x.git', host: 'host' };
  expect(describeCloneFailure(output, context, gitUrlCloneFailures, '').message).toContain('Choose another location.');
});

test('a repository is named by its owner and name, or by its address', () => {
  expect([' acme/demo.git ', 'git@github.com:acme/demo.git'].map(normalizeGitHubRepository)).toEqual([
    'acme/demo',
    'https://github.com/acme/demo',
  ]);
  expect(() => normalizeGitHubRepository('acme')).toThrow('Enter a GitHub repository as owner/name or a URL.');
});
