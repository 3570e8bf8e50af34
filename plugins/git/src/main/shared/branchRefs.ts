import type { GitClient } from '@vorn/git-client';

export const possibleRefs = (branch: string): string[] => [`refs/heads/${branch}`, `refs/remotes/${branch}`];

/** The first of the refs that is there. */
export async function findRef(client: GitClient, cwd: string, refs: string[]): Promise<string | undefined> {
  const found = await client.branches({ cwd, prefixes: refs });
  return refs.find((wanted) => found?.some(({ ref }) => ref === wanted));
}

/** What git is to be told in place of a branch's name: where a tag has the same one, it would take the tag. */
export const toRef = async (client: GitClient, cwd: string, branch: string): Promise<string> =>
  (await findRef(client, cwd, possibleRefs(branch))) ?? branch;

export const shortNameOf = (ref: string): string => ref.replace(/^refs\/(heads|remotes)\//, '');
