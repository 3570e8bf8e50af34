/*
 * Feeds git's messages through `parseGitError` and then `describeGitError`, chained in that order:
 * the first picks a kind, the second turns that kind and the same text into a sentence or null.
 */
import { expect, test } from 'vitest';
import { describeGitError, parseGitError } from './failures';

// The first two rows differ only in the quoted URL, so they hold the order of the patterns in
// place: the general pattern would also match the first row.
test.each([
  ["fatal: Authentication failed for 'https://x/'", 'HTTPSAuthenticationFailed', /^Authentication failed\. You may/],
  ['fatal: Authentication failed', 'SSHAuthenticationFailed', /^Authentication failed\. You may/],
  ["fatal: 'vorn/fix' is already used by worktree at '/work/a'", 'BranchAlreadyCheckedOut', /another worktree\.$/],
  [
    'fatal: not a git repository (or any parent up to mount point /mnt)\nStopping at filesystem boundary',
    'NotAGitRepository',
    /^This is not a git repository\.$/,
  ],
  [
    "fatal: bad numeric config value 'x' for 'core.bigFileThreshold': invalid unit",
    'BadConfigValue',
    /^Unsupported value 'x' for git config key 'core\.bigFileThreshold'$/,
  ],
] as const)('recognises %s', (text, kind, sentence) => {
  expect(parseGitError(text)).toBe(kind);
  expect(describeGitError(kind, text)).toMatch(sentence);
});

test.each([
  ['git@github.com: Permission denied (publickey).', /^Authentication failed\. You may/],
  ['ssh: Could not resolve hostname github.com: Name or service not known', /^The host is down\. Check your Internet/],
  ['ssh: connect to host github.com port 22: Network is unreachable', /^The host is down\. Check your Internet/],
  ['ERROR: Repository not found.', /^The repository does not seem to exist/],
  ["fatal: '/srv/a.git' does not appear to be a git repository", /^The repository does not seem to exist/],
])('tells why a remote could not be read over SSH: %s', (cause, sentence) => {
  // The closing line makes every row `SSHPermissionDenied`; only the line before it changes the
  // sentence.
  const text = `${cause}\nfatal: Could not read from remote repository.`;
  expect(describeGitError(parseGitError(text)!, text)).toMatch(sentence);
});

test('shows a refused folder in the words of git, and recognises nothing in other letter case', () => {
  const text = "fatal: detected dubious ownership in repository at '/srv/repo'";
  // `UnsafeDirectory` has a pattern but no sentence, hence null here.
  expect(describeGitError(parseGitError(text)!, text)).toBeNull();
  expect(parseGitError('Fatal: authentication failed')).toBeNull();
});
