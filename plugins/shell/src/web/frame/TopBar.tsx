import { useLocation } from '@tanstack/react-router';
import { ContributionView, useContributions, useExclusiveContribution } from '@vorn/kernel/react';
import { mainPoint, topBarActionPoint, topBarTitlePoint } from '@vorn/plugin-shell/contracts';
import { mergeClasses, SidebarTrigger, useSidebar } from '@vorn/ui';

const showsHome = (path: string) => path === '/' || path === '/settings' || path.startsWith('/settings/');

/** Names what the main area shows, with what can be done to it. Without either it makes room while it can. */
export function TopBar() {
  const isHome = useLocation({ select: ({ pathname }) => showsHome(pathname) });
  const { winner: main } = useExclusiveContribution(mainPoint);
  const { winner: titleView } = useExclusiveContribution(topBarTitlePoint);
  const actions = useContributions(topBarActionPoint);
  const { open, isMobile, openMobile } = useSidebar();
  const isDocked = open && !isMobile;
  const title = main?.metadata.title;
  const isEmpty = !isHome || (!title && !titleView && actions.length === 0);
  return (
    <>
      <SidebarTrigger
        aria-label="Toggle navigation"
        aria-pressed={isMobile ? openMobile : open}
        className="fixed top-1 left-(--sidebar-toggle-left) z-40 text-muted-foreground [app-region:no-drag] aria-pressed:not-hover:bg-transparent"
      />
      <header
        data-sidebar-docked={isDocked || undefined}
        data-collapsed={(isDocked && isEmpty) || undefined}
        className={mergeClasses(
          'peer on-tint flex h-(--title-bar-height) flex-none items-center gap-2 pr-2 pl-3 [app-region:drag]',
          'transition-[height,padding] duration-150 ease-fold motion-reduce:transition-none data-collapsed:h-2',
          !isDocked && 'pl-[calc(var(--sidebar-toggle-left)+2.25rem)]',
        )}
      >
        {isHome && (
          <>
            <div className="flex min-w-0 flex-1 items-center">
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
        )}
      </header>
    </>
  );
}
