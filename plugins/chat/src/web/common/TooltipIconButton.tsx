import { Button, type ButtonProps, Kbd, LateTooltip, mergeClasses, type TooltipContentProps } from '@vorn/ui';

interface TooltipIconButtonProps extends ButtonProps {
  /** Also the button's name, unless it has another. */
  tooltip: string;
  side?: TooltipContentProps['side'];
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
    <LateTooltip
      // The tip often lies over the buttons of the next row, which are to be had.
      disableHoverablePopup
      {...(side !== undefined && { side })}
      render={
        <Button
          {...props}
          {...{ variant, size }}
          className={mergeClasses('aui-button-icon active:scale-90', className)}
        >
          {children}
          <span className="aui-sr-only sr-only">{tooltip}</span>
        </Button>
      }
    >
      {tooltip}
      {chord && <Kbd>{chord}</Kbd>}
    </LateTooltip>
  );
}
