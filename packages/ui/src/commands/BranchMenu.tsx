/*
 * Lists branches in groups, narrows them by what is typed and reports the one chosen. Branches are
 * first grouped, then scored against the search, then handed as entries to VirtualCommand, which
 * draws the rows. Where the owner passes onCreate, a button below the list offers a new branch,
 * and Enter does the same once nothing is found.
 */
import { Check, Cloud, GitBranch, Plus } from 'lucide-react';
import { useMemo, useState } from 'react';
import { Button } from '../button/Button';
import { mergeClasses } from '../styling/mergeClasses';
import {
  type BranchChoices,
  groupBaseBranches,
  type ListedBranch,
  searchBranchGroups,
  splitRemoteBranch,
} from './branches';
import { scoreCommand } from './Command';
import { VirtualCommand, VirtualCommandInput, VirtualCommandList } from './VirtualCommand';

interface BranchMenuProps<Branch extends ListedBranch> extends BranchChoices<Branch> {
  /** The name of the branch that has the check mark. */
  current: string | null | undefined;
  /**
   * Rows then report no choice when selected, though the search goes on working.
   */
  disabled?: boolean;
  onSelect: (branch: Branch) => void;
  /** Offers to create a branch, too. Gets what was searched for. */
  onCreate?: (name: string) => void;
}

/** Branches to search and choose from, the likely ones first. */
export function BranchMenu<Branch extends ListedBranch>({
  branches,
  defaultBranch,
  recentBranches,
  current,
  disabled = false,
  onSelect,
  onCreate,
}: BranchMenuProps<Branch>) {
  const [search, setSearch] = useState('');
  // Kept apart from the search, so that typing only filters again. An owner that passes new arrays
  // with each render has them grouped each time.
  const groups = useMemo(
    () => groupBaseBranches({ branches, defaultBranch, recentBranches }),
    [branches, defaultBranch, recentBranches],
  );
  // An empty list has to mean that nothing was found, as isCreateNext goes by the number of
  // groups, not of branches.
  const found = useMemo(
    () =>
      searchBranchGroups(groups, search, scoreCommand).map((group) => ({
        heading: group.label,
        entries: group.branches.map((branch) => ({ id: branch.ref, branch })),
      })),
    [groups, search],
  );
  // Who types a new name and presses Enter wants a branch of that name.
  const isCreateNext = onCreate !== undefined && found.length === 0;
  return (
    <VirtualCommand
      label="Search branches"
      onKeyDown={(event) => {
        // While an input method is composing, Enter confirms the characters and must not create a
        // branch. Enter on the button is left to the button.
        const isText = event.target instanceof HTMLInputElement && !event.nativeEvent.isComposing;
        if (!isCreateNext || !isText || event.key !== 'Enter') return;
        event.preventDefault();
        // Typing ' fix-1 ' creates 'fix-1'. An empty field passes on an empty string, here as with
        // the button.
        onCreate(search.trim());
      }}
      groups={found}
      search={search}
      onSelect={({ branch }) => !disabled && onSelect(branch)}
      entryAttributes={({ branch }) => ({
        'data-checked': branch.name === current,
        'aria-disabled': disabled || undefined,
      })}
      renderEntry={({ branch }) => {
        // Used for remote branches only: the remote stands muted before the slash, and the name
        // follows. Local ones show their name as it is.
        const [remote, name] = splitRemoteBranch(branch);
        const isRemote = branch.kind === 'remote';
        return (
          <>
            {isRemote ? <Cloud /> : <GitBranch />}
            <span className="truncate">
              {isRemote && <span className="text-muted-foreground">{remote}/</span>}
              {isRemote ? name : branch.name}
            </span>
            {branch.name === current && <Check className="ml-auto" />}
          </>
        );
      }}
    >
      <VirtualCommandInput autoFocus value={search} onValueChange={setSearch} placeholder="Search branches" />
      <VirtualCommandList empty={branches.length === 0 ? 'No branches yet.' : 'No branches found.'} />
      {onCreate && (
        <div className="border-t border-border-subtle p-1">
          <Button
            variant="ghost"
            size="sm"
            className={mergeClasses(
              'w-full justify-start rounded-sm px-1.75 font-normal [&_svg]:text-muted-foreground',
              isCreateNext && 'bg-state-selected-strong',
            )}
            onClick={() => onCreate(search.trim())}
          >
            <Plus />
            Create branch
          </Button>
        </div>
      )}
    </VirtualCommand>
  );
}
