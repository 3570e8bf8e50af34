import { readCommand } from './shellLine';
import type { ShellWord } from './shellLine';
import { wordsBesides } from './wordsBesides';

/** What a program may do unasked. Whatever is not named here asks. */
type Use = {
  /**
   * Its options as `getopt` writes them: `n` has no value, `k:` takes the next word for one, and `U::` has one only in its
   * own word. Long ones follow, in full. Where this is missing, `fits` reads them, too.
   */
  options?: string;
  /** How many other words it may have. */
  words?: number;
  /** Whether these do no more. */
  fits?: (others: readonly string[], all: readonly string[]) => boolean;
  /** A star may stand for its files where an option could stand. */
  takesStars?: true;
  /** People also have it work: where a rule of theirs allows it, they mean all that it does. */
  alsoWorks?: true;
};

/** For options of several letters behind one dash. */
function isExpressionOf(names: string): Use['fits'] {
  const known = new Set(names.split(' '));
  return (words) => words.every((word) => !/^-\D/.test(word) || known.has(word.slice(1)));
}

const LETTER = String.raw`[^\\/[\n]|\\[^\n]`;
const EXPRESSION = String.raw`/(?:${LETTER}|\[\^?(?:\[:\w+:\]|[^\]\\/[\n])+\])*/`;

/** Prints lines, leaves some out or changes what stands in them, and neither runs a program nor opens a file. */
const SED_SCRIPT = (() => {
  const address = String.raw`(?:\d+|\$|${EXPRESSION}I?)`;
  const change = String.raw`s${EXPRESSION}(?:${LETTER}|\[)*/[gIip\d]*`;
  const command = String.raw`\s*(?:${address}(?:,\+?${address})?\s*)?(?:!?[pdq=]|${change})\s*`;
  return new RegExp(`^${command}(?:;${command})*;?$`);
})();

/** Prints lines, or columns of them. */
const AWK_SCRIPT = (() => {
  const test = String.raw`(?:NR *(?:[<>]=?|==) *\d+|${EXPRESSION}) *`;
  const column = String.raw`(?:\$(?:\d+|NF)|NR|NF|"[^"\\\n]*")`;
  return new RegExp(`^ *(?:${test}(?:&& *${test})*)?(?:\\{ *print(?:[, ]*${column})* *\\} *)?$`);
})();

/** Without an expression for both: that would take long where a text has many of these words. */
const namesModule = (script: string) =>
  /\bmodulemeta\b/.test(script) || script.slice(script.search(/\b(import|include)\b|$/)).includes('"');

const DIFF =
  'pusRzabwWD0123456789U::M::C::B::X::S:G:I: --patch --no-patch --unified:: --raw --minimal --patience --histogram ' +
  '--diff-algorithm:: --stat:: --compact-summary --numstat --shortstat --dirstat:: --summary --patch-with-stat ' +
  '--name-only --name-status --color:: --no-color --color-moved:: --word-diff:: --color-words:: --no-renames ' +
  '--find-renames:: --find-copies:: --check --full-index --binary --abbrev:: --diff-filter:: --pickaxe-all ' +
  '--pickaxe-regex --relative:: --no-relative --text --ignore-cr-at-eol --ignore-space-at-eol --ignore-space-change ' +
  '--ignore-all-space --ignore-blank-lines --function-context --exit-code --quiet --no-ext-diff --no-textconv ' +
  '--ignore-submodules:: --submodule:: --no-prefix --cached --staged --merge-base --cc';
const LOG =
  `n:L:gcmtqiEFP${DIFF} --follow --no-decorate --decorate:: --source --full-diff --max-count: --skip: --since: --after: ` +
  '--until: --before: --author: --committer: --grep: --all-match --invert-grep --regexp-ignore-case --extended-regexp ' +
  '--fixed-strings --perl-regexp --merges --no-merges --first-parent --not --all --branches:: --tags:: --remotes:: ' +
  '--glob: --exclude: --reflog --cherry-mark --cherry-pick --left-only --right-only --cherry --walk-reflogs --merge ' +
  '--boundary --simplify-by-decoration --full-history --ancestry-path:: --date-order --author-date-order --topo-order ' +
  '--reverse --no-walk:: --pretty:: --format:: --abbrev-commit --no-abbrev-commit --oneline --notes:: --no-notes ' +
  '--relative-date --date: --parents --children --left-right --graph';
const REFS =
  '--merged: --no-merged: --contains: --no-contains: --points-at: --sort: --format: --column:: --no-column --color:: ' +
  '--no-color --ignore-case';

