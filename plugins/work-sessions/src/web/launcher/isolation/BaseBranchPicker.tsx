import {
  groupBaseBranches,
  type IsolationOptions,
  searchBranchGroups,
  splitRemoteBranch,
} from '@vorn/plugin-work-sessions/contracts';
import {
  Button,
  Popover,
  PopoverContent,
  PopoverTrigger,
  scoreCommand,
  VirtualCommand,
  VirtualCommandInput,
  VirtualCommandList,
} from '@vorn/ui';
import { Check, ChevronDown, Cloud, GitBranch } from 'lucide-react';
import { useMemo, useState } from 'react';
import { capsuleButtonClass } from '../LauncherLocationCapsule';

interface BranchMenuProps extends Pick<IsolationOptions, 'branches' | 'defaultBranch' | 'recentBranches'> {
  shown: string | null;
  onSelect: (branch: string) => void;
}

function BranchMenu({ branches, defaultBranch, recentBranches, shown, onSelect }: BranchMenuProps) {
  const [search, setSearch] = useState('');
  const groups = useMemo(
    () => groupBaseBranches({ branches, defaultBranch, recentBranches }),
    [branches, defaultBranch, recentBranches],
  );
  const found = useMemo(
    () =>
      searchBranchGroups(groups, search, scoreCommand).map((group) => ({
        heading: group.label,
        entries: group.branches.map((branch) => ({ ...branch, id: branch.ref })),
      })),
    [groups, search],
  );
  return (
    <VirtualCommand
      label="Search branches"
      groups={found}
      search={search}
      onSelect={({ name }) => onSelect(name)}
      entryAttributes={({ name }) => ({ 'data-checked': name === shown })}
      renderEntry={(branch) => {
        const [remote, name] = splitRemoteBranch(branch);
        const isRemote = branch.kind === 'remote';
        return (
          <>
            {isRemote ? <Cloud /> : <GitBranch />}
            <span className="truncate">
              {isRemote && <span className="text-muted-foreground">{remote}/</span>}
              {isRemote ? name : branch.name}
            </span>
            {branch.name === shown && <Check className="ml-auto" />}
          </>
        );
      }}
    >
      <VirtualCommandInput autoFocus value={search} onValueChange={setSearch} placeholder="Search branches" />
      <VirtualCommandList empty={branches.length === 0 ? 'No branches yet.' : 'No branches found.'} />
    </VirtualCommand>
  );
}

interface BaseBranchPickerProps extends Pick<IsolationOptions, 'branches' | 'recentBranches'> {
  selectedBase: string | undefined;
  defaultBase: string | null;
  disabled: boolean;
  onSelect: (branch: string) => void;
}

/** From which branch a new worktree starts. */
export function BaseBranchPicker({
  branches,
  recentBranches,
  selectedBase,
  defaultBase,
  disabled,
  onSelect,
}: BaseBranchPickerProps) {
  const [isOpen, setOpen] = useState(false);
  const shown = selectedBase ?? defaultBase;
  return (
    <Popover open={isOpen} onOpenChange={setOpen}>
      <PopoverTrigger render={<Button variant="ghost" size="sm" disabled={disabled} className={capsuleButtonClass} />}>
        <GitBranch />
        <span className="truncate">{shown ?? 'Current branch'}</span>
        <ChevronDown className="size-3" />
      </PopoverTrigger>
      <PopoverContent aria-label="Base branch" align="start" className="w-72 p-0">
        <BranchMenu
          {...{ branches, recentBranches, shown }}
          defaultBranch={defaultBase}
          onSelect={(branch) => {
            onSelect(branch);
            setOpen(false);
          }}
        />
      </PopoverContent>
    </Popover>
  );
}
