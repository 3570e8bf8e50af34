/*
 * An icon button whose label is both its accessible name and its tooltip. It keeps focus when
 * disabled, as when fitting disables its own button.
 */
import { Button, type ButtonProps } from '../../button/Button';
import { Tooltip, TooltipContent, TooltipTrigger } from '../../popups/Tooltip';

export function ViewerToolButton({ label, children, ...props }: Omit<ButtonProps, 'aria-label'> & { label: string }) {
  return (
    <Tooltip>
      <TooltipTrigger
        render={<Button {...props} variant="ghost" size="icon-xs" aria-label={label} focusableWhenDisabled />}
      >
        {children}
      </TooltipTrigger>
      <TooltipContent side="bottom">{label}</TooltipContent>
    </Tooltip>
  );
}
