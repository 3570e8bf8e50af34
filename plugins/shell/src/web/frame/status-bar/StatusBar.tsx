import { ContributionView, useContributions } from '@vorn/kernel/react';
import { statusBarItemPoint } from '@vorn/plugin-shell/contracts';
import { CommandItem, ImplementedItem } from './StatusBarItem';

interface StatusBarGroupProps {
  align: 'start' | 'end';
  className?: string;
}

function StatusBarGroup({ align, className }: StatusBarGroupProps) {
  const items = useContributions(statusBarItemPoint).filter(({ metadata }) => metadata.align === align);
  return (
    <div className={className}>
      {items.map((item) =>
        item.implementation ? (
          <ContributionView key={item.key} contribution={item} select={() => ImplementedItem} props={{ item }} />
        ) : (
          <CommandItem key={item.key} item={item} />
        ),
      )}
    </div>
  );
}

/** What goes on beside the page. There is no bar while nothing has anything to say. */
export const StatusBar = () => (
  <div
    role="status"
    data-slot="status-bar"
    className="on-tint -mt-2 hidden h-(--title-bar-height) flex-none items-center gap-2 pr-2 pl-1.25 has-[>div>*]:flex"
  >
    <StatusBarGroup align="start" className="flex min-w-0 items-center" />
    <StatusBarGroup align="end" className="ml-auto flex min-w-0 items-center" />
  </div>
);
