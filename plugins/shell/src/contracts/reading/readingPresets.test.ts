/*
 * Checks which stored presets survive normalizing, and how the preset helpers of the theme library
 * treat names, ties in time and a background that follows the app.
 */
import { expect, test } from 'vitest';
import {
  DEFAULT_READING_SETTINGS,
  latestReadingPreset,
  presetNameTaken,
  readingDiffersFromPreset,
} from '@vorn/ui/themes';
import { normalizeReadingPresets, type ReadingPreset } from './readingPresets';

const preset = (id: string, fields: Partial<ReadingPreset> = {}): ReadingPreset => ({
  id,
  name: id,
  settings: DEFAULT_READING_SETTINGS,
  updatedAt: 1,
  ...fields,
});

test('of more than a hundred stored presets the first hundred stay', () => {
  const stored = Array.from({ length: 150 }, (_, index) => preset(`p${index}`));
  const { presets } = normalizeReadingPresets({ presets: stored });
  expect(presets).toEqual(stored.slice(0, 100));
});

// The name of `b` equals that of the first entry apart from case, and the second `a` repeats an
// id, so the earlier one wins both times. The 101 letters, the empty id and the null go too. A
// time of 12.7 is cut to 12, and -1 gives way to 2, the number of presets accepted before `e`.
test('what cannot be kept is dropped, and no dropped preset stays in use', () => {
  const stored = {
    presets: [
      preset('a', { name: ' Evening ' }),
      preset('b', { name: 'EVENING' }),
      preset('a', { name: 'Same id' }),
      preset('c', { name: 'n'.repeat(101) }),
      preset('', { name: 'No id' }),
      null,
      preset('d', { updatedAt: 12.7 }),
      preset('e', { updatedAt: -1 }),
    ],
    activeId: 'b',
  };
  const { presets, activeId } = normalizeReadingPresets(stored);
  expect(presets.map(({ id, name, updatedAt }) => [id, name, updatedAt])).toEqual([
    ['a', 'Evening', 1],
    ['d', 'd', 12],
    ['e', 'e', 2],
  ]);
  expect(activeId).toBeNull();
});

test('a preset may be renamed to its own name in other letters', () => {
  const presets = [preset('a', { name: 'Evening' }), preset('b')];
  expect(presetNameTaken(presets, ' evening ')).toBe(true);
  expect(presetNameTaken(presets, 'EVENING', 'a')).toBe(false);
  expect(presetNameTaken(presets, 'EVENING', 'b')).toBe(true);
});

// `a` and `b` share the time 2, while `c` has the 1 of the helper, so the tie decides.
test('of two presets changed together the later in the list is the latest', () => {
  expect(latestReadingPreset([preset('a', { updatedAt: 2 }), preset('b', { updatedAt: 2 }), preset('c')])?.id).toBe(
    'b',
  );
  expect(latestReadingPreset([])).toBeUndefined();
});

// The preset keeps the default background, which follows the app: beside a fixed dark one it looks
// the same in dark mode and different in light mode.
test('a background that follows the app differs only from the other mode', () => {
  const dark = { ...DEFAULT_READING_SETTINGS, background: 'dark' as const };
  const presets = { presets: [preset('a')], activeId: 'a' };
  expect(readingDiffersFromPreset(dark, presets, 'dark')).toBe(false);
  expect(readingDiffersFromPreset(dark, presets, 'light')).toBe(true);
  expect(readingDiffersFromPreset(DEFAULT_READING_SETTINGS, { presets: [], activeId: null }, 'dark')).toBe(false);
});
