import { execFileSync, spawnSync } from 'node:child_process';
import { existsSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { createFolder } from '../testing/testAgent';
import { applySection, parsePatch } from './applyPatch';
import { alwaysPatterns, commandsIn } from './commandPatterns';
import { unifiedDiff } from './unifiedDiff';

const numbers = (count: number) => Array.from({ length: count }, (_, index) => `line ${index}`);

test.each<[string, string | undefined, string | undefined]>([
  ['a changed line', 'a\nb\nc\n', 'a\nB\nc\n'],
  [
    'two distant changes',
    numbers(40).join('\n'),
    numbers(40).join('\n').replace('line 3', 'x').replace('line 30', 'y'),
  ],
  ['two close changes', numbers(12).join('\n'), numbers(12).join('\n').replace('line 3', 'x').replace('line 8', 'y')],
  ['lines at both ends', 'b\nc\n', 'a\nb\nc\nd\n'],
  ['a new file', undefined, 'a\nb\n'],
  ['a deleted file', 'a\n', undefined],
  ['a missing line end', 'a\nb', 'a\nb\n'],
])('git applies the difference of %s', (_name, before, after) => {
  const { path } = createFolder(before === undefined ? {} : { 'f.txt': before }, { git: true });
  writeFileSync(join(path, 'change.diff'), unifiedDiff('f.txt', before, after));
  execFileSync('git', ['apply', 'change.diff'], { cwd: path });
  const read = () => execFileSync('cat', ['f.txt'], { cwd: path, encoding: 'utf8', stdio: 'pipe' });
  if (after === undefined) expect(read).toThrow();
  else expect(read()).toBe(after);
});

test('a patch changes, moves, adds and deletes files', () => {
  const sections = parsePatch(`*** Begin Patch
*** Update File: a.ts
*** Move to: b.ts
@@ function two
   return 1;
-}
+};
*** Add File: c.ts
+new
*** Delete File: d.ts
*** End Patch`);
  const code = 'function one\n  return 1;\n}\nfunction two\n  return 1;\n}\n';
  expect(sections.map((section) => [section.kind, section.path, section.moveTo])).toEqual([
    ['Update', 'a.ts', 'b.ts'],
    ['Add', 'c.ts', undefined],
    ['Delete', 'd.ts', undefined],
  ]);
  expect(applySection(sections[0]!, code)).toBe('function one\n  return 1;\n}\nfunction two\n  return 1;\n};\n');
  expect(applySection(sections[1]!, undefined)).toBe('new\n');
  expect(applySection(sections[2]!, 'old')).toBeUndefined();
  expect(() => applySection(sections[0]!, 'other\n')).toThrow('do not stand in a.ts');
});

test.each<[string, string[]]>([
  ['cat a.txt | grep "x | y" && ls; pwd', ['cat a.txt', 'grep "x | y"', 'ls', 'pwd']],
  ['make 2>&1 & tail -f log', ['make 2>&1', 'tail -f log']],
  ['echo $(rm -rf x)', ['echo $', 'rm -rf x']],
  ['echo "a `rm x` b"', ['echo a', 'rm x', 'b']],
  ["echo '$(rm x)'", ["echo '$(rm x)'"]],
  ['(cd x && tar xf y)', ['cd x', 'tar xf y']],
  ['echo "it\'s"; rm x', ['echo "it\'s"', 'rm x']],
  ["cat a # don't worry\nrm b", ['cat a # dont worry', 'rm b']],
  ["cat a $'\\'' ; rm b #'", ['cat a $', 'rm b #']],
  ['echo `ls # x`; rm b', ['echo', 'ls # x', 'rm b']],
  ['echo a#b ${#x}', ['echo a#b ${#x}']],
])('the commands of %s', (line, commands) => {
  expect(commandsIn(line)).toEqual(commands);
});

test('what stands behind a text for a command, or an open quote, hides no command', () => {
  expect(commandsIn("cat <<END\ndon't\nEND\nrm b")).toContain('rm b');
  expect(commandsIn("echo 'a\nrm b")).toContain('rm b');
});

// Bash runs `touch b` in each of these.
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
  const { path } = createFolder({});
  spawnSync('bash', ['-c', line], { cwd: path, input: '' });
  expect(existsSync(join(path, 'b'))).toBe(true);
  expect(commandsIn(line).some((command) => command.startsWith('touch b'))).toBe(true);
});

test('an everyday line is only its commands', () => {
  const line = 'npm run build \\\n  -- --mode "$MODE" ${x:-1} 2>&1 && git commit -m "Use \\`a\\`; b"';
  expect(commandsIn(line)).toEqual([line.split(' && ')[0], line.split(' && ')[1]]);
});

test.each([
  ['git push origin main', 'git push *'],
  ['ls -la', 'ls *'],
  ['git --version', 'git --version'],
  ['git config user.name Ada', 'git config user.name Ada'],
  ['conda list', 'conda list *'],
  ['mamba env list --json', 'mamba env list *'],
  ['conda -q install x', 'conda -q install x'],
  ['cat a > b', 'cat a > b'],
  ['cat "a > b" 2>&1 >/dev/null', 'cat *'],
  ['cat \\" > b \\"x', 'cat \\" > b \\"x'],
  ['cat a >&1.txt', 'cat a >&1.txt'],
  [`cat $'\\'' > b ''`, 'cat $ > b'],
  [`cat "\${x#'"'}" > b "\${x#'"'}"`, 'cat ${x#} > b ${x#}'],
  ['sudo ls', 'sudo ls'],
  ['do cat a', 'do cat a'],
  ['A=1 npm test', 'A=1 npm test'],
])('"%s" is allowed for good as "%s"', (command, pattern) => {
  expect(alwaysPatterns(command)).toEqual([pattern]);
});

test.each(['sudo cat *.log', 'cat *.txt > all'])(
  '"%s" is not allowed for good: the star would stand for any text',
  (command) => {
    expect(alwaysPatterns(command)).toEqual([]);
  },
);

test('words in the message of a commit allow nothing but themselves for good', () => {
  const commit = (message: string) => `git commit -m "$(cat <<'END'\nTidy up (a);\nrm ${message}\nEND\n)"`;
  expect(alwaysPatterns(commit('old files'))).toContain('rm old files');
  expect(alwaysPatterns(commit('*'))).toEqual([]);
});
