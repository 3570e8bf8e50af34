import { useRender } from '@base-ui/react/use-render';
import { mergeClasses } from '../styling/mergeClasses';
import { focusRing } from '../styling/sharedClasses';
import { styledPart } from '../styling/styledPart';

export const SidebarHeader = styledPart('div', 'sidebar-header', 'flex flex-col gap-2 p-2');

export const SidebarFooter = styledPart('div', 'sidebar-footer', 'flex flex-col gap-2 p-2');

export const SidebarContent = styledPart(
  'div',
  'sidebar-content',
  'flex min-h-0 flex-1 flex-col overflow-auto [scrollbar-width:none]',
);

export const SidebarMenu = styledPart('ul', 'sidebar-menu', 'flex w-full min-w-0 flex-col');

export const SidebarMenuItem = styledPart('li', 'sidebar-menu-item', 'relative');

export interface SidebarMenuButtonProps extends useRender.ComponentProps<'button'> {
  isActive?: boolean;
}

/** A row of the sidebar. */
export function SidebarMenuButton({ isActive = false, render, className, ...props }: SidebarMenuButtonProps) {
  return useRender({
    render,
    defaultTagName: 'button',
    props: {
      'data-slot': 'sidebar-menu-button',
      'data-sidebar': 'menu-button',
      'data-active': isActive || undefined,
      type: render ? undefined : 'button',
      ...props,
      className: mergeClasses(
        'flex min-h-control w-full items-center gap-1.5 overflow-hidden rounded-md border border-transparent px-2 text-left text-sm transition-colors select-none',
        'hover:bg-state-hover active:bg-state-selected aria-expanded:bg-state-selected data-active:bg-state-selected data-active:font-medium',
        'disabled:pointer-events-none disabled:opacity-50 aria-disabled:pointer-events-none aria-disabled:opacity-50',
        '[&>span:last-child]:truncate',
        focusRing,
        typeof className === 'string' ? className : undefined,
      ),
    },
  });
}
