/*
 * Lays out labelled fields in one rounded row, purely from props.
 */
import type { ReactNode } from 'react';

/** Says where the session will run, field by field. */
export const LocationCapsule = ({ children }: { children: ReactNode }) => (
  <div className="flex h-9 max-w-full items-center rounded-full px-1 text-muted-foreground ring ring-border">
    {children}
  </div>
);

/**
 * The visible text is aria-hidden because the group already carries the label as its name.
 */
export const LocationField = ({ label, children }: { label: string; children: ReactNode }) => (
  <div role="group" aria-label={label} className="flex h-7 min-w-0 items-center pl-3">
    <span aria-hidden>{label}</span>
    {children}
  </div>
);

/**
 * Without min-w-0 a long value could not shrink inside the row.
 */
export const capsuleButtonClass = 'min-w-0 rounded-full px-2 font-medium text-foreground';
