/*
 * Runs nameInFile over small environment files, among them a name below the first line and broken
 * YAML.
 */
import { expect, test } from 'vitest';
import { nameInFile } from './nameInFile';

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
