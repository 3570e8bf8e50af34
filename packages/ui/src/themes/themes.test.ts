/*
 * Checks the themes through the package's public index, plus the raw palettes. Exact digests pin
 * the stylesheet text, while contrast limits and token names are checked across many variants, so
 * a new palette is covered without a new test. The rest covers how stored preferences are repaired
 * and which colours native windows receive.
 */
import { createHash } from 'node:crypto';
import { describe, expect, test } from 'vitest';
import {
  appThemes,
  clampTextSize,
  contrastRatio,
  modeForSource,
  normalizeAppearanceIds,
  normalizeTextSizes,
  themeBootTables,
  themeStylesheet,
  themeVariant,
  windowBackgroundColor,
  windowChromeFromTheme,
} from './index';
import { palettes } from './palettes';

/**
 * Stands in for kilobytes of CSS in the expectation; the length hints at how much has changed when
 * the hash differs.
 */
const digestOf = (text: string) => ({ length: text.length, sha256: createHash('sha256').update(text).digest('hex') });

describe('theme stylesheet', () => {
  // A changed value, name or order of a token in the default theme alters these digests, so an
  // intended change has to update them. The accent `theme` has no colours and thus shows the
  // theme's own values.
  test.each([
    ['theme', 3284, '2395320e5c3a8ba15c5d6140f3686e0002df9954a927b5a7ee9429ea6e3d6cb3'],
    ['blue', 3398, '8e28d8c7bdb187d1d83f648d12da97dccfa101ea16a6ef2aa5c7b04a63fd7fc4'],
  ])('the default theme with accent %s has its agreed text', (accentId, length, sha256) => {
    expect(digestOf(themeStylesheet({ themeId: 'vorn', accentId }))).toEqual({ length, sha256 });
  });

  // The count of 53 leaves out `state-tint`, which a variant has only if its palette sets it.
  test('every variant has the same tokens in the same order', () => {
    const names = Object.keys(themeVariant('vorn', 'light').tokens);
    expect(names).toHaveLength(53);
    for (const { variants } of appThemes)
      for (const { tokens } of Object.values(variants))
        expect(Object.keys(tokens).filter((name) => name !== 'state-tint')).toEqual(names);
  });

  test('an accent laid over a theme after the fact sets the tokens that the stylesheet merges in', () => {
    // Both selectors start with `html:root`, so the split yields an empty first piece, skipped
    // below, then one map for each block, light before dark.
    const valuesOf = (css: string) =>
      css
        .split('html:root')
        .map((block) => new Map([...block.matchAll(/--([\w-]+):([^;]*);/g)].map((m) => [m[1], m[2]])));
    const { themes, accents } = themeBootTables();
    const [, light, dark, accentLight, accentDark] = valuesOf(`${themes['fernhold']}${accents['green']}`);
    const [, mergedLight, mergedDark] = valuesOf(themeStylesheet({ themeId: 'fernhold', accentId: 'green' }));
    // Later entries of a map replace earlier ones, just as a later CSS rule of equal specificity
    // does.
    expect(new Map([...light!, ...accentLight!])).toEqual(mergedLight);
    expect(new Map([...dark!, ...accentDark!])).toEqual(mergedDark);
    expect(accents['theme']).toBe('');
  });
});

describe('readable colours', () => {
  test('status colours of a dark theme are as strong as its surfaces allow', () => {
    // Red and blue have moved on to their second candidate here, as the first fell short of 4.5 on
    // some surface; green and yellow keep their first.
    expect(themeVariant('everforest', 'dark').tokens).toMatchObject({
      destructive: '#fca5a5',
      info: '#93c5fd',
      success: '#4ade80',
      warning: '#fbbf24',
    });
    expect(themeVariant('dracula', 'dark').tokens).toMatchObject({ destructive: '#f87171' });
  });

  // The default theme's colours are given; the other palettes are chosen here and have to earn their place.
  const chosen = Object.entries(palettes).filter(([id]) => id !== 'vorn');
  test.each(
    chosen.flatMap(([id]) => [
      [id, 'light'],
      [id, 'dark'],
    ]) as [string, 'light' | 'dark'][],
  )('text and focus ring of %s %s stand out on every ground', (id, mode) => {
    const { tokens } = themeVariant(id, mode);
    // Collecting the failures with their ratios shows all of them at once. The negated comparison
    // also catches NaN, so a `muted`, `ring` or `sidebar` that is not `#rrggbb` fails as well.
    const faults = ['background', 'card', 'sidebar'].flatMap((surface) =>
      [
        { name: 'foreground', least: 4.5 },
        { name: 'muted-foreground', least: 4.5 },
        { name: 'ring', least: 3 },
      ]
        .map(({ name, least }) => ({ name, surface, least, ratio: contrastRatio(tokens[name]!, tokens[surface]!) }))
        .filter(({ ratio, least }) => !(ratio >= least)),
    );
    expect(faults).toEqual([]);
    expect(contrastRatio(tokens['primary']!, tokens['primary-foreground']!)).toBeGreaterThanOrEqual(4.5);
  });

  test('the terminal selection lies between text and ground, halves rounded up', () => {
    // Text 10 and ground 255 give 10 × 0.3 + 255 × 0.7 = 181.5, rounded to 182, which is `b6`.
    expect(themeVariant('vorn', 'light').terminal.selectionBackground).toBe('#b6b6b6');
    expect(themeVariant('vorn', 'dark').terminal.selectionBackground).toBe('#4c4c4c');
  });
});

describe('stored values', () => {
  // Rounding comes before clamping: 18.5 becomes 19, then 18. Text is not converted, and Infinity
  // gives the default instead of the upper limit.
  test.each([
    [12.5, 'ui', 13],
    [18.5, 'ui', 18],
    [4, 'ui', 12],
    ['16', 'ui', 13],
    [Infinity, 'chat', 14],
  ] as const)('text size %s for %s becomes %i', (value, which, size) => {
    expect(clampTextSize(value, which)).toBe(size);
  });

  test('what is unknown or broken becomes the default, field by field', () => {
    // An array counts as having no fields, so its numbers are not taken by position.
    expect(normalizeTextSizes([15, 16])).toEqual({ ui: 13, chat: 14 });
    // Ids are compared with case, so `Nord` is unknown, yet the valid accent beside it survives.
    expect(normalizeAppearanceIds({ themeId: 'Nord', accentId: 'blue' })).toEqual({
      themeId: 'vorn',
      accentId: 'blue',
    });
    expect(normalizeAppearanceIds(null)).toEqual({ themeId: 'vorn', accentId: 'theme' });
    // `toBe` holds because the variants are built once, when the module loads, and then handed out
    // as the same object.
    expect(themeVariant('gone', 'dark')).toBe(themeVariant('vorn', 'dark'));
    expect(modeForSource('gone', true)).toBe('light');
    expect(modeForSource('system', true)).toBe('dark');
  });
});

test('native windows take plain colours', () => {
  expect(windowChromeFromTheme('vorn')).toEqual({
    light: { background: '#ffffff', foreground: '#0a0a0a' },
    dark: { background: '#111111', foreground: '#d4d4d4' },
  });
  // The background token of this variant is a `color-mix` expression, so the value has to come
  // from its `chrome`.
  expect(windowChromeFromTheme('fernhold').dark.background).toBe('#101314');
  expect(windowBackgroundColor(true, 'linux', windowChromeFromTheme('vorn'))).toBe('#111111');
  expect(windowBackgroundColor(true, 'mac', windowChromeFromTheme('vorn'))).toBe('#00000000');
});
