import { useQuery } from '@tanstack/react-query';
import { useDomainObject } from '@vorn/kernel/react';
import type { NewWorkSessionOptionProps } from '@vorn/plugin-work-sessions/contracts';
import { repositoryObject } from '../../contracts';
import { repositoryTypeQuery } from '../queries/gitQueries';
import { InitializeGitButton } from './InitializeGitButton';

/** Offers to make a workspace's folder a repository, which sessions in worktrees need. */
export function NewSessionInitOption({ directory, disabled, onChanged }: NewWorkSessionOptionProps) {
  const { data: type, isLoading } = useQuery(repositoryTypeQuery(useDomainObject(repositoryObject), directory));
  // The New Session page shows its first picture with the button in it.
  if (isLoading) return <span data-awaited />;
  if (type?.kind !== 'missing') return null;
  return (
    <InitializeGitButton
      directory={directory}
      qaId="git-init-new-session-button"
      disabled={disabled}
      onInitialized={onChanged}
      className="rounded-full"
    />
  );
}
