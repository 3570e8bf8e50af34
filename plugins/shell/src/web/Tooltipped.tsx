import { LateTooltip, type TooltipContentProps } from '@vorn/ui';
import type { ReactElement } from 'react';

interface TooltippedProps extends Pick<TooltipContentProps, 'side' | 'align'> {
  text: string;
  /** A control that has its own name for assistive technology. */
  children: ReactElement<object>;
}

/** Says what a control does while the pointer or the keyboard is on it. */
export function Tooltipped({ text, children, ...place }: TooltippedProps) {
  return (
    <LateTooltip {...place} render={children}>
      {text}
    </LateTooltip>
  );
}
