/*
 * Holds the icons as SVG path data, plain strings that `Surfaces` can send to a page as JSON. The
 * stylesheet strokes these lines in the current text colour and fills nothing.
 */
import type { IconName } from './views';

/**
 * Two half circles of radius 10, from x 22 to 2 and back, around the centre 12,12.
 */
const CIRCLE = 'M22 12a10 10 0 1 1-20 0 10 10 0 0 1 20 0';

/** The lines of each icon, in a square of 24. */
export const icons: Record<IconName, readonly string[]> = {
  warning: ['m21.73 18-8-14a2 2 0 0 0-3.48 0l-8 14A2 2 0 0 0 4 21h16a2 2 0 0 0 1.73-3', 'M12 9v4', 'M12 17h.01'],
  info: [CIRCLE, 'M12 16v-4', 'M12 8h.01'],
  error: [CIRCLE, 'm15 9-6 6', 'm9 9 6 6'],
  question: [CIRCLE, 'M9 9.5a3 2.5 0 0 1 6 0c0 2-2 2-3 3.5', 'M12 17h.01'],
  folder: [
    'M20 20a2 2 0 0 0 2-2V8a2 2 0 0 0-2-2h-7.9a2 2 0 0 1-1.69-.9L9.6 3.9A2 2 0 0 0 7.93 3H4a2 2 0 0 0-2 2v13a2 2 0 0 0 2 2Z',
  ],
  file: [
    'M6 22a2 2 0 0 1-2-2V4a2 2 0 0 1 2-2h8a2.4 2.4 0 0 1 1.704.706l3.588 3.588A2.4 2.4 0 0 1 20 8v12a2 2 0 0 1-2 2z',
    'M14 2v5a1 1 0 0 0 1 1h5',
  ],
  home: [
    'M15 21v-8a1 1 0 0 0-1-1h-4a1 1 0 0 0-1 1v8',
    'M3 10a2 2 0 0 1 .709-1.528l7-6a2 2 0 0 1 2.582 0l7 6A2 2 0 0 1 21 10v9a2 2 0 0 1-2 2H5a2 2 0 0 1-2-2z',
  ],
  up: ['m5 12 7-7 7 7', 'M12 19V5'],
  right: ['m9 18 6-6-6-6'],
  down: ['m6 9 6 6 6-6'],
};
