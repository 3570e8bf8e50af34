/** Programs whose second word says what they do. */
const WITH_SUBCOMMANDS = new Set(
  'git gh npm npx yarn pnpm bun cargo go docker kubectl pip uv apt brew systemctl terraform conda mamba micromamba'.split(
    ' ',
  ),
);

/** Second words that only name a group: the third says what is done. */
const GROUPS = new Set(['conda env', 'mamba env', 'micromamba env']);

type Level = { command: string; quote: string; closedBy: string };

/** A character that belongs to a word, however it looks. */
const PART_OF_WORD = 'a';
/** `${…}` without blanks, quotes and operators, which have rules of their own in there. */
const PLAIN_EXPANSION = /\$\{[\w#%:/.,^@*!+=?$[\]-]*\}/y;

/**
 * The single commands of a shell line, as permission rules see them. A command inside another one, as in
 * `echo $(rm x)`, counts like every other: a rule that allows `echo *` says nothing about it.
 */
export function commandsIn(line: string): string[] {
  const commands: string[] = [];
  const outer: Level[] = [];
  let level: Level = { command: '', quote: '', closedBy: '' };
  // Behind the number of the shell's process, `$$`, a quote is an ordinary one.
  let isUnclear = /<<|\$\$'/.test(line);
  let last = '';

  const endCommand = () => {
    if (level.command.trim() !== '') commands.push(level.command.trim());
    level.command = '';
  };
  const enter = (closedBy: string) => {
    outer.push(level);
    level = { command: '', quote: '', closedBy };
  };
  const leave = () => {
    endCommand();
    level = outer.pop()!;
  };

  for (let index = 0; index < line.length; index++) {
    const character = line[index]!;
    const next = line[index + 1] ?? '';
    const before = last;
    last = character;
    if (character === '$' && next === '{' && level.quote !== "'") {
      PLAIN_EXPANSION.lastIndex = index;
      isUnclear ||= !PLAIN_EXPANSION.test(line);
    }
    if (character === '\\' && level.quote !== "'") {
      // A command can go on in the next line, even within a word.
      const isContinued = next === '\n' && /[ \t]/.test(before);
      last = isContinued ? before : PART_OF_WORD;
      isUnclear ||= (next === '\n' && !isContinued) || [...outer, level].some(({ closedBy }) => closedBy === '`');
      level.command += character + next;
      index++;
    } else if (level.quote === "'" || level.quote === "$'") {
      if (character === "'") level.quote = '';
      level.command += character;
    } else if (level.quote === '' && character === '$' && next === "'") {
      // The only quotes of this kind in which a backslash counts.
      level.quote = "$'";
      level.command += "$'";
      index++;
    } else if (level.quote === '' && character === '#' && /^$|[ \t\n;|&()]/.test(before)) {
      // An apostrophe in a comment opens nothing. Between backticks the comment ends with them.
      const end = level.closedBy === '`' ? /[\n`]/ : /\n/;
      while (index + 1 < line.length && !end.test(line[index + 1]!)) index++;
    } else if (character === level.closedBy && level.quote === '') {
      leave();
      // What is put into a word does not end it: the "#" in `$(x)#` begins no comment.
      if (level.command !== '') last = PART_OF_WORD;
    } else if ('$<>'.includes(character) && next === '(') {
      level.command += `${character}(…)`;
      enter(')');
      last = next;
      index++;
    } else if (character === '`') {
      enter('`');
    } else if (character === '"' || (character === "'" && level.quote === '')) {
      level.quote = level.quote === character ? '' : character;
      level.command += character;
    } else if (level.quote === '' && character === '(') {
      endCommand();
      enter(')');
    } else if (level.quote === '' && isSeparator(character, before, next)) {
      endCommand();
    } else {
      level.command += character;
    }
  }
  isUnclear ||= [...outer, level].some(({ quote }) => quote !== '');
  while (outer.length > 0) leave();
  endCommand();
  // What is not understood for certain hides nothing: each piece that could be a command counts as one.
  return isUnclear ? [...new Set([...commands, ...piecesOf(line)])] : commands;
}

const piecesOf = (line: string) =>
  line
    .split(/[;|&`()\n]+/)
    .map((piece) => piece.trim())
    .filter(Boolean);

/** `2>&1` and `&>` redirect; a single `&` between commands separates them. */
function isSeparator(character: string, before: string, next: string): boolean {
  if (character === '&') return before !== '>' && next !== '>';
  return ';|\n'.includes(character);
}

/** Whether a single command writes what it prints into a file, which may be any file. */
export function writesFile(command: string): boolean {
  // In `$'…'` and `${…}` quotes have rules of their own, so there each ">" counts.
  const isPlain = !/\$['{]/.test(command);
  const withoutTexts = isPlain ? command.replace(/\\.|'[^']*'|"(?:\\.|[^"\\])*"/gs, 'a') : command;
  return withoutTexts.replace(/(>&\d|>>?\s*\/dev\/null)(?!\S)/g, '').includes('>');
}

/** What "always" allows: this program, with this subcommand where it has some. */
export function generalPattern(command: string): string {
  if (writesFile(command)) return command;
  const [program = '', ...words] = command.split(/\s+/);
  if (!WITH_SUBCOMMANDS.has(program)) return `${program} *`;
  const length = GROUPS.has(`${program} ${words[0]}`) ? 2 : 1;
  const subcommand = words.slice(0, length);
  // Behind an option may stand any subcommand, so such a command is allowed alone.
  const isNamed = subcommand.length === length && subcommand.every((word) => /^[a-z][\w-]*$/.test(word));
  return isNamed ? [program, ...subcommand, '*'].join(' ') : command;
}
