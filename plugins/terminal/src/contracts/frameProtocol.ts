// The window messages between a Terminal pane and the frame in it, which shows the terminal page. The pane pings until
// the page is ready, then hands it the port on which the page speaks to the main process.

import { z } from 'zod';
import { versionField } from './protocolVersion';
import { TerminalLabel } from './terminals';

/** The embedded host that serves the terminal page. */
export const TERMINAL_EMBEDDED_HOST = 'terminal';

const Color = z.string();

/** CSS colours. A colour that is absent keeps the page's own. */
export const TerminalTheme = z.object({
  background: Color,
  foreground: Color,
  cursor: Color,
  cursorAccent: Color,
  selectionBackground: Color,
  selectionForeground: Color,
  black: Color,
  red: Color.optional(),
  green: Color.optional(),
  yellow: Color.optional(),
  blue: Color.optional(),
  magenta: Color.optional(),
  cyan: Color.optional(),
  white: Color,
  brightBlack: Color,
  brightRed: Color.optional(),
  brightGreen: Color.optional(),
  brightYellow: Color.optional(),
  brightBlue: Color.optional(),
  brightMagenta: Color.optional(),
  brightCyan: Color.optional(),
  brightWhite: Color,
  scrollbarThumb: Color,
  scrollbarThumbHover: Color,
});
export type TerminalTheme = z.infer<typeof TerminalTheme>;

/** A key that was pressed beside the page. */
const PressedKey = z.object({
  key: z.string(),
  code: z.string(),
  keyCode: z.number(),
  shiftKey: z.boolean(),
  ctrlKey: z.boolean(),
  metaKey: z.boolean(),
  altKey: z.boolean(),
});
export type PressedKey = z.infer<typeof PressedKey>;

/** From the pane. The session port travels with `terminal:connect`. */
export const TerminalPaneMessage = z.discriminatedUnion('type', [
  z.object({ type: z.literal('terminal:ping'), ...versionField }),
  z.object({ type: z.literal('terminal:connect'), ...versionField, theme: TerminalTheme }),
  z.object({ type: z.literal('terminal:clear'), ...versionField }),
  /** What was typed for the terminal before its page had the keyboard, and what was pasted between it. */
  z.object({ type: z.literal('terminal:type'), ...versionField, pressed: PressedKey }),
  z.object({ type: z.literal('terminal:paste'), ...versionField, text: z.string().min(1) }),
]);
export type TerminalPaneMessage = z.infer<typeof TerminalPaneMessage>;

/** From the page. */
export const TerminalPageMessage = z.discriminatedUnion('type', [
  z.object({ type: z.literal('terminal:ready'), ...versionField }),
  z.object({ type: z.literal('terminal:label'), ...versionField, label: TerminalLabel }),
  /** Somebody has clicked on the address of a file. */
  z.object({ type: z.literal('terminal:open-file'), ...versionField, address: z.url({ protocol: /^file$/ }) }),
]);
export type TerminalPageMessage = z.infer<typeof TerminalPageMessage>;
