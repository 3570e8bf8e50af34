/*
 * Checks how single lines of YAML are cut into pieces for the preview.
 */
import { expect, test } from 'vitest';
import { previewParts } from './environmentFile';

test.each([
  ['  # x: 1', ['comment']],
  ['  - pip:', ['plain', 'mark', 'key', 'mark']],
  ['  - numpy=1.26', ['plain', 'mark', 'plain']],
  ['name: ml', ['key', 'mark', 'plain']],
])('the parts of %j', (line, looks) => {
  const parts = previewParts(line);
  expect(parts.map(({ look }) => look)).toEqual(looks);
  // Joined again, the pieces must lose nothing.
  expect(parts.map(({ text }) => text).join('')).toBe(line);
});
