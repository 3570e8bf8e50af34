import { expect, test } from 'vitest';
import { ColorSchemes } from './ColorSchemes';

test.each([
  // Pages that are left alone follow the system by themselves.
  [true, undefined],
  [false, 'dark'],
])('"system" shows the system\'s colours (browser started in them: %s)', (followsSystem, forced) => {
  const shown: unknown[] = [];
  const schemes = new ColorSchemes('light', (scheme) => void shown.push(scheme), followsSystem);
  schemes.learnSystemScheme(true);
  expect([schemes.isDark, schemes.isSystemDark]).toEqual([false, true]);
  schemes.setSource('system');
  expect(schemes.isDark).toBe(true);
  expect(shown).toEqual(['light', forced]);
});
