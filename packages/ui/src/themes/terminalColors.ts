/*
 * Maps a list of sixteen ANSI colours to named terminal colours by position, and derives cursor
 * and selection from text and ground.
 */
import { mixHexColors } from './colors';
import type { AnsiColors, EightColors, TerminalColors } from './types';

/** Without bright colours of their own the normal ones serve twice. */
export const ansi = (normal: EightColors, bright = normal): AnsiColors => [...normal, ...bright];

/**
 * Ground and text must be `#rrggbb`, because the selection is mixed from 30% text and 70% ground;
 * another notation would yield a string with NaN in it.
 */
export function buildTerminalColors(background: string, foreground: string, ansi: AnsiColors): TerminalColors {
  return {
    black: ansi[0],
    red: ansi[1],
    green: ansi[2],
    yellow: ansi[3],
    blue: ansi[4],
    magenta: ansi[5],
    cyan: ansi[6],
    white: ansi[7],
    brightBlack: ansi[8],
    brightRed: ansi[9],
    brightGreen: ansi[10],
    brightYellow: ansi[11],
    brightBlue: ansi[12],
    brightMagenta: ansi[13],
    brightCyan: ansi[14],
    brightWhite: ansi[15],
    background,
    foreground,
    cursor: foreground,
    cursorAccent: background,
    selectionBackground: mixHexColors(foreground, background, 0.3),
    selectionForeground: foreground,
  };
}
