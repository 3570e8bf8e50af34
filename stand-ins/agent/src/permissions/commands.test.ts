/*
 * Checks which shell lines run unasked and what an "always" keeps of them. `commandsIn` splits a
 * line into commands, `decide` judges each under a set of rules, and `startOf` and
 * `alwaysPatterns` turn the line into general patterns or keep it word for word. Further tests
 * cover denying rules, other charsets and very long input. The last two have a real bash run each
 * line first, which proves that its `touch b` does run before they demand that the reader notices
 * it.
 */
import { spawnSync } from 'node:child_process';
import { chmodSync, existsSync } from 'node:fs';
import { join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import { createFolder } from '../testing/testAgent';
import { alwaysPatterns, lineIn, startOf } from './programs';
import { decide, rulesOfConfig } from './rules';
import { commandsIn } from './shellLine';

/**
 * Each name becomes a rule such as `cat *` below. Programs that are missing here, such as `sort`
 * or `git`, fall to the `*` rule and ask, even where "always" has a general pattern for them.
 */
const LOOKING =
  'cat head tail less ls tree pwd echo wc which type file diff du df date uname whoami printenv man grep rg ag uniq cut tr jq';
/**
 * The entries overlap on purpose: `ls -la src` fits both `*` and `ls *` and runs, while a command
 * with `2>/dev/null` also fits `*>*` and asks. Keep the broad `*` in front of the programs and
 * `*>*` behind them.
 */
const reviewFirst = rulesOfConfig({
  bash: {
    '*': 'ask',
    ...Object.fromEntries(LOOKING.split(' ').map((program) => [`${program} *`, 'allow' as const])),
    '*>*': 'ask',
  },
});

/**
 * Gives back the commands that are not plainly allowed, so a denied one counts as well. An empty
 * list means that the line runs unasked: `cat a.txt | head -5` has two commands, and both are
 * allowed.
 */
const asksFor = (line: string, rules = reviewFirst) =>
  commandsIn(line).filter((command) => decide(rules, 'bash', command) !== 'allow');

/** The line itself, word for word. */
const ITSELF = 'itself';

// What the agent may do in "Review first", and what "Always allow" allows from then on where every command asks.
test.each<[line: string, inReviewFirst: 'runs' | 'asks', always: string]>([
  // Everyday lines
  ['ls -la src', 'runs', 'ls *'],
  ['pwd', 'runs', 'pwd *'],
  ['cat a.txt | head -5', 'runs', 'cat *, head *'],
  ['grep -rn "foo bar" src && wc -l *.ts; date', 'runs', 'grep *, wc *, date *'],
  [`echo "hello $USER" '$(rm x)' \\$x \${HOME} a#b # don't`, 'runs', 'echo *'],
  ['grep -c "a \\"b\\" \\`c\\`" a 2>/dev/null', 'asks', 'grep *'],
  ['cat \\\n  a.txt', 'runs', 'cat *'],
  ['wc -l < a.txt', 'runs', 'wc *'],
  ['grep -E "a{1,3}" {} HEAD@{1}', 'runs', 'grep *'],
  ['tr a b <<< "$USER"; echo $? "a$"; { cat a; } | wc', 'runs', 'tr *, echo *, cat *, wc *'],
  ['(ls; if grep -q a b; then cat b; fi)', 'runs', 'ls *, grep *, cat *'],
  ['rg "a.*{b}" src/*.ts', 'runs', 'rg *'],
  ['git status', 'asks', 'git status *'],
  ['git log --oneline -5 HEAD@{1}', 'asks', 'git log *'],
  ['find . -name "*.ts" -type f | sort -k 2', 'asks', 'find *, sort *'],
  ['[ -f a ] && printf "%s\\n" a', 'asks', '[ *, printf *'],
  ['npm test', 'asks', 'npm test *'],
  ['npm run build -- src/a', 'asks', 'npm run build *'],
  ['npm run -- build', 'asks', ITSELF],
  ['git branch -a && git branch --show-current', 'asks', 'git branch *'],
  [
    'git --no-pager log -3; git remote -v; git stash list; git tag',
    'asks',
    'git log *, git remote *, git stash list *, git tag *',
  ],
  ['node --version && npm ls --depth=0', 'asks', 'node --version *, npm ls *'],
  ["sed -n '1,80p;/^## [[:alpha:]]/,$p' a.ts | sed 's/a/b/g'", 'asks', 'sed *'],
  [`awk -F: 'NR>=10 && /a/ {print $1, "x" $NF}' a`, 'asks', 'awk *'],
  ["sed -ne 1p -e '/a/,$p' a | awk NR==1 /home/a", 'asks', 'sed *, awk *'],
  ['cd packages/api && ls', 'asks', 'cd *, ls *'],
  ['(cd packages/api && ls)', 'asks', 'cd *, ls *'],
  ['command -v node', 'asks', 'command -v *'],
  ['cd ../../a && tree -L2', 'asks', 'cd *, tree *'],
  ['grep -rnA3 -e "--pre" --include="*.ts" . && du -sh *', 'runs', 'grep *, du *'],
  ['ls && make', 'asks', ITSELF],
  ['git push origin main', 'asks', ITSELF],
  ['rm -rf build/*', 'asks', ITSELF],

  // What the shell works out first
  ["echo ${x:=$'\\x24\\x28touch b\\x29'} ${x@P}", 'asks', ITSELF],
  ['echo $[x]', 'asks', ITSELF],
  ['cat ${y[x]}', 'asks', ITSELF],
  ['ls ${HOME:x}', 'asks', ITSELF],
  ['pwd $((x))', 'asks', ITSELF],
  ['echo $(ls)', 'asks', ITSELF],
  ['echo "`ls`"', 'asks', ITSELF],
  ['cat <(ls)', 'asks', ITSELF],
  ['cat <<END\n$(ls)\nEND', 'asks', ITSELF],
  ['cat <<< "$(ls)"', 'asks', ITSELF],
  ["ls $'a'", 'asks', ITSELF],
  ['ls $"a"', 'asks', ITSELF],
  ['ls {a,b}', 'asks', ITSELF],
  ['rg {},--pre=./x} a', 'asks', ITSELF],
  // What changes the commands behind it
  ['PAGER=./x man ls', 'asks', ITSELF],
  ['PATH=.; ls', 'asks', ITSELF],
  ['ls() { ./x; }; ls', 'asks', ITSELF],
  ['alias ls=./x; ls', 'asks', ITSELF],
  ['for PATH in .; do ls; done', 'asks', ITSELF],
  ['select PATH in .; do ls; done', 'asks', ITSELF],
  ['ls {PATH}</dev/null', 'asks', ITSELF],
  ['coproc PATH { ls; }', 'asks', ITSELF],
  ['cd sub && git status', 'asks', ITSELF],
  ['cd a && cd a && cat b', 'asks', ITSELF],
  ['ls; cd a; cat b', 'asks', ITSELF],
  ['cd ~root && ls', 'asks', ITSELF],
  ['cd link/../a && ls', 'asks', ITSELF],
  ['cd && ls', 'asks', ITSELF],
  // What runs commands in a place of its own
  ["[[ -v 'a[$(./x)]' ]]", 'asks', ITSELF],
  ["((a['$(./x)']))", 'asks', ITSELF],
  ['case $(./x) in *) ls; esac', 'asks', ITSELF],
  // What cannot be read whole, or not by everybody
  ["echo 'a\nrm b", 'asks', ITSELF],
  ["cat <<'END'\na\nEND", 'asks', ITSELF],
  ['echo "$$(" # ")"; touch b', 'asks', ITSELF],
  ['uniq a 12>/dev/null', 'asks', ITSELF],
  ['ls a\rb', 'asks', ITSELF],
  ['ls a\u00a0b', 'asks', ITSELF],
  ['ls \u202eb', 'asks', ITSELF],
  ['# nothing', 'asks', ITSELF],
  // Files that are written
  ['cat a > b', 'asks', ITSELF],
  ['cat a >&b', 'asks', ITSELF],
  ['ls <> b', 'asks', ITSELF],
  ['ls &>/dev/null', 'asks', ITSELF],
  ['ls >&2[a]', 'asks', ITSELF],
  ['cat < /dev/tcp/example.com/80', 'asks', ITSELF],
  ['uniq a.txt b.txt', 'asks', ITSELF],
  ['uniq - -c b.txt', 'asks', ITSELF],
  ['uniq a?', 'asks', ITSELF],
  ['uniq -- -d/payload -d/../.git/config', 'asks', ITSELF],
  ['uniq -f -- a -- b', 'asks', ITSELF],
  ['sed -n -i 1p a', 'asks', ITSELF],
  ["sed -n 'w b' a", 'asks', ITSELF],
  ["sed 's/a/b/w c' a", 'asks', ITSELF],
  ["sed 's/[/a]/;s/w b/c/' a", 'asks', ITSELF],
  ["sed -e 1p -ne 'w b' a", 'asks', ITSELF],
  ["sed -- 'w b' -e 1p", 'asks', ITSELF],
  ['sed -esrerure a', 'asks', ITSELF],
  [`awk '{print > "b"}' a`, 'asks', ITSELF],
  ['git branch -v new', 'asks', ITSELF],
  ['git branch --contains HEAD new', 'asks', ITSELF],
  ['git tag new', 'asks', ITSELF],
  ['git config user.name me', 'asks', ITSELF],
  ['git config core.hooksPath --global', 'asks', ITSELF],
  ['git stash', 'asks', ITSELF],
  ['date 01010101', 'asks', ITSELF],
  ['tree -ao b', 'asks', ITSELF],
  ['tree -Lo 2 b', 'asks', ITSELF],
  ['file -C -m a', 'asks', ITSELF],
  ['sort -uo a b', 'asks', ITSELF],
  ['git log --outp=a', 'asks', ITSELF],
  ['git blame -- a --output=b', 'asks', ITSELF],
  // Programs that run others
  ['less --lesskey-src=a.txt b.txt', 'asks', ITSELF],
  ['man -P ./x ls', 'asks', ITSELF],
  // Its page may show any file, as may a list.
  ['man ./page.1', 'asks', ITSELF],
  ['sort --files0-from=list', 'asks', ITSELF],
  ['jq -n \'import "/a" as $a; $a\'', 'asks', ITSELF],
  ['jq -nf a.jq', 'asks', ITSELF],
  ['jq --arg a -- -f a.jq', 'asks', ITSELF],
  ['jq --run-tests <<END\nimport "/a" as $a; $a\nnull\n1\nEND', 'asks', ITSELF],
  ['date -uf a', 'asks', ITSELF],
  ['file -bf a', 'asks', ITSELF],
  // Links may lead anywhere.
  ['grep -nR a', 'asks', ITSELF],
  ['rg -L a', 'asks', ITSELF],
  ['ag -f a', 'asks', ITSELF],
  // Passwords of other programs
  ['ps auxe', 'asks', ITSELF],
  ['ps -ef -aux', 'asks', ITSELF],
  ['ag --pag ./x a', 'asks', ITSELF],
  ["rg --p're' ./x a", 'asks', ITSELF],
  ['rg -- a --pre=./x', 'runs', 'rg *'],
  ['rg -g -- --pre=./x a', 'asks', ITSELF],
  ['find . -execdir ./x', 'asks', ITSELF],
  ['sort --comp=./x a', 'asks', ITSELF],
  ['git grep -nO./x a', 'asks', ITSELF],
  ['git -c core.pager=./x log', 'asks', ITSELF],
  ['git clone -c core.fsmonitor=./x a', 'asks', ITSELF],
  ['npm run env ./x', 'asks', ITSELF],
  ['npm test --prefix=sub', 'asks', ITSELF],
  ['npm --prefix=sub test', 'asks', ITSELF],
  ['npm test -- --import=./x', 'asks', ITSELF],
  ["sed -n '1e ./x' a", 'asks', ITSELF],
  ["printf -v 'a[$(./x)]' b", 'asks', ITSELF],
  ["test -v 'a[$(./x)]'", 'asks', ITSELF],
  ['printf x%n PATH; ls', 'asks', ITSELF],
  [`printf "a%'n" PATH; ls`, 'asks', ITSELF],
  ['./ls', 'asks', ITSELF],
  ["'ls '/x", 'asks', ITSELF],
  // What can become an option
  ['less *', 'asks', ITSELF],
  ['uniq ""*', 'asks', ITSELF],
  ['sort *', 'asks', ITSELF],
  ['echo --pre=./x; rg $_ a', 'asks', ITSELF],
  ['rg $\\\n_ a', 'asks', ITSELF],
  ['rg --p"$x"re ./x a', 'asks', ITSELF],
])('%j %s in "Review first"; always: %s', (line, inReviewFirst, always) => {
  expect(asksFor(line).length > 0).toBe(inReviewFirst === 'asks');
  // All commands are passed on, not just those that ask under `reviewFirst`. That is why `ls -la
  // src` runs and still has `ls *` as its pattern.
  const commands = commandsIn(line);
  const start = startOf(line, commands);
  // Without a known start, as in `ls; cd a; cat b`, there is nothing to generalise and the line
  // stays whole. For `cd sub && git status` the start is `sub`, so only heads of one word are
  // tried; `git` alone is no known use, and the line stays whole as well.
  const kept = start === undefined ? [lineIn('.', line)] : alwaysPatterns(line, commands, '.', start);
  // The expected line goes through `lineIn`, too, because one that ends in a space and a star is
  // kept in another form: `less *` becomes `cd '.' && less *`. General patterns come in the order
  // of the commands, without duplicates, so two uses of `git branch` give one pattern.
  expect(kept).toEqual(always === ITSELF ? [lineIn('.', line)] : always.split(', '));
});

test('a line that reads like a general pattern is not taken for one', () => {
  expect(alwaysPatterns('sort a', ['sort a'])).toEqual(['sort *']);
  // The open star could turn into an option, so `sort` is not allowed in general here. Kept as it
  // stands, the text would equal the pattern for every use of `sort`; the `cd '.'` in front tells
  // them apart.
  expect(alwaysPatterns('sort *', ['sort *'])).toEqual(["cd '.' && sort *"]);
});

test('git and the tasks of a project are allowed for good in its own folder only', () => {
  // `cat` does the same in any folder, so its pattern needs no folder even though the line belongs
  // to `sub`.
  expect(alwaysPatterns('cat a', ['cat a'], 'sub')).toEqual(['cat *']);
  // A quote in the folder's name closes the quoted text, adds an escaped quote and opens it again,
  // so `it's` becomes `'it'\''s'`.
  expect(alwaysPatterns('git status', ['git status'], "it's")).toEqual(["cd 'it'\\''s' && git status"]);
  // Here the folder is the project's own and only the start differs. That is enough to rule out
  // `npm test *`, but the line gets no `cd` in front, as it already has its own.
  expect(alwaysPatterns('cd sub; npm test', ['npm test'], '.', 'sub')).toEqual(['cd sub; npm test']);
});

test.each([
  ['zh_CN', 'GBK', 'asks'],
  ['ja_JP', 'EUC-JP', 'asks'],
  ['en_IN', 'UTF-8', 'runs'],
  // One that is not installed, as somebody brings it along who comes from a Mac.
  ['UTF-8', 'ANSI_X3.4-1968', 'runs'],
])(
  'where the shell may take letters for others, a line with such letters asks: %s in %s %s',
  (locale, charset, outcome) => {
    // Registered before anything is stubbed, so that the changed PATH and LC_ALL reach no other
    // test, even when an expectation fails.
    onTestFinished(() => void vi.unstubAllEnvs());
    // No computer has all of them installed.
    const { path } = createFolder({ locale: `#!/bin/sh\necho ${charset}\n` });
    chmodSync(join(path, 'locale'), 0o755);
    // The PATH holds nothing but this folder, so a `locale` that is looked up there is the script
    // above, with the charset of the row.
    vi.stubEnv('PATH', path);
    vi.stubEnv('LC_ALL', locale);
    // In GBK this is "echo" and "touch".
    expect(asksFor('echo €\\;touch ran')).toHaveLength(outcome === 'asks' ? 1 : 0);
    // The counterpart with a plain letter, which no charset here reads differently: the backslash
    // keeps the semicolon inside the one `echo`. In GBK the last byte of `€` in UTF-8 pairs up
    // with the backslash instead, which sets the semicolon free.
    expect(asksFor('echo a\\;touch ran')).toEqual([]);
  },
);

test('a rule that denies finds its command however it is written, and wherever it stands', () => {
  const rules = rulesOfConfig({ bash: { '*': 'allow', 'git push *': 'deny' } });
  // Quotes, assignments, redirections, substitutions, function bodies and loops each put the
  // command in another place. The last line never closes its quote, and the command in front of it
  // must be found all the same.
  const lines = [
    'git push',
    'git   "push" x',
    'A=1 git push',
    '>a git push',
    'ls; ! git push | cat',
    'echo "`git push`" ',
    'echo "`echo \\`git push\\``"',
    'cat <<END\n$(git push)\nEND',
    'f() { git push; }; f',
    'for a in b; do git push; done > c',
    'echo ${x:-$(git push)} $((y[$(git push)]))',
    'git push; echo "open',
  ];
  // Collects the lines that slip through instead of stopping at the first, so a failure names all
  // of them.
  expect(
    lines.filter((line) => !commandsIn(line).some((command) => decide(rules, 'bash', command) === 'deny')),
  ).toEqual([]);
  // The denial must not spread to another subcommand, and the general `*` still covers a command
  // with a substitution in it.
  expect(decide(rules, 'bash', 'git pull $(x)')).toBe('allow');
});

test('a rule can name a command word for word that no general one allows', () => {
  const rules = rulesOfConfig({ bash: { '*': 'ask', 'uniq *': 'allow', 'echo $((1 + 1))': 'allow' } });
  expect(decide(rules, 'bash', 'echo $((1 + 1))')).toBe('allow');
  // Rule and command have the same text, yet the rule counts as a general pattern. The star in the
  // command may stand for two files, and `uniq` writes to its second.
  expect(decide(rules, 'bash', 'uniq *')).toBe('ask');
});

// The backtick at the end is never closed, so every one of these lines has to ask. With 20,000
// repeats, work that grows with the square of the length would show.
test('a long line is read at once, whatever stands in it', () => {
  for (const part of ['a', '{} ', `'a' "$a"`, '\\ ', ' # b\n', ' \\\n '])
    expect(asksFor(`echo ${part.repeat(20_000)}\``)).not.toEqual([]);
  // The text has 500,000 places where `rm` fits and no `-rf` behind any. A matcher that searched
  // to the end again from each of them would go over a million letters half a million times.
  const rules = rulesOfConfig({ bash: { '*rm*-rf*': 'deny' } });
  expect(decide(rules, 'bash', `echo ${'rm'.repeat(500_000)}`)).toBe('ask');
});

/** Whether bash runs `touch b` in a line. */
function touches(line: string): boolean {
  const { path } = createFolder({});
  // The empty input lets a `cat` that ends up without a file finish at once, as in the line where
  // the inner `touch b` prints nothing.
  spawnSync('bash', ['-c', line], { cwd: path, input: '' });
  return existsSync(join(path, 'b'));
}

// In each line something looks like the start of a comment or a quote, or like its end, and bash
// sees it otherwise. In `cat \ #; touch b` the escaped space belongs to a word, so the `#` stands
// inside that word and the semicolon still ends the command.
test.each([
  'cat \\ #; touch b',
  'cat a\\\n#; touch b',
  "cat a \\\n# '\ntouch b #'",
  'cat a\r#; touch b',
  'cat $(true)#; touch b',
  'cat $(echo a # ) "\ntouch b # "\n)',
  'cat a \\>& touch b',
  'cat "$\\\n(touch b)"',
  'cat `echo \\`touch b\\``',
  'cat `echo "\\$(touch b)"`',
  'cat ${x/ #/}; touch b',
  `cat $$'\\'; touch b "'" " #'"`,
  `cat "\${x#'"'}"; touch b; cat "\${x#'"'}"`,
])('%j hides no command', (line) => {
  expect(touches(line)).toBe(true);
  expect(asksFor(line)).not.toEqual([]);
  // Asking for the whole line would satisfy the check above. This one wants the hidden command
  // listed by itself, where a rule about `touch` can find it.
  expect(commandsIn(line).some((command) => command.startsWith('touch b'))).toBe(true);
});

// In the second line the backslash joins the two parentheses into `((`, so bash reads arithmetic,
// where `#` starts no comment and the substitution is run.
test.each(['echo $[0 # <($(touch b)]', '(\\\n(ls # $(touch b)\n))'])(
  '%j asks as a whole: a part of it looks like a comment',
  (line) => {
    expect(touches(line)).toBe(true);
    // Less is demanded than above: the hidden command need not be listed by itself, as long as the
    // whole line is among those that ask.
    expect(asksFor(line)).toContain(line);
  },
);
