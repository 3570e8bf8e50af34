/*
 * Follows mentions through their whole life: written as tokens, parsed into segments, shown by
 * name, restored after an edit and resolved into what is sent. The sources are stubs that only
 * resolve, and one contribution key serves them all, so tokens and sources meet under the same
 * type.
 */
import type { MentionSourceImplementation } from '@vorn/plugin-chat/contracts';
import { expect, test, vi } from 'vitest';
import { formatMentionToken, mentionSourceKey, nameMentions, parseMentions, restoreMentions } from './mentionTokens';
import { type MentionSource, resolveMentionsInParts } from './resolveMentionsInParts';

const FILES = 'vorn.files/files';

// The second row has characters that would end a token early. In the id they are encoded and come
// back unchanged; in the label the bracket and the line break each become a space, which makes
// three with the one before them. A blank label becomes "mention".
test.each([
  ['docs/notes.txt', 'notes.txt', 'notes.txt'],
  ['a}b/ü.txt', 'odd ]\nname', 'odd   name'],
  ['x', ' ', 'mention'],
])('a mention of %s is read as it was written', (id, label, shown) => {
  // The token ends with a space that the pattern does not match, so it shows up at the start of
  // the text that follows.
  const token = formatMentionToken(FILES, { id, label });
  const type = mentionSourceKey(FILES);
  expect(parseMentions(`see ${token}now`, new Set([type]))).toEqual([
    { kind: 'text', text: 'see ' },
    { kind: 'mention', type, label: shown, id },
    { kind: 'text', text: ' now' },
  ]);
  // With no known type the whole token stays a single piece of text.
  expect(parseMentions(token, new Set())).toEqual([{ kind: 'text', text: token }]);
  expect(nameMentions(`see ${token}now`)).toBe(`see @${shown} now`);
});

test('who edits a text with mentions reads their names, and keeps those that stay', () => {
  // Both files have the same label, so only their order tells them apart when the tokens are put
  // back.
  const [one, other] = ['a/x.ts', 'b/x.ts'].map((id) => formatMentionToken(FILES, { id, label: 'x.ts' }));
  const original = `see ${one}and ${other}`;
  const edited = nameMentions(original).replace('see', 'compare');
  expect(edited).toBe('compare @x.ts and @x.ts ');
  expect(restoreMentions(edited, original)).toBe(`compare ${one}and ${other}`);
  // A name cut short no longer matches and stays as typed.
  expect(restoreMentions('see @x.t', original)).toBe('see @x.t');
  const longer = formatMentionToken(FILES, { id: 'x.tsx', label: 'x.tsx' });
  expect(restoreMentions('see @x.tsx ', `${one}${longer}`)).toBe(`see ${longer}`);
});

const source = (resolve: MentionSourceImplementation['resolve']): MentionSource => ({
  key: FILES,
  metadata: { trigger: '@', title: 'Files' },
  implementation: { search: () => [], resolve },
});
const place = { workSessionId: null, directory: null, workspaceId: null, workspaceFolders: [] };
const mention = (id: string) => formatMentionToken(FILES, { id, label: id });

test('mentions go out as what they stand for, with their files behind all parts', async () => {
  const file = { mime: 'text/plain', url: 'file:///a' };
  // Only `a` brings a file, so the one file at the end also shows that `b` adds nothing.
  const files = source(({ id }) => ({ text: `<${id}>`, ...(id === 'a' && { files: [file] }) }));
  const parts = [mention('a'), `then ${mention('b')}`].map((text) => ({ type: 'text' as const, text }));
  expect(await resolveMentionsInParts(parts, [files], place)).toEqual([
    { type: 'text', text: '<a> ' },
    { type: 'text', text: 'then <b> ' },
    { type: 'file', ...file },
  ]);
});

test('a source that fails leaves the label, and the prompt still goes out', async () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  // Throws at once instead of returning a rejected promise; the prompt must survive that as well.
  const broken = source(() => {
    throw new Error('gone');
  });
  const parts = [{ type: 'text' as const, text: mention('a') }];
  expect(await resolveMentionsInParts(parts, [broken], place)).toEqual([{ type: 'text', text: 'a ' }]);
  expect(warn).toHaveBeenCalledOnce();
});
