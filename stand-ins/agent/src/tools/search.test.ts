import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { callsOf, createFolder, startTestAgent } from '../testing/testAgent';

const PROJECT = {
  '.gitignore': '/data\n.env\nnode_modules\n',
  '.env': 'KEY=1\n',
  'data/sums.csv': 'total,5\n',
  'logs/.gitignore': '*\n!.gitignore\n',
  'logs/today.log': 'total failure\n',
  'node_modules/sums/dist/index.js': 'total()\n',
  'site/site/urls.py': 'total\n',
  'src/index.ts': 'const total = 1;\n',
  'src/app/(shop)/[...slug]/page.tsx': 'total\n',
};
const IGNORED = '(also there, but not listed: .env, data/, node_modules/, logs/today.log)';
const LISTED = [
  '.gitignore',
  'logs/.gitignore',
  'site/site/urls.py',
  'src/app/(shop)/[...slug]/page.tsx',
  'src/index.ts',
  IGNORED,
];

/** In patterns and answers `/project` stands for the folder. */
test.each<[string, Record<string, string>, string]>([
  ['grep', { pattern: 'total', path: 'src/index.ts', include: '*.js' }, 'index.ts:1: const total = 1;'],
  ['grep', { pattern: 'total', path: 'src', include: 'src/*.ts' }, 'index.ts:1: const total = 1;'],
  ['grep', { pattern: 'total', path: 'site', include: 'site/*.py' }, 'site/urls.py:1: total'],
  ['grep', { pattern: 'total', path: 'src', include: '!*.[jt]s' }, 'app/(shop)/[...slug]/page.tsx:1: total'],
  ['grep', { pattern: 'total', path: './data/' }, 'sums.csv:1: total,5'],
  ['grep', { pattern: 'total', path: 'logs' }, 'today.log:1: total failure'],
  ['grep', { pattern: 'total', path: 'node_modules/sums' }, 'dist/index.js:1: total()'],
  ['grep', { pattern: 'KEY', path: '.env' }, 'Nothing found.\n(not searched, read them instead: .env)'],
  ['grep', { pattern: 'total', path: 'scr' }, 'There is no file or folder /project/scr.'],
  ['list', { path: 'scr' }, 'There is no file or folder /project/scr.'],
  ['list', { path: 'data' }, 'sums.csv'],
  ['list', {}, LISTED.join('\n')],
  ['glob', { pattern: 'index.ts' }, '/project/src/index.ts'],
  ['glob', { pattern: './*.ts' }, 'No files found.'],
  ['glob', { pattern: '*' }, '/project/.gitignore'],
  ['glob', { pattern: `*${'/..'.repeat(20)}/etc/passwd` }, 'No files found.'],
  ['glob', { pattern: '/project/src/index.ts' }, '/project/src/index.ts'],
  ['glob', { pattern: '/project/src/*.[jt]s' }, '/project/src/index.ts'],
  ['glob', { pattern: '/**/index.ts' }, '/project/src/index.ts'],
  ['glob', { pattern: 'src/**/(shop)/[...slug]/*.tsx' }, '/project/src/app/(shop)/[...slug]/page.tsx'],
  ['glob', { pattern: '.env' }, '/project/.env'],
  ['glob', { pattern: 'node_modules/sums/**/*.js' }, '/project/node_modules/sums/dist/index.js'],
  ['glob', { pattern: 'scr/*.ts' }, 'No files found.'],
])('%s %j answers %j', async (tool, input, answer) => {
  const agent = await startTestAgent({ files: PROJECT, git: true });
  const { path } = agent.folder;
  const inFolder = (text: string) => text.replaceAll('/project', path);
  const [call] = await callsOf(agent, await agent.say(`!tool ${tool} ${inFolder(JSON.stringify(input))}`));
  expect(call).toMatchObject({ [call?.status === 'error' ? 'error' : 'output']: inFolder(answer) });
});

test('a search that ends early names no number of what else there is', async () => {
  const agent = await startTestAgent({ files: { 'a.txt': 'hit\n'.repeat(150), 'b.txt': 'hit\n'.repeat(150) } });
  const [call] = await callsOf(agent, await agent.say('!tool grep {"pattern":"hit"}'));
  expect(call).toMatchObject({ output: expect.stringMatching(/b\.txt:50: hit\n… and more$/) });
});

test('a search finds umlauts in every encoding, and lines from Windows by their ends', async () => {
  const agent = await startTestAgent();
  const lines = ['\uFEFFGrün = 1;\r\n', Buffer.from('Gr\xFCn \x80;\r\n', 'latin1'), 'grün;\n'];
  writeFileSync(join(agent.folder.path, 'colours.txt'), Buffer.concat(lines.map((line) => Buffer.from(line))));
  const calls = await callsOf(agent, await agent.say('!tool grep {"pattern":"^Grün.*;$"}'));
  expect(calls).toMatchObject([{ output: 'colours.txt:1: Grün = 1;\ncolours.txt:2: Grün €;' }]);
  const [files] = await callsOf(agent, await agent.say('!tool grep {"pattern":"\\\\r$"}'));
  expect(files).toMatchObject({ output: expect.stringMatching(/^colours\.txt:1: .*\s+colours\.txt:2: .*\r$/) });
});

test('who may look into another folder may do so with every pattern', async () => {
  const { path } = createFolder({ 'src/index.ts': '' });
  const config = { permission: { external_directory: { '*': 'deny', [path]: 'allow' } } } as const;
  const agent = await startTestAgent({ config });
  const input = JSON.stringify({ path, pattern: 'src/*.ts' });
  expect(await callsOf(agent, await agent.say(`!tool glob ${input}`))).toMatchObject([
    { output: join(path, 'src/index.ts') },
  ]);
});
