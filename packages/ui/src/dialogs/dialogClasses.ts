export const dialogOverlayClass = [
  'fixed inset-0 z-50 bg-black/20 transition-opacity dark:bg-black/30',
  // While it fades, clicks are for what lies behind it.
  'data-closed:pointer-events-none data-ending-style:opacity-0 data-starting-style:opacity-0',
].join(' ');

export const dialogPopupClass = [
  'fixed top-1/2 left-1/2 z-50 grid max-h-[calc(100%-2rem)] -translate-1/2 gap-4 overflow-y-auto p-4 text-sm outline-hidden',
  'rounded-xl bg-popover text-popover-foreground shadow-lg ring-1 ring-foreground/10',
  'transition-[opacity,scale] data-ending-style:scale-95 data-ending-style:opacity-0 data-starting-style:scale-95 data-starting-style:opacity-0',
  // Two deep shadows on top of each other would look like dirt.
  'data-modal-behind:shadow-none',
].join(' ');

export const dialogFooterClass = [
  'on-tint -mx-4 -mb-4 flex flex-col-reverse gap-2 rounded-b-xl border-t border-border-subtle bg-state-hover px-4 py-3',
  'sm:flex-row sm:justify-end',
].join(' ');

export const dialogTitleClass = 'text-base font-medium tracking-[-0.006em]';

export const dialogDescriptionClass =
  'text-sm wrap-anywhere text-muted-foreground [&_a]:underline [&_a]:underline-offset-3 [&_a:hover]:text-foreground';
