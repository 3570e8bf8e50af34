/*
 * Checks that going from forced light to "system" shows the system's dark, either by lifting the
 * override or by forcing dark.
 */
import { expect, test } from 'vitest';
import { ColorSchemes } from './ColorSchemes';

test.each([
  // Pages that are left alone follow the system by themselves.
  ['system', undefined],
  ['light', 'dark'],
] as const)('"system" shows the system\'s colours (browser started in "%s")', (first, forced) => {
  const shown: unknown[] = [];
  const schemes = new ColorSchemes('light', (scheme) => void shown.push(scheme), first);
  schemes.learnSystemScheme(true);
  expect([schemes.isDark, schemes.isSystemDark]).toEqual([false, true]);
  schemes.setSource('system');
  expect(schemes.isDark).toBe(true);
  // The first entry comes from learning the system's scheme, which applies the unchanged 'light'
  // again.
  expect(shown).toEqual(['light', forced]);
});
