import { Tooltip, TooltipContent, type TooltipContentProps, TooltipTrigger } from '@vorn/ui';
import type { ReactElement } from 'react';

interface TooltippedProps extends Pick<TooltipContentProps, 'side' | 'align'> {
  text: string;
  /** A control that has its own name for assistive technology. */
  children: ReactElement;
}

/** Says what a control does while the pointer or the keyboard is on it. */
export function Tooltipped({ text, children, ...place }: TooltippedProps) {
  return (
    <Tooltip>
      <TooltipTrigger render={children} />
      <TooltipContent {...place}>{text}</TooltipContent>
    </Tooltip>
  );
}
