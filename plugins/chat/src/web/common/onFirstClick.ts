import type { MouseEvent } from 'react';

/**
 * For a button that goes with its row or tile: the next one comes to its place, and is not what the second click of a
 * double one means.
 */
export const onFirstClick = (act: () => void) => (click: MouseEvent) => {
  if (click.detail < 2) act();
};
