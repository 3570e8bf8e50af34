import type { GitClient } from '@vorn/git-client';

/** Whether two folders lie in two repositories with the same first commit, as when one is a copy of the other. */
export async function isSameProject(client: GitClient, one: string, other: string): Promise<boolean> {
  const describe = async (cwd: string) => {
    const options = { cwd, successExitCodes: new Set([0, 128]) };
    const { stdout } = await client.exec(['rev-list', '--max-parents=0', 'HEAD'], 'findFirstCommit', options);
    return stdout === '' ? undefined : { commits: stdout, repository: await client.gitCommonDir({ cwd }) };
  };
  // Where there is no git, nobody can tell.
  const [first, second] = await Promise.all([one, other].map((folder) => describe(folder).catch(() => undefined)));
  return first !== undefined && first.commits === second?.commits && first.repository !== second.repository;
}
