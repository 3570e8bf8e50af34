/*
 * Shows the branch of a folder as plain text, or a button that makes the folder a repository when
 * it is in none. Two queries feed it in turn: the repository type decides whether the branch list
 * is asked for at all, and the hook folds both answers into the one state that the component
 * draws.
 */
import { useQuery } from '@tanstack/react-query';
import { useDomainObject } from '@vorn/kernel/react';
import { GitBranch } from 'lucide-react';
import { repositoryObject } from '../../contracts';
import { branchesQuery, repositoryTypeQuery } from '../queries/gitQueries';
import { InitializeGitButton } from './InitializeGitButton';

/** The folder's branch, `missing` for one that is in no repository, null when there is nothing to say. */
function useBranchLabelState(directory: string): { branch: string } | 'missing' | null {
  const repository = useDomainObject(repositoryObject);
  const { data: type } = useQuery(repositoryTypeQuery(repository, directory));
  // The own `enabled` comes after the spread so that it wins over one from the shared query.
  // Branches are asked for only once the folder is known to be a regular repository.
  const { data: list } = useQuery({
    ...branchesQuery(repository, directory),
    enabled: repository !== undefined && type?.kind === 'regular',
  });
  if (type?.kind === 'missing') return 'missing';
  // A list that is still loading or failed without data gives null, so nothing is drawn. A list
  // without a current branch reads as a detached HEAD.
  return type?.kind === 'regular' && list ? { branch: list.currentBranch ?? 'Detached HEAD' } : null;
}

export function BranchLabel({ directory }: { directory: string }) {
  const state = useBranchLabelState(directory);
  if (state === null) return null;
  if (state === 'missing') {
    return (
      <InitializeGitButton
        directory={directory}
        qaId="git-init-thread-button"
        className="text-xs font-normal text-muted-foreground"
      />
    );
  }
  return (
    <span
      aria-label={`Branch ${state.branch}`}
      title={state.branch}
      data-qa-id="git-branch-label"
      className="flex min-w-0 items-center gap-1.5 px-2 text-xs text-muted-foreground"
    >
      <GitBranch className="flex-none" />
      <span className="truncate @max-[21em]:hidden">{state.branch}</span>
    </span>
  );
}
