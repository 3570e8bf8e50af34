/*
 * Draws the strip along the top of the window: the sidebar's toggle, a menu button where the
 * desktop needs one, and a header with the title and actions that contributions supply. Both
 * buttons are fixed in the corner, outside the header's flow, so the header has to pad itself past
 * them. The padding follows the sidebar as it opens, and data attributes tell the styles whether
 * the sidebar is docked and whether the header may shrink.
 */
import { useLocation } from '@tanstack/react-router';
import { ContributionView, useContributions, useExclusiveContribution } from '@vorn/kernel/react';
import { mainPoint, topBarActionPoint, topBarTitlePoint } from '@vorn/plugin-shell/contracts';
import { Button, SidebarTrigger, useSidebar } from '@vorn/ui';
import { Menu } from 'lucide-react';
import { motion } from 'motion/react';
import { Tooltipped } from '../Tooltipped';
import { SPACE, useCornerEnd, useHasMenuButton, useSidebarSpace, useToggleLeft } from './frameSpace';

/**
 * The slash at the end of the prefix matters: `/settings/about` passes, but `/settingsabout` does
 * not.
 */
const showsHome = (path: string) => path === '/' || path === '/settings' || path.startsWith('/settings/');

function SidebarNavToggle() {
  // A mobile sidebar has an open state of its own, so the pressed look has to come from whichever
  // of the two is in use.
  const { open, isMobile, openMobile } = useSidebar();
  return (
    <SidebarTrigger
      aria-label="Toggle navigation"
      aria-pressed={isMobile ? openMobile : open}
      style={{ left: useToggleLeft() }}
      className="on-tint fixed top-1 z-40 text-muted-foreground [app-region:no-drag] hover:text-foreground aria-pressed:not-hover:bg-transparent"
    />
  );
}

/** The desktop shell draws the window's menu below the element with this attribute. */
function MenuButton() {
  return (
    <Tooltipped text="Menu (F10)">
      <Button
        variant="ghost"
        size="icon-sm"
        aria-label="Application menu"
        aria-haspopup="menu"
        data-application-menu
        style={{ left: useToggleLeft() + SPACE.button }}
        className="on-tint fixed top-1 z-40 text-muted-foreground [app-region:no-drag] hover:text-foreground"
      >
        <Menu />
      </Button>
    </Tooltipped>
  );
}

/** What the bar says of the page; nothing beside the home view and the settings. */
function useTopBarContent() {
  const isHome = useLocation({ select: ({ pathname }) => showsHome(pathname) });
  const { winner: main } = useExclusiveContribution(mainPoint);
  const { winner: titleView } = useExclusiveContribution(topBarTitlePoint);
  const actions = useContributions(topBarActionPoint);
  const title = main?.metadata.title;
  // At `/` a single action is enough to give content. At an unknown path the answer is
  // `undefined`, even with a title, and that is what lets a docked header collapse.
  return isHome && (title || titleView || actions.length > 0) ? { title, titleView, actions } : undefined;
}

/** Names what the main area shows, with what can be done to it. */
const TopBarContent = ({ title, titleView, actions }: NonNullable<ReturnType<typeof useTopBarContent>>) => (
  <>
    <div className="@container flex min-w-0 flex-1 items-center">
      {titleView ? (
        <ContributionView contribution={titleView} />
      ) : (
        title && <h1 className="truncate font-medium">{title}</h1>
      )}
    </div>
    <div className="flex flex-none items-center gap-1 [app-region:no-drag]">
      {actions.map((action) => (
        <ContributionView key={action.key} contribution={action} />
      ))}
    </div>
  </>
);

/** Without anything to say, and without the sidebar's button to make room for, the bar gives its room to the page. */
export function TopBar() {
  const content = useTopBarContent();
  const { open, isMobile } = useSidebar();
  const isDocked = open && !isMobile;
  // With the toggle at 12 and a menu button, the corner ends at 12 + 36 + 30 = 78. The padding
  // then goes from 78 with the sidebar closed to 12 with it open, and is 45 halfway.
  const paddingLeft = useSidebarSpace(useCornerEnd(), SPACE.title);
  return (
    <>
      <SidebarNavToggle />
      {useHasMenuButton() && <MenuButton />}
      <motion.header
        data-sidebar-docked={isDocked || undefined}
        data-collapsed={(isDocked && !content) || undefined}
        style={{ paddingLeft }}
        className="on-tint flex h-(--title-bar-height) flex-none items-center gap-2 pr-2 select-none transition-[height] duration-150 ease-fold [app-region:drag] data-collapsed:h-[max(8px,env(titlebar-area-height,0px))]"
      >
        {content && <TopBarContent {...content} />}
      </motion.header>
    </>
  );
}
