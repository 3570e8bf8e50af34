/*
 * Builds list rows from slots for media, words and actions. The row writes its variant and size as
 * data attributes, and the other parts react to these in CSS: the group reads them from above with
 * `:has()`, the slots from below through `group/item`. No React context carries the size, so these
 * marks and the `data-slot` names are what ties the parts together.
 */
import { useRender } from '@base-ui/react/use-render';
import { mergeClasses } from '../styling/mergeClasses';
import { focusRing } from '../styling/sharedClasses';
import { styledPart } from '../styling/styledPart';
import type { PartProps } from '../styling/styledPart';
import { variants } from '../styling/variants';
import type { VariantProps } from '../styling/variants';

/**
 * One matching row anywhere inside sets the gap of the whole group: 16px by default, 10px with an
 * `sm` row, 8px with an `xs` row. The selectors ask for `data-slot=item` as well, so another
 * part's `data-size` does not count.
 */
export function ItemGroup({ className, ...props }: PartProps<'div'>) {
  return (
    <div
      data-slot="item-group"
      role="list"
      {...props}
      className={mergeClasses(
        'flex flex-col gap-4 has-[[data-slot=item][data-size=sm]]:gap-2.5 has-[[data-slot=item][data-size=xs]]:gap-2',
        className,
      )}
    />
  );
}

/**
 * The transparent border takes the same room as a visible one, so `outline` changes colour without
 * moving the content. Hover tint applies only where the row is rendered as a link.
 */
const itemStyles = variants({
  base: [
    'group/item flex w-full flex-wrap items-center rounded-lg border border-transparent text-sm transition-colors [a]:hover:bg-state-hover',
    focusRing,
  ],
  variants: {
    variant: { default: '', outline: 'border-border', muted: 'on-tint bg-state-hover' },
    size: {
      default: 'gap-2.5 px-3 py-2.5',
      sm: 'gap-2.5 px-3 py-2.5',
      xs: 'gap-2 px-2.5 py-2 in-data-[slot=dropdown-menu-content]:p-0',
    },
  },
  defaultVariants: { variant: 'default', size: 'default' },
});

export type ItemProps = useRender.ComponentProps<'div'> & VariantProps<typeof itemStyles>;

/** A row of a list: media, words and actions. */
export function Item({ variant = 'default', size = 'default', render, className, ...props }: ItemProps) {
  // The caller's props come after the marks and can replace them; `className` comes last because
  // it is already merged in.
  return useRender({
    defaultTagName: 'div',
    render,
    props: {
      'data-slot': 'item',
      'data-variant': variant,
      'data-size': size,
      ...props,
      className: itemStyles({ variant, size, className }),
    },
  });
}

/**
 * Beside a description the media moves to the top of the row, 2px down, instead of the middle. An
 * icon that brings its own `size-` class keeps it.
 */
const mediaStyles = variants({
  base: [
    'flex shrink-0 items-center justify-center gap-2',
    'group-has-data-[slot=item-description]/item:translate-y-0.5 group-has-data-[slot=item-description]/item:self-start',
  ],
  variants: {
    variant: {
      default: '',
      icon: "[&_svg:not([class*='size-'])]:size-3.5",
      image: [
        'size-10 overflow-hidden rounded-sm group-data-[size=sm]/item:size-8 group-data-[size=xs]/item:size-6',
        '[&_img]:size-full [&_img]:object-cover',
      ],
    },
  },
  defaultVariants: { variant: 'default' },
});

export function ItemMedia({
  variant = 'default',
  className,
  ...props
}: PartProps<'div'> & VariantProps<typeof mediaStyles>) {
  return (
    <div data-slot="item-media" data-variant={variant} {...props} className={mediaStyles({ variant, className })} />
  );
}

/**
 * `min-w-0` lets long words shrink and be cut. A second content directly after the first keeps its
 * own width, and the first takes the rest.
 */
export const ItemContent = styledPart(
  'div',
  'item-content',
  'flex min-w-0 flex-1 flex-col gap-1 group-data-[size=xs]/item:gap-0 [&+[data-slot=item-content]]:flex-none',
);

/** One line. Words alone end in an ellipsis; beside icons or badges they stand in a row. */
export const ItemTitle = styledPart(
  'div',
  'item-title',
  'w-fit max-w-full truncate text-sm font-medium has-[>*]:flex has-[>*]:items-center has-[>*]:gap-2 *:min-w-0',
);

export const ItemDescription = styledPart(
  'p',
  'item-description',
  'line-clamp-2 text-left text-sm leading-snug font-normal text-pretty text-muted-foreground group-data-[size=xs]/item:text-xs [&_a]:underline [&_a:hover]:text-foreground',
);

export const ItemActions = styledPart('div', 'item-actions', 'flex items-center gap-2');
