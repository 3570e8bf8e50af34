import { expect, test } from 'vitest';
import { githubWebUrl } from './githubWebUrl';
import { pullRequestsObject } from './pullRequests';
import { repositoryObject } from './repository';
import { FileStatus } from './status';
import { WorktreeCleanupPatch } from './worktreeCleanup';

test.each([
  'git@github.com:Owner/repo.git',
  'ssh://git@GitHub.com:22/Owner/repo.git',
  ' https://user:secret@github.com/Owner/repo/ ',
  'github.com:Owner/repo',
])('%s is the web page of the repository', (remote) => {
  expect(githubWebUrl(remote)).toBe('https://github.com/Owner/repo');
});

test.each([
  'git@github.com:/Owner/repo.git',
  'https://github.com/Owner',
  'https://github.com/Owner/repo/tree',
  'https://gitlab.com/Owner/repo',
  'https://github.com.evil.example/Owner/repo',
  'https://a.b.ghe.com/Owner/repo',
  '/home/me/github.com:Owner/repo',
  '',
])('%j has no page on GitHub', (remote) => {
  expect(githubWebUrl(remote)).toBeNull();
});

test('a company’s own GitHub host', () => {
  expect(githubWebUrl('git@acme.ghe.com:Owner/repo.git')).toBe('https://acme.ghe.com/Owner/repo');
});

const directories = (count: number) => Array.from({ length: count }, (_, index) => `/w/${index}`);
const { pullRequestSnapshots, commit, createPullRequest } = repositoryObject.methods;
const { setActive } = pullRequestsObject.methods;
const pullRequest = { directory: '/w', baseBranch: 'main', headBranch: 'x', title: 'T', body: '' };
const shown = { windowId: 'main', visible: true };

test.each([
  ['200 folders', pullRequestSnapshots.input, { directories: directories(200) }, { directories: directories(201) }],
  [
    '64 shown folders',
    setActive.input,
    { ...shown, directories: directories(64) },
    { ...shown, directories: directories(65) },
  ],
  ['a commit message', commit.input, { directory: '/w', message: ' Fix ' }, { directory: '/w', message: '  ' }],
  ['a title', createPullRequest.input, pullRequest, { ...pullRequest, title: '  ' }],
  ['a day of idleness', WorktreeCleanupPatch, { inactiveDays: 1 }, { inactiveDays: 0 }],
  ['worktrees deleted at once when archived', WorktreeCleanupPatch, { archivedDays: 0 }, { archivedDays: -1 }],
  [
    'the old path of a renamed file',
    FileStatus,
    { kind: 'Renamed', oldPath: 'a', renameIncludesModifications: false },
    { kind: 'Renamed', renameIncludesModifications: false },
  ],
])('%s, and no less or more', (_, schema, accepted, refused) => {
  expect(schema.safeParse(accepted).success).toBe(true);
  expect(schema.safeParse(refused).success).toBe(false);
});
