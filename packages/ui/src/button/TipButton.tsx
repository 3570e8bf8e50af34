import { Tooltip, TooltipContent, TooltipTrigger } from '../popups/Tooltip';
import { mergeClasses } from '../styling/mergeClasses';
import { Button, type ButtonProps } from './Button';

/** A small button without words, which a tooltip names. */
export function TipButton({ 'aria-label': name, className, ...props }: ButtonProps & { 'aria-label': string }) {
  return (
    <Tooltip disableHoverablePopup>
      <TooltipTrigger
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
      />
      <TooltipContent>{name}</TooltipContent>
    </Tooltip>
  );
}
