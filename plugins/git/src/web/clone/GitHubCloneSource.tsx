/*
 * Leads through two steps: choosing a repository, then naming the folder it is cloned into. The
 * chosen repository is the only state, and decides which step shows.
 */
import { useDomainObject } from '@vorn/kernel/react';
import type { WorkspaceSourceProps } from '@vorn/plugin-work-sessions/contracts';
import { BookMarked, Lock } from 'lucide-react';
import { useState } from 'react';
import { cloneObject, type GitHubRepository } from '../../contracts';
import { GitHubRepositoryPicker } from './GitHubRepositoryPicker';
import { useCloneWorkspace } from './useCloneWorkspace';

/** Begins a workspace with a clone of one of the person's repositories on GitHub. */
export function GitHubCloneSource({ NewFolderForm, children: present }: WorkspaceSourceProps) {
  // Hooks have to run in both steps, so this stands above the early return.
  const clone = useCloneWorkspace(useDomainObject(cloneObject));
  const [chosen, setChosen] = useState<GitHubRepository | null>(null);
  if (!chosen) {
    // `present` is called as a function, and its result is what the first step renders.
    return present({
      description: 'Choose a repository to clone.',
      body: <GitHubRepositoryPicker onChoose={setChosen} />,
    });
  }
  const { nameWithOwner, name, isPrivate } = chosen;
  return (
    <NewFolderForm
      description="Name the workspace and choose where to clone it."
      choice={{
        label: nameWithOwner,
        icon: isPrivate ? Lock : BookMarked,
        changeLabel: 'Choose another repository',
        // Clearing the choice leads back to the picker, which mounts anew with an empty search.
        onChange: () => setChosen(null),
      }}
      suggestedName={name}
      pendingLabel="Cloning…"
      errorTitle="Couldn't clone the repository"
      {...clone({ kind: 'github', repository: nameWithOwner })}
    />
  );
}
