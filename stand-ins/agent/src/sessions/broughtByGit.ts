import { join, resolve } from 'node:path';
import type { GitPlace } from '@vorn/agent-client';
import { readText } from '@vorn/kernel/files';
import { git } from '../git';

/** What git has written down here, be it new or a copy of what others had committed. */
type LocalCommits = ReadonlyMap<string, { parents: readonly string[]; isCopy: boolean }>;

/** Where the repository of a folder stands. */
export async function gitPlaceOf(repository: string): Promise<GitPlace> {
  const paths = ['--git-path', 'MERGE_HEAD', '--git-path', 'CHERRY_PICK_HEAD'];
  // Before the first commit it tells the paths alone.
  const names = ['rev-parse', '--revs-only', ...paths, 'HEAD', '--symbolic-full-name', 'HEAD'];
  const answer = await git(names, repository, { isGuarded: false }).catch(() => '');
  const [merged = '', picked = '', head, branch] = answer.split('\n');
  const texts = await Promise.all([merged, picked].map((path) => readText(resolve(repository, path))));
  const joining = texts.map((text) => /^[0-9a-f]{40,}/.exec(text)?.[0]).find(Boolean);
  return { ...(head && { head }), ...(branch && branch !== 'HEAD' && { branch }), ...(joining && { joining }) };
}

/** The commits that were made in this folder since then. */
export async function localCommits(repository: string, since: number): Promise<LocalCommits> {
  const fields = ['%gd', '%ct', '%H', '%P', '%an %ae %at', '%gs'];
  const format = `--format=${fields.join('%x00')}`;
  const command = ['log', '--walk-reflogs', '--no-show-signature', '--date=unix', format, 'HEAD'];
  const list = await git(command, repository).catch(() => '');
  if (list === '') return ownCommits(repository, since);
  const entries = list.split('\n').flatMap((line) => {
    const [selector = '', made, commit = '', parents = '', author = '', action = ''] = line.split('\0');
    const time = /\d+(?=\}$)/.exec(selector)?.[0];
    // Any other commit was there before git went to it.
    if (!time || time !== made || Number(time) < Math.floor(since / 1000)) return [];
    const isNew = /^(commit( \((initial|merge)\))?|revert): /.test(action) || parents.includes(' ');
    return [
      {
        commit,
        parents: parents.split(' ').filter(Boolean),
        author,
        isNew,
        isAmended: action.startsWith('commit (amend): '),
      },
    ];
  });
  // A rebase makes each commit anew, and leaves its author and the time.
  const authors = new Set(entries.flatMap(({ isNew, author }) => (isNew ? [author] : [])));
  return new Map(
    entries.map(({ commit, parents, author, isAmended }) => [
      commit,
      { parents, isCopy: !isAmended && !authors.has(author) },
    ]),
  );
}

/** Git may keep no log of what was committed here, or forget it. Then those that bear the person's name count. */
async function ownCommits(repository: string, since: number): Promise<LocalCommits> {
  const seconds = Math.floor(since / 1000);
  const person = await git(['var', 'GIT_COMMITTER_IDENT'], repository).catch(() => '');
  const email = /<.+>/.exec(person)?.[0];
  const command = ['log', '--no-show-signature', `--since=@${seconds}`, '--format=%H%x00%P%x00<%ce>%x00<%ae>%x00%at'];
  const list = await git(command, repository).catch(() => '');
  const entries = list.split('\n').flatMap((line) => {
    const [commit = '', parents = '', committer, author, written] = line.split('\0');
    if (!email || committer !== email) return [];
    const isCopy = author !== email || Number(written) < seconds;
    return [[commit, { parents: parents.split(' ').filter(Boolean), isCopy }] as const];
  });
  return new Map(entries);
}

/** The local commits that have led to a place, and the newest of all others. */
function historyOf({ head, joining }: GitPlace, local: LocalCommits): Set<string> {
  const found = new Set([head, joining].filter((commit) => commit !== undefined));
  // What is added meanwhile gets its turn, too.
  for (const commit of found) for (const parent of local.get(commit)?.parents ?? []) found.add(parent);
  return found;
}

/** Two histories may have nothing in common. */
async function commonBase(repository: string, one: string, other: string | undefined): Promise<string> {
  const answer = other ? await git(['merge-base', one, other], repository).catch(() => '') : '';
  return answer.trim();
}

/**
 * The files that git has changed on its way between two places because others had, be it that their work came or that it
 * went.
 */
export async function filesBroughtByGit(
  repository: string,
  { before, after }: { before: GitPlace; after: GitPlace },
  local: LocalCommits,
): Promise<Set<string>> {
  const [past, present] = [historyOf(before, local), historyOf(after, local)];
  const come = [...present].filter((commit) => !past.has(commit)).map((commit) => [commit, before.head] as const);
  const gone = [...past].filter((commit) => !present.has(commit)).map((commit) => [commit, after.head] as const);
  // On the same branch they went by a reset, which can be taken back.
  const isElsewhere = !after.branch || after.branch !== before.branch || before.joining !== after.joining;
  const files = new Set<string>();
  for (const [commit, other] of isElsewhere ? [...come, ...gone] : come) {
    const known = local.get(commit);
    if (known && !known.isCopy) continue;
    const base = known ? known.parents[0] : await commonBase(repository, commit, other);
    const list = base ? ['diff-tree', '-r', '--no-renames', base, commit] : ['ls-tree', '-r', commit];
    for (const file of (await git([...list, '--name-only', '-z'], repository)).split('\0')) {
      if (file) files.add(join(repository, file));
    }
  }
  return files;
}

/** The files that are not as the last commit has them. */
export async function filesNotCommitted(repository: string): Promise<Set<string>> {
  const list = await git(['diff', '--no-ext-diff', '--no-renames', '--name-only', '-z', 'HEAD'], repository).catch(
    () => '',
  );
  return new Set(list.split('\0').flatMap((file) => (file ? [join(repository, file)] : [])));
}
