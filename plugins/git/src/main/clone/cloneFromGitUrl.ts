/*
 * Runs a git clone of an address that a person typed and turns its failures into messages for that
 * person. The address is trimmed and checked before git starts, and the run ends at whichever
 * comes first, the caller's signal or the time limit. What git wrote to stderr is then matched
 * against known clone failures.
 */
import { dirname } from 'node:path';
import { type GitClient, GitExecError, isGitError, toText, withoutCredentials } from '@vorn/git-client';
import { anySignal, KernelError } from '@vorn/kernel';
import { isCloneUrl } from '../../contracts';
import { toServiceError } from '../shared/gitErrors';
import { SILENCE_ENVIRONMENT } from '../shared/remoteFetch';
import { describeCloneFailure, gitUrlCloneFailures } from './cloneFailures';

export const CLONE_LIMIT_MS = 1_800_000;

/** The server that an address names, without the name and password that may stand in it. */
export function gitUrlHost(url: string): string {
  const [, host] = /^[a-z]+:\/\/(?:[^\s/@]+@)?([^\s/:]+)/i.exec(url) ?? /@([^:]+):/.exec(url) ?? [];
  return host ?? 'the server';
}

interface CloneRequest {
  url: string;
  destination: string;
  signal: AbortSignal;
}

/** Clones from any server, with the person's own credentials. */
export async function cloneFromGitUrl(client: GitClient, request: CloneRequest): Promise<void> {
  const url = request.url.trim();
  if (!isCloneUrl(url)) {
    throw new KernelError(
      'VALIDATION',
      'Enter a Git URL such as https://host/owner/repo.git or git@host:owner/repo.git.',
    );
  }
  try {
    // The -- ends git's options, so an address or folder that starts with a dash is not read as
    // one.
    await client.exec(['clone', '--', url, request.destination], 'clone', {
      cwd: dirname(request.destination),
      env: { ...SILENCE_ENVIRONMENT, GIT_TERMINAL_PROMPT: '0' },
      signal: anySignal(request.signal, AbortSignal.timeout(CLONE_LIMIT_MS)),
      byPerson: true,
    });
  } catch (error) {
    if (isGitError(error)) {
      const context = { repository: withoutCredentials(url), host: gitUrlHost(url) };
      const output = toText(error.result.stderr);
      throw describeCloneFailure(output, context, gitUrlCloneFailures, 'The repository could not be cloned.');
    }
    // The caller's signal is joined with the time limit, so a cancelled clone can arrive here too.
    // cloneWorkspace in provideClone then puts its own message in place of this one.
    if (error instanceof GitExecError && error.code === 'ABORT_ERR') {
      throw new KernelError('BUSINESS', 'Cloning took too long and was stopped.');
    }
    throw toServiceError(error);
  }
}
