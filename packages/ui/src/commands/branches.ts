export interface ListedBranch {
  name: string;
  kind: 'local' | 'remote';
  ref: string;
}

interface BranchGroup<Branch extends ListedBranch> {
  label: string;
  branches: readonly Branch[];
}

export interface BranchChoices<Branch extends ListedBranch> {
  branches: readonly Branch[];
  recentBranches: readonly string[];
  defaultBranch: string | null;
}

/** The branches that a person most likely wants, first. */
export function groupBaseBranches<Branch extends ListedBranch>({
  branches,
  defaultBranch,
  recentBranches,
}: BranchChoices<Branch>): BranchGroup<Branch>[] {
  const named = (name: string | null) => branches.filter((branch) => branch.name === name).slice(0, 1);
  const listed = new Set([defaultBranch, ...recentBranches]);
  const others = branches.filter(({ name }) => !listed.has(name));
  const groups = [
    { label: 'Default', branches: named(defaultBranch) },
    { label: 'Recent', branches: recentBranches.filter((name) => name !== defaultBranch).flatMap(named) },
    { label: 'Local', branches: others.filter(({ kind }) => kind === 'local') },
    { label: 'Remote', branches: others.filter(({ kind }) => kind === 'remote') },
  ];
  return groups.filter((group) => group.branches.length > 0);
}

/** Below this some of the letters stand in the middle of words, as those of "test" in "feature/settings". */
const SCATTERED = 0.2;

/**
 * Of each group what the search finds, the best first. The score is 0 for what does not match. Enter must not switch to a
 * branch that nobody named: the one of exactly that name is the first of all, the beginnings of words count only where no
 * name has the letters in one piece, and letters that are scattered over a name never do.
 */
export function searchBranchGroups<Branch extends ListedBranch>(
  groups: readonly BranchGroup<Branch>[],
  search: string,
  score: (name: string, search: string) => number,
): readonly BranchGroup<Branch>[] {
  const wanted = search.trim();
  if (wanted === '') return groups;
  const isNamed = ({ name }: Branch) => name.toLowerCase().includes(wanted.toLowerCase());
  const isAnyNamed = groups.some(({ branches }) => branches.some(isNamed));
  const isMeant = (branch: Branch) => {
    const name = branch.kind === 'remote' ? splitRemoteBranch(branch)[1] : branch.name;
    return name.toLowerCase() === wanted.toLowerCase();
  };
  const results = groups.flatMap(({ label, branches }) => {
    const found = branches
      .filter((branch) => !isAnyNamed || isNamed(branch))
      .map((branch) => ({ branch, rank: score(branch.name, wanted) }))
      .filter(({ branch, rank }) => rank > SCATTERED || isNamed(branch))
      .sort((one, other) => other.rank - one.rank);
    return found.length > 0 ? [{ label, branches: found.map(({ branch }) => branch) }] : [];
  });
  const meant = results.find(({ branches }) => branches.some(isMeant));
  return meant ? [meant, ...results.filter((group) => group !== meant)] : results;
}

/** `origin/feature/x` is `feature/x` at `origin`. */
export function splitRemoteBranch({ ref, name }: Pick<ListedBranch, 'ref' | 'name'>): [remote: string, branch: string] {
  const full = ref.startsWith('refs/remotes/') ? ref.slice('refs/remotes/'.length) : name;
  const slash = full.indexOf('/');
  return slash < 0 ? [full, full] : [full.slice(0, slash), full.slice(slash + 1)];
}
