/*
 * Checks how messages are grouped into turns, how a turn gets its title and preview, and which
 * objects keep their identity as an answer streams in. Messages are built with fresh ids and
 * passed to a new turn list, whose entries are then compared by text or by reference.
 */
import { fromThreadMessageLike, type ThreadMessage, type ThreadMessageLike } from '@assistant-ui/react';
import { expect, test } from 'vitest';
import { createTurnList, cutAtWord } from './mapEntries';

/**
 * Gives each message its own id, since turns are looked up by the id of their first message.
 */
let count = 0;
const say = (
  role: 'user' | 'assistant',
  content: ThreadMessageLike['content'],
  rest: Partial<ThreadMessageLike> = {},
) => fromThreadMessageLike({ role, content, ...rest }, `m${count++}`, { type: 'complete', reason: 'stop' });
const call = (toolName: string) => ({ type: 'tool-call' as const, toolName, args: {} });
/**
 * A new list for each call, so no turn remembered from another case can be reused.
 */
const entryOf = (...messages: ThreadMessage[]) => createTurnList()([], messages).entries[0];

test.each([
  { turn: [say('user', '  ## Fix *it*\n\nNow'), say('assistant', '')], title: 'Fix *it*', preview: 'Now' },
  {
    turn: [say('user', 'Fix it'), say('assistant', '# **Done**\n\n- in `a.ts`')],
    title: 'Fix it',
    preview: 'Done in a.ts',
  },
  { turn: [say('assistant', [call('bash')])], title: 'bash', preview: '' },
  { turn: [say('assistant', [call('bash'), call('read'), call('bash')])], title: '3 tool calls', preview: '' },
  { turn: [say('user', [{ type: 'image', image: 'data:,' }])], title: 'Image', preview: '' },
  { turn: [say('user', '')], title: 'Message', preview: '' },
])('a turn is called "$title"', ({ turn, title, preview }) => {
  expect(entryOf(...turn)).toMatchObject({ title, preview });
});

test('a long title ends between two words, and the card goes on from there', () => {
  // The words come to 129 characters, below the preview's limit of 240, so title and preview
  // together can give back the whole text. The cut at 72 falls inside "word11", so the title ends
  // after "word10" with 66 characters.
  const words = Array.from({ length: 20 }, (_, index) => `word${index}`).join(' ');
  const { title = '', preview } = entryOf(say('user', words)) ?? {};
  expect(title.length).toBeLessThanOrEqual(72);
  expect(`${title} ${preview}`).toBe(words);
  // The only space is at index 1, not past half of 72, so the cut goes through the word instead of
  // leaving just "a".
  expect(cutAtWord(`a ${'b'.repeat(80)}`, 72)).toHaveLength(72);
});

test('words that stream into the last turn leave the others as they are', () => {
  const turnsOf = createTurnList();
  const earlier = [say('assistant', 'Welcome'), say('user', 'One'), say('assistant', 'First')];
  const prompt = say('user', 'Two');
  const before = turnsOf(earlier, [prompt]);
  expect(before.entries.map(({ title }) => title)).toEqual(['Welcome', 'One', 'Two']);

  const reply = say('assistant', 'Second');
  const after = turnsOf(earlier, [prompt, reply]);
  // The last entry is replaced because its preview went from empty to "Second".
  expect(after.entries.map((entry, index) => entry === before.entries[index])).toEqual([true, true, false]);
  expect(after.turnOf.get(reply.id)).toBe(prompt.id);
  // The same id with new content, as when text streams in. Only the first 960 characters of an
  // answer are read, so "and more" after 2000 spaces changes neither title nor preview.
  const long = {
    ...reply,
    content: [{ type: 'text' as const, text: `Second${' '.repeat(2000)}and more` }],
  } as ThreadMessage;
  // Needs the very same earlier array: it is compared by reference before the shortcut for a grown
  // last message applies.
  expect(turnsOf(earlier, [prompt, long])).toBe(after);
});
