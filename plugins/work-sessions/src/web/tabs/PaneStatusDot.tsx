/*
 * Wraps the icon of a pane in a status element that shows its state by label, colour and, for
 * unread, a dot. The status picks its entry from a table typed over PaneStatus, so a status added
 * to that type does not compile until it has an entry.
 */
import type { PaneStatus } from '@vorn/plugin-work-sessions/contracts';
import type { ReactNode } from 'react';

const STATUS: Record<PaneStatus, { label: string; className: string }> = {
  busy: { label: 'Working', className: 'animate-pulse text-info' },
  attention: { label: 'Needs your attention', className: 'text-warning' },
  unread: { label: 'Unread', className: '' },
};

interface PaneStatusDotProps {
  status: PaneStatus | undefined;
  qaId?: string;
  /** The icon of the pane. */
  children: ReactNode;
}

/** The icon of a pane with what the pane asks of the person. */
export function PaneStatusDot({ status, qaId, children }: PaneStatusDotProps) {
  // Without a status the icon comes back bare: no wrapper, and so no qaId to find it by.
  if (!status) return children;
  const { label, className } = STATUS[status];
  return (
    <span
      role="status"
      aria-label={label}
      data-status={status}
      data-qa-id={qaId}
      className={`relative grid flex-none place-items-center ${className}`}
    >
      {children}
      {status === 'unread' && <span className="absolute -top-0.5 -right-0.5 size-1.5 rounded-full bg-primary" />}
    </span>
  );
}
