import { Button as ButtonPrimitive } from '@base-ui/react/button';
import { focusRing } from '../styling/sharedClasses';
import type { PartProps } from '../styling/styledPart';
import { variants } from '../styling/variants';
import type { VariantProps } from '../styling/variants';

/** The look of a button, for anything that should look like one. */
export const buttonStyles = variants({
  base: [
    'inline-flex shrink-0 items-center justify-center gap-1.5 rounded-md border border-transparent select-none',
    'text-sm leading-snug font-medium whitespace-nowrap no-underline transition-colors',
    'disabled:pointer-events-none disabled:opacity-50 data-disabled:opacity-50',
    "[&_svg]:pointer-events-none [&_svg]:shrink-0 [&_svg:not([class*='size-'])]:size-3.5",
    focusRing,
  ],
  variants: {
    size: {
      default: 'h-control px-3 has-data-[icon=inline-end]:pr-2.5 has-data-[icon=inline-start]:pl-2.5',
      sm: 'h-control-sm px-2.5 has-data-[icon=inline-end]:pr-2 has-data-[icon=inline-start]:pl-2',
      xs: 'h-control-xs gap-1 rounded-sm px-2 text-xs leading-snug has-data-[icon=inline-end]:pr-1.5 has-data-[icon=inline-start]:pl-1.5',
      icon: "size-control p-0 [&_svg:not([class*='size-'])]:size-4",
      'icon-sm': "size-control-sm p-0 [&_svg:not([class*='size-'])]:size-4",
      'icon-xs': 'size-control-xs rounded-sm p-0',
    },
    variant: {
      default:
        'bg-primary text-primary-foreground hover:bg-primary-hover active:bg-primary-pressed aria-expanded:bg-primary-pressed',
      outline:
        'border-border bg-outline-fill text-foreground hover:bg-outline-hover active:bg-outline-pressed aria-expanded:bg-outline-pressed aria-pressed:bg-outline-pressed data-active:bg-outline-pressed',
      secondary:
        'bg-state-selected text-foreground hover:bg-state-selected-strong active:bg-state-pressed aria-expanded:bg-state-pressed aria-pressed:bg-state-pressed data-active:bg-state-pressed',
      ghost:
        'text-foreground hover:bg-state-selected active:bg-state-selected-strong aria-expanded:bg-state-selected-strong aria-pressed:bg-state-selected-strong data-active:bg-state-selected-strong',
      destructive:
        'bg-destructive-surface text-destructive-text hover:bg-destructive/16 active:bg-destructive/22 aria-expanded:bg-destructive/22',
      link: 'h-auto p-0 text-foreground underline decoration-pane-hairline underline-offset-3 hover:decoration-current',
    },
  },
  defaultVariants: { variant: 'default', size: 'default' },
});

export type ButtonVariants = VariantProps<typeof buttonStyles>;

export type ButtonProps = PartProps<typeof ButtonPrimitive> & ButtonVariants;

export function Button({ variant = 'default', size = 'default', className, ...props }: ButtonProps) {
  return (
    <ButtonPrimitive
      data-slot="button"
      data-variant={variant}
      data-size={size}
      {...props}
      className={buttonStyles({ variant, size, className })}
    />
  );
}
