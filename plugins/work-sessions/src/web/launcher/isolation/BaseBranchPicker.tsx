import type { IsolationOptions } from '@vorn/plugin-work-sessions/contracts';
import {
  Button,
  Command,
  CommandEmpty,
  CommandGroup,
  CommandInput,
  CommandItem,
  CommandList,
  Popover,
  PopoverContent,
  PopoverTrigger,
  scoreCommand,
} from '@vorn/ui';
import { ChevronDown, Cloud, GitBranch } from 'lucide-react';
import { useState } from 'react';
import { capsuleButtonClass } from '../LauncherLocationCapsule';
import { groupBaseBranches, splitRemoteBranch } from './isolationChoice';

interface BaseBranchPickerProps extends Pick<IsolationOptions, 'branches' | 'recentBranches'> {
  selectedBase: string | undefined;
  defaultBase: string | null;
  disabled: boolean;
  onSelect: (branch: string) => void;
}

/** By the name alone: what an entry stands for holds words that nobody reads. */
const matchBranch = (_ref: string, search: string, [name = '']: string[] = []) => scoreCommand(name, search);

/** From which branch a new worktree starts. */
export function BaseBranchPicker({
  branches: all,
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
        <Command label="Search branches" filter={matchBranch}>
          <CommandInput placeholder="Search branches" />
          <CommandList>
            <CommandEmpty>{all.length === 0 ? 'No branches yet.' : 'No branches found.'}</CommandEmpty>
            {groupBaseBranches({ branches: all, defaultBranch: defaultBase, recentBranches }).map(
              ({ label, branches }) => (
                <CommandGroup key={label} heading={label}>
                  {branches.map((branch) => {
                    const [remote, name] = splitRemoteBranch(branch);
                    return (
                      <CommandItem
                        key={branch.ref}
                        value={branch.ref}
                        keywords={[branch.name]}
                        data-checked={branch.name === shown}
                        onSelect={() => {
                          onSelect(branch.name);
                          setOpen(false);
                        }}
                      >
                        {branch.kind === 'remote' ? <Cloud /> : <GitBranch />}
                        <span className="truncate">
                          {branch.kind === 'remote' && <span className="text-muted-foreground">{remote}/</span>}
                          {branch.kind === 'remote' ? name : branch.name}
                        </span>
                      </CommandItem>
                    );
                  })}
                </CommandGroup>
              ),
            )}
          </CommandList>
        </Command>
      </PopoverContent>
    </Popover>
  );
}
