import { expect, test } from 'vitest';
import { nameInFile, previewParts } from './environmentFile';

test.each([
  ['name: ml # mine\nchannels:', 'ml'],
  ['name: "my env"', 'my env'],
  ['name:\nchannels: []', ''],
  ['# a comment\nname: ml', ''],
  ['name: [', ''],
  ['channels: []', ''],
])('the name in %j is %j', (content, name) => {
  expect(nameInFile(content)).toBe(name);
});

test.each([
  ['  # x: 1', ['comment']],
  ['  - pip:', ['plain', 'mark', 'key', 'mark']],
  ['  - numpy=1.26', ['plain', 'mark', 'plain']],
  ['name: ml', ['key', 'mark', 'plain']],
])('the parts of %j', (line, looks) => {
  const parts = previewParts(line);
  expect(parts.map(({ look }) => look)).toEqual(looks);
  expect(parts.map(({ text }) => text).join('')).toBe(line);
});
