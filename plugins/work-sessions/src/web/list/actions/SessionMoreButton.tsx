import { Button, DropdownMenuTrigger, Tooltip, TooltipContent, TooltipTrigger } from '@vorn/ui';
import { Ellipsis } from 'lucide-react';
import type { Ref } from 'react';

/** Opens the menu in which it stands. */
export const SessionMoreButton = ({ label, triggerRef }: { label: string; triggerRef?: Ref<HTMLButtonElement> }) => (
  <Tooltip>
    <TooltipTrigger
      delay={300}
      render={
        <DropdownMenuTrigger render={<Button ref={triggerRef} variant="ghost" size="icon-xs" aria-label={label} />} />
      }
    >
      <Ellipsis />
    </TooltipTrigger>
    <TooltipContent side="bottom">More</TooltipContent>
  </Tooltip>
);
