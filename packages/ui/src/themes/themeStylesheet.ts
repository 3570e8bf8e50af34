import { accentFor, accentOverrides, appAccents } from './accents';
import { normalizeAppearanceIds } from './appearance';
import type { ThemeIds } from './appearance';
import { appThemes, themeVariant } from './appThemes';
import type { TerminalColors, ThemeMode, ThemeTokens } from './types';

/** The more specific dark block wins whenever the root carries the attribute. */
const modeSelectors: Record<ThemeMode, string> = { light: 'html:root', dark: 'html:root[data-theme="dark"]' };

function modeBlocks(tokensOf: (mode: ThemeMode) => ThemeTokens): string {
  return (['light', 'dark'] as const)
    .map((mode) => {
      const declarations = Object.entries(tokensOf(mode)).map(([name, value]) => `--${name}:${value};`);
      return `${modeSelectors[mode]}{${declarations.join('')}}`;
    })
    .join('');
}

/** The design tokens of a theme with its accent, as CSS. Unknown ids give the defaults. */
export function themeStylesheet(ids: ThemeIds): string {
  const { themeId, accentId } = normalizeAppearanceIds(ids);
  const accent = accentFor(accentId);
  // An object keeps the place of a name whose value is replaced, so the accent's values stand where the theme's did.
  return modeBlocks((mode) => ({
    ...themeVariant(themeId, mode).tokens,
    ...(accent && accentOverrides(accent, mode)),
  }));
}

export interface BootTables {
  /** Theme id → its stylesheet without an accent. */
  themes: Record<string, string>;
  /** Accent id → what it lays over any theme. */
  accents: Record<string, string>;
}

/** What the page needs to colour its first frame before the interface has loaded. */
export function themeBootTables(): BootTables {
  return {
    themes: Object.fromEntries(appThemes.map(({ id }) => [id, themeStylesheet({ themeId: id, accentId: 'theme' })])),
    accents: Object.fromEntries(
      appAccents.map((accent) => [accent.id, accent.light ? modeBlocks((mode) => accentOverrides(accent, mode)) : '']),
    ),
  };
}

/** The theme that a window shows. */
export interface EffectiveTheme {
  mode: ThemeMode;
  themeId: string;
  /** As saved, also when no such accent exists any more. */
  accentId: string;
  terminal: TerminalColors;
  codeTheme: string;
}

/** What views that paint outside the CSS variables need to know. */
export function effectiveTheme(ids: ThemeIds, mode: ThemeMode): Omit<EffectiveTheme, 'accentId'> {
  const { themeId } = normalizeAppearanceIds(ids);
  const { terminal, codeTheme } = themeVariant(themeId, mode);
  return { mode, themeId, terminal, codeTheme };
}
