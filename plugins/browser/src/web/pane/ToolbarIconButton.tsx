/*
 * Renders a small icon button as the trigger of a tooltip. One label serves as both the tooltip's
 * text and the button's accessible name, and `enabled` is inverted into `disabled`.
 */
import { Button, Tooltip, TooltipContent, TooltipTrigger } from '@vorn/ui';
import type { MouseEvent, ReactNode } from 'react';

interface ToolbarIconButtonProps {
  label: string;
  enabled: boolean;
  onClick: (event: MouseEvent) => void;
  children: ReactNode;
}

export const ToolbarIconButton = ({ label, enabled, onClick, children }: ToolbarIconButtonProps) => (
  <Tooltip>
    <TooltipTrigger
      render={<Button variant="ghost" size="icon-xs" aria-label={label} disabled={!enabled} onClick={onClick} />}
    >
      {children}
    </TooltipTrigger>
    <TooltipContent>{label}</TooltipContent>
  </Tooltip>
);
