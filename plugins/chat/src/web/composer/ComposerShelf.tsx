/*
 * Draws the raised panel that sits above the composer and the row at its top that folds it. The
 * header keeps no state: its caller passes `collapsed` and hears the click through the button
 * props that the header hands on.
 */
import { focusRing, mergeClasses, styledPart } from '@vorn/ui';
import { ChevronDown } from 'lucide-react';
import type { ComponentProps, ReactNode } from 'react';

/** A panel above the composer: what waits or runs beside the chat. */
export const ComposerShelf = styledPart(
  'section',
  'composer-shelf',
  'mb-1.5 min-h-8 overflow-hidden rounded-[12px] bg-pane-raised text-[calc(var(--text-sm)-1px)] inset-ring inset-ring-hairline',
);

interface ComposerPanelHeaderProps extends ComponentProps<'button'> {
  /**
   * Only turns the chevron and sets `aria-expanded`; hiding the panel's content is up to the
   * caller.
   */
  collapsed: boolean;
  /** Stands before the chevron. */
  trailing?: ReactNode;
  /** Stand beside the header's own button. */
  actions?: ReactNode;
}

/** The head of a shelf, which folds it. */
export function ComposerPanelHeader({
  collapsed,
  trailing,
  actions,
  className,
  children,
  ...props
}: ComposerPanelHeaderProps) {
  // The actions stand beside the button because HTML allows no button inside another. They lie
  // over it, 2rem from the right, clear of the chevron, which with its padding takes about 1.4rem.
  return (
    <div data-slot="composer-panel-header" className="relative flex h-8 flex-none items-center">
      <button
        type="button"
        aria-expanded={!collapsed}
        {...props}
        className={mergeClasses(
          'flex size-full items-center justify-between gap-1.5 rounded-[12px] border border-transparent pr-2 pl-[11px] text-left ring-inset',
          focusRing,
          className,
        )}
      >
        <span className="min-w-0 flex-1 truncate">{children}</span>
        {trailing && <span className="flex-none text-xs text-muted-foreground tabular-nums">{trailing}</span>}
        <ChevronDown
          className={mergeClasses(
            'size-3.5 flex-none text-muted-foreground transition-transform duration-150',
            collapsed && '-rotate-90',
          )}
        />
      </button>
      {actions && <div className="absolute right-8 flex items-center">{actions}</div>}
    </div>
  );
}
