import { Link } from '@tanstack/react-router';
import { ContributionView, useContributions, useExclusiveContribution } from '@vorn/kernel/react';
import { leftSidebarPoint, sidebarNoticePoint } from '@vorn/plugin-shell/contracts';
import { Button, Sidebar } from '@vorn/ui';
import { Settings } from 'lucide-react';
import { SidebarAccountMenu } from '../account/SidebarAccountMenu';
import { NoticeList } from '../overlays/NoticeList';

const SettingsButton = () => (
  <Button
    variant="ghost"
    size="icon-sm"
    aria-label="Settings"
    nativeButton={false}
    render={<Link to="/settings" />}
    className="ml-auto text-muted-foreground"
  >
    <Settings className="size-4" />
  </Button>
);

export function LeftSidebar() {
  const { winner } = useExclusiveContribution(leftSidebarPoint);
  const notices = useContributions(sidebarNoticePoint);
  return (
    <Sidebar className="on-tint">
      <div className="ml-[calc(var(--sidebar-toggle-left)+2.25rem)] h-[calc(var(--title-bar-height)+0.5rem)] flex-none [app-region:drag]" />
      <div className="flex min-h-0 flex-1 flex-col">{winner && <ContributionView contribution={winner} />}</div>
      <div role="group" aria-label="Account and settings" className="flex-none p-2">
        <section aria-label="User controls" className="grid gap-2">
          <NoticeList />
          {notices.map((notice) => (
            <ContributionView key={notice.key} contribution={notice} />
          ))}
          <div className="flex items-center gap-0.5">
            <SidebarAccountMenu />
            <SettingsButton />
          </div>
        </section>
      </div>
    </Sidebar>
  );
}
