/*
 * Pins down the edges of both helpers: front matter must open the text, be closed and hold a
 * description that is a string, and `skills` must sit directly in a folder named exactly `.claude`
 * or `.agents`, with either kind of slash.
 */
import { expect, test } from 'vitest';
import { frontMatterDescription, isCompatibilitySkill } from './skillFiles';

test.each([
  ['---\ndescription: Reads files\n---\nText', 'Reads files'],
  ['---\r\ndescription: " Reads "\r\n---', 'Reads'],
  ['---\ndescription: never closed\n', undefined],
  ['---\ndescription: [a, b]\n---\n', undefined],
  ['---\na: b: c\n---\n', undefined],
  ['---\n\n---\n', undefined],
  ['description: no head', undefined],
])('%j describes a skill as %j', async (text, description) => {
  expect(await frontMatterDescription(text)).toBe(description);
});

test.each([
  ['/home/a/.claude/skills/x/SKILL.md', true],
  ['C:\\a\\.agents\\skills', true],
  ['/home/a/.agents/other/skills/x', false],
  ['/home/a/my.agents/skills/x', false],
])('%s belongs to another program: %s', (location, expected) => {
  expect(isCompatibilitySkill({ location })).toBe(expected);
});
