/*
 * Turns stored choices into attributes and variables on the root element and the text of one style
 * element. Colour scheme, text sizes and theme are read in separate attempts, so a broken value in
 * one leaves the others working.
 */
import type { BootTables, TextSizes } from '../themes';

export interface BootValues extends BootTables {
  defaultThemeId: string;
  defaultTextSizes: TextSizes;
  textSizeRange: { min: number; max: number };
}

/**
 * Shows the appearance of the last launch while the page's head is still being read, so that no first frame flashes in
 * other colours. The page holds this function as text (`pageHead`), so it uses nothing but its argument.
 */
export function bootAppearance(values: BootValues): void {
  const root = document.documentElement;
  const isRecord = (value: unknown): value is Record<string, unknown> =>
    typeof value === 'object' && value !== null && !Array.isArray(value);
  const attempt = (step: () => void) => {
    try {
      step();
    } catch {
      // What cannot be read keeps its default.
    }
  };

  // Stays 'dark' when nothing valid is stored or when reading storage throws.
  let source = 'dark';
  attempt(() => {
    if (localStorage.getItem('sidebar-vibrancy:v1') === 'false') {
      root.style.setProperty('--shell-glass-opacity', '100%');
    }
    const stored = localStorage.getItem('theme:v1');
    if (stored === 'light' || stored === 'dark' || stored === 'system') source = stored;
  });
  const dark = source === 'dark' || (source === 'system' && matchMedia('(prefers-color-scheme: dark)').matches);
  if (dark) root.setAttribute('data-theme', 'dark');
  else root.removeAttribute('data-theme');
  root.style.colorScheme = dark ? 'dark' : 'light';

  attempt(() => {
    const sizes: unknown = JSON.parse(localStorage.getItem('textSize:v1') || 'null');
    if (!isRecord(sizes)) return;
    for (const which of ['ui', 'chat'] as const) {
      // Rounded first, then kept in the range: with a maximum of 18, 20 becomes 18. A string such
      // as "15" is no number and gets the default.
      const size = sizes[which];
      const { min, max } = values.textSizeRange;
      const pixels =
        typeof size === 'number' && Number.isFinite(size)
          ? Math.min(max, Math.max(min, Math.round(size)))
          : values.defaultTextSizes[which];
      root.style.setProperty(`--app-${which}-text-size`, `${pixels}px`);
    }
  });

  let stylesheet = values.themes[values.defaultThemeId];
  attempt(() => {
    const ids: unknown = JSON.parse(localStorage.getItem('appTheme:v1') ?? 'null');
    if (!isRecord(ids)) return;
    const { themeId, accentId } = ids;
    // Object.hasOwn keeps inherited names such as 'toString' from being taken for a theme.
    if (typeof themeId === 'string' && Object.hasOwn(values.themes, themeId)) stylesheet = values.themes[themeId];
    if (typeof accentId === 'string' && Object.hasOwn(values.accents, accentId))
      stylesheet += values.accents[accentId]!;
  });
  if (!stylesheet) return;
  // The id must equal themeStyleId: applyTheme looks for this element and replaces its text. It is
  // written out because the function may use nothing from outside.
  let element = document.getElementById('app-theme');
  if (!element) {
    element = document.createElement('style');
    element.id = 'app-theme';
    document.head.append(element);
  }
  element.textContent = stylesheet;
}
