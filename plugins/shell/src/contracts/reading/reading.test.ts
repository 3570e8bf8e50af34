/*
 * Covers how stored reading settings are repaired and which updates the schema lets through.
 */
import { describe, expect, it, test } from 'vitest';
import { DEFAULT_READING_SETTINGS } from '@vorn/ui/themes';
import { normalizeReadingSettings, readingObject } from './reading';

const normalized = (stored: unknown) => normalizeReadingSettings(stored);

// Anything without usable fields ends in the defaults; a record inside an array is not searched
// for them.
test.each([undefined, null, 'dark', [{ font: 'serif' }], {}])(
  'stored reading settings of %j are the defaults',
  (stored) => {
    expect(normalized(stored)).toEqual(DEFAULT_READING_SETTINGS);
  },
);

// An explicit null beats `mode`, an unknown background gives way to it, and `mode` itself may only
// be light or dark.
test.each([
  [{ background: 'sepia' }, 'sepia'],
  [{ background: null, mode: 'dark' }, null],
  [{ mode: 'light' }, 'light'],
  [{ background: 'blue', mode: 'dark' }, 'dark'],
  [{ mode: 'sepia' }, null],
])('%j gives the background %j', (stored, background) => {
  expect(normalized(stored).background).toBe(background);
});

// Whole numbers out of range move to the nearest end, while fractions, strings and unknown names
// take the default.
test.each([
  ['textSizeStep', 12, 10],
  ['textSizeStep', -5, -2],
  ['textSizeStep', 2.5, 0],
  ['textSizeStep', '3', 0],
  ['lineSpacing', 5, 2],
  ['lineSpacing', 0.5, 1],
  ['columnWidth', -1, 0],
  ['font', 'mono', 'sans'],
] as const)('a stored %s of %j becomes %j', (field, stored, kept) => {
  expect(normalized({ [field]: stored })[field]).toBe(kept);
});

describe('an update', () => {
  const accepts = (input: object) => readingObject.methods.update.input.safeParse(input).success;
  it('takes any of the fields, null for the background among them', () => {
    expect(accepts({})).toBe(true);
    expect(accepts({ background: null })).toBe(true);
  });
  it('refuses what no setting can be', () => {
    // Filtering by `accepts` leaves any wrongly accepted input in the failure message.
    expect([{ textSizeStep: 11 }, { lineSpacing: 3 }, { font: null }].filter(accepts)).toEqual([]);
  });
});
