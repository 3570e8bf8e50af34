/** The surface of everything that floats: see-through and blurred, solid for people who reduce transparency. */
export const popupSurfaceClass = [
  'on-tint rounded-lg bg-popover text-popover-foreground shadow-md inset-ring inset-ring-foreground/10',
  'supports-backdrop-filter:bg-popover/70 supports-backdrop-filter:[backdrop-filter:var(--popup-glass)]',
  'reduced-transparency:bg-popover reduced-transparency:backdrop-filter-none',
].join(' ');

/** A popup of free content. */
export const popupCardClass = `popup-motion z-50 flex w-72 flex-col gap-2.5 p-2.5 text-sm outline-hidden ${popupSurfaceClass}`;

export const menuWidthClasses = {
  default: 'w-fit min-w-44 max-w-[max(18rem,22em)]',
  rich: 'w-fit min-w-44 max-w-[max(24rem,29em)]',
};

/** As wide as its content needs, and at least as wide as what it belongs to. */
export const anchorWidthClass =
  'w-fit min-w-[max(var(--anchor-width,0px),11rem)] max-w-[max(var(--anchor-width,0px),24rem,29em)]';

export const wideMenuWidthClass = 'w-[max(var(--anchor-width,0px),20rem)] max-w-(--available-width)';

/** Room for the search field above the list is left out of the available height. */
export const listMaxHeightClass = 'max-h-[min(328px,calc(var(--available-height,100vh)-36px))]';

export const menuRowClass = [
  'flex min-h-row cursor-default items-center gap-2 rounded-sm px-2 py-1 text-sm outline-hidden select-none',
  "[&_svg]:pointer-events-none [&_svg]:shrink-0 [&_svg:not([class*='size-'])]:size-3.5 [&>svg]:text-muted-foreground",
].join(' ');

export const menuRowHighlightClass = 'data-highlighted:bg-state-selected-strong';

export const menuRowDisabledClass = 'data-disabled:pointer-events-none data-disabled:opacity-50';

export const menuIndicatorRowClass = 'pr-8';

/** A row of a list from which one chooses. */
export const optionRowClass = `relative w-full pr-8 ${menuRowClass} ${menuRowHighlightClass} ${menuRowDisabledClass}`;

export const menuInsetClass = 'data-inset:pl-7.5';

export const menuIndicatorClass =
  'pointer-events-none absolute right-2 flex size-4 items-center justify-center text-muted-foreground';

export const menuLabelClass = 'flex min-h-6 items-center px-2 text-xs font-medium text-muted-foreground';

export const menuSeparatorClass = '-mx-1 my-1 h-px bg-border';

/** The layer between portal and popup that finds the place. */
export const positionerClass = 'isolate z-50 outline-hidden';
