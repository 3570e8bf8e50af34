import { mergeClasses } from '@vorn/ui';
import { ChevronDown, ChevronRight, CircleX } from 'lucide-react';
import { AnimatePresence, motion, useReducedMotion } from 'motion/react';
import type { ReactNode } from 'react';

interface ActivityLabelProps {
  label: string;
  /** What was worked on, when the label does not say it. */
  object?: string | undefined;
  /** The full path or address of a single step, for who points at it. */
  place?: string | undefined;
  isLive?: boolean;
}

/** The first word says what happens; the rest stands back. */
export function ActivityLabel({ label, object, place, isLive }: ActivityLabelProps) {
  const space = label.indexOf(' ');
  const isSplit = object === undefined && space > 0;
  const verb = isSplit ? label.slice(0, space) : label;
  const rest = isSplit ? label.slice(space + 1) : object;
  return (
    <span className="min-w-0 truncate" title={place || undefined}>
      <span className={mergeClasses(isLive && 'text-shimmer')}>{verb}</span>
      {rest && <span className="text-muted-foreground"> {rest}</span>}
    </span>
  );
}

/** Stands in a group's header, open or closed, when one of its steps failed. */
export const FailureIcon = () => <CircleX aria-label="Failed" className="size-3 flex-none text-destructive" />;

export function DisclosureIcon({ isOpen }: { isOpen: boolean }) {
  const Icon = isOpen ? ChevronDown : ChevronRight;
  return (
    <Icon aria-hidden data-slot="activity-disclosure-icon" className="-ml-0.5 size-3 flex-none text-muted-foreground" />
  );
}

/** Old words leave upwards while the new ones arrive from below. */
export function LabelTransition({ transitionKey, children }: { transitionKey: string; children: ReactNode }) {
  const isStill = useReducedMotion();
  const distance = isStill ? 0 : 4;
  return (
    <span aria-hidden className="grid min-w-0 items-center *:col-start-1 *:row-start-1">
      <AnimatePresence initial={false}>
        <motion.span
          key={transitionKey}
          className="min-w-0 truncate"
          initial={{ opacity: 0, y: distance }}
          animate={{ opacity: 1, y: 0 }}
          exit={{ opacity: 0, y: -distance }}
          transition={{ duration: isStill ? 0 : 0.18, ease: 'easeOut' }}
        >
          {children}
        </motion.span>
      </AnimatePresence>
    </span>
  );
}
