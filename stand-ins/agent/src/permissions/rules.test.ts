import { expect, test } from 'vitest';
import { asAdded, decide, isHidden, rulesOfConfig } from './rules';

const reviewFirst = rulesOfConfig({
  read: { '*': 'allow', '*.env': 'ask', '*.env.*': 'ask', '*.env.example': 'allow' },
  edit: 'ask',
  bash: { '*': 'ask', 'cat *': 'allow', 'pwd *': 'allow', '*>*': 'ask' },
});

test.each([
  ['edit', 'a.ts', 'ask'],
  ['bash', 'rm x', 'ask'],
  ['bash', 'cat x', 'allow'],
  ['bash', 'cat x > y', 'ask'],
  ['bash', 'pwd', 'allow'],
  ['bash', 'pwdx', 'ask'],
  ['read', 'config/.env', 'ask'],
  ['read', 'config/.Env', 'ask'],
  ['read', '.env.example', 'allow'],
  ['webfetch', 'https://example.com', 'allow'],
  ['external_directory', '/etc/hosts', 'ask'],
])('%s of %s: %s', (permission, pattern, action) => {
  expect(decide(reviewFirst, permission, pattern)).toBe(action);
});

const programs = ['less', 'rg', 'uniq', 'find', 'sort', 'git log', 'git commit', 'git grep', 'git stash', 'git rebase'];
const allowed = Object.fromEntries(programs.map((program) => [`${program} *`, 'allow' as const]));
const looking = rulesOfConfig({ bash: { '*': 'ask', ...allowed } });

test.each([
  ['less a.txt', 'allow'],
  ['less --lesskey-src=a.txt b.txt', 'ask'],
  ['less *', 'ask'],
  ['rg "a.*{b}" src/*.ts', 'allow'],
  ['rg --pre sh a', 'ask'],
  ["rg --p're' sh a", 'ask'],
  ['rg --{p,q}re=sh a', 'ask'],
  ['uniq -c a.txt', 'allow'],
  ['rg "--p$x""re" sh a', 'ask'],
  ['less ""*', 'ask'],
  ['uniq a.txt b.txt', 'ask'],
  ['uniq - -c b.txt', 'ask'],
  ['find . -name "*.ts" -type f', 'allow'],
  ['find . -execdir sh a', 'ask'],
  ['sort -k 2 a', 'allow'],
  ['sort -uo a b', 'ask'],
  ['git log --oneline -5 HEAD@{1}', 'allow'],
  ['git log --output=a', 'ask'],
  ["git log --o''utp=a", 'ask'],
  ["git log $'\\x2d-output=a'", 'ask'],
  ['git log "${x:---output=a}"', 'ask'],
  ['git log {--output=a,-1}', 'ask'],
  ['git commit -m "Tell of --output and {a,b}" -- *.ts', 'allow'],
  ['git grep -nOsh a', 'ask'],
  ['git rebase -ix sh main', 'ask'],
])('who lets a program look lets it do no more: %s: %s', (command, action) => {
  expect(decide(looking, 'bash', command)).toBe(action);
  expect(decide(rulesOfConfig('allow'), 'bash', command)).toBe('allow');
});

test.each([
  ['bash', 'rm x', 'ask'],
  ['notebooks_execute', '*', 'ask'],
  ['edit', 'a.ts', 'allow'],
  ['read', 'a.ts', 'allow'],
])('without any rule, %s of %s: %s', (permission, pattern, action) => {
  expect(decide([], permission, pattern)).toBe(action);
});

test('stars stand for any text in the name of a permission too, and the last rule wins', () => {
  const rules = [...rulesOfConfig({ 'bash*': { 'tar *': 'ask' } }), ...rulesOfConfig({ zudovuz_x: 'deny' })];
  expect(decide(rules, 'bash', 'tar xf a')).toBe('ask');
  expect([isHidden(rules, 'zudovuz_x'), isHidden(rules, 'bash')]).toEqual([true, false]);
  const onlyAnswer = [...rulesOfConfig('deny'), ...rulesOfConfig({ StructuredOutput: 'allow' })];
  expect([isHidden(onlyAnswer, 'read'), isHidden(onlyAnswer, 'StructuredOutput')]).toEqual([true, false]);
});

test.each([
  ['deny', 'conda remove numpy', 'deny'],
  [{ 'conda *': 'deny' }, 'conda remove numpy', 'deny'],
  [{ '*': 'deny', 'conda *': 'allow' }, 'conda remove numpy', 'ask'],
  [{ 'tar *': 'deny' }, 'conda remove numpy', 'ask'],
  ['allow', 'conda remove numpy', 'ask'],
] as const)(
  'what somebody says of commands, %j, and the program asks about conda: "%s" is "%s"',
  (bash, command, action) => {
    const rules = [...rulesOfConfig({ bash }), ...asAdded(rulesOfConfig({ bash: { '*conda remove*': 'ask' } }))];
    expect(decide(rules, 'bash', command)).toBe(action);
    expect(isHidden(rules, 'bash')).toBe(bash === 'deny');
  },
);
