/*
 * Checks how the composer formatter cuts a text into words and chips, line by line, with one
 * client command and one server command.
 */
import { expect, test } from 'vitest';
import { mergeSlashCommands } from '../commands/commandList';
import { createComposerFormatter } from './directives';

const commands = mergeSlashCommands(
  [{ key: 'c', name: 'compact', aliases: ['smol'] }],
  [{ name: 'review', source: 'command' }],
);

/** The pieces of each line, as the editor asks for them. */
function show(text: string): string[] {
  // The formatter gets the whole text besides each line, since only that tells it which line is
  // the first.
  const { parse } = createComposerFormatter(commands, [{ key: 'files' }], () => text);
  const pieces = text.split('\n').flatMap(parse);
  return pieces.map((piece) => (piece.kind === 'text' ? piece.text : `<${piece.type} ${piece.id}>`));
}

// In /etc/hosts the name read is etc, which no command has, so the line stays words.
test.each([
  ['/compact now', ['<action compact>', ' now']],
  ['/smol', ['<action smol>']],
  ['hello /compact', ['hello /compact']],
  ['/etc/hosts', ['/etc/hosts']],
  ['first\n/review main', ['first', '/review main']],
  ['/review :m_files[a.ts]{name=src%2Fa.ts} now', ['<command review>', ' ', '<m_files src/a.ts>', 'now']],
])('%j shows its chips', (text, pieces) => {
  expect(show(text)).toEqual(pieces);
});
