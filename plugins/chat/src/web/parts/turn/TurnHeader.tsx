import type { ReactNode } from 'react';

/** The line over a reply that says how long the agent works or worked. It takes no room of the reply's own. */
export const TurnHeader = ({ children }: { children: ReactNode }) => (
  <div className="pointer-events-none absolute inset-x-0 bottom-full mb-2.5 flex border-b border-border-subtle pb-2 text-xs text-muted-foreground tabular-nums">
    {children}
  </div>
);
