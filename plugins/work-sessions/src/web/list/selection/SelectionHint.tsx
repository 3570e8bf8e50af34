import {
  Button,
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuTrigger,
  Kbd,
  Tooltip,
  TooltipContent,
  TooltipTrigger,
} from '@vorn/ui';
import { Ellipsis } from 'lucide-react';
import type { ReactNode } from 'react';

/** Says below the list that rows are selected, and what to do with them. */
export const SelectionHint = ({ count, children }: { count: number; children: ReactNode }) => (
  <div className="mx-2 mt-1 flex h-7.5 flex-none items-center gap-1 pl-2.5 text-xs text-muted-foreground">
    <span className="min-w-0 flex-1 truncate">
      {count} selected · <Kbd>Esc</Kbd> to clear
    </span>
    <DropdownMenu>
      <Tooltip>
        <TooltipTrigger
          render={
            <DropdownMenuTrigger render={<Button variant="ghost" size="icon-xs" aria-label="Selection actions" />} />
          }
        >
          <Ellipsis />
        </TooltipTrigger>
        <TooltipContent>More</TooltipContent>
      </Tooltip>
      <DropdownMenuContent side="top" align="end">
        {children}
      </DropdownMenuContent>
    </DropdownMenu>
  </div>
);
