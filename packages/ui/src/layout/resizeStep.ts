import type { KeyboardEvent } from 'react';

const STEP = 12;
const LARGE_STEP = 40;

const DIRECTIONS: Readonly<Record<'vertical' | 'horizontal', Readonly<Record<string, number>>>> = {
  vertical: { ArrowLeft: -1, ArrowRight: 1 },
  horizontal: { ArrowUp: -1, ArrowDown: 1 },
};

/** The pixels that a key press moves an edge, positive to the right or downwards; 0 for other keys. Shift takes more. */
export function resizeStep(
  { key, shiftKey }: Pick<KeyboardEvent, 'key' | 'shiftKey'>,
  edge: keyof typeof DIRECTIONS,
): number {
  return (DIRECTIONS[edge][key] ?? 0) * (shiftKey ? LARGE_STEP : STEP);
}
