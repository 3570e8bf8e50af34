import { groupBaseBranches, searchBranchGroups, splitRemoteBranch } from '@vorn/plugin-work-sessions/contracts';
import {
  Button,
  Popover,
  PopoverContent,
  PopoverTrigger,
  scoreCommand,
  Spinner,
  VirtualCommand,
  VirtualCommandInput,
  VirtualCommandList,
} from '@vorn/ui';
import { Check, ChevronDown, Cloud, GitBranch, Plus } from 'lucide-react';
import { type ReactNode, useMemo, useState } from 'react';
import type { BranchList, BranchRecord } from '../../contracts';

interface BranchMenuProps {
  list: BranchList;
  disabled: boolean;
  onSelect: (branch: BranchRecord) => void;
  /** Gets what was searched for. */
  onCreate: (name: string) => void;
}

function BranchMenu({ list, disabled, onSelect, onCreate }: BranchMenuProps) {
  const [search, setSearch] = useState('');
  const { branches, defaultBranch = null, recentBranches, currentBranch } = list;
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
        'data-checked': branch.name === currentBranch,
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
            {branch.name === currentBranch && <Check className="ml-auto" />}
          </>
        );
      }}
    >
      <VirtualCommandInput autoFocus value={search} onValueChange={setSearch} placeholder="Search branches" />
      <VirtualCommandList empty={branches.length === 0 ? 'No branches yet.' : 'No branches found.'} />
      <div className="border-t border-border-subtle p-1">
        <Button
          variant="ghost"
          size="sm"
          className="w-full justify-start font-normal"
          onClick={() => onCreate(search.trim())}
        >
          <Plus />
          Create branch
        </Button>
      </div>
    </VirtualCommand>
  );
}

interface BranchPickerProps extends Omit<BranchMenuProps, 'list'> {
  label: string;
  isLoading: boolean;
  isTriggerDisabled: boolean;
  className?: string;
  /** Stands in place of the list, and says why there is none. */
  note: ReactNode;
  list: BranchList | undefined;
}

/** Names the branch of a folder, and opens the list of those that it can switch to. */
export function BranchPicker({
  label,
  isLoading,
  isTriggerDisabled,
  className,
  note,
  list,
  onSelect,
  onCreate,
  ...menu
}: BranchPickerProps) {
  const [isOpen, setOpen] = useState(false);
  const closing =
    <Value,>(act: (value: Value) => void) =>
    (value: Value) => {
      setOpen(false);
      act(value);
    };
  return (
    <Popover open={isOpen} onOpenChange={setOpen}>
      <PopoverTrigger
        render={
          <Button
            variant="ghost"
            size="sm"
            aria-label={`Branch ${label}`}
            disabled={isTriggerDisabled}
            className={className}
          />
        }
      >
        {isLoading ? <Spinner className="size-3.5" /> : <GitBranch />}
        <span className={isLoading ? 'truncate text-muted-foreground' : 'truncate'}>{label}</span>
        <ChevronDown className="size-3" />
      </PopoverTrigger>
      <PopoverContent aria-label="Branch" align="start" className="w-72 p-0">
        {note || !list ? (
          <div className="p-3 text-sm text-muted-foreground">{note}</div>
        ) : (
          <BranchMenu list={list} {...menu} onSelect={closing(onSelect)} onCreate={closing(onCreate)} />
        )}
      </PopoverContent>
    </Popover>
  );
}
