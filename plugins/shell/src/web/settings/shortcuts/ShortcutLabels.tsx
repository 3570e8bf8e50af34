/*
 * Draws chord labels, joined by "or" when there are several, either bare for use inside another
 * control or in a read-only chip.
 */
import { mergeClasses } from '@vorn/ui';
import { Fragment } from 'react';

/**
 * Shared with the recorder and the choice menu, so keys look alike whether or not they can be
 * changed.
 */
export const chipClass =
  'inline-flex min-h-control-xs min-w-control-xs flex-initial flex-wrap items-center justify-center gap-x-1.5 rounded-sm border border-transparent bg-state-selected px-2 text-xs font-medium whitespace-nowrap';

/** Keys of which each does the same. */
export const ShortcutLabels = ({ labels }: { labels: readonly string[] }) =>
  labels.map((label, index) => (
    <Fragment key={label}>
      {index > 0 && <span className="font-normal text-muted-foreground">or</span>}
      {label}
    </Fragment>
  ));

/** Keys that cannot be changed where they stand. */
export const ShortcutLabelChip = ({ labels }: { labels: readonly string[] }) => (
  <kbd className={mergeClasses(chipClass, 'on-tint font-sans')}>
    <ShortcutLabels labels={labels} />
  </kbd>
);
