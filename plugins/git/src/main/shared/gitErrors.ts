import { stripVTControlCharacters } from 'node:util';
import {
  type GitError,
  GitExecError,
  GitNotDetectedError,
  isGitError,
  UnsupportedGitVersionError,
} from '@vorn/git-client';
import { KernelError } from '@vorn/kernel';
import { GITHUB_TOOL_DOWNLOAD_URL } from '@vorn/plugin-core/contracts';

const business = (message: string, cause: unknown) => new KernelError('BUSINESS', message, { cause });

/** "2.17.0" reads as "2.17". */
const shortVersion = (version: string) => version.replace(/\.0$/, '');

/** A git that was killed leaves its lock behind, and nobody else removes it. */
function adviceFor(error: GitError): string {
  const [, lock] = /Unable to create '(.+)': File exists/.exec(error.result.stderr.toString()) ?? [];
  if (!lock || !isGitError(error, 'LockFileAlreadyExists')) return '';
  return ` If no other git is at work there, delete "${lock}" and try again.`;
}

/** A hook may have printed in colour. */
const describe = (error: GitError) =>
  business(stripVTControlCharacters(error.result.gitErrorDescription ?? error.message) + adviceFor(error), error);

function gitVersionError(error: UnsupportedGitVersionError): KernelError {
  const [minimum, found] = [error.minimumVersion, error.version].map(shortVersion);
  return business(
    `Vorn Zudovuz needs Git ${minimum} or newer, but found Git ${found}. Update Git, then restart Vorn Zudovuz.`,
    error,
  );
}

/** The failures that mean git itself cannot be used here. */
function toSetupError(error: unknown): unknown {
  if (error instanceof GitNotDetectedError) {
    return business('Git was not found. Install Git, then restart Vorn Zudovuz.', error);
  }
  if (error instanceof UnsupportedGitVersionError) {
    return gitVersionError(error);
  }
  // No program starts in a folder that is closed to the person.
  if (error instanceof GitExecError && error.code === 'EACCES') {
    return business('No permission to read this folder.', error);
  }
  return error;
}

/** For what is read without being asked for: only a failure that the person can mend has a sentence. */
export function toServiceError(error: unknown): unknown {
  const isMacSetup = isGitError(error, 'XcodeLicenseNotAgreed') || isGitError(error, 'XcodeCommandLineToolsMissing');
  if (isMacSetup) return describe(error);
  const isStopped = error instanceof GitExecError && error.code === 'ABORT_ERR';
  return isStopped ? business('Git took too long and was stopped.', error) : toSetupError(error);
}

/** For commands that the person started: whatever git says is for them. */
export function toCommandError(error: unknown): unknown {
  return isGitError(error) ? describe(error) : toServiceError(error);
}

export function toCheckoutError(error: unknown): unknown {
  const isExpected =
    isGitError(error, 'BranchAlreadyExists') ||
    isGitError(error, 'LocalChangesOverwritten') ||
    isGitError(error, 'BranchAlreadyCheckedOut') ||
    isGitError(error, 'LockFileAlreadyExists');
  return isExpected ? describe(error) : toServiceError(error);
}

export const toWorktreeError = (error: unknown): unknown => (isGitError(error) ? describe(error) : toSetupError(error));

/** The failure of a run of GitHub's command-line tool, with what it printed. */
export function gitHubCliError(error: { code?: unknown; stderr?: string | undefined }): KernelError {
  const printed = error.stderr?.trim() ?? '';
  if (error.code === 'ENOENT') {
    return business(`GitHub CLI (gh) is not installed. Install it from ${GITHUB_TOOL_DOWNLOAD_URL}.`, error);
  }
  if (/auth login|not logged|authentication/i.test(printed)) {
    return business("Not authenticated with GitHub CLI. Run 'gh auth login' first.", error);
  }
  return business(printed || 'GitHub CLI operation failed.', error);
}

/** Runs the work; a failure is thrown as the mapping gives it. */
export async function mapFailure<T>(toError: (error: unknown) => unknown, work: () => Promise<T>): Promise<T> {
  try {
    return await work();
  } catch (error) {
    throw error instanceof KernelError ? error : toError(error);
  }
}
