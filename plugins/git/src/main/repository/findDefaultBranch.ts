export interface BranchChoice {
  name: string;
  kind: 'local' | 'remote';
  upstream: string | null;
}

/** The branch that others start from: the local branch that tracks origin's main one wins over one of its name. */
export function findDefaultBranch(
  branches: readonly BranchChoice[],
  originHead: string | null,
  configured: string | null,
): string | undefined {
  const expected = originHead ?? configured ?? 'main';
  const remoteDefault = originHead && `origin/${originHead}`;
  const local = branches.filter(({ kind }) => kind === 'local');
  const tracking = remoteDefault ? local.filter(({ upstream }) => upstream === remoteDefault) : [];
  const isExpected = ({ name }: BranchChoice) => name === expected;
  const found =
    tracking.find(isExpected) ??
    tracking[0] ??
    local.find(isExpected) ??
    branches.find(({ kind, name }) => kind === 'remote' && name === remoteDefault);
  return found?.name;
}
