/*
 * Styles Base UI tabs in two variants and two orientations. The choices travel down as data
 * attributes: `TabsList` writes `data-variant`, which the triggers read through the named group
 * `tabs-list`, and the orientation given to `Tabs` sets the layout through `data-orientation`. A
 * trigger therefore gets its variant only inside a `TabsList`, and a renamed group would have to
 * change in both places.
 */
import { Tabs as TabsPrimitive } from '@base-ui/react/tabs';
import { mergeClasses } from '../styling/mergeClasses';
import { styledPart } from '../styling/styledPart';
import type { PartProps } from '../styling/styledPart';
import { variants } from '../styling/variants';
import type { VariantProps } from '../styling/variants';

/**
 * Horizontal tabs stand above their panel, so the outer box is a column; vertical tabs stand
 * beside it, in a row. The classes read the attribute and not the prop.
 */
export function Tabs({ orientation = 'horizontal', className, ...props }: PartProps<typeof TabsPrimitive.Root>) {
  return (
    <TabsPrimitive.Root
      data-slot="tabs"
      orientation={orientation}
      {...props}
      className={mergeClasses(
        'group/tabs flex gap-2 data-[orientation=horizontal]:flex-col data-[orientation=vertical]:flex-row',
        className,
      )}
    />
  );
}

/**
 * Only a horizontal list has a fixed height, as a vertical one grows with its tabs. The group name
 * at the start is what the variant classes of the triggers refer to.
 */
const listStyles = variants({
  base: [
    'group/tabs-list on-tint inline-flex w-fit items-stretch text-muted-foreground',
    'data-[orientation=horizontal]:h-control data-[orientation=vertical]:flex-col',
  ],
  variants: {
    variant: {
      default: 'rounded-md bg-state-selected p-0.75',
      line: 'gap-1 data-[orientation=vertical]:py-0.75',
    },
  },
  defaultVariants: { variant: 'default' },
});

/**
 * The variant is needed twice: in `listStyles` for the list itself, and as `data-variant` for the
 * triggers. The default is filled in here because the attribute would be missing without it, and
 * then neither the raised tab nor the bar would show.
 */
export function TabsList({
  variant = 'default',
  className,
  ...props
}: PartProps<typeof TabsPrimitive.List> & VariantProps<typeof listStyles>) {
  return (
    <TabsPrimitive.List
      data-slot="tabs-list"
      data-variant={variant}
      {...props}
      className={listStyles({ variant, className })}
    />
  );
}

/** The active tab of a `default` list is raised; the one of a `line` list has a bar at its edge. */
export const TabsTrigger = styledPart(
  TabsPrimitive.Tab,
  'tabs-trigger',
  [
    'relative inline-flex flex-1 items-center justify-center gap-1.5 rounded-[5px] border border-transparent px-2.75 text-sm leading-snug font-medium whitespace-nowrap select-none',
    'transition-[color,background-color,box-shadow] hover:text-foreground data-active:text-foreground data-disabled:pointer-events-none data-disabled:opacity-50',
    "has-data-[icon=inline-end]:pr-2 has-data-[icon=inline-start]:pl-2 [&_svg]:pointer-events-none [&_svg:not([class*='size-'])]:size-3.5",
    'outline-hidden focus-visible:border-ring focus-visible:ring-3 focus-visible:ring-ring/34',
    'data-[orientation=vertical]:w-full data-[orientation=vertical]:flex-none data-[orientation=vertical]:justify-start data-[orientation=vertical]:py-1.5',
    'group-data-[variant=default]/tabs-list:data-active:bg-background group-data-[variant=default]/tabs-list:data-active:shadow-[0_0_0_0.5px_var(--hairline),var(--elevation-sm)]',
    'dark:group-data-[variant=default]/tabs-list:data-active:bg-foreground/12 dark:group-data-[variant=default]/tabs-list:data-active:shadow-none',
    'group-data-[variant=line]/tabs-list:px-1.75',
    'after:absolute after:rounded-[1px] after:bg-foreground after:opacity-0 after:transition-opacity group-data-[variant=line]/tabs-list:data-active:after:opacity-100',
    'data-[orientation=horizontal]:after:-inset-x-px data-[orientation=horizontal]:after:-bottom-1.5 data-[orientation=horizontal]:after:h-0.5',
    'data-[orientation=vertical]:after:-inset-y-px data-[orientation=vertical]:after:-right-1.25 data-[orientation=vertical]:after:w-0.5',
  ].join(' '),
);

/**
 * Kept apart from `TabsContent`, which sets `tabIndex` ahead of the caller's props, so that a
 * panel that does need the keyboard can still be given another value.
 */
const Panel = styledPart(TabsPrimitive.Panel, 'tabs-content', 'min-w-0 flex-1 text-sm outline-hidden');

/** The Tab key goes on to what is in it: the panel itself has nothing for the keyboard. */
export const TabsContent = (props: PartProps<typeof TabsPrimitive.Panel>) => <Panel tabIndex={-1} {...props} />;
