/*
 * Draws a full-width sidebar button with an icon and free content, and hands the ref on to the
 * button so that a caller can focus it. The active state is set only as aria-current, and the
 * selected look hangs on that attribute, so both change together.
 */
import { focusRing, mergeClasses } from '@vorn/ui';
import type { LucideIcon } from 'lucide-react';
import type { ReactNode, Ref } from 'react';

interface ListEntryProps {
  ref?: Ref<HTMLButtonElement>;
  icon: LucideIcon;
  children: ReactNode;
  /** What it leads to is shown. */
  isActive?: boolean;
  onClick: () => void;
}

/** One of the ways above the sessions. */
export const ListEntry = ({ ref, icon: Icon, children, isActive = false, onClick }: ListEntryProps) => (
  <button
    ref={ref}
    type="button"
    data-sidebar-select
    aria-current={isActive ? 'page' : undefined}
    onClick={onClick}
    className={mergeClasses(
      'flex h-7.5 w-full items-center gap-1.5 rounded-sm border border-transparent px-2.25 hover:bg-state-hover',
      'aria-[current]:bg-state-selected aria-[current]:font-medium',
      focusRing,
    )}
  >
    <Icon className="mx-px text-muted-foreground" />
    {children}
  </button>
);
