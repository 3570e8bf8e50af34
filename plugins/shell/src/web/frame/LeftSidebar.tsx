/*
 * Lays out the left sidebar in three parts: a strip at the top for dragging the window, a middle
 * that a plugin fills, and a foot with notices, the account menu and the settings button. The foot
 * does not shrink, so a long middle part gives way to it. What fills the middle and which extra
 * notices appear comes from extension points, not from this component.
 */
import { Link } from '@tanstack/react-router';
import { ContributionView, useContributions, useExclusiveContribution } from '@vorn/kernel/react';
import { leftSidebarPoint, sidebarNoticePoint } from '@vorn/plugin-shell/contracts';
import { Button, Sidebar } from '@vorn/ui';
import { Settings } from 'lucide-react';
import { SidebarAccountMenu } from '../account/SidebarAccountMenu';
import { NoticeList } from '../overlays/NoticeList';
import { Tooltipped } from '../Tooltipped';
import { useCornerEnd } from './frameSpace';

/**
 * The button is drawn as a router link, and nativeButton={false} tells it that no real button
 * element lies underneath. The icon has no text, so aria-label names it.
 */
const SettingsNavButton = () => (
  <Tooltipped text="Settings">
    <Button
      variant="ghost"
      size="icon-sm"
      aria-label="Settings"
      nativeButton={false}
      render={<Link to="/settings" />}
      className="ml-auto text-muted-foreground hover:text-foreground"
    >
      <Settings />
    </Button>
  </Tooltipped>
);

export function LeftSidebar() {
  // At most one contribution gets the middle; without a winner it stays empty but still takes the
  // space. The notices below are different: all of them are shown.
  const { winner } = useExclusiveContribution(leftSidebarPoint);
  const notices = useContributions(sidebarNoticePoint);
  return (
    // Docked it is part of the ground; over the page it is a sheet of its own.
    <Sidebar className="on-tint bg-transparent select-none group-data-[state=collapsed]/sidebar:bg-sidebar group-data-transient/sidebar:shadow-lg">
      <div
        style={{ marginLeft: useCornerEnd() }}
        className="h-[calc(var(--title-bar-height)+8px)] flex-none [app-region:drag]"
      />
      <div className="flex min-h-0 flex-1 flex-col">{winner && <ContributionView contribution={winner} />}</div>
      <div role="group" aria-label="Account and settings" className="flex-none p-2">
        <section aria-label="User controls" className="grid grid-cols-1 gap-2">
          <NoticeList />
          {notices.map((notice) => (
            <ContributionView key={notice.key} contribution={notice} />
          ))}
          <div className="flex items-center gap-0.5">
            <SidebarAccountMenu />
            <SettingsNavButton />
          </div>
        </section>
      </div>
    </Sidebar>
  );
}
