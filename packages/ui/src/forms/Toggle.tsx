/*
 * Styles a button that stays pressed, with the pressed state kept by the Base UI primitive and
 * read by the classes as `data-pressed`. The styles and their variant type are exported because
 * the items of a toggle group use them too.
 */
import { Toggle as TogglePrimitive } from '@base-ui/react/toggle';
import { focusRing } from '../styling/sharedClasses';
import type { PartProps } from '../styling/styledPart';
import { variants } from '../styling/variants';
import type { VariantProps } from '../styling/variants';

/**
 * A change here also reaches `ToggleGroupItem`, which adds its own classes on top. The `lg` height
 * grows with the text but not below 36 px: a text size of 16 px gives 30 and so 36, one of 24 px
 * gives 38.
 */
export const toggleStyles = variants({
  base: [
    'inline-flex shrink-0 items-center justify-center gap-1.5 rounded-md border border-transparent text-foreground select-none',
    'text-sm leading-snug font-medium whitespace-nowrap transition-colors',
    'disabled:opacity-50 data-disabled:opacity-50',
    "[&_svg]:pointer-events-none [&_svg]:shrink-0 [&_svg:not([class*='size-'])]:size-3.5",
    focusRing,
  ],
  variants: {
    variant: {
      default: 'hover:bg-state-selected data-pressed:bg-state-selected-strong',
      outline: 'border-border bg-outline-fill hover:bg-outline-hover data-pressed:bg-outline-pressed',
    },
    size: {
      default: 'h-control min-w-control px-2.5 has-data-[icon=inline-end]:pr-2 has-data-[icon=inline-start]:pl-2',
      sm: 'h-control-sm min-w-control-sm px-2 text-xs leading-snug has-data-[icon=inline-end]:pr-1.5 has-data-[icon=inline-start]:pl-1.5',
      lg: 'h-[max(36px,calc(var(--app-ui-text-size)+14px))] min-w-9 px-3 has-data-[icon=inline-end]:pr-2.5 has-data-[icon=inline-start]:pl-2.5',
    },
  },
  defaultVariants: { variant: 'default', size: 'default' },
});

export type ToggleVariants = VariantProps<typeof toggleStyles>;

export function Toggle({
  variant = 'default',
  size = 'default',
  className,
  ...props
}: PartProps<typeof TogglePrimitive> & ToggleVariants) {
  return (
    <TogglePrimitive
      data-slot="toggle"
      data-variant={variant}
      data-size={size}
      {...props}
      className={toggleStyles({ variant, size, className })}
    />
  );
}
