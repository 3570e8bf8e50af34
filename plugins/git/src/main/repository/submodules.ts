import { existsSync } from 'node:fs';
import { join } from 'node:path';
import type { GitClient, GitStatus } from '@vorn/git-client';
import { readText } from '@vorn/kernel/files';
import { countLooseCommits } from './refuseToLeave';
import { findUnderWay } from './underWay';

/** The submodules that stand at another commit than the one that is staged for them. */
const listMoved = (status: GitStatus | null): string[] =>
  (status?.workingDirectory.files ?? []).flatMap((file) =>
    file.status.kind !== 'Conflicted' && file.status.submoduleStatus?.commitChanged ? file.path : [],
  );

export async function findTop(client: GitClient, cwd: string): Promise<string> {
  const type = await client.repositoryType(cwd);
  return type.kind === 'regular' ? type.topLevelWorkingDirectory : cwd;
}

async function filter(paths: readonly string[], test: (path: string) => Promise<boolean>): Promise<string[]> {
  const passes = await Promise.all(paths.map(test));
  return paths.filter((_, index) => passes[index]);
}

/** What the log says of how a submodule came to where it stands. Where none is kept, nobody can tell. */
async function readLastMove(client: GitClient, folder: string, format: string): Promise<string> {
  const find = ['log', '-g', '-1', `--format=${format}`, '--date=unix', 'HEAD'];
  const successExitCodes = new Set([0, 128]);
  return (await client.exec(find, 'findLastMove', { cwd: folder, successExitCodes })).stdout;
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
  const top = await findTop(client, cwd);
  return filter(moved, async (path) => {
    const folder = join(top, path);
    const [time] = /\d+/.exec(await readLastMove(client, folder, '%gd')) ?? [];
    if (!time) return false;
    const before = `HEAD@{${Number(time) - 1}}`;
    const compare = ['diff', '--quiet', '--ignore-submodules=dirty', now, before, '--', folder];
    const successExitCodes = new Set([0, 1, 128]);
    return (await client.exec(compare, 'findNewVersion', { cwd: top, successExitCodes })).exitCode === 1;
  });
}

/** Finds the folders of submodules that the branch does not have, or has no longer: git leaves them where they are. */
export async function findLeftOver(client: GitClient, cwd: string, status: GitStatus | null): Promise<string[]> {
  const repositories = (status?.workingDirectory.files ?? []).flatMap(({ path }) => (path.endsWith('/') ? path : []));
  if (repositories.length === 0) return [];
  const top = await findTop(client, cwd);
  return filter(repositories, async (path) => /^gitdir: .*\/modules\//.test(await readText(join(top, path, '.git'))));
}

/** Submodules, and the folder whose commits say where they are to stand. */
interface Followers {
  top: string;
  paths: string[];
}

/**
 * Does what moves the folders to other commits, and answers which of their submodules are to come along: git has left them
 * where they were, and nobody had moved them. Where somebody works on a branch of their own, they would leave it unseen.
 */
export async function findFollowers(
  client: GitClient,
  folders: readonly string[],
  work: () => Promise<void>,
): Promise<Followers[]> {
  const look = async (top: string) => {
    // In a large folder this takes long, and most have none.
    if (!existsSync(join(top, '.gitmodules'))) return [];
    return listMoved(await client.status({ cwd: top, includeUntracked: false, includeSubmoduleFiles: false }));
  };
  const before = await Promise.all(folders.map(look));
  await work();
  const followers = folders.map(async (top, index) => {
    const left = (await look(top)).filter((path) => !before[index]!.includes(path));
    const paths = await filter(left, async (path) => {
      const folder = join(top, path);
      if ((await client.symbolicRef('HEAD', { cwd: folder })) !== null) return false;
      // What "git submodule update" brought may be on no branch here either, as where only the newest commits are here.
      const isBrought = (await readLastMove(client, folder, '%gs')).startsWith('checkout:');
      return isBrought || (await countLooseCommits(client, folder)) === 0;
    });
    return paths.length > 0 ? [{ top, paths }] : [];
  });
  return (await Promise.all(followers)).flat();
}
