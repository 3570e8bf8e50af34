/*
 * Turns the output of a failed clone into an error that a person can act on. Each kind of clone
 * has an ordered list of rules, and the first pattern that matches decides the error code and the
 * sentence, filled in with the repository and host from the context. Output that no rule knows is
 * cut down to its last meaningful lines behind a fallback sentence.
 */
import { withoutCredentials } from '@vorn/git-client';
import { KernelError, type KernelErrorCode } from '@vorn/kernel';

export interface CloneContext {
  /** As the person is to read it. */
  repository: string;
  host: string;
}

interface FailureRule {
  /**
   * Must not carry the g or y flag: test would then remember its position between calls, and these
   * expressions are shared by all of them.
   */
  pattern: RegExp;
  code: KernelErrorCode;
  message: (context: CloneContext) => string;
}

const rule = (
  pattern: RegExp,
  message: string | ((context: CloneContext) => string),
  code: KernelErrorCode = 'BUSINESS',
): FailureRule => ({ pattern, code, message: typeof message === 'string' ? () => message : message });

/**
 * Both lists end with these rules because "unable to access" is broad. Git also prints it ahead of
 * HTTP errors, so "unable to access ...: The requested URL returned error: 403" would pass for a
 * connection problem if these came first.
 */
const sharedRules = [
  rule(
    /already exists and is not an empty directory/i,
    'A folder with that name already exists in this location.',
    'VALIDATION',
  ),
  rule(/No space left on device/i, "There isn't enough disk space to clone this repository."),
  rule(
    /unable to create file .+: Invalid argument/i,
    'The disk there refuses the names of some files in this repository, as Windows does with "aux.txt". Choose another location.',
  ),
  rule(
    /Could not resolve host|Failed to connect|Connection (?:timed out|refused|reset)|error connecting to|unable to access/i,
    ({ host }) => `Couldn't reach ${host}. Check your internet connection, then try again.`,
  ),
];

export const gitUrlCloneFailures: readonly FailureRule[] = [
  rule(
    /Repository not found|repository '.*' not found|does not appear to be a git repository|HTTP 404|returned error: 404/i,
    ({ repository }) =>
      `Couldn't find a Git repository at ${repository}. Check the URL, or make sure you have access to it.`,
    'NOT_FOUND',
  ),
  rule(
    /Permission denied \(publickey\)|Host key verification failed/i,
    ({ host }) =>
      `Git couldn't sign in to ${host} over SSH. Make sure your SSH key is added there, or use an HTTPS URL.`,
  ),
  rule(
    /Authentication failed|could not read Username|terminal prompts disabled|HTTP 401|returned error: 40[13]/i,
    ({ host }) =>
      `${host} asked for a sign-in, so the repository is private or the URL is wrong. Check the URL, or set up a Git credential helper for ${host}, then try again.`,
  ),
  ...sharedRules,
];

/**
 * The single sign-on rule has to stand before the sign-in rule: output that mentions SAML together
 * with "returned error: 403" fits both, and signing in again is not the advice for it.
 */
export const githubCloneFailures: readonly FailureRule[] = [
  rule(
    /Could not resolve to a Repository|Repository not found|repository '.*' not found|HTTP 404/i,
    ({ repository }) =>
      `GitHub couldn't find ${repository}. Check the name, or make sure your GitHub account has access to it.`,
    'NOT_FOUND',
  ),
  rule(
    /SAML|single sign-on/i,
    'This organization requires single sign-on. Run `gh auth refresh` in a terminal to authorize the GitHub CLI for it, then try again.',
  ),
  rule(
    /Permission denied \(publickey\)|Host key verification failed/i,
    "Git couldn't sign in to GitHub over SSH. Add an SSH key to your GitHub account, or switch the GitHub CLI to HTTPS with `gh config set git_protocol https`.",
  ),
  rule(
    /gh auth login|Authentication failed|could not read Username|terminal prompts disabled|HTTP 401|Bad credentials|returned error: 403/i,
    "The GitHub CLI isn't signed in, or its sign-in has expired. Run `gh auth login` in a terminal, then try again.",
  ),
  ...sharedRules,
];

/**
 * Anchored at the start, so it is meant for trimmed single lines. Other lines from the remote,
 * such as its error messages, are kept.
 */
const PROGRESS =
  /^(?:Cloning into|Receiving objects|Resolving deltas|Updating files|Checking out|remote: (?:Enumerating|Counting|Compressing|Total))/;

/** A sentence for the failures that are known; of others the last lines that are not about progress. */
export function describeCloneFailure(
  output: string,
  context: CloneContext,
  rules: readonly FailureRule[],
  fallback: string,
): KernelError {
  // Credentials are removed first, since parts of the output can end up in the message.
  const printed = withoutCredentials(output);
  const known = rules.find(({ pattern }) => pattern.test(printed));
  if (known) return new KernelError(known.code, known.message(context));
  // Git redraws its progress with bare carriage returns, so these count as line ends too;
  // otherwise an error could stick to a progress line and be dropped with it.
  const lines = printed
    .split(/\r\n|\n|\r/)
    .map((line) => line.trim())
    .filter((line) => line !== '' && !PROGRESS.test(line));
  // Of six remaining lines the last four are kept. If none remain, the filter drops the empty
  // string and the fallback stands without a trailing space.
  return new KernelError('BUSINESS', [fallback, lines.slice(-4).join('\n')].filter(Boolean).join(' '));
}
