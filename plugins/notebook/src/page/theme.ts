import { applyTheme } from '@vorn/ui';
import { defaultAppearance } from '@vorn/ui/themes';
import type { NotebookThemeMessage } from '../contracts/theme';

/** Takes over the window's colours and sizes. What the window doesn't say is as in the first theme. */
export function applyNotebookTheme({ mode, tokens, look }: NotebookThemeMessage): void {
  applyTheme(defaultAppearance, mode);
  const { style } = document.documentElement;
  const values = { 'pane-raised-tint': tokens.muted, ...tokens, ...look };
  for (const [name, value] of Object.entries(values)) if (value) style.setProperty(`--${name}`, value);
}
