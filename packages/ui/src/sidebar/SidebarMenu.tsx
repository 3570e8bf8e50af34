/*
 * The parts of a menu in the sidebar: list, item, button and count. They share no state but work
 * together through CSS: the item is a named group, the button a named peer, and their classes
 * react to what stands beside them and to the attributes of the sidebar around them. The button
 * also reads the sidebar context, to show its tooltip only while the sidebar is collapsed and not
 * mobile.
 */
import { useRender } from '@base-ui/react/use-render';
import type { ReactNode } from 'react';
import { Tooltip, TooltipContent, TooltipTrigger } from '../popups/Tooltip';
import type { TooltipContentProps } from '../popups/Tooltip';
import { mergeClasses } from '../styling/mergeClasses';
import { focusRing } from '../styling/sharedClasses';
import type { PartProps } from '../styling/styledPart';
import { variants } from '../styling/variants';
import type { VariantProps } from '../styling/variants';
import { useSidebar } from './sidebarContext';

export const SidebarMenu = ({ className, ...props }: PartProps<'ul'>) => (
  <ul
    data-slot="sidebar-menu"
    data-sidebar="menu"
    {...props}
    className={mergeClasses('flex w-full min-w-0 flex-col', className)}
  />
);

/**
 * Being `relative`, it is what the absolutely placed badge is positioned against. Its group name
 * lets the button make room on the right when the item also holds a menu action.
 */
export const SidebarMenuItem = ({ className, ...props }: PartProps<'li'>) => (
  <li
    data-slot="sidebar-menu-item"
    data-sidebar="menu-item"
    {...props}
    className={mergeClasses('group/menu-item relative', className)}
  />
);

/**
 * The badge takes its height and colour from `peer/menu-button`, and a peer only reaches siblings
 * that follow it, so the badge has to come after the button in the item.
 */
export const sidebarMenuButtonVariants = variants({
  base: [
    'peer/menu-button flex w-full items-center gap-1.5 overflow-hidden rounded-sm border border-transparent px-1.75 text-left transition-colors select-none',
    'active:bg-state-selected aria-expanded:bg-state-selected data-active:bg-state-selected data-active:font-medium',
    'disabled:pointer-events-none disabled:opacity-50 aria-disabled:pointer-events-none aria-disabled:opacity-50',
    '[&_svg]:pointer-events-none [&_svg]:shrink-0 [&>span:last-of-type]:truncate',
    'group-has-data-[sidebar=menu-action]/menu-item:pr-8 group-data-[collapsible=icon]/sidebar:size-8 group-data-[collapsible=icon]/sidebar:px-2',
    focusRing,
  ],
  variants: {
    variant: {
      default: 'hover:bg-state-hover hover:text-sidebar-accent-foreground',
      outline: 'bg-background ring-1 ring-sidebar-border hover:bg-state-hover hover:ring-accent',
    },
    size: {
      default: 'h-control text-sm',
      sm: 'h-control-sm text-xs',
      lg: 'h-12 text-sm group-data-[collapsible=icon]/sidebar:p-0',
    },
  },
  defaultVariants: { variant: 'default', size: 'default' },
});

export interface SidebarMenuButtonProps
  extends useRender.ComponentProps<'button'>, VariantProps<typeof sidebarMenuButtonVariants> {
  /**
   * Sets `data-active` to an empty string or leaves it out. A plain false would be written as
   * "false", and the `data-active:` classes, which ask only whether the attribute is there, would
   * still apply.
   */
  isActive?: boolean;
  /** Names the button while the closed sidebar shows only its icon. */
  tooltip?: ReactNode | TooltipContentProps;
}

/**
 * Tells options from content by a `children` key on the object itself. A React element keeps its
 * children under `props`, so it counts as content, as does a string.
 */
const isTooltipOptions = (tooltip: ReactNode | TooltipContentProps): tooltip is TooltipContentProps =>
  typeof tooltip === 'object' && tooltip !== null && 'children' in tooltip;

export function SidebarMenuButton({
  isActive = false,
  variant = 'default',
  size = 'default',
  tooltip,
  render,
  className,
  ...props
}: SidebarMenuButtonProps) {
  const { state, isMobile } = useSidebar();
  // A native button gets the type `button`, so that it does not submit a form around it; with
  // `render` the element may be something else, so none is set. The caller's props come later and
  // can replace these defaults, but not the class, which is merged from `className`.
  const button = useRender({
    defaultTagName: 'button',
    render,
    props: {
      'data-slot': 'sidebar-menu-button',
      'data-sidebar': 'menu-button',
      'data-size': size,
      'data-active': isActive ? '' : undefined,
      ...(!render && { type: 'button' as const }),
      ...props,
      className: sidebarMenuButtonVariants({ variant, size, className }),
    },
  });
  if (!tooltip) return button;
  // "Inbox" becomes `{ children: 'Inbox' }`. Options are spread after the side and alignment
  // below, so they can override both.
  const options = isTooltipOptions(tooltip) ? tooltip : { children: tooltip };
  // Switched off rather than left out, so the button keeps its place in the tree, and with it its
  // focus and state, when the sidebar opens or closes.
  return (
    <Tooltip disabled={state !== 'collapsed' || isMobile}>
      <TooltipTrigger render={button} />
      <TooltipContent side="right" align="center" {...options} />
    </Tooltip>
  );
}

/** A count at the end of a row. */
export const SidebarMenuBadge = ({ className, ...props }: PartProps<'div'>) => (
  <div
    data-slot="sidebar-menu-badge"
    data-sidebar="menu-badge"
    {...props}
    className={mergeClasses(
      'pointer-events-none absolute right-1 flex h-5 min-w-5 items-center justify-center rounded-sm px-1 text-xs font-medium tabular-nums select-none',
      'top-1.5 peer-data-[size=lg]/menu-button:top-2.5 peer-data-[size=sm]/menu-button:top-1',
      'peer-hover/menu-button:text-sidebar-accent-foreground peer-data-active/menu-button:text-sidebar-accent-foreground group-data-[collapsible=icon]/sidebar:hidden',
      className,
    )}
  />
);
