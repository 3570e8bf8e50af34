import { homedir } from 'node:os';
import { mergeGitEnvironment, runProgram, toText } from '@vorn/git-client';
import { githubWebUrl } from '../../contracts';

/** `ssh://user@host/path` and `user@host:path`. */
const SSH_HOST = /^(ssh:\/\/(?:[^@/]*@)?|(?:[^@/:\s]+@)?(?=[^/:]+:[^/:]))([a-z\d][\w.-]*)/i;
const LIMIT_MS = 5000;

/**
 * The address of a remote with the host that ssh goes to: who has two accounts on one host gives it two names in
 * `~/.ssh/config`.
 */
export async function reachedAddress(address: string): Promise<string> {
  const [start = '', before = '', name] = SSH_HOST.exec(address) ?? [];
  if (!name || githubWebUrl(address)) return address;
  // Only the person's own settings speak here, and no other computer is asked.
  const run = runProgram('ssh', ['-G', '-oCanonicalizeHostname=no', name], homedir(), {
    env: mergeGitEnvironment({}),
    limitMs: LIMIT_MS,
  });
  const answer = await run.catch(() => undefined);
  const host = /^hostname (.+)$/m.exec(toText(answer?.stdout ?? ''))?.[1] ?? name;
  // GitHub's for networks that let only the web through.
  return before + (host === 'ssh.github.com' ? 'github.com' : host) + address.slice(start.length);
}
