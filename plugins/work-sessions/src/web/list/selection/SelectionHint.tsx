import { DropdownMenu, DropdownMenuContent, Kbd } from '@vorn/ui';
import type { ReactNode } from 'react';
import { SessionMoreButton } from '../actions/SessionMoreButton';

/** Says below the list that rows are selected, and what to do with them. */
export const SelectionHint = ({ count, children }: { count: number; children: ReactNode }) => (
  <div className="mx-2 mt-1 flex h-7.5 flex-none items-center gap-1 pl-2.5 text-xs text-muted-foreground">
    <span className="min-w-0 flex-1 truncate">
      {count} selected · <Kbd>Esc</Kbd> to clear
    </span>
    <DropdownMenu>
      <SessionMoreButton label="Selection actions" />
      <DropdownMenuContent side="top" align="end">
        {children}
      </DropdownMenuContent>
    </DropdownMenu>
  </div>
);
