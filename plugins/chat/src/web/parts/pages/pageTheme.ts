/*
 * Reads the window's colours, corner radius and font stacks from the live document into plain
 * values that a page can take as CSS variables. readPageTheme collects them through a temporary
 * element, and usePageTheme hands the result to components.
 */
import { chartColors, isDarkTheme, onceForTheme, useThemeValue } from '@vorn/ui/media';

/** What a page knows of the window's look. */
export interface PageTheme {
  appearance: 'light' | 'dark';
  /** By the names of CSS variables. */
  variables: Record<string, string>;
}

const COLOR_NAMES = [
  'background',
  'foreground',
  'muted',
  'muted-foreground',
  'card',
  'card-foreground',
  'popover',
  'popover-foreground',
  'secondary',
  'secondary-foreground',
  'border',
  'input',
  'ring',
  'primary',
  'primary-foreground',
  'accent',
  'accent-foreground',
  'destructive',
  'success',
  'warning',
  'info',
];

/**
 * The first family is the name that pageFontFace declares. If the two differ, that embedded font
 * is not used.
 */
const SANS =
  '"Inter Variable", Inter, ui-sans-serif, system-ui, -apple-system, BlinkMacSystemFont, "Segoe UI", sans-serif';
const MONO = '"Source Code Pro Variable", "Source Code Pro", ui-monospace, SFMono-Regular, Menlo, Consolas, monospace';

export const readPageTheme = onceForTheme((): PageTheme => {
  const isDark = isDarkTheme();
  const root = getComputedStyle(document.documentElement);
  const probe = document.createElement('span');
  document.body.append(probe);
  // The probe makes the browser work out each variable as a finished colour, and it must be in the
  // document for that. Names without a value are dropped, as the probe would report an inherited
  // colour for them.
  const colors = COLOR_NAMES.filter((name) => root.getPropertyValue(`--${name}`) !== '').map((name) => {
    probe.style.color = `var(--${name})`;
    return [`--${name}`, getComputedStyle(probe).color];
  });
  probe.remove();
  // The colour at index 0 becomes --chart-1.
  const charts = chartColors(isDark).map((color, index) => [`--chart-${index + 1}`, color]);
  return {
    appearance: isDark ? 'dark' : 'light',
    variables: {
      ...Object.fromEntries([...colors, ...charts]),
      '--radius': root.getPropertyValue('--radius').trim() || '0.625rem',
      '--font-sans': SANS,
      '--font-mono': MONO,
    },
  };
});

/** The look of the window now, and again after each change. */
export const usePageTheme = (): PageTheme => useThemeValue(readPageTheme);
