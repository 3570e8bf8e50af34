/*
 * Lays out the simple parts of a sidebar and the main area beside it. No part here calls
 * useSidebar: they follow its state through CSS, by data attributes on a surrounding `sidebar` or
 * `sidebar-wrapper` group. A caller's classes are merged last, so they win over the ones set here.
 */
import { useRender } from '@base-ui/react/use-render';
import { Search } from 'lucide-react';
import { Input } from '../forms/Input';
import { mergeClasses } from '../styling/mergeClasses';
import type { PartProps } from '../styling/styledPart';

/** A block of the sidebar: the stylesheet and the other parts find it by its role. */
const block = (role: string, classes: string) =>
  function SidebarBlock({ className, ...props }: PartProps<'div'>) {
    // The marks stand before the spread, so a caller can replace them. `className` stands after
    // it, because it already holds the caller's classes.
    return (
      <div data-slot={`sidebar-${role}`} data-sidebar={role} {...props} className={mergeClasses(classes, className)} />
    );
  };

export const SidebarHeader = block('header', 'flex flex-col gap-2 p-2');

export const SidebarFooter = block('footer', 'flex flex-col gap-2 p-2');

/**
 * `min-h-0` lets this flex child get smaller than its content, so it scrolls instead of pushing
 * the footer out.
 */
export const SidebarContent = block(
  'content',
  'flex min-h-0 flex-1 flex-col overflow-auto [scrollbar-width:none] group-data-[collapsible=icon]/sidebar:overflow-hidden',
);

export function SidebarGroupLabel({ render, className, ...props }: useRender.ComponentProps<'div'>) {
  // Closed to icons, the label stays in the document: a negative top margin draws the rows below
  // upwards while it fades, and both can be animated.
  return useRender({
    defaultTagName: 'div',
    render,
    props: {
      'data-slot': 'sidebar-group-label',
      'data-sidebar': 'group-label',
      ...props,
      className: mergeClasses(
        'flex h-control shrink-0 items-center px-2 text-xs font-medium text-muted-foreground',
        'transition-[margin,opacity] duration-200 ease-linear group-data-[collapsible=icon]/sidebar:-mt-8 group-data-[collapsible=icon]/sidebar:opacity-0',
        className,
      ),
    },
  });
}

/** A search field that looks like a row of the menu. The options go to the field. */
export function SidebarSearch({ className, ...props }: PartProps<'input'>) {
  // The row shows hover and focus for the field, whose own border, background and ring are taken
  // away below.
  return (
    <div
      data-slot="sidebar-search"
      data-sidebar="search"
      className="flex h-control items-center gap-1.5 rounded-sm px-2 transition-colors focus-within:bg-state-hover hover:bg-state-hover"
    >
      <Search className="text-muted-foreground" />
      <Input
        type="search"
        data-slot="sidebar-search-input"
        {...props}
        className={mergeClasses(
          'h-full border-0 bg-transparent px-0 focus-visible:ring-0 disabled:bg-transparent',
          className,
        )}
      />
    </div>
  );
}

/** The main area beside the sidebar; beside an `inset` one it is a card on the ground. */
export function SidebarInset({ className, ...props }: PartProps<'main'>) {
  // From `md` on, an inset sidebar gives this area a margin of 8px except at the left; once
  // collapsed, the left gets it too.
  return (
    <main
      data-slot="sidebar-inset"
      {...props}
      className={mergeClasses(
        'relative flex min-w-0 flex-1 flex-col bg-background',
        'md:group-has-data-[variant=inset]/sidebar-wrapper:m-2 md:group-has-data-[variant=inset]/sidebar-wrapper:ml-0 md:group-has-data-[variant=inset]/sidebar-wrapper:rounded-lg md:group-has-data-[variant=inset]/sidebar-wrapper:shadow-sm md:group-has-data-[variant=inset]/sidebar-wrapper:ring-1 md:group-has-data-[variant=inset]/sidebar-wrapper:ring-hairline',
        'md:group-has-[[data-variant=inset][data-state=collapsed]]/sidebar-wrapper:ml-2',
        className,
      )}
    />
  );
}
