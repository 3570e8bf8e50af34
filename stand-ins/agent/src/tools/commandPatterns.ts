/** Programs whose second word says what they do. */
const WITH_SUBCOMMANDS = new Set(
  'git gh npm npx yarn pnpm bun cargo go docker kubectl pip uv apt brew systemctl terraform conda mamba micromamba'.split(
    ' ',
  ),
);

/** Second words that only name a group: the third says what is done. */
const GROUPS = new Set(['conda env', 'mamba env', 'micromamba env']);

/** Behind these stands a command of any kind. */
const BEFORE_COMMANDS = new Set(
  'if then elif else while until do time coproc exec eval command builtin sudo doas env nice nohup timeout xargs bash sh'.split(
    ' ',
  ),
);

/** Subcommands that run any program, or have others run it. */
const RUNS_ANYTHING = /^git (bisect|config|difftool|filter-branch|submodule)\b/;

/** What every shell reads in the same way as these. In the middle of a word a "#" begins no comment. */
const VARIABLE = String.raw`\$(?:\w|\{\w+(?::-[\w./-]*)?\})`;
const TEXT = String.raw`'[^']*'|"(?:[^"\\$\x60]|\\[^\n]|${VARIABLE})*"`;
const LETTER = String.raw`(?:${TEXT}|${VARIABLE}|\\[^\n]|[^\s'"\\$\x60#;|&()<>])#*`;
const REDIRECTION = '(?:>|<(?!<))&?';
const GAP = String.raw`[ \t]+(?:\\\n)?`;
const COMMAND_OR_SEPARATOR = new RegExp(`(?:${LETTER}|${REDIRECTION}|${GAP})+|[;|&\\n]`, 'g');

/**
 * The single commands of a shell line, as permission rules see them. A command inside another one, as in
 * `echo $(rm x)`, counts like every other: a rule that allows `echo *` says nothing about it.
 */
export function commandsIn(line: string): string[] {
  // Else a command begins wherever one could. Quotes go: nobody knows what lies within them.
  const commands = plainParts(line) ?? line.replace(/['"\\]/g, '').split(/[;|&`()\n]/);
  return commands.map((command) => command.trim()).filter((command) => !/^[;|&]?$/.test(command));
}

/** The commands of a line that every shell reads in the same way, and what stands between them. */
function plainParts(line: string): string[] | undefined {
  const parts = line.match(COMMAND_OR_SEPARATOR) ?? [];
  return parts.join('') === line ? parts : undefined;
}

/** What "always" allows from a shell line on; nothing where that would be more than anybody has read. */
export function alwaysPatterns(line: string): string[] {
  // Some pieces of other lines are mere words, as in the message of a commit: they allow nothing but themselves.
  const isPlain = plainParts(line) !== undefined;
  const patterns = commandsIn(line).map((command) => (isPlain && generalPattern(command)) || wordForWord(command));
  return patterns.every((pattern) => pattern !== undefined) ? [...new Set(patterns)] : [];
}

/** In a rule a star stands for any text. */
const wordForWord = (command: string) => (command.includes('*') ? undefined : command);

const QUOTED = /\\.|'[^']*'|"(?:\\.|[^"\\])*"/gs;
const withoutTexts = (command: string) => command.replace(QUOTED, 'a');

/** Whether a single command writes what it prints into a file, which may be any file. */
export function writesFile(command: string): boolean {
  return withoutTexts(command)
    .replace(/(>&\d|>>?\s*\/dev\/null)(?!\S)/g, '')
    .includes('>');
}

/** Programs that only look, and the options with which they run other programs or write files. */
const LOOKING = new Map(
  Object.entries({
    ag: /--pager/,
    file: /\s-(\w*C|-c)/,
    less: /\s[-+]/,
    man: /\s-/,
    rg: /--(pre|hostname-bin)/,
    tree: /\s-(\w*[oR]|-o)/,
    uniq: /\s(-|[^-\s]\S*)\s(.*\s)?[^-\s]/,
  }),
);

/** Everyday programs, and the options with which they write any file or run any program, which nobody expects of them. */
const EVERYDAY = new Map(
  Object.entries({
    find: /\s-(exec|ok|delete|fls|fprint)/,
    git: /\s-(\w*O|-(exe|ext|op|out|rece|upl))|^git rebase\s(.*\s)?-\w*x/,
    sort: /\s-(\w*o|-(o|comp))/,
  }),
);

/** In the message of a commit an option is a mere word. The shell can make one of what is spelled otherwise. */
function hasOption(options: RegExp, command: string): boolean {
  const words = command.replace(QUOTED, (text) => text.replace(/\s/g, '_')).replace(/['"\\]/g, '');
  const isSpelledOtherwise = /\$\{/.test(command) || /\$"|\{[^{}\s]*(,|\.\.)/.test(command.replace(QUOTED, '"'));
  return options.test(words) || isSpelledOtherwise;
}

/** Whether a program that only looks may do more here. Variables, stars and braces can stand for an option, too. */
export function doesMoreThanLook(command: string): boolean {
  const [program = ''] = command.split(/\s/);
  const unexpected = EVERYDAY.get(program);
  if (unexpected) return hasOption(unexpected, command);
  const options = LOOKING.get(program);
  if (!options) return false;
  const words = command.replace(/['"\\]/g, '');
  return options.test(words) || /\$|\s[*?[]/.test(words) || /[{}]/.test(withoutTexts(command));
}

/** All uses of this program, with this subcommand where it has some, unless one of them could do anything. */
function generalPattern(command: string): string | undefined {
  const [program = '', ...words] = command.split(/\s+/);
  const isOnlyItself = writesFile(command) || doesMoreThanLook(command) || RUNS_ANYTHING.test(command);
  if (isOnlyItself || BEFORE_COMMANDS.has(program) || !/^[\w./~+-]+$/.test(program)) return undefined;
  if (!WITH_SUBCOMMANDS.has(program)) return `${program} *`;
  const length = GROUPS.has(`${program} ${words[0]}`) ? 2 : 1;
  const subcommand = words.slice(0, length);
  // Behind an option may stand any subcommand.
  const isNamed = subcommand.length === length && subcommand.every((word) => /^[a-z][\w-]*$/.test(word));
  return isNamed ? [program, ...subcommand, '*'].join(' ') : undefined;
}
