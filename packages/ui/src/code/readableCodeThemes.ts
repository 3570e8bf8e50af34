import { getSharedHighlighter, registerCustomTheme } from '@pierre/diffs';
import { readOpaqueColors } from '../media/windowTheme';
import { readingThemeStyle } from '../reading/settings/readingTheme';
import type { PageTheme } from '../styling/pageTheme';
import { appThemes, firstReadableColor, mixHexColors, type ThemeMode } from '../themes';

/** What lies under code in answers, files and diffs. */
const SURFACES = ['background', 'pane-raised', 'state-hover', 'line-added', 'line-removed'] as const;

interface CodeTheme {
  fg: string;
  settings: { settings: { foreground?: string } }[];
}

/** Code-highlight theme → the pages that show it. */
function pagesByCodeTheme(): Map<string, PageTheme[]> {
  const pages = new Map<string, PageTheme[]>();
  const add = (page: PageTheme) => pages.set(page.codeTheme, [...(pages.get(page.codeTheme) ?? []), page]);
  for (const { variants } of appThemes) {
    for (const scheme of ['light', 'dark'] as const) {
      const { tokens, codeTheme } = variants[scheme];
      const style = Object.fromEntries(Object.entries(tokens).map(([name, value]) => [`--${name}`, value]));
      add({ scheme, scope: { 'data-theme': scheme, style }, codeTheme });
    }
  }
  add(readingThemeStyle('sepia'));
  return pages;
}

/** Where the switch between light and dark leads from a code-highlight theme. */
const otherSides = (name: string) =>
  appThemes.flatMap(({ variants: { light, dark } }) => {
    if (light.codeTheme === name) return dark.codeTheme;
    return dark.codeTheme === name ? light.codeTheme : [];
  });

/** Loaded beforehand, for else the code keeps its colours for a moment when everything around it has new ones. */
function prepareSwitch(name: string): void {
  requestIdleCallback(() => {
    const themes = otherSides(name) as never[];
    // Without them the switch loads what it needs.
    getSharedHighlighter({ themes, langs: [], preferredHighlighter: 'shiki-js' }).catch(() => {});
  });
}

/** The colour, as much darker or lighter as it takes to be read. Its hue stays. */
function readableColor(color: string, mode: ThemeMode, surfaces: readonly string[]): string {
  const opaque = color.slice(0, 7);
  const pole = mode === 'light' ? '#000000' : '#ffffff';
  const steps = Array.from({ length: 50 }, (_, step) => mixHexColors(pole, opaque, (step + 1) / 50));
  return firstReadableColor([opaque, ...steps], surfaces);
}

function readableTheme<Theme extends CodeTheme>(theme: Theme, readable: (color: string) => string): Theme {
  const settings = theme.settings.map((rule) => {
    const { foreground } = rule.settings;
    return foreground ? { ...rule, settings: { ...rule.settings, foreground: readable(foreground) } } : rule;
  });
  return { ...theme, fg: readable(theme.fg), settings };
}

// They were made for other backgrounds, and some not even to be read there. Every highlighter of the window finds them
// under their own names, in place of the originals.
for (const [name, pages] of pagesByCodeTheme()) {
  registerCustomTheme(name, async () => {
    const { themes } = await import('@pierre/theming/themes');
    const theme = (await themes.getTheme(name)?.load()) as CodeTheme | undefined;
    if (!theme) throw new Error(`There is no code-highlight theme "${name}".`);
    prepareSwitch(name);
    const surfaces = pages.flatMap((page) => Object.values(readOpaqueColors(SURFACES, page)));
    return readableTheme(theme, (color) => readableColor(color, pages[0]?.scheme ?? 'light', surfaces));
  });
}
