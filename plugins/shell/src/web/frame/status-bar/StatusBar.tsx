/*
 * Lays out the status bar items in a start and an end group and tells the shell's UI state whether
 * the bar takes up any height. The outer element is always rendered but stays hidden by CSS until
 * one of its groups has a child element. So the measured height, not the list of items, decides
 * what is reported.
 */
import { useContributions } from '@vorn/kernel/react';
import { statusBarItemPoint } from '@vorn/plugin-shell/contracts';
import { useLayoutEffect, useRef } from 'react';
import { useShellUi } from '../../ShellUi';
import { renderStatusBarContribution } from './StatusBarItem';

interface StatusBarGroupProps {
  align: 'start' | 'end';
  className?: string;
}

function StatusBarGroup({ align, className }: StatusBarGroupProps) {
  const items = useContributions(statusBarItemPoint).filter(({ metadata }) => metadata.align === align);
  return <div className={className}>{items.map(renderStatusBarContribution)}</div>;
}

/** What goes on beside the page. There is no bar while nothing has anything to say. */
export function StatusBar() {
  const ui = useShellUi();
  const bar = useRef<HTMLDivElement>(null);
  useLayoutEffect(() => {
    if (!bar.current) return undefined;
    // A hidden bar measures 0 and is reported as not shown, even when there are items but none of
    // them renders anything.
    const observer = new ResizeObserver(([entry]) => ui.setStatusBarShown((entry?.contentRect.height ?? 0) > 0));
    observer.observe(bar.current);
    return () => observer.disconnect();
  }, [ui]);
  return (
    <div
      ref={bar}
      role="status"
      data-slot="status-bar"
      className="on-tint -mt-2 hidden h-(--title-bar-height) flex-none items-center gap-2 pr-2 pl-1.25 has-[>div>*]:flex"
    >
      <StatusBarGroup align="start" className="flex min-w-0 items-center" />
      <StatusBarGroup align="end" className="ml-auto flex min-w-0 items-center" />
    </div>
  );
}
