/*
 * Turns the state of the repository and branch queries into the text shown in place of the branch
 * list. The checks run from the broadest to the narrowest, and the first that applies wins.
 */
import { Spinner } from '@vorn/ui';
import type { BranchList } from '../../contracts';

const BranchNoteLoading = () => (
  <p role="status" className="flex items-center gap-2">
    <Spinner className="size-3.5" />
    Loading…
  </p>
);

const UnbornHeadNotice = () => (
  <div className="flex flex-col gap-2">
    <p className="font-medium text-foreground">No history found in this branch</p>
    <p>We can't complete this action. This can happen with a brand new repository that doesn't have any commits yet.</p>
    <p>If this isn't a new repository, git is likely in an unborn HEAD state.</p>
  </div>
);

interface BranchAnswers {
  directory: string;
  isChecking: boolean;
  typeFailed: boolean;
  isRegular: boolean;
  branchesPending: boolean;
  branchesFailed: boolean;
  data: BranchList | null | undefined;
}

/** Why there are no branches to choose from; null when there are. */
export function branchSelectorNote({
  directory,
  isChecking,
  typeFailed,
  isRegular,
  branchesPending,
  branchesFailed,
  data,
}: BranchAnswers) {
  if (!directory) return 'No workspace selected.';
  // Has to come before the two checks below: while the type is unknown `isRegular` is false, and
  // the note would claim that the folder is no repository.
  if (isChecking) return <BranchNoteLoading />;
  if (typeFailed) return 'Git is unavailable.';
  if (!isRegular) return 'Not a git repository.';
  if (branchesPending) return <BranchNoteLoading />;
  if (branchesFailed || !data) return 'Something went wrong!';
  // A current branch with no branches at all means that HEAD names a branch without a commit. If
  // both are absent the answer is null, and the caller shows its empty list.
  return data.branches.length === 0 && data.currentBranch !== undefined ? <UnbornHeadNotice /> : null;
}
