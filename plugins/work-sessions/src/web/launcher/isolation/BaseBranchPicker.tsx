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
} from '@vorn/ui';
import { ChevronDown, Cloud, GitBranch } from 'lucide-react';
import { useState } from 'react';
import { capsuleButtonClass } from '../LocationCapsule';
import { groupBaseBranches, splitRemoteBranch } from './isolationChoice';

interface BaseBranchPickerProps {
  options: IsolationOptions;
  value: string | undefined;
  disabled: boolean;
  onChange: (branch: string) => void;
}

/** From which branch a new worktree starts. */
export function BaseBranchPicker({ options, value, disabled, onChange }: BaseBranchPickerProps) {
  const [isOpen, setOpen] = useState(false);
  const shown = value ?? options.defaultBranch;
  return (
    <Popover open={isOpen} onOpenChange={setOpen}>
      <PopoverTrigger render={<Button variant="ghost" size="sm" disabled={disabled} className={capsuleButtonClass} />}>
        <GitBranch />
        <span className="truncate">{shown ?? 'Current branch'}</span>
        <ChevronDown className="size-3" />
      </PopoverTrigger>
      <PopoverContent align="start" className="w-72 p-0">
        <Command label="Search branches">
          <CommandInput placeholder="Search branches" />
          <CommandList>
            <CommandEmpty>{options.branches.length === 0 ? 'No branches yet.' : 'No branches found.'}</CommandEmpty>
            {groupBaseBranches(options).map(({ label, branches }) => (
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
                        onChange(branch.name);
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
            ))}
          </CommandList>
        </Command>
      </PopoverContent>
    </Popover>
  );
}
