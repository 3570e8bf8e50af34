/*
 * Turns the page's theme into the emulator's, painting each colour on one pixel and reading it
 * back.
 */
import type { ITheme } from '@xterm/xterm';
import type { TerminalTheme } from '../contracts';

/** The emulator reads no `color-mix()` and the like: every colour becomes hexadecimal, with its transparency. */
function hexColor(color: string): string {
  const canvas = new OffscreenCanvas(1, 1).getContext('2d', { willReadFrequently: true })!;
  canvas.fillStyle = color;
  canvas.fillRect(0, 0, 1, 1);
  // Four parts of two digits each: opaque red gives `#ff0000ff`, and a part of 5 gives `05`.
  return `#${[...canvas.getImageData(0, 0, 1, 1).data].map((part) => part.toString(16).padStart(2, '0')).join('')}`;
}

export function emulatorTheme({ scrollbarThumb, scrollbarThumbHover, ...colors }: TerminalTheme): ITheme {
  // A canvas ignores a colour it can't read, so a missing one would come out black.
  const given = Object.entries(colors).filter(([, color]) => color !== undefined);
  return {
    ...Object.fromEntries(given.map(([name, color]) => [name, hexColor(color)])),
    scrollbarSliderBackground: hexColor(scrollbarThumb),
    scrollbarSliderHoverBackground: hexColor(scrollbarThumbHover),
    scrollbarSliderActiveBackground: hexColor(scrollbarThumbHover),
  };
}
