const OPENING = '{[(';
const CLOSING = '}])';

/** How the text indents, by its first line that does. The lines of a comment begin with a star. */
const indentUnitOf = (text: string): string => /^(\t| {2,8})(?=[^\s*])/m.exec(text)?.[1] ?? '  ';

/**
 * What Enter puts in before and after the caret where a bracket opens. Undefined elsewhere: there the editor goes on with
 * the indentation of the line.
 */
export function newLineAfterBracket(
  text: string,
  line: string,
  character: number,
): { before: string; after: string } | undefined {
  const opening = OPENING.indexOf(line.slice(0, character).trimEnd().at(-1) ?? ' ');
  if (opening < 0) return undefined;
  const [indent = ''] = /^[ \t]*/.exec(line) ?? [];
  const isClosed = line.slice(character).trimStart().startsWith(CLOSING[opening]!);
  return { before: `\n${indent}${indentUnitOf(text)}`, after: isClosed ? `\n${indent}` : '' };
}
