import { LateTooltip } from '../popups/LateTooltip';
import type { TooltipContentProps } from '../popups/Tooltip';
import { mergeClasses } from '../styling/mergeClasses';
import { Button, type ButtonProps } from './Button';

interface TipButtonProps extends ButtonProps {
  'aria-label': string;
  /** What the tooltip says in place of the name. */
  tip?: string;
  side?: TooltipContentProps['side'];
}

/** A small button without words, which a tooltip explains. A menu takes it as the `render` of its trigger. */
export const TipButton = ({ 'aria-label': name, tip = name, side = 'top', className, ...props }: TipButtonProps) => (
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
    {tip}
  </LateTooltip>
);
