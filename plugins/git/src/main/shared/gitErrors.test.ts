/*
 * Hands made-up failures straight to the error mappings and checks the sentence each gives, so
 * neither git nor gh has to run.
 */
import { GitExecError } from '@vorn/git-client';
import { expect, test } from 'vitest';
import { gitHubCliError, toServiceError } from './gitErrors';

// Output is trimmed before use, so a lone newline counts as nothing printed and gets the general
// sentence.
test.each([
  [{ code: 'ENOENT' }, 'GitHub CLI (gh) is not installed. Install it from https://cli.github.com.'],
  [{ stderr: 'To get started, run: gh AUTH LOGIN' }, "Not authenticated with GitHub CLI. Run 'gh auth login' first."],
  [{ stderr: ' no pull requests found \n' }, 'no pull requests found'],
  [{ stderr: '\n' }, 'GitHub CLI operation failed.'],
])('a failure of the GitHub tool says what to do: %o', (failure, sentence) => {
  expect(gitHubCliError(failure)).toMatchObject({ code: 'BUSINESS', message: sentence });
});

test('a folder that is closed to the person is the reason, and no unexpected failure', () => {
  const cause = Object.assign(new Error('spawn /usr/bin/git EACCES'), { code: 'EACCES' });
  // EACCES is set only on the cause, yet the mapping reads the code from the GitExecError itself.
  const told = toServiceError(new GitExecError(cause.message, '', '', cause));
  expect(told).toMatchObject({ code: 'BUSINESS', message: 'No permission to read this folder.' });
});
