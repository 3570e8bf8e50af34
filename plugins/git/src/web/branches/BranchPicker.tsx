import { BranchMenu, Button, Popover, PopoverContent, PopoverTrigger, Spinner } from '@vorn/ui';
import { ChevronDown, GitBranch } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import type { BranchList, BranchRecord } from '../../contracts';

interface BranchPickerProps {
  label: string;
  isLoading: boolean;
  isTriggerDisabled: boolean;
  className?: string;
  /** Stands in place of the list, and says why there is none. */
  note: ReactNode;
  list: BranchList | undefined;
  disabled: boolean;
  onSelect: (branch: BranchRecord) => void;
  /** Gets what was searched for. */
  onCreate: (name: string) => void;
}

/** Names the branch of a folder, and opens the list of those that it can switch to. */
export function BranchPicker({
  label,
  isLoading,
  isTriggerDisabled,
  className,
  note,
  list,
  disabled,
  onSelect,
  onCreate,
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
            // The New Session page shows its first picture with the name in it.
            data-awaited={isLoading || undefined}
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
          <BranchMenu
            branches={list.branches}
            defaultBranch={list.defaultBranch ?? null}
            recentBranches={list.recentBranches}
            current={list.currentBranch}
            disabled={disabled}
            onSelect={closing(onSelect)}
            onCreate={closing(onCreate)}
          />
        )}
      </PopoverContent>
    </Popover>
  );
}
