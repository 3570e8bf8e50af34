import { LateTooltip } from '../popups/LateTooltip';
import { mergeClasses } from '../styling/mergeClasses';
import { Button, type ButtonProps } from './Button';

/** A small button without words, which a tooltip names. */
export const TipButton = ({ 'aria-label': name, className, ...props }: ButtonProps & { 'aria-label': string }) => (
  <LateTooltip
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
