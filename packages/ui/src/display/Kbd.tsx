/*
 * Draws keys as small caps, alone or in a row, and smaller and tinted differently within a
 * tooltip.
 */
import { styledPart } from '../styling/styledPart';

/**
 * At least 20 px high, or 16 px in a tooltip, and higher with larger text. `font-sans` replaces
 * the monospace font that browsers give to `kbd`.
 */
export const Kbd = styledPart(
  'kbd',
  'kbd',
  [
    'on-tint pointer-events-none inline-flex shrink-0 h-[max(20px,calc(var(--text-2xs)+6px))] w-fit min-w-5 items-center justify-center gap-1 rounded-[5px] bg-state-selected px-1.25',
    'font-sans text-2xs leading-none font-medium whitespace-nowrap text-muted-foreground select-none [&_svg]:size-3',
    'in-data-[slot=tooltip-content]:h-[max(16px,calc(var(--text-2xs)+2px))] in-data-[slot=tooltip-content]:min-w-4 in-data-[slot=tooltip-content]:rounded-xs in-data-[slot=tooltip-content]:bg-background/18 in-data-[slot=tooltip-content]:px-1 in-data-[slot=tooltip-content]:text-inherit',
  ].join(' '),
);

export const KbdGroup = styledPart('kbd', 'kbd-group', 'inline-flex items-center gap-1 font-sans');
