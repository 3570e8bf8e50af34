import { Check, Cloud, GitBranch } from 'lucide-react';
import { type ReactNode, useMemo, useState } from 'react';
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
  disabled?: boolean;
  onSelect: (branch: Branch) => void;
  /** What stands below the list. Gets what was searched for. */
  footer?: (search: string) => ReactNode;
}

/** Branches to search and choose from, the likely ones first. */
export function BranchMenu<Branch extends ListedBranch>({
  branches,
  defaultBranch,
  recentBranches,
  current,
  disabled = false,
  onSelect,
  footer,
}: BranchMenuProps<Branch>) {
  const [search, setSearch] = useState('');
  const groups = useMemo(
    () => groupBaseBranches({ branches, defaultBranch, recentBranches }),
    [branches, defaultBranch, recentBranches],
  );
  const found = useMemo(
    () =>
      searchBranchGroups(groups, search, scoreCommand).map((group) => ({
        heading: group.label,
        entries: group.branches.map((branch) => ({ id: branch.ref, branch })),
      })),
    [groups, search],
  );
  return (
    <VirtualCommand
      label="Search branches"
      groups={found}
      search={search}
      onSelect={({ branch }) => !disabled && onSelect(branch)}
      entryAttributes={({ branch }) => ({
        'data-checked': branch.name === current,
        'aria-disabled': disabled || undefined,
      })}
      renderEntry={({ branch }) => {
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
      {footer?.(search.trim())}
    </VirtualCommand>
  );
}
