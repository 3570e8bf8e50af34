/*
 * Renders a small ellipsis button that is a tooltip trigger and a dropdown menu trigger at once:
 * the render props are nested, so both behaviours land on one button element, which has to stand
 * inside a dropdown menu.
 */
import { Button, DropdownMenuTrigger, Tooltip, TooltipContent, TooltipTrigger } from '@vorn/ui';
import { Ellipsis } from 'lucide-react';
import type { Ref } from 'react';

interface SessionMoreButtonProps {
  label: string;
  triggerRef?: Ref<HTMLButtonElement>;
  tabIndex?: number;
}

/** Opens the menu in which it stands. */
export const SessionMoreButton = ({ label, triggerRef, tabIndex }: SessionMoreButtonProps) => (
  <Tooltip disableHoverablePopup>
    <TooltipTrigger
      delay={300}
      render={
        <DropdownMenuTrigger
          render={<Button ref={triggerRef} variant="ghost" size="icon-xs" aria-label={label} tabIndex={tabIndex} />}
        />
      }
    >
      <Ellipsis />
    </TooltipTrigger>
    <TooltipContent side="bottom">More</TooltipContent>
  </Tooltip>
);
