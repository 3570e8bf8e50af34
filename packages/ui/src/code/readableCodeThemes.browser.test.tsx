/*
 * Checks that each colour of a code-highlight theme has enough contrast on the surfaces that lie
 * under code. Importing readableCodeThemes registers the adjusted themes, so resolveTheme returns
 * those and not the originals. App themes are measured on the window after applyTheme, sepia on
 * the page passed in.
 */
import { resolveTheme } from '@pierre/diffs';
import { expect, test } from 'vitest';
import '../styles.css';
import { applyTheme } from '../appearance/applyTheme';
import { readOpaqueColors } from '../media/windowTheme';
import { readingThemeStyle } from '../reading/settings/readingTheme';
import type { PageTheme } from '../styling/pageTheme';
import { appThemes, contrastRatio, defaultAppearance, themeVariant } from '../themes';
import './readableCodeThemes';

/** What cannot be read of a code-highlight theme where answers, files and diffs stand. */
async function unreadable(codeTheme: string, page?: PageTheme): Promise<string[]> {
  const { textmate } = await resolveTheme(codeTheme as never, 'shiki-js');
  // Cut to #RRGGBB, without any opacity, and each colour once.
  const colors = new Set(textmate?.settings.flatMap(({ settings }) => settings.foreground?.slice(0, 7) ?? []));
  // Without this, a theme that came without colours would pass, having nothing unreadable.
  expect(colors.size).toBeGreaterThan(5);
  const grounds = readOpaqueColors(['background', 'pane-raised', 'state-hover', 'line-added', 'line-removed'], page);
  // Written as a negation so that a ratio of NaN counts as unreadable too. 4.5 is what WCAG AA
  // asks of normal text.
  return Object.entries(grounds).flatMap(([name, ground]) =>
    [...colors].filter((color) => !(contrastRatio(color, ground) >= 4.5)).map((color) => `${color} on ${name}`),
  );
}

test.each(appThemes.flatMap(({ id }) => [[id, 'light'] as const, [id, 'dark'] as const]))(
  'all code can be read in %s %s',
  async (themeId, mode) => {
    applyTheme({ ...defaultAppearance, themeId }, mode);
    expect(await unreadable(themeVariant(themeId, mode).codeTheme)).toEqual([]);
  },
);

test('all code can be read on a page in sepia', async () => {
  const page = readingThemeStyle('sepia');
  expect(await unreadable(page.codeTheme, page)).toEqual([]);
});
