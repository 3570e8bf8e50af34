import { LateTooltip } from '../popups/LateTooltip';
import type { TooltipContentProps } from '../popups/Tooltip';
import { mergeClasses } from '../styling/mergeClasses';
import { Button, type ButtonProps } from './Button';

interface TipButtonProps extends ButtonProps {
  'aria-label': string;
  side?: TooltipContentProps['side'];
}

/** A small button without words, which a tooltip names. A menu takes it as the `render` of its trigger. */
export const TipButton = ({ 'aria-label': name, side = 'top', className, ...props }: TipButtonProps) => (
  <LateTooltip
    side={side}
    disableHoverablePopup
    closeOnClick={false}
    render={
      <Button
        variant="ghost"
        size="icon-xs"
        aria-label={name}
        {...props}
        className={mergeClasses('text-muted-foreground', className)}
      />
    }
  >
    {name}
  </LateTooltip>
);
