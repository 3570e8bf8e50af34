import { spawnSync } from 'node:child_process';
import { forEachChild, parse } from 'unbash';
import type { CommandArgument, SyntaxNode, Word, WordPart } from 'unbash';

/**
 * What every shell reads in the same way, and so does the parser. A line with anything else in it may do more than it seems
 * to. Each piece begins with another letter, so that no line takes long.
 */
const PLAIN = (() => {
  // \x60 is "`".
  const comment = String.raw`#[^\n$\\\x60]*(?!.)`;
  const variable = String.raw`\$(?:\{\w+\}|(?![({['"$\\\x60]))`;
  const end = String.raw`(?![^\s;&|)])`;
  const pieces = [
    String.raw`[\w!%*+,\-./:;=?@[\]^|~)\u0080-\u{10ffff}]`,
    String.raw`[\t\n ](?:\\\n(?!#)|${comment})?`,
    `'[^']*'`,
    String.raw`"(?:[^"$\\\x60]|\\.|${variable})*\$?"`,
    variable,
    String.raw`\\.`,
    String.raw`(?<=\w)#`,
    String.raw`&(?!>)`,
    String.raw`(?<![^\s;&|])\(`,
    // A group, or as in `HEAD@{1}`. With others a word may become several.
    String.raw`\{(?:\}|(?<=[@^]\{)[\w-]+\}|(?=\s))`,
    String.raw`(?<=[\s;])\}${end}`,
    // A number of two digits in front is a word for some shells.
    String.raw`(?<!\d\d)<(?:<<)?(?![<>&(])`,
    String.raw`(?<!\d\d)>(?:&\d| ?/dev/null)${end}`,
  ];
  const hiddenLetter = String.raw`(?![\t\n ])[\p{C}\p{Z}]`;
  return new RegExp(`^(?![^]*${hiddenLetter})(?:${comment})?(?:${pieces.join('|')})*$`, 'u');
})();

const charsets = new Map<string, string>();

/** The charset of a locale, which its name mostly leaves out: "en_IN" is in UTF-8, and "ja_JP" is not. */
function charsetOf(locale: string): string {
  let charset = charsets.get(locale);
  if (charset === undefined) {
    // Not in the project, which may have a program of that name. Systems without it know only UTF-8.
    const { stdout } = spawnSync('locale', ['charmap'], { cwd: '/', encoding: 'utf8' });
    charset = stdout?.trim() || 'UTF-8';
    charsets.set(locale, charset);
  }
  return charset;
}

/** Whether the shell reads letters beyond ASCII as they stand there. In GBK, for one, a letter can swallow the "\" after it. */
function readsLetters(): boolean {
  const { LC_ALL, LC_CTYPE, LANG } = process.env;
  return /^(UTF-8|ANSI_X3\.4-1968|US-ASCII)$/.test(charsetOf(LC_ALL || LC_CTYPE || LANG || ''));
}

const isPlainText = (text: string) => PLAIN.test(text) && (/^\p{ASCII}*$/u.test(text) || readsLetters());

/** What does something itself. All else, such as a pipe or an `if`, only says when its commands run. */
const COMMANDS = new Set<SyntaxNode['type']>([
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
 * `echo $(rm x)`, counts like every other. What cannot be read for certain stands there as a whole, too.
 */
export function commandsIn(line: string): string[] {
  const commands: string[] = [];
  const visit = (node: SyntaxNode, outer: string) => {
    const source = (node.type === 'Script' && node.source) || outer;
    if (COMMANDS.has(node.type)) commands.push(source.slice(node.pos, node.end));
    forEachChild(node, (child) => visit(child, source));
  };
  const script = parse(line);
  visit(script, line);
  const isCertain = isPlainText(line) && !script.errors && commands.length > 0;
  return [...new Set(isCertain ? commands : [line, ...commands])];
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
  const spoken = [name, ...args].map(valueOf).join(' ');
  const words = [name, ...args].filter((word) => word.type === 'Word').map(readWord);
  const inputs = redirects.flatMap((redirect) =>
    redirect.type === 'Redirect' && redirect.operator === '<' && redirect.target ? [readWord(redirect.target)] : [],
  );
  const isPlain =
    isPlainText(text) &&
    !errors &&
    !name.parts &&
    name.text === name.value &&
    [...prefix, ...args].every(({ type }) => type !== 'Assignment') &&
    // Behind some names there lies no file, but another computer.
    inputs.every((input) => !input.hasVariable && !input.text.startsWith('/dev/'));
  return { spoken, words: isPlain ? words : undefined, inputs };
}

const valueOf = (word: CommandArgument) => (word.type === 'Word' ? word.value : word.text);

function readWord({ value, parts = [] }: Word): ShellWord {
  if (parts.length === 0) return { text: value, isOpen: false, hasVariable: false };
  const inner = parts.flatMap((part): { part: WordPart; isQuoted?: boolean }[] =>
    part.type === 'DoubleQuoted' ? part.parts.map((quoted) => ({ part: quoted, isQuoted: true })) : [{ part }],
  );
  let text = '';
  let isOpen = false;
  let hasVariable = false;
  for (const { part, isQuoted } of inner) {
    if (part.type === 'Literal' || part.type === 'SingleQuoted') {
      text += part.value;
    } else if (isStar(part)) {
      isOpen ||= MAY_BE_OPTION.test(text);
      text += part.text;
    } else {
      isOpen ||= MAY_BE_OPTION.test(text) || !isQuoted;
      hasVariable = true;
    }
  }
  return { text, isOpen, hasVariable };
}

/** How a word begins that can still become an option. */
const MAY_BE_OPTION = /^([-+]|$)/;

const isStar = (part: WordPart) => part.type === 'Glob' && (part.parts ?? []).every(({ type }) => type === 'Literal');
