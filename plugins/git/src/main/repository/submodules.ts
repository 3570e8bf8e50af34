import { join } from 'node:path';
import type { GitClient, GitStatus } from '@vorn/git-client';
import { countLooseCommits } from './refuseToLeave';
import { findUnderWay } from './underWay';

/** The submodules that stand at another commit than the one that is staged for them. */
const listMoved = (status: GitStatus | null): string[] =>
  (status?.workingDirectory.files ?? []).flatMap((file) =>
    file.status.kind !== 'Conflicted' && file.status.submoduleStatus?.commitChanged ? file.path : [],
  );

type Test = (folder: string, top: string) => Promise<boolean>;

async function filterSubmodules(client: GitClient, cwd: string, paths: readonly string[], test: Test) {
  if (paths.length === 0) return [];
  const type = await client.repositoryType(cwd);
  const top = type.kind === 'regular' ? type.topLevelWorkingDirectory : cwd;
  const passes = await Promise.all(paths.map((path) => test(join(top, path), top)));
  return paths.filter((_, index) => passes[index]);
}

/**
 * Finds the submodules that nobody has moved since they got another version, as by a pull, a merge or another branch. Git
 * leaves them where they were and takes that for a change, and whoever commits it takes back what others have done.
 */
export async function findLeftBehind(client: GitClient, cwd: string, status: GitStatus | null): Promise<string[]> {
  const moved = listMoved(status);
  if (moved.length === 0) return [];
  // What a merge brings is only staged. Else that is what the person has staged, such as a submodule that they have added.
  const now = (await findUnderWay(client, cwd)) ? '--cached' : 'HEAD';
  return filterSubmodules(client, cwd, moved, async (folder, top) => {
    // Where no log of the moves is kept, nobody can tell.
    const successExitCodes = new Set([0, 1, 128]);
    const find = ['log', '-g', '-1', '--format=%gd', '--date=unix', 'HEAD'];
    const { stdout } = await client.exec(find, 'findLastMove', { cwd: folder, successExitCodes });
    const [time] = /\d+/.exec(stdout) ?? [];
    if (!time) return false;
    const before = `HEAD@{${Number(time) - 1}}`;
    const compare = ['diff', '--quiet', '--ignore-submodules=dirty', now, before, '--', folder];
    return (await client.exec(compare, 'findNewVersion', { cwd: top, successExitCodes })).exitCode === 1;
  });
}

/**
 * Does what moves the folder to another commit, and answers which submodules are to come along: git has left them where
 * they were, and nobody had moved them. Where somebody works on a branch of their own, they would leave it unseen.
 */
export async function findFollowers(client: GitClient, cwd: string, work: () => Promise<void>): Promise<string[]> {
  const look = async () =>
    listMoved(await client.status({ cwd, includeUntracked: false, includeSubmoduleFiles: false }));
  const before = await look();
  await work();
  const left = (await look()).filter((path) => !before.includes(path));
  return filterSubmodules(client, cwd, left, async (folder) => {
    const isOnBranch = (await client.symbolicRef('HEAD', { cwd: folder })) !== null;
    return !isOnBranch && (await countLooseCommits(client, folder)) === 0;
  });
}
