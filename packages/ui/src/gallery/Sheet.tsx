import type { ReactNode } from 'react';
import { mergeClasses } from '../styling/mergeClasses';

/** A titled part of the gallery. */
export const Section = ({ title, children }: { title: string; children: ReactNode }) => (
  <section aria-label={title} className="grid min-w-0 content-start gap-3.5">
    <h2 className="border-b border-border-subtle pb-2 text-sm font-semibold">{title}</h2>
    {children}
  </section>
);

export const Line = ({ className, children }: { className?: string; children: ReactNode }) => (
  <div className={mergeClasses('flex flex-wrap items-center gap-3', className)}>{children}</div>
);

export const Caption = ({ children }: { children?: ReactNode }) => (
  <span className="text-xs text-muted-foreground">{children}</span>
);

/** How something looks that otherwise only shows while it is open. It is there to be looked at. */
export const Picture = ({ className, children }: { className?: string; children: ReactNode }) => (
  <div inert className={className}>
    {children}
  </div>
);

/** A window of its own: what is fixed to the edges of the window stays inside. */
export const Frame = ({ className, children }: { className?: string; children: ReactNode }) => (
  <div className={mergeClasses('relative isolate translate-z-0 overflow-hidden rounded-lg border', className)}>
    {children}
  </div>
);
