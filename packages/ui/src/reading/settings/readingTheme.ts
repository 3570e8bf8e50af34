/*
 * Turns reading settings into CSS: a colour theme for the page, and variables for the type and
 * width of the column. A background is first mapped to the light or dark variant of one fixed
 * theme, and sepia then replaces some of the light colours. Finished themes are kept in a map,
 * while the typography is computed on each call.
 */
import type { CSSProperties } from 'react';
import type { PageTheme } from '../../styling/pageTheme';
import { type ReadingBackground, type ReadingSettings, themeVariant } from '../../themes';

export const readingBackgrounds: readonly {
  value: ReadingBackground;
  label: string;
  preview: { background: string; color: string };
}[] = [
  { value: 'light', label: 'Light', preview: { background: '#fafafa', color: '#18181b' } },
  { value: 'sepia', label: 'Sepia', preview: { background: '#f5eedc', color: '#2f271e' } },
  { value: 'dark', label: 'Dark', preview: { background: '#212228', color: '#e4e4e7' } },
];

/**
 * The sepia preview above repeats the values of `PAPER` and `INK`, so a change here has to be made
 * there as well.
 */
const PAPER = '#f5eedc';
const INK = '#2f271e';
const SHADE = '#e6dcc4';
const SHEET = '#ebe2cc';
const PALE_INK = '#6f6253';
const EDGE = '#dcd0b6';

/** Laid over the tokens of the light theme. */
const sepiaTokens: Readonly<Record<string, string>> = {
  background: PAPER,
  popover: PAPER,
  foreground: INK,
  'card-foreground': INK,
  'popover-foreground': INK,
  'secondary-foreground': INK,
  'accent-foreground': INK,
  'state-tint': INK,
  card: SHEET,
  'composer-draft': SHEET,
  'pane-raised-tint': SHEET,
  secondary: SHADE,
  muted: SHADE,
  accent: SHADE,
  'muted-foreground': PALE_INK,
  border: EDGE,
  input: EDGE,
  'app-scrollbar-thumb': `color-mix(in srgb, ${PALE_INK} 40%, transparent)`,
  'app-scrollbar-thumb-hover': `color-mix(in srgb, ${PALE_INK} 60%, transparent)`,
};

const themes = new Map<ReadingBackground, PageTheme>();

/** The colours of a page to read. They are the default theme's, whatever theme the window has. */
export function readingThemeStyle(background: ReadingBackground): PageTheme {
  // Later calls for a background get the same object back, so its identity can be compared between
  // renders.
  const known = themes.get(background);
  if (known) return known;
  // Sepia counts as light, also for `colorScheme` and the code theme.
  const scheme = background === 'dark' ? 'dark' : 'light';
  const { tokens, codeTheme } = themeVariant('vorn', scheme);
  // The later spread wins, so sepia replaces tokens of the same name and leaves the others. For
  // other backgrounds `false` is spread, which adds nothing.
  const variables = Object.entries({ ...tokens, ...(background === 'sepia' && sepiaTokens) });
  const style = Object.fromEntries(variables.map(([name, value]) => [`--${name}`, value]));
  const theme: PageTheme = {
    scheme,
    scope: { 'data-theme': scheme, style: { ...style, colorScheme: scheme } },
    codeTheme,
  };
  themes.set(background, theme);
  return theme;
}

const SERIF = 'ui-serif, Charter, Georgia, Cambria, "Times New Roman", serif';
/**
 * Indexed by the steps 0, 1 and 2 of the settings, as is the next list. The defaults, 1 and 0,
 * give a line height of 1.75 and a column of 680px.
 */
const LINE_HEIGHTS = [1.5, 1.75, 2] as const;
const COLUMN_WIDTHS = [680, 900, 1140] as const;

export const readingFontFamily = (font: ReadingSettings['font']): string =>
  font === 'serif' ? SERIF : 'var(--font-sans)';

/**
 * Nothing is clamped here: steps within -2 to 10 give 14 to 26 pixels.
 */
export const readingFontSize = ({ textSizeStep }: Pick<ReadingSettings, 'textSizeStep'>): number => 16 + textSizeStep;

/** Type and width of the column, as variables for `reader.css`. */
export function readingTypography(settings: ReadingSettings): CSSProperties {
  const fontSize = readingFontSize(settings);
  const variables = {
    '--focus-font-family': readingFontFamily(settings.font),
    '--focus-font-size': `${fontSize}px`,
    '--focus-heading-size': `${fontSize + 2}px`,
    '--focus-line-height': LINE_HEIGHTS[settings.lineSpacing],
    '--focus-block-gap': '16px',
    '--focus-column-width': `${COLUMN_WIDTHS[settings.columnWidth]}px`,
    // What stands among the words, such as tables and code, follows them.
    '--app-ui-text-size': `${fontSize}px`,
    '--app-chat-text-size': `${fontSize}px`,
  };
  // The cast is needed because `CSSProperties` does not know custom properties.
  return variables as CSSProperties;
}
