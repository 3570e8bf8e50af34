import { Button, type ButtonProps, Kbd, mergeClasses, Tooltip, TooltipContent, TooltipTrigger } from '@vorn/ui';
import type { ComponentProps } from 'react';

interface TooltipIconButtonProps extends ButtonProps {
  /** Also the button's name, unless it has another. */
  tooltip: string;
  side?: ComponentProps<typeof TooltipContent>['side'];
  /** The keys that do the same. */
  chord?: string | undefined;
}

export function TooltipIconButton({
  tooltip,
  side = 'bottom',
  chord,
  variant = 'ghost',
  size = 'icon-xs',
  className,
  children,
  ...props
}: TooltipIconButtonProps) {
  return (
    // The tip often lies over the buttons of the next row, which are to be had.
    <Tooltip disableHoverablePopup>
      <TooltipTrigger
        render={
          <Button
            {...props}
            {...{ variant, size }}
            className={mergeClasses('aui-button-icon active:scale-90', className)}
          />
        }
      >
        {children}
        <span className="aui-sr-only sr-only">{tooltip}</span>
      </TooltipTrigger>
      <TooltipContent {...(side !== undefined && { side })}>
        {tooltip}
        {chord && <Kbd>{chord}</Kbd>}
      </TooltipContent>
    </Tooltip>
  );
}
