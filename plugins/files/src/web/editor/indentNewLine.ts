const OPENING = '{[(';
const CLOSING = '}])';

export const linesOf = (text: string): string[] => text.split(/\r\n|\r|\n/);

/** Brackets in there, and behind a `\`, are words. */
const QUOTED = /\\.|(["'`])(?:\\.|(?!\1)[^\\])*\1/g;

const indentOf = (line: string): string => /^[ \t]*/.exec(line)![0];

/** The first line of a block. Words before it, such as those of a licence, and parameters may be indented otherwise. */
const BLOCK = /^(?=\S).*[{[:]\r?\n(\t| {2,8})(?=\S)/m;

/** How the guides of some languages indent. */
const USUAL_UNITS: Partial<Record<string, string>> = {
  csharp: '    ',
  go: '\t',
  java: '    ',
  kotlin: '    ',
  php: '    ',
  python: '    ',
  rust: '    ',
  swift: '    ',
};

/** How the text indents, by its first line that does. The lines of a comment begin with a star. */
export function indentUnitOf(text: string, language: string): string {
  // Only a tab makes a rule.
  if (language === 'makefile') return '\t';
  const [, found] = BLOCK.exec(text) ?? /^(\t| {2,8})(?=[^\s*])/m.exec(text) ?? [];
  return found ?? USUAL_UNITS[language] ?? '  ';
}

/** A line of Python that ends with a colon, whatever comment stands behind it, begins a block. */
const PYTHON_BLOCK = /^[^#]*:\s*(#.*)?$/;

/**
 * What Enter puts in before and after the caret where a bracket or a block of Python opens. Undefined elsewhere: there the
 * editor goes on with the indentation of the line.
 */
export function newLineAfterOpening(
  indentUnit: string,
  line: string,
  character: number,
  language: string,
): { before: string; after: string } | undefined {
  const written = line.slice(0, character).trimEnd();
  const opening = OPENING.indexOf(written.at(-1) ?? ' ');
  if (opening < 0 && !(language === 'python' && PYTHON_BLOCK.test(written.replace(QUOTED, '')))) return undefined;
  const indent = indentOf(line);
  const isClosed = opening >= 0 && line.slice(character).trimStart().startsWith(CLOSING[opening]!);
  return { before: `\n${indent}${indentUnit}`, after: isClosed ? `\n${indent}` : '' };
}

/**
 * The indentation of a closing bracket that is typed after `written`: that of the line in which it was opened. Undefined
 * where it has to take nothing back.
 */
export function indentOfClosing(above: readonly string[], written: string, closing: string): string | undefined {
  if (written === '' || indentOf(written) !== written) return undefined;
  const opening = OPENING[CLOSING.indexOf(closing)];
  let open = 1;
  for (const line of above.toReversed()) {
    for (const letter of line.replace(QUOTED, '').split('').toReversed()) {
      if (letter === closing) open++;
      if (letter !== opening || --open > 0) continue;
      const indent = indentOf(line);
      return indent !== written && written.startsWith(indent) ? indent : undefined;
    }
  }
  return undefined;
}
