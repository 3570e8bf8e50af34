import { mergeClasses } from '../styling/mergeClasses';
import type { PartProps } from '../styling/styledPart';
import { DockedSidebar } from './DockedSidebar';
import { useSidebar } from './sidebarContext';
import { SidebarSheet } from './SidebarSheet';

export interface SidebarProps extends PartProps<'div'> {
  side?: 'left' | 'right';
  /** `floating` is a card of its own; beside `inset` it is the main area that is a card. */
  variant?: 'sidebar' | 'floating' | 'inset';
  /** Closed it goes out of the window, or leaves a strip of icons. `none` is a plain column that is always there. */
  collapsible?: 'offcanvas' | 'icon' | 'none';
}

/** A panel at the edge of the window: docked, away, for a while above the content, or a sheet in a narrow window. */
export function Sidebar({ side = 'left', variant = 'sidebar', collapsible = 'offcanvas', ...props }: SidebarProps) {
  const { isMobile } = useSidebar();
  if (collapsible === 'none') {
    const { className, ...rest } = props;
    return (
      <div
        data-slot="sidebar"
        {...rest}
        className={mergeClasses(
          'on-tint flex h-full w-(--sidebar-width) flex-col bg-sidebar text-sidebar-foreground',
          className,
        )}
      />
    );
  }
  if (isMobile) return <SidebarSheet side={side} {...props} />;
  return <DockedSidebar {...{ side, variant, collapsible }} {...props} />;
}
