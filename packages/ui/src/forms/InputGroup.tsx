/*
 * Joins a text control, its addons and buttons into what looks like one control. The frame draws
 * border, focus ring, invalid and disabled looks, while the control inside gives up its own.
 * `data-slot=input-group-control` ties them together: the frame's classes watch the element with
 * that slot, and a click on an addon looks it up to focus it. Layout follows from the `data-align`
 * of the addons.
 */
import type { MouseEvent } from 'react';
import { Button } from '../button/Button';
import type { ButtonProps } from '../button/Button';
import { mergeClasses } from '../styling/mergeClasses';
import { styledPart } from '../styling/styledPart';
import type { PartProps } from '../styling/styledPart';
import { variants } from '../styling/variants';
import type { VariantProps } from '../styling/variants';
import { Input, Textarea } from './Input';

/**
 * `:has()` lifts the state of the inner control to the frame, so no React state is needed for
 * focus, invalid or disabled. A direct child whose `data-align` starts with `block`, or a direct
 * textarea, turns the row into a column of free height.
 */
const groupStyles = variants({
  base: [
    'group/input-group relative flex w-full min-w-0 items-center border border-input bg-input-fill text-sm transition-[border-color,box-shadow,background-color]',
    'has-[[data-slot=input-group-control]:focus-visible]:border-ring has-[[data-slot=input-group-control]:focus-visible]:ring-3 has-[[data-slot=input-group-control]:focus-visible]:ring-ring/34',
    'has-[[data-slot][aria-invalid=true]]:border-destructive has-[[data-slot][aria-invalid=true]]:ring-3 has-[[data-slot][aria-invalid=true]]:ring-destructive/18',
    'has-[[data-slot=input-group-control]:disabled]:bg-muted has-[[data-slot=input-group-control]:disabled]:opacity-50 dark:has-[[data-slot=input-group-control]:disabled]:bg-input-fill',
    'has-[>[data-align^=block]]:h-auto has-[>[data-align^=block]]:flex-col has-[>textarea]:h-auto has-[>textarea]:flex-col',
    'in-data-[slot=combobox-content]:border-inherit in-data-[slot=combobox-content]:ring-0',
    // Beside an addon the text stands closer.
    'has-[>[data-align=inline-start]]:[&>input]:pl-2 has-[>[data-align=inline-end]]:[&>input]:pr-1.5',
    'has-[>[data-align=block-start]]:[&>input]:pb-3 has-[>[data-align=block-end]]:[&>input]:pt-3',
  ],
  variants: {
    size: { default: 'h-control rounded-md', sm: 'h-control-sm rounded-sm [&>input]:h-full' },
    variant: {
      default: '',
      filled: [
        'border-transparent bg-state-hover',
        'has-[[data-slot=input-group-control]:focus-visible]:border-transparent has-[[data-slot=input-group-control]:focus-visible]:bg-state-selected',
        'has-[[data-slot=input-group-control]:focus-visible]:ring-[0.5px] has-[[data-slot=input-group-control]:focus-visible]:ring-pane-hairline',
      ],
    },
  },
  defaultVariants: { size: 'default', variant: 'default' },
});

/** A frame that makes one control of a field and what stands beside it. */
export function InputGroup({
  size = 'default',
  variant = 'default',
  className,
  ...props
}: PartProps<'div'> & VariantProps<typeof groupStyles>) {
  return (
    <div
      data-slot="input-group"
      data-size={size}
      data-variant={variant}
      role="group"
      {...props}
      className={groupStyles({ size, variant, className })}
    />
  );
}

/**
 * The `order-*` classes place an addon by its `align`, wherever it stands in the markup. A button
 * as direct child gets less padding at the outer edge, as it brings its own.
 */
const addonStyles = variants({
  base: "flex shrink-0 cursor-text items-center gap-2 text-muted-foreground select-none [&_svg:not([class*='size-'])]:size-3.5",
  variants: {
    align: {
      'inline-start': 'order-first h-full pl-2.5 has-[>button]:pl-0.75',
      'inline-end': 'order-last h-full pr-1.5 has-[>button]:pr-0.75',
      'block-start': 'order-first w-full px-2.5 pt-2',
      'block-end': 'order-last w-full px-2.5 pb-2',
    },
  },
  defaultVariants: { align: 'inline-start' },
});

/** A press beside the text means the text, unless it hits a control of the addon. */
function focusControl(event: MouseEvent<HTMLElement>) {
  // `closest` climbs from the pressed element, so an icon within a button counts as the button and
  // the focus stays with it.
  if (event.defaultPrevented || (event.target as Element).closest('button, a, input')) return;
  // The addon must be a direct child of the frame, since the search starts at its parent. The
  // first match gets the focus; with no match nothing happens.
  event.currentTarget.parentElement?.querySelector<HTMLElement>('[data-slot=input-group-control]')?.focus();
}

export function InputGroupAddon({
  align = 'inline-start',
  onClick,
  className,
  ...props
}: PartProps<'div'> & VariantProps<typeof addonStyles>) {
  return (
    <div
      data-slot="input-group-addon"
      data-align={align}
      {...props}
      onClick={(event) => {
        // The caller's handler runs first, so its `preventDefault()` can keep the focus from
        // moving.
        onClick?.(event);
        focusControl(event);
      }}
      className={addonStyles({ align, className })}
    />
  );
}

/**
 * Undoes the frame of `Input` and `Textarea`. Opacity returns to 100 when disabled because the
 * group already dims itself, and both together would dim the text twice.
 */
const bareControlClass =
  'h-full flex-1 rounded-none border-0 bg-transparent shadow-none ring-0 focus-visible:ring-0 disabled:bg-transparent disabled:opacity-100 dark:disabled:bg-transparent aria-invalid:ring-0';

export function InputGroupInput({ className, ...props }: PartProps<'input'>) {
  // A caller who passes another `data-slot` cuts the control off from the frame's focus and
  // disabled looks and from `focusControl`.
  return <Input data-slot="input-group-control" {...props} className={mergeClasses(bareControlClass, className)} />;
}

export function InputGroupTextarea({ className, ...props }: PartProps<'textarea'>) {
  return (
    <Textarea
      data-slot="input-group-control"
      {...props}
      className={mergeClasses(bareControlClass, 'resize-none py-2', className)}
    />
  );
}

const groupButtonSizes = {
  xs: 'h-control-xs gap-1 rounded-sm px-1.5 text-xs leading-snug',
  sm: 'h-control-sm px-2.5',
  'icon-xs': 'size-control-xs rounded-sm p-0',
  'icon-sm': 'size-control-sm p-0',
};

export function InputGroupButton({
  size = 'xs',
  variant = 'ghost',
  type = 'button',
  className,
  ...props
}: Omit<ButtonProps, 'size'> & { size?: keyof typeof groupButtonSizes }) {
  // `size` is not handed to `Button`; it picks classes from `groupButtonSizes` instead. The
  // default type `button` keeps a press from submitting a surrounding form.
  return (
    <Button
      data-size={size}
      {...{ variant, type }}
      {...props}
      className={mergeClasses(groupButtonSizes[size], className)}
    />
  );
}

/** Words of the frame itself, such as a unit. */
export const InputGroupText = styledPart('span', 'input-group-text', 'flex items-center gap-2 text-muted-foreground');
