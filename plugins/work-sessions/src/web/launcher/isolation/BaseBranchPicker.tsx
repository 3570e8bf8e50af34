/*
 * Lets the person pick the branch a new worktree starts from, as a button that opens a searchable
 * branch menu. The component itself holds only whether the menu is open. The picked branch belongs
 * to the caller: it goes out through onSelect and comes back as selectedBase.
 */
import type { IsolationOptions } from '@vorn/plugin-work-sessions/contracts';
import { BranchMenu, Button, Popover, PopoverContent, PopoverTrigger } from '@vorn/ui';
import { ChevronDown, GitBranch } from 'lucide-react';
import { useState } from 'react';
import { capsuleButtonClass } from '../LauncherLocationCapsule';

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
  // What was picked wins over the default. With nothing picked and a default of 'main' the button
  // reads main; with neither, it falls back to 'Current branch'.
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
          {...{ branches, recentBranches }}
          defaultBranch={defaultBase}
          current={shown}
          onSelect={({ name }) => {
            onSelect(name);
            setOpen(false);
          }}
        />
      </PopoverContent>
    </Popover>
  );
}