/** A name can stand for several programs or uses that are alike. */
const USES = new Map<string, Use>(
  Object.entries({
    '[,test': {
      fits: isExpressionOf('a b c d e f g G h k L n N o O p r s S t u w x z eq ne lt le gt ge nt ot ef'),
    },
    ag: {
      options:
        'A:B:C:cG:g:HlLo0aFim:QsStuUvw --after:: --before:: --context:: --count --file-search-regex: --files-with-matches ' +
        '--files-without-matches --only-matching --hidden --ignore: --ignore-dir: --ignore-case --case-sensitive ' +
        '--literal --word-regexp --depth: --nocolor --nogroup --noheading --nobreak --numbers --nonumbers --column --stats',
    },
    awk: {
      options: 'F:',
      // Some of these names mean another computer.
      fits: ([script = '', ...files]) => AWK_SCRIPT.test(script) && files.every((file) => !file.startsWith('/inet')),
      alsoWorks: true,
    },
    cd: { options: '', words: 1, alsoWorks: true },
    'command -v': { options: '', alsoWorks: true },
    // It also sets the clock.
    date: {
      options: 'd:I::jRr:uv: --date: --iso-8601:: --rfc-email --rfc-3339: --reference: --utc --universal',
      words: 1,
      fits: (formats) => formats.every((format) => format.startsWith('+')),
    },
    du: {
      options:
        '0aB:bcDd:HhkLlmPSst:x --null --all --apparent-size --block-size: --bytes --total --dereference-args --max-depth: ' +
        '--human-readable --inodes --dereference --no-dereference --separate-dirs --si --summarize --threshold: --time:: ' +
        '--exclude: --one-file-system',
      takesStars: true,
    },
    env: { options: '', words: 0, alsoWorks: true },
    file: {
      options:
        'bihkLnN0rF: --brief --mime --mime-type --mime-encoding --extension --keep-going --dereference --no-dereference ' +
        '--no-pad --print0 --raw --separator:',
    },
    find: {
      fits: isExpressionOf(
        'H L P a amin and anewer atime cmin cnewer ctime daystart depth d empty executable false follow fstype gid group ' +
          'ilname iname inum ipath iregex iwholename links lname ls maxdepth mindepth mmin mount mtime name newer newerat ' +
          'newerct newermt nogroup not nouser o or path perm print print0 printf prune quit readable regex regextype ' +
          'samefile size true type uid used user wholename writable xdev xtype',
      ),
    },
    grep: {
      options:
        'EFGPe:f:iywxzsvVm:bnHhoqaId:D:rLlcTZB:A:C:U0123456789 --extended-regexp --fixed-strings --basic-regexp ' +
        '--perl-regexp --regexp: --file: --ignore-case --no-ignore-case --word-regexp --line-regexp --null-data ' +
        '--no-messages --invert-match --max-count: --byte-offset --line-number --line-buffered --with-filename ' +
        '--no-filename --label: --only-matching --quiet --silent --binary-files: --text --directories: --devices: ' +
        '--recursive --include: --exclude: --exclude-from: --exclude-dir: --files-without-match --files-with-matches ' +
        '--count --initial-tab --null --before-context: --after-context: --context: --group-separator: ' +
        '--no-group-separator --color:: --colour:: --binary',
      takesStars: true,
    },
    // Its modules can be files anywhere.
    jq: {
      options:
        'aCcehjMnRrSs --arg --argjson --args --ascii-output --color-output --compact-output --exit-status --indent ' +
        '--join-output --jsonargs --monochrome-output --null-input --raw-input --raw-output --raw-output0 --rawfile --seq ' +
        '--slurp --slurpfile --sort-keys --stream --tab --unbuffered',
      // In `--arg a --` that is no end of the options.
      fits: (_, words) => words.every((word) => word !== '--' && !namesModule(word)),
    },
    // "+" begins what it is told to do.
    less: { options: '', fits: (files) => files.every((file) => !file.startsWith('+')) },
    // A page of somebody else's can show any file.
    man: { options: '', fits: (pages) => pages.every((page) => !page.includes('/')) },
    'npm list,npm ls': {
      options: 'agl --all --depth: --global --json --long --omit: --parseable --prod --production',
      alsoWorks: true,
    },
    // It can also write into a variable, such as the PATH.
    printf: {
      options: '',
      fits: ([format = '']) => /^([^%]|%%|%[-+ #]*\d*(\.\d*)?[bcdeEfFgGiosuxXq])*$/.test(format),
    },
    // An "e" more, and it shows what other programs were started with, also their passwords.
    ps: { fits: (words) => /^(-?[afuxw]+|-[Aef]+|-p \d+)?$/.test(words.join(' ')), alsoWorks: true },
    rg: {
      options:
        'A:B:bC:cE:e:Ff:g:HhIij:lM:m:NnoPpqr:SsT:t:UuVvwx0a. --after-context: --before-context: --byte-offset ' +
        '--case-sensitive --color: --colors: --column --context: --context-separator: --count --count-matches --crlf ' +
        '--encoding: --engine: --file: --files --files-with-matches --files-without-match --fixed-strings --glob: ' +
        '--glob-case-insensitive --heading --hidden --iglob: --ignore-case --include-zero --invert-match --json ' +
        '--line-buffered --line-number --line-regexp --max-columns: --max-columns-preview --max-count: --max-depth: ' +
        '--max-filesize: --multiline --multiline-dotall --no-config --no-filename --no-heading --no-ignore --no-ignore-vcs ' +
        '--no-line-number --no-messages --null --null-data --one-file-system --only-matching --passthru --pcre2 --pretty ' +
        '--quiet --regexp: --replace: --smart-case --sort: --sortr: --stats --text --threads: --trim --type: --type-add: ' +
        '--type-list --type-not: --unrestricted --vimgrep --with-filename --word-regexp',
    },
    sed: {
      options: 'enErsuz --quiet --silent --regexp-extended --separate --unbuffered --null-data',
      // Its scripts stand behind an `-e` each, or there is one, before the files.
      fits: ([first = ''], words) => {
        const behindE = words.filter((_, index) => /^-\w*e$/.test(words[index - 1] ?? ''));
        const scripts = behindE.length > 0 ? behindE : [first];
        return scripts.every((script) => SED_SCRIPT.test(script)) && !words.some((word) => /^-\w*e./.test(word));
      },
      alsoWorks: true,
    },
    sort: {
      options:
        'bCcdfghik:MmnRrS:st:uVz --ignore-leading-blanks --dictionary-order --ignore-case --general-numeric-sort ' +
        '--ignore-nonprinting --month-sort --human-numeric-sort --numeric-sort --random-sort --reverse --sort: ' +
        '--version-sort --check:: --debug --key: --merge --stable --buffer-size: --field-separator: --parallel: --unique ' +
        '--zero-terminated',
    },
    tree: {
      options:
        'aACDdfFghiI:JL:lNnP:pQqrSstuUvxX --charset: --dirsfirst --filesfirst --filelimit: --du --gitignore --ignore-case --inodes ' +
        '--matchdirs --noreport --prune --si --sort: --timefmt:',
      // Behind a letter with a value it reads more letters: `-Lo 2 a` writes.
      fits: (_, words) => words.every((word) => !/^-[^-]*[ILP](?!\d*$)/.test(word)),
    },
    // Its second file is written.
    uniq: {
      options:
        'cDdf:is:uw:z --count --repeated --all-repeated:: --skip-fields: --group:: --ignore-case --skip-chars: --unique ' +
        '--zero-terminated --check-chars:',
      words: 1,
    },
    // Which one answers may depend on the folder.
    'git --version,node --version,node -v,npm --version,npm -v,python --version,python3 --version': {
      options: '',
      words: 0,
      alsoWorks: true,
    },
    'git blame': {
      options:
        'befnlpcstwL:M::C:: --root --show-name --show-number --porcelain --line-porcelain --show-email --abbrev:: ' +
        '--color-lines --color-by-age --date: --since: --first-parent --ignore-rev: --minimal',
    },
    'git branch': {
      options: `arvqi --all --list --remotes --verbose --show-current --abbrev:: ${REFS}`,
      words: 0,
      alsoWorks: true,
    },
    'git branch --list': { options: `arvi --all --remotes --verbose ${REFS}`, alsoWorks: true },
    'git config': {
      options: 'l --get --get-all --global --list --local --name-only --show-origin --system',
      words: 1,
      // Others are subcommands. What follows a name is written as its value.
      fits: (names, words) => names.every((name) => name.includes('.') && name === words.at(-1)),
      alsoWorks: true,
    },
    'git check-ignore': { options: 'nqv --no-index --non-matching --quiet --verbose', alsoWorks: true },
    'git describe': {
      options: '--all --tags --always --long --dirty:: --abbrev:: --exact-match --match: --exclude: --first-parent',
      alsoWorks: true,
    },
    'git diff': { options: DIFF },
    'git grep': {
      options:
        'viwaIrEGFPnhHlLzocC:B:A:pWe:f:qm:0123456789 --cached --untracked --invert-match --ignore-case --word-regexp --text ' +
        '--max-depth: --extended-regexp --basic-regexp --fixed-strings --perl-regexp --line-number --column --full-name ' +
        '--files-with-matches --name-only --files-without-match --null --only-matching --count --color:: --break --heading ' +
        '--context: --before-context: --after-context: --threads: --show-function --function-context --and --or --not ' +
        '--quiet --all-match --max-count:',
    },
    'git log,git show': { options: LOG },
    'git ls-files': {
      options:
        'ztvcdmoiskux: --cached --deleted --modified --others --ignored --stage --killed --directory --eol ' +
        '--no-empty-directory --unmerged --exclude: --exclude-standard --full-name --recurse-submodules --error-unmatch ' +
        '--abbrev:: --deduplicate',
    },
    'git ls-tree': {
      options: 'dlrtz --abbrev:: --full-name --full-tree --long --name-only --name-status',
      alsoWorks: true,
    },
    'git remote': { options: 'v --verbose', words: 0, alsoWorks: true },
    'git remote get-url': { options: '--all --push', alsoWorks: true },
    'git reflog,git stash list': { options: LOG, words: 0, alsoWorks: true },
    'git merge-base': { options: 'a --all --is-ancestor', alsoWorks: true },
    'git rev-list': { options: `${LOG} --count`, alsoWorks: true },
    'git rev-parse': {
      options:
        'q --verify --quiet --short:: --abbrev-ref:: --symbolic --symbolic-full-name --all --branches:: --tags:: ' +
        '--remotes:: --git-dir --git-common-dir --absolute-git-dir --git-path: --show-toplevel --show-prefix --show-cdup ' +
        '--show-superproject-working-tree --is-inside-git-dir --is-inside-work-tree --is-bare-repository ' +
        '--is-shallow-repository --path-format:',
    },
    'git status': {
      options:
        'vsbzu::M:: --verbose --short --branch --show-stash --ahead-behind --no-ahead-behind --porcelain:: --long --null ' +
        '--untracked-files:: --ignored:: --ignore-submodules:: --column:: --no-renames --find-renames::',
    },
    'git shortlog': {
      options: 'cens --all --email --no-merges --numbered --since: --summary',
      alsoWorks: true,
    },
    'git stash show': { options: DIFF, alsoWorks: true },
    'git tag': { options: `ln::i --list ${REFS}`, words: 0, alsoWorks: true },
    'git tag --list,git tag -l': { options: `n::i ${REFS}`, alsoWorks: true },
    'git worktree list': { options: 'vz --verbose --porcelain', words: 0, alsoWorks: true },
  } satisfies Record<string, Use>).flatMap(([names, use]) => names.split(',').map((name) => [name, use] as const)),
);

/** Of these, every use can be allowed at once: they look at things, whatever their options. */
const LOOKING = new Set(
  (
    'basename cat cmp column comm cut df diff dirname echo false fold free head hexdump id ls md5sum nl nproc od paste ' +
    'printenv pwd readlink realpath seq sha1sum sha256sum sleep stat tac tail tr true type uname uptime wc which whoami'
  ).split(' '),
);

/** What a project has its own programs do. An option may be one of npm's, and make it run others, as "env" does. */
const TASK = /^((cargo|go|npm|pnpm|yarn) test|p?npm run (?!env$)\w[\w:.-]*)$/;

const withoutOptions = (words: readonly ShellWord[]) =>
  words.every(({ text, isOpen }) => !isOpen && !/^[-+](?!-?$)/.test(text));

/** Whether a program does no more with these words than is named. */
function isNamed({ options, words: most, fits, takesStars }: Use, words: readonly ShellWord[]): boolean {
  if (words.some(({ isOpen, hasVariable }) => isOpen && (hasVariable || !takesStars))) return false;
  const texts = words.map(({ text }) => text);
  const others = options === undefined ? texts : wordsBesides(options, texts);
  // A star can stand for any number of words.
  const isFew = most === undefined || (others && others.length <= most && !/[*?[]/.test(others.join('')));
  return Boolean(others && isFew && (fits?.(others, texts) ?? true));
}

/** What makes git run other programs, or write other files, while it does what somebody has let it do. */
const GIT_OPTIONS =
  '-O --exec --exec-path --ext-diff --extcmd --open-files-in-pager --output --output-directory --receive-pack --upload-pack';
const MORE_GIT_OPTIONS = new Map([
  ['clone', '-c -u --config --template'],
  ['rebase', '-x'],
]);
/** With these a star stands for files: none of their options does more. */
const GIT_WITH_FILES = new Set('add checkout commit mv reset restore rm'.split(' '));

function isUsualGit(words: readonly ShellWord[]): boolean {
  const subcommand = words[1]?.text ?? '';
  const more = subcommand.startsWith('-') ? '-c --config-env' : (MORE_GIT_OPTIONS.get(subcommand) ?? '');
  const options = `${GIT_OPTIONS} ${more}`.trim().split(' ');
  return words.every(
    ({ text, isOpen }) =>
      (!isOpen || GIT_WITH_FILES.has(subcommand)) && !options.some((option) => isGitOption(text, option)),
  );
}

function isGitOption(word: string, option: string): boolean {
  const [name = ''] = word.split('=');
  // Long ones can be shortened. Those of one letter can stand together, as in `-uo`.
  if (option.startsWith('--')) return name.length > 2 && option.startsWith(name);
  return /^-[^-]/.test(word) && word.includes(option.slice(1));
}

/** A program with up to two words that say what it is to do, and the words behind them. */
function usesOf(words: readonly ShellWord[], most = 3): { head: string; rest: readonly ShellWord[] }[] {
  // Git has no pager here in any case.
  const saysSo = words[0]?.text === 'git' && /^(--no-pager|-P)$/.test(words[1]?.text ?? '');
  const meant = saysSo ? words.toSpliced(1, 1) : words;
  return [1, 2, 3].slice(0, most).map((length) => ({
    head: meant
      .slice(0, length)
      .map(({ text }) => text)
      .join(' '),
    rest: meant.slice(length),
  }));
}

/** Whether it is what somebody meant who allowed the program as such. */
export function doesWhatIsExpected(words: readonly ShellWord[]): boolean {
  for (const { head, rest } of usesOf(words)) {
    const use = USES.get(head);
    if (use && !use.alsoWorks) return isNamed(use, rest);
  }
  return words[0]?.text !== 'git' || isUsualGit(words);
}

const CHANGES_FOLDER = /^(cd|popd|pushd)( |$)/;

/**
 * The folder that a line goes to before all else, such as `sub` in `cd sub && ls`, or `.` where it goes nowhere. Of any
 * other way nobody knows where it leads.
 */
export function startOf(line: string, commands: readonly string[]): string | undefined {
  const [first = '', ...others] = commands;
  const goes = (command: string) => CHANGES_FOLDER.test(readCommand(command).spoken);
  if (others.some(goes)) return undefined;
  if (!goes(first)) return '.';
  const [program, folder, ...more] = readCommand(first).words ?? [];
  // Where a ".." follows a name that is a link, the shell may go to either place.
  const isPlain =
    program?.text === 'cd' &&
    folder &&
    !folder.hasVariable &&
    !/^[-~]|^$|[*?[]|(?<!(^|\/)\.\.)\/\.\.(\/|$)/.test(folder.text);
  // The same one twice leads twice as far, and is listed only once.
  return isPlain && more.length === 0 && line.replace(/^[\s(]+/, '').lastIndexOf(first) === 0 ? folder.text : undefined;
}

/**
 * What "always" allows from then on, of a line of which these commands had to be asked for: all uses of their programs,
 * where none of them could do more than it is asked, else this line as it stands there.
 */
export function alwaysPatterns(line: string, asked: readonly string[], folder = '.', start = folder): string[] {
  const isElsewhere = folder !== '.' || start !== '.';
  const patterns = asked.map((command) => generalPattern(readCommand(command).words ?? [], isElsewhere));
  return patterns.every((pattern) => pattern !== undefined) ? [...new Set(patterns)] : [lineIn(folder, line)];
}

/** What stands for a line that is allowed word for word. One that ends like a general pattern must not be taken for it. */
export const lineIn = (folder: string, line: string) =>
  folder === '.' && !line.endsWith(' *') ? line : `cd '${folder.replaceAll("'", String.raw`'\''`)}' && ${line}`;

function generalPattern(words: readonly ShellWord[], isElsewhere: boolean): string | undefined {
  // Git and a project's tasks obey what lies in their folder, so another one is another matter.
  const found = usesOf(words, isElsewhere ? 1 : 3).find(({ head, rest }) => {
    const use = USES.get(head);
    return LOOKING.has(head) || (use ? isNamed(use, rest) : TASK.test(head) && withoutOptions(rest));
  });
  return found && `${found.head} *`;
}
