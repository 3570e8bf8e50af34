import type { GitClient } from '@vorn/git-client';

/** Other names could be read as options, or as something else than a remote. */
export const isUsableRemoteName = (name: string): boolean => /^[A-Za-z0-9][A-Za-z0-9.-]*$/.test(name);

/** The remote to fetch from without asking anybody: origin, else the first one. */
export async function pickFetchRemote(client: GitClient, directory: string): Promise<string | undefined> {
  const remotes = (await client.remotes({ cwd: directory }).catch(() => [])).filter(isUsableRemoteName);
  return remotes.includes('origin') ? 'origin' : remotes[0];
}

const KEEPS_REMOTE_BRANCHES = /^remote\.(.+)\.fetch\n(\^.*|[^:]*:refs\/remotes\/.*)$/s;

/**
 * The remote of the open branch, else origin or the first one, with the refspecs that keep its branches here. What else
 * the settings would fetch is left out: in a mirror, for example, it takes the place of the person's own branches.
 */
export async function findRemoteBranches(
  client: GitClient,
  cwd: string,
): Promise<{ remote: string; refspecs: string[] } | undefined> {
  const args = ['config', '-z', '--get-regexp', String.raw`^remote\..*\.fetch$`];
  const successExitCodes = new Set([0, 1]);
  const [head, { stdout }] = await Promise.all([
    client.headBranch({ cwd }),
    client.exec(args, 'findRemoteBranches', { cwd, successExitCodes }),
  ]);
  const kept = stdout.split('\0').flatMap((entry) => {
    const [, remote, refspec = ''] = KEEPS_REMOTE_BRANCHES.exec(entry) ?? [];
    return remote === undefined ? [] : [{ remote, refspec }];
  });
  const chosen =
    kept.find(({ remote }) => head?.upstream?.startsWith(`${remote}/`)) ??
    kept.find(({ remote }) => remote === 'origin') ??
    kept[0];
  if (!chosen) return undefined;
  const { remote } = chosen;
  return { remote, refspecs: kept.filter((each) => each.remote === remote).map(({ refspec }) => refspec) };
}

/** Git gives up a server that sends nothing for two minutes. */
export const SILENCE_ENVIRONMENT = { GIT_HTTP_LOW_SPEED_LIMIT: '1', GIT_HTTP_LOW_SPEED_TIME: '120' };

/**
 * Under this environment a fetch that nobody watches fails where it would wait for a password. It goes with the key that
 * the settings name for the folder; what only a repository says of that holds for what a person has started.
 */
export async function remoteFetchEnvironment(
  client: GitClient,
  options: { cwd: string; byPerson?: boolean },
): Promise<Record<string, string>> {
  const successExitCodes = new Set([0, 1]);
  const args = ['config', 'core.sshCommand'];
  const { stdout } = await client.exec(args, 'findSshCommand', { ...options, successExitCodes });
  return {
    ...SILENCE_ENVIRONMENT,
    GCM_INTERACTIVE: 'never',
    GIT_ASKPASS: '',
    GIT_TERMINAL_PROMPT: '0',
    SSH_ASKPASS: '',
    SSH_ASKPASS_REQUIRE: 'never',
    ...(process.env.GIT_SSH_COMMAND === undefined && {
      GIT_SSH_COMMAND: `${stdout.trim() || 'ssh'} -o BatchMode=yes`,
    }),
  };
}
