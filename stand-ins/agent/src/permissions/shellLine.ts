import { forEachChild, parse } from 'unbash';
import type { CommandArgument, Redirection, SyntaxNode, Word, WordPart } from 'unbash';

/** What does something itself. All else, such as a pipe or an `if`, only says when its commands run. */
const COMMANDS = new Set<SyntaxNode['type']>([
  'ArithmeticCommand',
  'ArithmeticFor',
  'Case',
  'Command',
  'Coproc',
  'For',
  'Function',
  'Redirected',
  'Select',
  'TestCommand',
]);

/**
 * The single commands of a shell line, as permission rules see them. A command inside another one, as in
 * `echo $(rm x)`, counts like every other. What cannot be read whole stands there as a whole, too.
 */
export function commandsIn(line: string): string[] {
  const commands: string[] = [];
  let isWhole = true;
  const visit = (node: SyntaxNode, outer: string) => {
    const source = (node.type === 'Script' && node.source) || outer;
    if (node.type === 'Script' && 'errors' in node && node.errors) isWhole = false;
    if (COMMANDS.has(node.type))
      commands.push([source.slice(node.pos, node.end), ...hereTexts(node, source)].join('\n'));
    forEachChild(node, (child) => visit(child, source));
  };
  visit(parse(line), line);
  return [...new Set(isWhole && commands.length > 0 ? commands : [line, ...commands])];
}

/** The texts that a command is given on the lines after its own. */
function hereTexts(node: SyntaxNode, source: string): string[] {
  if (node.type !== 'Command') return [];
  const texts = node.redirects.flatMap((redirect) => (redirect.type === 'HereDoc' ? [redirect] : []));
  return texts.map(({ body, closing }) => source.slice(body.pos, closing?.end));
}

export type ShellWord = {
  /** Without its quotes and variables. A star in it may stand for the names of several files. */
  text: string;
  /** The shell may make an option of it. */
  isOpen: boolean;
  hasVariable: boolean;
};

type ShellCommand = {
  /** Its words as the program gets them, however they are written. */
  spoken: string;
  /** Each word, where all of them stand there as they are, and nothing is written into a file. */
  words: ShellWord[] | undefined;
  /** The files that the shell itself reads for it, as in `tr a b < file`. */
  inputs: ShellWord[];
};

/** Reads one of the commands of a line. */
export function readCommand(text: string): ShellCommand {
  const { commands, errors } = parse(text);
  const command = commands.length === 1 ? commands[0]?.command : undefined;
  if (command?.type !== 'Command' || !command.name) return { spoken: text, words: undefined, inputs: [] };
  const { name, prefix, args, redirects } = command;
  const words = [name, ...args].map((word) => (word.type === 'Word' ? readWord(word) : undefined));
  const isPlain =
    !errors &&
    !HIDDEN_LETTER.test(text) &&
    !name.parts &&
    name.text === name.value &&
    prefix.every(({ type }) => type !== 'Assignment') &&
    redirects.every(isHarmless) &&
    words.every((word) => word !== undefined);
  const inputs = redirects.flatMap((redirect) => {
    const word = redirect.type === 'Redirect' && redirect.operator === '<' && redirect.target;
    return (word && readWord(word)) || [];
  });
  return {
    spoken: [name, ...args].map(valueOf).join(' '),
    words: isPlain ? words : undefined,
    inputs,
  };
}

const HIDDEN_LETTER = /(?![\t\n ])[\p{C}\p{Z}]/u;

const valueOf = (word: CommandArgument) => (word.type === 'Word' ? word.value : word.text);

/** Text, also in quotes, `$NAME` and stars: all else is worked out by the shell first. */
function readWord({ text: source, value, parts = [] }: Pick<Word, 'text' | 'value' | 'parts'>): ShellWord | undefined {
  // Shells find more braces than the parser does: `{},a}` is two words.
  const outsideQuotes = parts.filter(({ type }) => !type.endsWith('Quoted')).map(({ text }) => text);
  const [, inBraces = ''] = /^[^{]*\{(.*)\}/s.exec(parts.length > 0 ? outsideQuotes.join('') : source) ?? [];
  if (/,|\.\./.test(inBraces)) return undefined;
  // A line that is continued can part a "$" from its name.
  if (source.includes('\\\n')) return undefined;
  if (parts.length === 0) return { text: value, isOpen: false, hasVariable: false };
  const inner = parts.flatMap((part): { part: WordPart; isQuoted?: boolean }[] =>
    part.type === 'DoubleQuoted' ? part.parts.map((quoted) => ({ part: quoted, isQuoted: true })) : [{ part }],
  );
  let text = '';
  let isOpen = false;
  for (const { part, isQuoted } of inner) {
    if (part.type === 'Literal' || part.type === 'SingleQuoted') {
      text += part.value;
    } else if (isStar(part) || isVariable(part)) {
      isOpen ||= /^([-+]|$)/.test(text) || (isVariable(part) && !isQuoted);
      if (isStar(part)) text += part.text;
    } else {
      return undefined;
    }
  }
  return { text, isOpen, hasVariable: inner.some(({ part }) => isVariable(part)) };
}

const isStar = (part: WordPart) => part.type === 'Glob' && (part.parts ?? []).every(({ type }) => type === 'Literal');

const isVariable = (part: WordPart) =>
  part.type === 'SimpleExpansion' || (part.type === 'ParameterExpansion' && part.text === `\${${part.parameter}}`);

/** Whether it only reads, or leaves out what a command prints. */
function isHarmless(redirect: Redirection): boolean {
  if (redirect.descriptor?.type === 'FileDescriptorVariable') return false;
  if (redirect.type === 'HereDoc') {
    const { body, closing, delimiter } = redirect;
    const isRead = delimiter?.quoted || readWord({ text: body.text, value: body.text, parts: body.parts });
    return closing !== undefined && Boolean(isRead);
  }
  const { target } = redirect;
  const text = target && readWord(target)?.text;
  if (text === undefined || redirect.type === 'HereString') return text !== undefined;
  if (text !== target?.value) return false;
  switch (redirect.operator) {
    case '<':
      // Behind some names there lies no file, but another computer.
      return !text.startsWith('/dev/');
    case '<&':
    case '>&':
      return /^\d$/.test(text);
    case '>':
    case '>>':
      return text === '/dev/null';
    // Not every shell reads these as one.
    default:
      return false;
  }
}
