/*
 * Feeds broken and sound stored values to the readers of the view settings, and checks the
 * arithmetic of resizing the tree.
 */
import { expect, test, vi } from 'vitest';
import { readDiffOptions, readTreeWidth, resizedTreeWidth } from './viewSettings';

const defaults = {
  diffStyle: 'unified',
  diffIndicators: 'bars',
  showBackgrounds: true,
  showLineNumbers: true,
  wrapLines: true,
};
const withStored = (value: string | null) => vi.stubGlobal('localStorage', { getItem: () => value, setItem: () => {} });

// Each field falls back alone: 'sideways' and 'yes' give way to defaults while the valid false
// stays.
test.each([
  [null, {}],
  ['[1]', {}],
  ['{', {}],
  ['{"diffStyle":"sideways","wrapLines":"yes","showLineNumbers":false}', { showLineNumbers: false }],
  ['{"diffStyle":"split"}', { diffStyle: 'split' }],
])('stored options that make no sense count as the defaults: %s', (stored, others) => {
  withStored(stored);
  expect(readDiffOptions()).toEqual({ ...defaults, ...others });
});

test.each([
  ['0', 224],
  ['-5', 224],
  ['"300"', 224],
  ['100', 100],
])('a stored width of %s gives a tree of %i pixels', (stored, width) => {
  withStored(stored);
  expect(readTreeWidth()).toBe(width);
});

// The edge is at the tree's left, so a negative offset widens: 224 + 400 = 624 is cut to half the
// room, 500, and 224 - 200 = 24 is raised to 160.
test.each([
  [224, -100, 1000, 324],
  [224, -400, 1000, 500],
  [224, 200, 1000, 160],
  [0, -30, 1000, 160],
])('a tree of %i pixels whose edge moves by %i in a pane of %i', (width, offset, room, expected) => {
  expect(resizedTreeWidth(width, offset, room)).toBe(expected);
});
