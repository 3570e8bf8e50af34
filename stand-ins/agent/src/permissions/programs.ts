import { readCommand } from './shellLine';
import type { ShellWord } from './shellLine';

/** Whether a program does no more with these words than it is known for. */
type Check = (words: readonly ShellWord[]) => boolean;

const withoutOptions: Check = (words) => words.every(({ text, isOpen }) => !isOpen && !/^[-+](?!-?$)/.test(text));

/** For a program that runs others, or writes files, with these options. */
const without =
  (options: string): Check =>
  (words) =>
    words.every(({ text, isOpen }) => !isOpen && !hasOption(text, options));

const hasOption = (word: string, options: string) => options.split(' ').some((option) => isOption(word, option));

function isOption(word: string, option: string): boolean {
  const [name = ''] = word.split('=');
  // Long ones can be shortened. Those of one letter can stand together, as in `-uo`.
  if (option.startsWith('--')) return name.length > 2 && option.startsWith(name);
  return option.length > 2 ? word === option : /^-[^-]/.test(word) && word.includes(option.slice(1));
}

const GIT_OPTIONS =
  '-O --exec --exec-path --ext-diff --extcmd --open-files-in-pager --output --output-directory --receive-pack --upload-pack';
const MORE_GIT_OPTIONS = new Map([
  ['clone', '-c -u --config --template'],
  ['rebase', '-x'],
]);
/** With these a star stands for files: none of their options does more. */
const GIT_WITH_FILES = new Set('add checkout commit mv reset restore rm'.split(' '));

const checkGit: Check = (words) => {
  const subcommand = words[1]?.text ?? '';
  const more = subcommand.startsWith('-') ? '-c --config-env' : MORE_GIT_OPTIONS.get(subcommand);
  const options = more ? `${GIT_OPTIONS} ${more}` : GIT_OPTIONS;
  return words.every(({ text, isOpen }) => !hasOption(text, options) && (!isOpen || GIT_WITH_FILES.has(subcommand)));
};

/** Programs that can do more than people expect who let them look. */
const CHECKS = new Map<string, Check>(
  Object.entries({
    '[': without('-v'),
    ag: without('--pager'),
    // It also sets the clock.
    date: (words) => words.every(({ text, isOpen }) => !isOpen && !/^(-[Ru]*s|--s|\d{8}|\d*[*?[])/.test(text)),
    // A list can name files anywhere, and they say what stands in it.
    du: without('--files0-from'),
    file: without('-C --compile'),
    find: without('-files0-from -delete -exec -execdir -fls -fprint -fprint0 -fprintf -ok -okdir'),
    git: checkGit,
    // Its modules can be files anywhere.
    jq: (words) => without('-f --from-file')(words) && !words.some(({ text }) => /\b(import|include)\b.*"/s.test(text)),
    less: withoutOptions,
    // A page of somebody else's can show any file.
    man: (words) => withoutOptions(words) && words.every(({ text }) => !text.includes('/')),
    // It writes into a variable, such as the PATH, also with %n.
    printf: (words) => without('-v')(words) && !words.some(({ text }) => /%[-+ #0-9.*hjlLtz]*n/.test(text)),
    rg: without('--hostname-bin --pre'),
    sort: without('-o --compress-program --files0-from --output'),
    test: without('-v'),
    tree: without('-R -o'),
    // It writes its second file, also where a star stands for two.
    uniq: (words) =>
      words.every(({ text, isOpen }) => !isOpen && !/[*?[]/.test(text)) &&
      words.slice(1).filter(({ text }) => !/^-[^-]|^--./.test(text)).length < 2,
  } satisfies Record<string, Check>),
);

/** Whether it is what somebody meant who allowed the program as such. */
export const doesWhatIsExpected: Check = (words) => CHECKS.get(words[0]?.text ?? '')?.(words) ?? true;

/** Programs of which every use can be allowed at once: they look at things, and do no more. */
const LOOKING = new Set(
  (
    '[,ag,basename,cat,comm,cut,date,df,diff,dirname,du,echo,false,file,find,grep,head,id,jq,less,ls,man,md5sum,nl,od,' +
    'printenv,printf,ps,pwd,readlink,realpath,rg,seq,sha256sum,sleep,sort,stat,tail,test,tr,tree,true,type,uname,uniq,wc,' +
    'which,whoami,' +
    'git blame,git diff,git grep,git log,git ls-files,git rev-parse,git show,git status'
  ).split(','),
);

/** What a project has its own programs do. An option may be one of npm's, and make it run others, as "env" does. */
const TASK = /^((cargo|go|npm|pnpm|yarn) test|p?npm run (?!env$)\w[\w:.-]*)$/;

/**
 * What "always" allows from then on, of a line of which these commands had to be asked for: all uses of their programs,
 * where none of them could do more than it is asked, else this line as it stands there.
 */
export function alwaysPatterns(line: string, asked: readonly string[], folder = '.'): string[] {
  const isElsewhere = folder !== '.' || /\b(cd|popd|pushd)\b/.test(line);
  const patterns = asked.map((command) => generalPattern(readCommand(command).words ?? [], isElsewhere));
  return patterns.every((pattern) => pattern !== undefined) ? [...new Set(patterns)] : [lineIn(folder, line)];
}

/** What stands for a line that is allowed word for word. */
export const lineIn = (folder: string, line: string) =>
  folder === '.' ? line : `cd '${folder.replaceAll("'", String.raw`'\''`)}' && ${line}`;

function generalPattern(words: readonly ShellWord[], isElsewhere: boolean): string | undefined {
  const texts = words.map(({ text }) => text);
  // Git and a project's tasks obey what lies in their folder, so another one is another matter.
  const heads = [1, 2, 3].slice(0, isElsewhere ? 1 : 3).map((length) => texts.slice(0, length).join(' '));
  const head = heads.find((candidate) =>
    LOOKING.has(candidate) ? doesWhatIsExpected(words) : TASK.test(candidate) && withoutOptions(words),
  );
  return head && `${head} *`;
}
