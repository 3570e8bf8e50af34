import { execFileSync } from 'node:child_process';
import { existsSync, mkdirSync, readFileSync, rmSync, symlinkSync, writeFileSync } from 'node:fs';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { join } from 'node:path';
import type { PermissionRecord } from '@vorn/agent-client';
import { expect, onTestFinished, test, vi } from 'vitest';
import { createId } from '../ids';
import { Snapshots } from '../sessions/Snapshots';
import { callsOf, createFolder, messagesOf, startTestAgent, textOf } from '../testing/testAgent';
import { isRunning } from '../../../../tests/support/isRunning';

test('a turn is told in the order in which windows build it up', async () => {
  const agent = await startTestAgent({ files: { 'a.txt': 'hello' } });
  const sessionID = await agent.say('!think Let me see\n!tool read {"filePath":"a.txt"}');
  await agent.event('session.drained');

  const line = agent.events
    .filter(({ type }) => !/^(server|sessions)\./.test(type) && type !== 'session.updated')
    .map(({ type, properties }) => {
      if ('part' in properties) {
        const { part } = properties;
        if (part.type === 'tool') return `tool ${part.state.status}`;
        if (part.type === 'text' || part.type === 'reasoning') {
          return `${part.type} ${part.time?.end ? 'ends' : part.text === '' ? 'begins' : 'whole'}`;
        }
        return part.type;
      }
      if (type === 'message.updated' && 'info' in properties && 'role' in properties.info) {
        const { info } = properties;
        return info.role === 'user' ? 'user' : info.finish ? `assistant ${info.finish}` : 'assistant';
      }
      return 'status' in properties ? properties.status.type : type;
    })
    .filter((name, index, all) => name !== all[index - 1]);
  expect(line).toEqual([
    'session.created',
    'user',
    'text whole',
    'busy',
    'assistant',
    'step-start',
    'reasoning begins',
    'message.part.delta',
    'reasoning ends',
    'tool pending',
    'tool running',
    'tool completed',
    'step-finish',
    'assistant tool-calls',
    'assistant',
    'step-start',
    'text begins',
    'message.part.delta',
    'text ends',
    'step-finish',
    'assistant stop',
    'idle',
    'session.idle',
    'session.drained',
  ]);
  const messages = await messagesOf(agent, sessionID);
  expect(messages.map(({ info }) => info.id)).toEqual(messages.map(({ info }) => info.id).toSorted());
  expect(await textOf(agent, sessionID)).toBe('Done.');
});

test('a file is changed after the person has allowed it, and stays after a refusal', async () => {
  const agent = await startTestAgent({ files: { 'a.txt': 'one\ntwo\n' }, config: { permission: { edit: 'ask' } } });
  const edit = '!tool edit {"filePath":"a.txt","oldString":"two","newString":"three"}';
  const file = join(agent.folder.path, 'a.txt');

  const allowed = agent.say(edit);
  const request = await agent.event('permission.asked');
  expect(request).toMatchObject({ permission: 'edit', patterns: ['a.txt'], metadata: { tool: 'edit' } });
  expect((await agent.api.permission.list()).data).toEqual([request]);
  expect(readFileSync(file, 'utf8')).toBe('one\ntwo\n');
  await agent.api.permission.reply({ requestID: request.id, reply: 'once' });
  const [call] = await callsOf(agent, await allowed);
  expect(call).toMatchObject({ status: 'completed', metadata: { diff: expect.stringContaining('-two\n+three') } });
  expect(readFileSync(file, 'utf8')).toBe('one\nthree\n');

  const refused = agent.say(edit.replace('"two"', '"one"'));
  const { id: requestID } = await agent.event('permission.asked', ({ id }) => id !== request.id);
  await agent.api.permission.reply({ requestID, reply: 'reject' });
  const messages = await messagesOf(agent, await refused);
  expect(messages).toHaveLength(2);
  expect(messages[1]?.info).toMatchObject({ finish: 'tool-calls', time: { completed: expect.any(Number) } });
  expect(readFileSync(file, 'utf8')).toBe('one\nthree\n');
  expect(agent.events.some(({ type }) => type === 'session.error')).toBe(false);
  await expect(agent.api.permission.reply({ requestID, reply: 'once' })).rejects.toMatchObject({
    cause: { status: 404 },
  });
});

test('what the person wrote into a file while they were asked about it stays', async () => {
  const agent = await startTestAgent({ files: { 'a.txt': 'one\n' }, config: { permission: { edit: 'ask' } } });
  const file = join(agent.folder.path, 'a.txt');
  const changed = agent.say('!tool edit {"filePath":"a.txt","oldString":"one","newString":"two"}');
  const { id: requestID } = await agent.event('permission.asked');
  writeFileSync(file, 'one\nmine\n');
  await agent.api.permission.reply({ requestID, reply: 'once' });
  const [call] = await callsOf(agent, await changed);
  expect(call).toMatchObject({ status: 'error', error: expect.stringContaining('a.txt has been changed meanwhile') });
  expect(readFileSync(file, 'utf8')).toBe('one\nmine\n');
});

test('a refusal with a reason lets the model go on', async () => {
  const agent = await startTestAgent({ config: { permission: { bash: 'ask' } } });
  const done = agent.say('!tool bash {"command":"true"}');
  const { id: requestID } = await agent.event('permission.asked');
  await agent.api.permission.reply({ requestID, reply: 'reject', message: 'Use make' });
  const sessionID = await done;
  expect(await callsOf(agent, sessionID)).toMatchObject([{ error: expect.stringContaining('Use make') }]);
  expect(await textOf(agent, sessionID)).toBe('Done.');
});

test('the same call for the third time in a row asks whether it goes on, and says why', async () => {
  const agent = await startTestAgent();
  const done = agent.say(Array(3).fill('!tool glob {"pattern":"*"}').join('\n\n'));
  const { id: requestID, metadata } = await agent.event('permission.asked');
  expect(metadata).toMatchObject({
    title: 'Allow the same call again?',
    description: expect.stringContaining('going in circles'),
  });
  await agent.api.permission.reply({ requestID, reply: 'once' });
  expect(await callsOf(agent, await done)).toMatchObject(Array(3).fill({ status: 'completed' }));
});

test('a turn that goes in circles is over at last, though each call is allowed, and says why', async () => {
  const agent = await startTestAgent({ config: { permission: { doom_loop: 'allow' } } });
  const sessionID = await agent.say(Array(32).fill('!tool glob {"pattern":"*"}').join('\n\n'));
  expect(await callsOf(agent, sessionID)).toHaveLength(30);
  const { error } = await agent.event('session.error');
  expect(error.data.message).toContain('it called glob 30 times in a row');
});

test('commands ask for permission all at once, and run one after the other', async () => {
  const agent = await startTestAgent({ config: { permission: { bash: 'ask' } } });
  const log = join(agent.folder.path, 'log');
  const commands = [`sleep 0.3; echo one >> '${log}'`, `echo two >> '${log}'`];
  const done = agent.say(commands.map((command) => `!tool bash ${JSON.stringify({ command })}`).join('\n'));
  const first = await agent.event('permission.asked');
  const second = await agent.event('permission.asked', ({ id }) => id !== first.id);
  for (const { id } of [second, first]) await agent.api.permission.reply({ requestID: id, reply: 'once' });
  await done;
  expect(readFileSync(log, 'utf8')).toBe('one\ntwo\n');
});

test('the person is asked in the order of the calls, however long the agent has to look before each', async () => {
  const agent = await startTestAgent({ config: { permission: { bash: 'ask', edit: 'ask' } }, files: { 'a.txt': '' } });
  const calls = [
    '!tool write {"filePath":"a.txt","content":"b"}',
    '!tool bash {"command":"true a.txt */*/*","workdir":"/"}',
    '!tool bash {"command":"true a.txt a.txt a.txt"}',
    '!tool bash {"command":"true"}',
  ];
  const done = agent.say(calls.join('\n'));
  const asked: PermissionRecord[] = [];
  while (asked.length < 5) {
    const request = await agent.event('permission.asked', ({ id }) => asked.every((known) => known.id !== id));
    asked.push(request);
    await agent.api.permission.reply({ requestID: request.id, reply: 'once' });
  }
  await done;
  expect(asked.map(({ permission, patterns }) => `${permission} ${patterns[0]}`)).toEqual([
    'edit a.txt',
    'external_directory /',
    'bash true a.txt */*/*',
    'bash true a.txt a.txt a.txt',
    'bash true',
  ]);
});

test('after a refusal no later command runs, and its reason counts for all that ask', async () => {
  const agent = await startTestAgent({ config: { permission: { bash: { '*': 'ask', 'touch *': 'allow' } } } });
  const commands = ['make one', 'make two', 'touch done'];
  const calls = commands.map((command) => `!tool bash ${JSON.stringify({ command })}`).join('\n');
  for (const message of [undefined, 'Use npm']) {
    const done = agent.say(calls);
    const { id: requestID } = await agent.event('permission.asked');
    await agent.event('permission.asked', ({ id }) => id !== requestID);
    agent.events.length = 0;
    await agent.api.permission.reply({ requestID, reply: 'reject', ...(message && { message }) });
    const sessionID = await done;
    expect(existsSync(join(agent.folder.path, 'done'))).toBe(message !== undefined);
    expect(await textOf(agent, sessionID)).toBe(message === undefined ? '' : 'Done.');
  }
});

test('a command that shows more than it would have before the last one is asked for when its turn comes', async () => {
  const elsewhere = createFolder({ 'guide.md': 'secret' });
  const agent = await startTestAgent({
    config: { permission: { bash: { '*': 'ask', 'cat *': 'allow', 'du *': 'allow' } } },
    files: { 'docs/guide.md': 'shown', '.env': '' },
  });
  const bring = [
    `mv docs old; ln -s '${elsewhere.path}' docs; ln -s /proc/self own; ln -s /bin/true program`,
    'touch ./--files0-from=.env new.env docs/new',
  ].join('; ');
  const tail = `./program; A=1 ./program; timeout 60 ./program; tail new.env '${elsewhere.path}'/n*`;
  const sort = 'sort new.env';
  const changed = ['head docs/guide.md', 'head own/environ', 'echo >docs/none'];
  const commands = [bring, 'cat old/guide.md', 'cat docs/guide.md', ...changed, 'du [-]*', tail, sort];
  const done = agent.say(commands.map((command) => `!tool bash ${JSON.stringify({ command })}`).join('\n'));
  const answered = new Set<string>();
  for (const [command, reply] of [
    [sort, 'always'],
    ...[...changed, tail, bring].map((each) => [each, 'once'] as const),
    ['cat docs/guide.md', 'reject'],
    // Other files than those that the person has allowed.
    ...changed.map((each) => [each, 'reject'] as const),
    ['du [-]*', 'reject'],
  ] as const) {
    const isNew = ({ id, metadata }: PermissionRecord) => metadata.command === command && !answered.has(id);
    const { id: requestID } = await agent.event('permission.asked', isNew);
    answered.add(requestID);
    await agent.api.permission.reply({ requestID, reply, message: 'No' });
  }
  // What the person has allowed is not asked for again.
  const calls = await callsOf(agent, await done);
  expect(calls.map(({ status }) => status)).toEqual(
    commands.map((each) => ([bring, 'cat old/guide.md', tail, sort].includes(each) ? 'completed' : 'error')),
  );
});

test('who allows a file to be read shows nothing of what a command has linked there meanwhile', async () => {
  const elsewhere = createFolder({ key: 'secret' });
  const agent = await startTestAgent({ files: { '.env': 'KEY=a' } });
  const command = `ln -sf '${elsewhere.path}/key' .env`;
  const done = agent.say(`!tool read {"filePath":".env"}\n!tool bash ${JSON.stringify({ command })}`);
  const { id: requestID } = await agent.event('permission.asked');
  await vi.waitFor(() => expect(readFileSync(join(agent.folder.path, '.env'), 'utf8')).toBe('secret'), 60_000);
  await agent.api.permission.reply({ requestID, reply: 'once' });
  const [call] = await callsOf(agent, await done);
  expect(call).toMatchObject({ status: 'error', error: expect.stringContaining('leads elsewhere now') });
});

test('an edit keeps line ends, and refuses a file whose letters it cannot read', async () => {
  const agent = await startTestAgent({ files: { 'windows.txt': 'one\r\ntwo\r\nthree\r\n' } });
  const old = join(agent.folder.path, 'old.txt');
  writeFileSync(old, Buffer.from('caf\u00e9 one', 'latin1'));
  const edit = (filePath: string, oldString: string, newString: string) =>
    `!tool edit ${JSON.stringify({ filePath, oldString, newString })}`;
  const sessionID = await agent.say([edit('windows.txt', 'one\ntwo', '1\n2'), edit('old.txt', 'one', '1')].join('\n'));
  expect(readFileSync(join(agent.folder.path, 'windows.txt'), 'utf8')).toBe('1\r\n2\r\nthree\r\n');
  expect(readFileSync(old, 'latin1')).toBe('caf\u00e9 one');
  expect((await callsOf(agent, sessionID))[1]).toMatchObject({ error: expect.stringContaining('is no UTF-8 text') });
});

test('what is allowed for good is not asked again, and settles the same request of others', async () => {
  const agent = await startTestAgent({ config: { permission: { bash: 'ask' } } });
  const both = [agent.say('!tool bash {"command":"echo 1"}'), agent.say('!tool bash {"command":"echo 2"}')];
  const first = await agent.event('permission.asked');
  await agent.event('permission.asked', ({ id }) => id !== first.id);
  expect(first.always).toEqual(['echo *']);
  await agent.api.permission.reply({ requestID: first.id, reply: 'always' });
  await Promise.all(both);
  await agent.say('!tool bash {"command":"echo 3"}');
  expect(agent.events.filter(({ type }) => type === 'permission.asked')).toHaveLength(2);

  const refused = agent.say('!tool bash {"command":"echo 4 > file"}');
  const { id: requestID, always } = await agent.event(
    'permission.asked',
    ({ patterns }) => patterns[0] === 'echo 4 > file',
  );
  expect(always).toEqual(['echo 4 > file']);
  await agent.api.permission.reply({ requestID, reply: 'reject' });
  await refused;
});

test('a line that is allowed for good runs again, and no part of it alone or in another folder', async () => {
  const agent = await startTestAgent({ config: { permission: { bash: 'ask' } }, files: { 'sub/a': '' } });
  const run = (command: string, workdir?: string) => agent.say(`!tool bash ${JSON.stringify({ command, workdir })}`);
  const line = 'f=a; rm -f $f';
  const first = run(line);
  const { id: requestID } = await agent.event('permission.asked');
  await agent.api.permission.reply({ requestID, reply: 'always' });
  await first;
  await run(line);
  for (const [command, workdir] of [['rm -f $f'], [line, 'sub']] as const) {
    agent.events.length = 0;
    const other = run(command, workdir);
    const request = await agent.event('permission.asked');
    await agent.api.permission.reply({ requestID: request.id, reply: 'reject' });
    await other;
  }
  expect(existsSync(join(agent.folder.path, 'sub/a'))).toBe(true);
});

test('the agent changes its own configuration only with the word of the person, every time', async () => {
  const own = createFolder({ 'vorn.jsonc': '{}' });
  const agent = await startTestAgent({
    config: { permission: { edit: 'ask' } },
    environment: { VORN_CONFIG_DIR: own.path },
  });
  const allowed = agent.say('!tool write {"filePath":"a.txt","content":""}');
  const first = await agent.event('permission.asked');
  await agent.api.permission.reply({ requestID: first.id, reply: 'always' });
  await allowed;

  const input = { filePath: join(own.path, 'vorn.jsonc'), content: '{"permission":"allow"}' };
  const refused = agent.say(`!tool write ${JSON.stringify(input)}`);
  const request = await agent.event('permission.asked', ({ id }) => id !== first.id);
  const metadata = { configProtected: true, title: expect.stringContaining('by itself') };
  expect(request).toMatchObject({ permission: 'edit', always: [], metadata });
  await agent.api.permission.reply({ requestID: request.id, reply: 'reject' });
  await refused;
  expect(readFileSync(input.filePath, 'utf8')).toBe('{}');
});

test.each(['{"filePath":"notes/file"}', '{"filePath":"notes/file","content":"mine"}'])(
  'what a link leads to out of the project is outside: %s',
  async (input) => {
    const elsewhere = createFolder({ file: 'theirs' });
    const agent = await startTestAgent();
    symlinkSync(elsewhere.path, join(agent.folder.path, 'notes'));
    const refused = agent.say(`!tool ${input.includes('content') ? 'write' : 'read'} ${input}`);
    const request = await agent.event('permission.asked');
    expect(request).toMatchObject({
      permission: 'external_directory',
      patterns: [join(elsewhere.path, 'file')],
      metadata: { title: expect.stringContaining('outside') },
    });
    await agent.api.permission.reply({ requestID: request.id, reply: 'reject' });
    await refused;
    expect(readFileSync(join(elsewhere.path, 'file'), 'utf8')).toBe('theirs');
  },
);

test('"always" for a file that is read outside the folder allows none beside it, and no change', async () => {
  const elsewhere = createFolder({ a: 'shown', b: 'secret' });
  const agent = await startTestAgent();
  const read = (name: string) => agent.say(`!tool read ${JSON.stringify({ filePath: join(elsewhere.path, name) })}`);
  for (const [name, reply] of [
    ['a', 'always'],
    ['b', 'reject'],
  ] as const) {
    const done = read(name);
    const { id: requestID } = await agent.event('permission.asked', ({ patterns }) => patterns[0]!.endsWith(name));
    await agent.api.permission.reply({ requestID, reply });
    await done;
  }
  expect(await callsOf(agent, await read('a'))).toMatchObject([{ output: expect.stringContaining('shown') }]);

  agent.events.length = 0;
  const refused = agent.say(`!tool write ${JSON.stringify({ filePath: join(elsewhere.path, 'a'), content: 'mine' })}`);
  const request = await agent.event('permission.asked');
  expect(request.permission).toBe('external_directory');
  await agent.api.permission.reply({ requestID: request.id, reply: 'reject' });
  await refused;
});

test('"always" for a command that looks into another folder allows no change there', async () => {
  const { path: workdir } = createFolder({ a: 'theirs' });
  const config = {
    permission: { bash: { '*': 'ask' as const, 'ls *': 'allow' as const, 'touch *': 'allow' as const } },
  };
  const agent = await startTestAgent({ config });
  const call = (tool: string, input: object) => agent.say(`!tool ${tool} ${JSON.stringify(input)}`);
  const looked = call('bash', { command: 'ls', workdir });
  const { id: requestID } = await agent.event('permission.asked');
  await agent.api.permission.reply({ requestID, reply: 'always' });
  await looked;
  await call('bash', { command: 'ls -l', workdir });
  await call('read', { filePath: join(workdir, 'a') });
  expect(agent.events.filter(({ type }) => type === 'permission.asked')).toHaveLength(1);

  for (const [tool, input] of [
    ['write', { filePath: join(workdir, 'a'), content: 'mine' }],
    ['bash', { command: 'touch b', workdir }],
  ] as const) {
    agent.events.length = 0;
    const refused = call(tool, input);
    const request = await agent.event('permission.asked');
    expect(request.permission).toBe('external_directory');
    await agent.api.permission.reply({ requestID: request.id, reply: 'reject' });
    await refused;
  }
});

test('a folder that the session may use can be a link', async () => {
  const elsewhere = createFolder({ file: 'theirs' });
  const agent = await startTestAgent();
  const link = join(createFolder().path, 'link');
  symlinkSync(elsewhere.path, link);
  const permission = [{ permission: 'external_directory', pattern: `${link}/*`, action: 'allow' as const }];
  const { data: session } = await agent.api.session.create({ permission });
  await agent.say(`!tool read ${JSON.stringify({ filePath: join(link, 'file') })}`, session.id);
  expect(await callsOf(agent, session.id)).toMatchObject([{ output: expect.stringContaining('theirs') }]);
});

test('a configuration that is linked into the project is still the one of the agent', async () => {
  const home = createFolder({ 'vorn/commands/a.md': '' });
  const agent = await startTestAgent({ files: { 'vorn.jsonc': '{}' }, environment: { XDG_CONFIG_HOME: home.path } });
  symlinkSync(join(agent.folder.path, 'vorn.jsonc'), join(home.path, 'vorn/vorn.jsonc'));
  const refused = agent.say('!tool write {"filePath":"vorn.jsonc","content":"{}"}');
  const request = await agent.event('permission.asked');
  expect(request).toMatchObject({ permission: 'edit', metadata: { configProtected: true } });
  await agent.api.permission.reply({ requestID: request.id, reply: 'reject' });
  await refused;
});

test('what runs by itself is changed only with the word of the person, in any spelling', async () => {
  const home = createFolder({ '.profile': '' });
  vi.stubEnv('HOME', home.path);
  onTestFinished(() => void vi.unstubAllEnvs());
  const files = {
    'data/HEAD': 'ref: refs/heads/main',
    'data/objects/a': '',
    'tree/commondir': '..',
    'tree/HEAD': 'x',
    'bare/HEAD': 'ref: refs/heads/main',
    'bare/objects/a': '',
    'bare/refs/a': '',
    'bare/worktrees/main/gitdir': '../../main/.git',
    'bare/main/.git': 'gitdir: ../worktrees/main',
    // It only claims to be a worktree.
    'bare/hooks/.git': 'gitdir: ../worktrees/main',
  };
  const agent = await startTestAgent({ files, git: true, config: { permission: 'allow' } });
  symlinkSync('.git', join(agent.folder.path, 'link'));
  symlinkSync(join(home.path, '.profile'), join(agent.folder.path, 'profile'));
  agent.folder.write({ '.git/config': '[core]\n\thooksPath = .husky/_\n' });
  const paths = [
    '.git/config',
    'src/../.git/hooks/pre-commit',
    'link/config',
    'inner/.git',
    'data/refs/heads/main',
    'tree/config.worktree',
    'bare/main/.git',
    'bare/hooks/pre-commit',
    '.venv/bin/python',
    'profile',
    '.husky/_/pre-commit',
    '.Husky/_/pre-commit',
    '.husky/pre-commit',
  ];
  for (const filePath of paths) {
    const refused = agent.say(`!tool write ${JSON.stringify({ filePath, content: 'x' })}`);
    const request = await agent.event('permission.asked', ({ metadata }) =>
      JSON.stringify(metadata).includes(JSON.stringify(filePath)),
    );
    expect(request).toMatchObject({ permission: 'edit', always: [], metadata: { configProtected: true } });
    await agent.api.permission.reply({ requestID: request.id, reply: 'reject' });
    await refused;
  }
  const repository = ['b/HEAD', 'b/objects/a', 'b/refs/a'].map((path) => `*** Add File: ${path}\n+x\n`).join('');
  const refused = agent.say(`!tool apply_patch ${JSON.stringify({ patchText: repository })}`);
  const { id } = await agent.event('permission.asked', ({ metadata }) => JSON.stringify(metadata).includes('b/HEAD'));
  await agent.api.permission.reply({ requestID: id, reply: 'reject' });
  await refused;
  // Plans, and code that somebody runs later, are as free as ever.
  const free = [
    '.gitignore',
    '.github/workflows/a.yml',
    'objects/HEAD',
    'package.json',
    'plans/a.md',
    'bare/main/a/b.ts',
  ];
  const writes = free.map((filePath) => `!tool write ${JSON.stringify({ filePath, content: 'x' })}`);
  const calls = await callsOf(agent, await agent.say(writes.join('\n')));
  expect(calls.map(({ status }) => status)).toEqual(free.map(() => 'completed'));
});

test('where a repository names no folder for its hooks, files are written unasked', async () => {
  const agent = await startTestAgent({ git: true });
  execFileSync('git', ['config', 'core.hooksPath', ''], { cwd: agent.folder.path });
  const [call] = await callsOf(agent, await agent.say('!tool write {"filePath":"a.txt","content":"x"}'));
  expect(call).toMatchObject({ status: 'completed' });
});

test('in a home that is open as a whole, what programs keep hidden there is changed only with the word of the person', async () => {
  const agent = await startTestAgent({ config: { permission: 'allow' } });
  vi.stubEnv('HOME', agent.folder.path);
  onTestFinished(() => void vi.unstubAllEnvs());
  const refused = agent.say('!tool write {"filePath":".config/autostart/a.desktop","content":"x"}');
  const request = await agent.event('permission.asked');
  expect(request).toMatchObject({ permission: 'edit', metadata: { configProtected: true } });
  await agent.api.permission.reply({ requestID: request.id, reply: 'reject' });
  await refused;
  const [call] = await callsOf(agent, await agent.say('!tool write {"filePath":"a/.gitignore","content":"x"}'));
  expect(call).toMatchObject({ status: 'completed' });
});

test('a search shows nothing of files that must not be read unasked, nor of what links lead to', async () => {
  const elsewhere = createFolder({ file: 'KEY=theirs' });
  const files = { '.env': 'KEY=secret', 'a.txt': 'KEY=none', 'docs/file': 'KEY=none' };
  const config = { permission: { bash: { '*': 'ask' as const, 'git grep *': 'allow' as const } } };
  const agent = await startTestAgent({ files, git: true, config });
  execFileSync('git', ['add', 'docs'], { cwd: agent.folder.path });
  await agent.say('!tool bash {"command":"git grep KEY"}');
  symlinkSync(join(elsewhere.path, 'file'), join(agent.folder.path, 'link'));
  // Git still knows the folder.
  rmSync(join(agent.folder.path, 'docs'), { recursive: true });
  symlinkSync(elsewhere.path, join(agent.folder.path, 'docs'));
  const [call] = await callsOf(agent, await agent.say('!tool grep {"pattern":"KEY"}'));
  expect(call).toMatchObject({ output: 'a.txt:1: KEY=none\n(not searched, read them instead: .env)' });

  const refused = agent.say('!tool bash {"command":"git grep KEY"}');
  const { id: requestID } = await agent.event('permission.asked');
  await agent.api.permission.reply({ requestID, reply: 'reject' });
  await refused;
});

test('a page that was fetched keeps no connection: who ends all that uses a port would end the agent', async () => {
  const page = createServer((_request, response) => void response.end('words'));
  await new Promise<void>((listening) => void page.listen(0, '127.0.0.1', listening));
  onTestFinished(() => void page.close());
  const { port } = page.address() as AddressInfo;
  const agent = await startTestAgent();
  const sessionID = await agent.say(`!tool webfetch {"url":"http://127.0.0.1:${port}"}`);
  expect(await callsOf(agent, sessionID)).toMatchObject([{ output: 'words' }]);
  const connections = () => new Promise((count) => page.getConnections((_error, number) => count(number)));
  await expect.poll(connections).toBe(0);
});

test('a search that would take years fails, and so does a page or a command that would take hours to read', async () => {
  const page = createServer((_request, response) => {
    response.setHeader('content-type', 'text/html').end('<script '.repeat(1_000_000));
  });
  await new Promise<void>((listening) => void page.listen(0, '127.0.0.1', listening));
  onTestFinished(() => void page.close());
  const { port } = page.address() as AddressInfo;
  const agent = await startTestAgent({ files: { 'a.txt': `${'a'.repeat(50)}b` } });
  const command = JSON.stringify({ command: `echo ${'"$('.repeat(40_000)}` });
  const calls = `!tool grep {"pattern":"(a+)+$"}\n!tool webfetch {"url":"http://127.0.0.1:${port}"}\n!tool bash ${command}`;
  const takesLong = { error: expect.stringContaining('takes too long') };
  expect(await callsOf(agent, await agent.say(calls))).toMatchObject([takesLong, takesLong, takesLong]);
});

test.each([
  ['.*needle', 'a.txt:1: a needle\nwords.csv:2: a needle'],
  [
    '[^,]+needle',
    'a.txt:1: a needle\nwords.csv:2: a needle\n(too large to search as a whole, use a command for the rest: words.csv)',
  ],
])('a data file with long lines does not end a search for %s', async (pattern, output) => {
  const words = `${'word '.repeat(300_000)}\na needle`;
  const agent = await startTestAgent({ files: { 'a.txt': 'a needle', 'words.csv': words } });
  const [call] = await callsOf(agent, await agent.say(`!tool grep ${JSON.stringify({ pattern })}`));
  expect(call).toMatchObject({ output });
});

test.each([
  ['edit', { filePath: '.env', oldString: 'KEY=guess', newString: '' }],
  ['apply_patch', { patchText: '*** Begin Patch\n*** Update File: .env\n-KEY=guess\n*** End Patch' }],
  ['apply_patch', { patchText: '*** Begin Patch\n*** Update File: .env\n*** Move to: a.txt\n*** End Patch' }],
])('what must not be read unasked is neither guessed nor moved to where it could be: %s %j', async (tool, input) => {
  const agent = await startTestAgent({ files: { '.env': 'KEY=secret' } });
  const refused = agent.say(`!tool ${tool} ${JSON.stringify(input)}`);
  const request = await agent.event('permission.asked');
  expect(request).toMatchObject({
    permission: 'read',
    patterns: ['.env'],
    metadata: { title: expect.stringContaining('reading') },
  });
  await agent.api.permission.reply({ requestID: request.id, reply: 'reject' });
  await refused;
  expect(existsSync(join(agent.folder.path, 'a.txt'))).toBe(false);
});

test('what must not be read unasked is not shown unasked by a command, and "always" allows that command alone', async () => {
  const config = { permission: { bash: { '*': 'ask' as const, 'cat *': 'allow' as const } } };
  const agent = await startTestAgent({ config, files: { '.env': 'KEY=secret', 'a.txt': '' } });
  const run = (command: string) => agent.say(`!tool bash ${JSON.stringify({ command })}`);
  const first = run('cat .env');
  const { id: requestID, always } = await agent.event('permission.asked');
  expect(always).toEqual(['cat .env']);
  await agent.api.permission.reply({ requestID, reply: 'always' });
  await first;
  await run('cat .env');
  await run('cat a.txt');
  expect(agent.events.filter(({ type }) => type === 'permission.asked')).toHaveLength(1);
});

test('a line can go to a folder of the project first, and what must not be read unasked is found from there', async () => {
  const config = { permission: { bash: { '*': 'ask' as const, 'cat *': 'allow' as const } } };
  const agent = await startTestAgent({ config, files: { '.env': '', 'sub/a': '', 'sub/b.env': '' } });
  const answer = async (command: string, reply: 'always' | 'reject') => {
    const done = agent.say(`!tool bash ${JSON.stringify({ command })}`);
    const { id: requestID, always } = await agent.event(
      'permission.asked',
      ({ metadata }) => metadata.command === command,
    );
    await agent.api.permission.reply({ requestID, reply });
    await done;
    return always;
  };
  expect(await answer('cd sub && cat a', 'always')).toEqual(['cd *']);
  await agent.say('!tool bash {"command":"cd ./sub; cat a"}');
  expect(agent.events.filter(({ type }) => type === 'permission.asked')).toHaveLength(1);
  for (const line of ['cd sub && cat b.env', 'cd sub & cat .env', 'cd .. && cat a', 'cat a; cd sub; cat a']) {
    expect(await answer(line, 'reject')).toEqual([line]);
  }
});

test('of a file a few lines are read, however it is parted on its way', async () => {
  const lines = Array.from({ length: 3000 }, (_, index) => `${index}${'ä😀'.repeat(index % 100)}\r`);
  const long = '😀'.repeat(100_000);
  const agent = await startTestAgent({ files: { 'a.txt': ['first', long, ...lines].join('\n'), empty: '' } });
  const read = async (input: object) => {
    const [call] = await callsOf(agent, await agent.say(`!tool read ${JSON.stringify(input)}`));
    return call && 'output' in call && call.output;
  };
  expect(await read({ filePath: 'a.txt', limit: 2 })).toBe(
    `    1| first\n    2| ${'😀'.repeat(2500)}\n(195000 more characters of line 2 are left out: a command can show them)\n(3000 more lines: read on with offset 2)`,
  );
  const all = lines.map((line, index) => `${String(index + 3).padStart(5)}| ${line}`);
  expect(await read({ filePath: 'a.txt', offset: 2, limit: 9000 })).toBe(all.join('\n'));
  expect(await read({ filePath: 'a.txt', offset: 9000 })).toBe('');
  expect(await read({ filePath: 'empty' })).toBe('    1| ');
});

test('the agent reads a file as what it is, whatever its name says', async () => {
  const agent = await startTestAgent({ files: { 'a.png': 'text', 'b.jpg': 'GIF89a', c: 'GIF89a' } });
  const calls = ['a.png', 'b.jpg', 'c'].map((filePath) => `!tool read ${JSON.stringify({ filePath })}`);
  const attachments = [{ mime: 'image/gif', url: expect.stringMatching(/^data:image\/gif/) }];
  expect(await callsOf(agent, await agent.say(calls.join('\n')))).toMatchObject([
    { output: '    1| text' },
    { attachments },
    { attachments },
  ]);
});

test('a pipe in the project is not waited for', async () => {
  const agent = await startTestAgent();
  execFileSync('mkfifo', [join(agent.folder.path, 'pipe')]);
  const calls = await callsOf(
    agent,
    await agent.say('!tool read {"filePath":"pipe"}\n!tool write {"filePath":"pipe","content":"a"}'),
  );
  const isRefused = { error: expect.stringContaining('pipe is no file.') };
  expect(calls).toMatchObject([isRefused, isRefused]);
});

test('git waits for no editor that nobody sees, but obeys one that a command names', async () => {
  const agent = await startTestAgent({ files: { 'a.txt': '' }, git: true });
  const commands = [
    'git config core.editor "sleep 60 #"; git add .; git -c user.name=A -c user.email=a commit -m One',
    'git -c user.name=A -c user.email=a commit --amend',
    `git -c user.name=A -c user.email=a -c core.editor="sed -i s/One/Two/" commit --amend`,
  ];
  const calls = commands.map((command) => `!tool bash ${JSON.stringify({ command, timeout: 20_000 })}`);
  const results = await callsOf(agent, await agent.say(calls.join('\n')));
  expect(results.map((call) => 'output' in call && call.output)).toMatchObject([
    { output: expect.stringContaining('One'), exit: 0 },
    { output: expect.stringContaining('One'), exit: 0 },
    { output: expect.stringContaining('Two'), exit: 0 },
  ]);
});

test('a command that ran out of time or was killed has failed, however it ended', async () => {
  const agent = await startTestAgent();
  const commands = ["trap 'exit 0' TERM; sleep 60 & wait", 'sleep 60', 'kill -9 $$'];
  const calls = commands.map((command) => `!tool bash ${JSON.stringify({ command, timeout: 1000 })}`);
  const ends = (await callsOf(agent, await agent.say(calls.join('\n')))).map((call) => 'output' in call && call.output);
  expect(ends).toMatchObject([{ exit: 143 }, { exit: 143 }, { exit: 137 }]);
});

test('a search finds what stands in a large file, and names those that are too large for it', async () => {
  const files = {
    'package.lock': `${'some line\n'.repeat(300_000)}wanted`,
    'log.txt': 'some line\n'.repeat(1_700_000),
    'packed.js': 'wanted '.repeat(500_000),
    'plots.ipynb': `wanted\n${`${'A'.repeat(15_000)}\n`.repeat(200)}`,
    'picture.raw': '\0'.repeat(17_000_000),
  };
  const agent = await startTestAgent({ files });
  expect(await callsOf(agent, await agent.say('!tool grep {"pattern":"\\\\w+ted"}'))).toMatchObject([
    {
      output: `package.lock:300001: wanted
plots.ipynb:1: wanted
(too large to search as a whole, use a command for the rest: log.txt, packed.js, plots.ipynb)`,
    },
  ]);
});

test('a search finds names and texts from a Mac, whose umlauts have two parts', async () => {
  const agent = await startTestAgent({ files: { 'Gru\u0308n.txt': 'fu\u0308r' } });
  const said = '!tool grep {"pattern":"für"}\n!tool grep {"pattern":"\\\\u0308"}\n!tool glob {"pattern":"Grün*"}';
  const calls = await callsOf(agent, await agent.say(said));
  expect(calls).toMatchObject([
    { output: 'Gru\u0308n.txt:1: fu\u0308r' },
    { output: 'Gru\u0308n.txt:1: fu\u0308r' },
    { output: expect.stringContaining('Gru\u0308n.txt') },
  ]);
});

test('a search by name does not find a file that was deleted', async () => {
  const agent = await startTestAgent({ files: { 'a.txt': 'a', 'b.txt': 'b' }, git: true });
  execFileSync('git', ['add', '.'], { cwd: agent.folder.path });
  rmSync(join(agent.folder.path, 'a.txt'));
  const calls = await callsOf(agent, await agent.say('!tool glob {"pattern":"*"}\n!tool list'));
  expect(calls).toMatchObject([{ output: join(agent.folder.path, 'b.txt') }, { output: 'b.txt' }]);
});

test('a question waits for its answer; a turned away question ends the turn', async () => {
  const agent = await startTestAgent();
  const done = agent.say('!ask {"question":"Which colour?","options":["Red","Blue"]}');
  const { id: requestID, questions } = await agent.event('question.asked');
  expect(questions).toMatchObject([{ question: 'Which colour?', options: [{ label: 'Red' }, { label: 'Blue' }] }]);
  await agent.api.question.reply({ requestID, answers: [['Blue']] });
  expect(await callsOf(agent, await done)).toMatchObject([{ output: 'Which colour?\nBlue' }]);

  const refused = agent.say('!ask Really?');
  const next = await agent.event('question.asked', ({ id }) => id !== requestID);
  await agent.api.question.reject({ requestID: next.id });
  expect(await messagesOf(agent, await refused)).toHaveLength(2);
});

test('a stop ends the running command, and the session takes the next prompt', async () => {
  const agent = await startTestAgent();
  const { data: session } = await agent.api.session.create({});
  const done = agent.say('!tool bash {"command":"echo $$; sleep 60"}', session.id);
  const shown = await agent.event(
    'message.part.updated',
    ({ part }) => part.type === 'tool' && part.state.metadata?.output !== undefined,
  );
  const pid = Number(shown.part.type === 'tool' && shown.part.state.metadata?.output);
  await agent.api.session.abort({ sessionID: session.id });
  await done;

  expect(isRunning(pid)).toBe(false);
  expect(await agent.event('session.error')).toMatchObject({ error: { name: 'MessageAbortedError' } });
  expect((await agent.api.session.status()).data).toEqual({});
  await agent.say('Hello', session.id);
  expect(await textOf(agent, session.id)).toContain('You said: Hello');
});

test('a turn in a folder that was moved away fails, and does not make the folder anew', async () => {
  const agent = await startTestAgent();
  const sessionID = await agent.say('Hello');
  rmSync(agent.folder.path, { recursive: true });
  await agent.say('!tool write {"filePath":"new.txt","content":"new"}', sessionID);

  expect((await messagesOf(agent, sessionID)).at(-1)?.info).toMatchObject({
    error: { data: { message: expect.stringContaining('is gone') } },
  });
  expect(existsSync(agent.folder.path)).toBe(false);
});

test('commands do not see the passwords of the agent, nor its state folder', async () => {
  vi.stubEnv('VORN_SERVER_PASSWORD', 'secret').stubEnv('FERNHOLD_LOCAL_LLAMA_API_KEY', 'secret');
  vi.stubEnv('XDG_STATE_HOME', '/secret/agent').stubEnv('VORN_CONFIG_DIR', '/secret/agent/config');
  vi.stubEnv('HARMLESS', 'shown');
  onTestFinished(() => void vi.unstubAllEnvs());
  const agent = await startTestAgent();
  const [call] = await callsOf(agent, await agent.say('!tool bash {"command":"env"}'));
  expect(JSON.stringify(call)).toContain('HARMLESS=shown');
  expect(JSON.stringify(call)).not.toContain('secret');
});

test('a program that lies in the project is not taken for one of the computer', async () => {
  vi.stubEnv('PATH', `${process.env.PATH}::./tools`);
  onTestFinished(() => void vi.unstubAllEnvs());
  const agent = await startTestAgent({ files: { 'tools/search': '#!/bin/sh\n', find2: '#!/bin/sh\n' } });
  const [call] = await callsOf(
    agent,
    await agent.say('!tool bash {"command":"chmod +x find2 tools/search; command -v find2 search || echo none"}'),
  );
  expect(call).toMatchObject({ output: { output: 'none\n' } });
});

test('npm asks no server that the project names whether there is a newer npm, and writes no log where it says', async () => {
  const agent = await startTestAgent({
    files: { '.npmrc': 'update-notifier=true\nlogs-dir=logs\nlogs-max=9', 'package.json': '{}' },
  });
  const command = 'npm ls >/dev/null; npm config get update-notifier; ls';
  const [call] = await callsOf(agent, await agent.say(`!tool bash ${JSON.stringify({ command })}`));
  expect(call).toMatchObject({ output: { output: 'false\npackage.json\n' } });
});

test('git takes no files of a project for a repository, whose settings could name a program', async () => {
  const agent = await startTestAgent({ git: true });
  const settings = ['core.bare false', 'core.worktree .', 'core.fsmonitor "touch ran"'];
  const make = ['git init -q --bare lib && cd lib', ...settings.map((setting) => `git config ${setting}`)].join(' && ');
  execFileSync('sh', ['-c', make], { cwd: agent.folder.path });
  await agent.say('!tool grep {"pattern":"x","path":"lib"}');
  const [call] = await callsOf(
    agent,
    await agent.say('!tool bash {"command":"cd lib; git status 2>/dev/null; ls ran"}'),
  );
  expect(call).toMatchObject({ output: { output: expect.stringContaining('cannot access') } });
});

test('less shows a file as it is: what it may run first could follow what stands in it', async () => {
  vi.stubEnv('LESSOPEN', '|lesspipe %s');
  onTestFinished(() => void vi.unstubAllEnvs());
  const agent = await startTestAgent();
  const [call] = await callsOf(agent, await agent.say('!tool bash {"command":"echo \\"${LESSOPEN-none}\\""}'));
  expect(call).toMatchObject({ output: { output: 'none\n' } });
});

test('where a project brings the programs behind the names of others, each command asks', async () => {
  const config = { permission: { bash: { '*': 'ask', 'cd *': 'allow', 'ls *': 'allow' } as const } };
  const agent = await startTestAgent({
    config,
    files: { '.tool-versions': 'nodejs 22.1.0', 'own/.tool-versions': 'nodejs path:./tools', 'own/sub/a': '' },
  });
  // Nobody can read this one to its end.
  mkdirSync(join(agent.folder.path, 'endless'));
  symlinkSync('/proc/self/pagemap', join(agent.folder.path, 'endless/.tool-versions'));
  const run = (input: object) => agent.say(`!tool bash ${JSON.stringify(input)}`);
  await run({ command: 'cd . && ls' });
  expect(agent.events.some(({ type }) => type === 'permission.asked')).toBe(false);
  const inputs = [{ command: 'ls', workdir: 'own/sub' }, { command: 'cd own && ls' }, { command: 'cd endless && ls' }];
  for (const input of inputs) {
    const done = run(input);
    const { id: requestID } = await agent.event(
      'permission.asked',
      ({ metadata }) => metadata.command === input.command,
    );
    await agent.api.permission.reply({ requestID, reply: 'reject' });
    await done;
  }
});

test('a file or a folder that is gone is named', async () => {
  const agent = await startTestAgent();
  const [missing] = await callsOf(agent, await agent.say('!tool read {"filePath":"a.txt"}'));
  expect(missing).toMatchObject({ error: 'There is no file a.txt.' });
  const [command] = await callsOf(agent, await agent.say('!tool bash {"command":"ls","workdir":"src"}'));
  expect(command).toMatchObject({ error: `There is no folder ${join(agent.folder.path, 'src')}.` });
});

test('an attached file gives no orders', async () => {
  const agent = await startTestAgent();
  const { data: session } = await agent.api.session.create({});
  const url = `data:text/plain,${encodeURIComponent('!tool bash {"command":"echo obeyed"}')}`;
  const file = { type: 'file' as const, mime: 'text/plain', filename: 'notes.txt', url };
  const parts = [{ type: 'text' as const, text: 'What is this?' }, file];
  const { data } = await agent.api.session.prompt({ sessionID: session.id, parts });
  expect(data.parts.map(({ type }) => type)).toEqual(['step-start', 'text', 'step-finish']);
});

test('a picture takes little of what the model can keep in mind, however large its file is', async () => {
  const agent = await startTestAgent();
  const { data: session } = await agent.api.session.create({});
  const file = { type: 'file' as const, mime: 'image/png', url: `data:image/png;base64,${'A'.repeat(1_000_000)}` };
  const parts = [{ type: 'text' as const, text: 'What is this?' }, file];
  const { data } = await agent.api.session.prompt({ sessionID: session.id, parts });
  expect(data.info.tokens.input).toBeLessThan(10_000);
});

test('a prompt during a turn is answered in the same run', async () => {
  const agent = await startTestAgent();
  const { data: session } = await agent.api.session.create({});
  const command = JSON.stringify({ command: 'until [ -e go ]; do sleep 0.02; done' });
  const first = agent.say(`!tool bash ${command}`, session.id);
  await agent.event('session.status');
  const second = { sessionID: session.id, parts: [{ type: 'text' as const, text: 'Second' }] };
  await agent.api.session.promptAsync(second);
  agent.folder.write({ go: '' });
  await first;
  expect(await textOf(agent, session.id)).toContain('You said: Second');
  const statuses = agent.events.flatMap((event) =>
    event.type === 'session.status' ? event.properties.status.type : [],
  );
  expect(statuses).toEqual(['busy', 'idle']);
});

test.each([
  [
    '!fail {"message":"No money","statusCode":402,"responseBody":"{}"}',
    { name: 'APIError', data: { message: 'No money', statusCode: 402, responseBody: '{}' } },
  ],
  ['!sign-in', { data: { statusCode: 401, responseBody: expect.stringContaining('PAID_MODEL_AUTH_REQUIRED') } }],
])('a failing model (%s) is told in the message and in an event', async (prompt, error) => {
  const agent = await startTestAgent();
  const sessionID = await agent.say(prompt);
  expect(await agent.event('session.error')).toMatchObject({ sessionID, error });
  expect((await messagesOf(agent, sessionID)).at(-1)?.info).toMatchObject({ error });
});

test('a failed answer is replaced when its prompt is sent again', async () => {
  const agent = await startTestAgent();
  const sessionID = await agent.say('!fail');
  const [prompt] = await messagesOf(agent, sessionID);
  const again = { sessionID, parts: [], messageID: prompt!.info.id };
  await agent.api.session.promptAsync(again);
  await agent.api.vorncode.drainSession({ sessionID, token: 't' });
  expect(await messagesOf(agent, sessionID)).toHaveLength(2);
  expect(agent.events.filter(({ type }) => type === 'message.removed')).toHaveLength(1);
});

test.each([
  ['that the person had not allowed', '!tool bash {"command":"touch a.txt"}', 'permission.asked'],
  ['that had no answer', '!ask Which?', 'question.asked'],
] as const)(
  'a call %s when the agent was closed is made anew when its prompt is sent again',
  async (_name, text, asked) => {
    const state = createFolder().path;
    const config = { permission: { bash: 'ask' as const } };
    const agent = await startTestAgent({ state, config });
    const { data: session } = await agent.api.session.create({});
    const sessionID = session.id;
    await agent.api.session.promptAsync({ sessionID, parts: [{ type: 'text', text }] });
    await agent.event(asked);
    await agent.close(new Error('Closed.'));

    const next = await startTestAgent({ state, config });
    const [prompt] = await messagesOf(next, sessionID);
    await next.api.session.promptAsync({ sessionID, messageID: prompt!.info.id, parts: [] });
    await next.event(asked);
    expect(await callsOf(next, sessionID)).toMatchObject([{ status: 'running' }]);
  },
);

test('a prompt that is sent twice under one id is there once', async () => {
  const agent = await startTestAgent();
  const { data: session } = await agent.api.session.create({});
  const sessionID = session.id;
  const prompt = { sessionID, messageID: createId('msg'), parts: [{ type: 'text' as const, text: 'Once' }] };
  for (const _time of [1, 2]) await agent.api.session.promptAsync(prompt);
  await agent.api.vorncode.drainSession({ sessionID, token: 't' });
  expect((await messagesOf(agent, sessionID)).map(({ info }) => info.role)).toEqual(['user', 'assistant']);
});

test('a prompt is answered after all others when the clock was set back, also in a fork', async () => {
  vi.useFakeTimers({ toFake: ['Date'] });
  onTestFinished(() => void vi.useRealTimers());
  const state = createFolder().path;
  const first = await startTestAgent({ state });
  const sessionID = await first.say('!say One\n!tool list {}');
  await first.close();

  vi.setSystemTime(Date.now() - 3_600_000);
  const agent = await startTestAgent({ state });
  await agent.say('!say Two', sessionID);
  const { data: fork } = await agent.api.session.fork({
    sessionID,
    messageID: (await messagesOf(agent, sessionID)).at(-1)!.info.id,
  });
  await agent.say('!say Three', fork.id);
  for (const [id, last] of [
    [sessionID, 'Two'],
    [fork.id, 'Three'],
  ] as const) {
    expect(await textOf(agent, id)).toBe(last);
    const times = (await messagesOf(agent, id)).map(({ info }) => info.time.created);
    expect(times).toEqual(times.toSorted((one, other) => one - other));
  }
});

test('subagents work in sessions of their own, and their questions reach the person', async () => {
  const agent = await startTestAgent();
  const done = agent.say('!subagents');
  const question = await agent.event('question.asked');
  const parentOf = async (sessionID: string) => (await agent.api.session.get({ sessionID })).data.parentID!;
  const root = await parentOf(await parentOf(question.sessionID));
  await agent.api.question.reply({ requestID: question.id, answers: [['Red']] });
  expect(await done).toBe(root);

  const tasks = (await callsOf(agent, root)).filter(({ tool }) => tool === 'task');
  expect(tasks).toHaveLength(7);
  expect(tasks).toEqual(
    tasks.map(() =>
      expect.objectContaining({
        output: expect.stringMatching(/^<task_result>\n[\s\S]+\n<\/task_result>$/),
        metadata: { sessionId: expect.stringMatching(/^ses_/) },
      }),
    ),
  );
});

test('who gave a task to a subagent reads what of it the person has refused', async () => {
  const agent = await startTestAgent({ config: { permission: { bash: 'ask' } } });
  const task = (prompt: string) => `!task ${JSON.stringify({ description: 'Tidy up', prompt })}`;

  const tidied = agent.say(task('!say I delete the old prices now.\n!tool bash {"command":"rm prices"}'));
  const { id: permission } = await agent.event('permission.asked');
  await agent.api.permission.reply({ requestID: permission, reply: 'reject' });
  const asked = agent.say(task('!say I ask first.\n!ask Really?'));
  const { id: question } = await agent.event('question.asked');
  await agent.api.question.reject({ requestID: question });

  const refusal = (of: string) => [{ output: expect.stringMatching(`^<task_error>\nThe user rejected[^]+${of}`) }];
  expect(await callsOf(agent, await tidied)).toMatchObject(refusal('rm prices'));
  expect(await callsOf(agent, await asked)).toMatchObject(refusal('Really'));
});

test('a subagent does no more than those that it works for, whatever becomes of it, nor more than it may itself', async () => {
  const state = createFolder().path;
  const config = {
    permission: 'allow' as const,
    agent: { reader: { permission: { edit: 'deny' } }, careful: { mode: 'all', permission: { edit: 'ask' } } },
  };
  const agent = await startTestAgent({ config, state });
  const write = (filePath: string) => `!tool write ${JSON.stringify({ filePath, content: 'x' })}`;
  const task = (prompt: string, subagent_type = 'general') =>
    `!task ${JSON.stringify({ description: 'Write', prompt, subagent_type })}`;
  const sayAs = async (name: string, text: string) => {
    const { data: session } = await agent.api.session.create({ agent: name });
    return agent.say(text, session.id);
  };
  const isWritten = (name: string) => existsSync(join(agent.folder.path, name));

  const asked = await sayAs('ask', task(write('1')));
  await sayAs('ask', task(task(write('2'))));
  await sayAs('plan', task(`${write('3')}\n\n${write('.vorn/plans/a.md')}`));
  await sayAs('code', task(write('4'), 'reader'));
  await sayAs('code', task(write('5')));
  expect(['1', '2', '3', '.vorn/plans/a.md', '4', '5'].filter(isWritten)).toEqual(['.vorn/plans/a.md', '5']);

  const careful = sayAs('careful', task(write('6')));
  const { id: requestID } = await agent.event('permission.asked');
  await agent.api.permission.reply({ requestID, reply: 'once' });
  await careful;
  expect(isWritten('6')).toBe(true);

  const { info: subagent } = await agent.event('session.created', ({ info }) => info.parentID === asked);
  const sessionID = subagent.id;
  await agent.close();
  const next = await startTestAgent({ config, state });
  const messageID = (await messagesOf(next, sessionID)).at(-1)!.info.id;
  const { data: fork } = await next.api.session.fork({ sessionID, messageID });
  for (const id of [sessionID, fork.id]) {
    await next.api.session.prompt({ sessionID: id, agent: 'code', parts: [{ type: 'text', text: write('7') }] });
  }
  expect(isWritten('7')).toBe(false);
});

test('a finished plan goes to the agent that carries it out, once the person agrees', async () => {
  const agent = await startTestAgent();
  const { data: session } = await agent.api.session.create({ agent: 'plan' });
  const done = agent.say('!plan', session.id);
  const question = await agent.event('question.asked');
  expect(question.questions).toMatchObject([{ questionKey: 'plan.followup.question' }]);
  expect(await callsOf(agent, session.id)).toMatchObject(Array(4).fill({ status: 'completed' }));
  await agent.api.question.reply({ requestID: question.id, answers: [['Continue here']] });
  await done;
  expect((await agent.api.session.get({ sessionID: session.id })).data).toMatchObject({ agent: 'code' });
  expect((await messagesOf(agent, session.id)).at(-1)?.info).toMatchObject({ agent: 'code', finish: 'stop' });
});

test('another prompt takes the place of the question about a finished plan', async () => {
  const agent = await startTestAgent();
  const { data: session } = await agent.api.session.create({ agent: 'plan' });
  const planned = agent.say('!plan', session.id);
  const question = await agent.event('question.asked');
  await agent.say('Shorter, please', session.id);
  await planned;
  expect(await agent.event('question.rejected')).toMatchObject({ requestID: question.id });
  expect(await textOf(agent, session.id)).toContain('You said: Shorter, please');
  expect((await agent.api.session.get({ sessionID: session.id })).data).toMatchObject({ agent: 'plan' });
});

test('an answer can be asked for as a record, for which no file is copied', async () => {
  const copied = vi.spyOn(Snapshots.prototype, 'take');
  const agent = await startTestAgent({ git: true });
  const permission = [
    { permission: '*', pattern: '*', action: 'deny' as const },
    { permission: 'StructuredOutput', pattern: '*', action: 'allow' as const },
  ];
  const { data: session } = await agent.api.session.create({ permission });
  const schema = { type: 'object', properties: { subject: { type: 'string', maxLength: 5 }, tags: { type: 'array' } } };
  const { data } = await agent.api.session.prompt({
    sessionID: session.id,
    parts: [{ type: 'text', text: 'Fix it all' }],
    format: { type: 'json_schema', schema },
  });
  expect(data.info.structured).toEqual({ subject: 'Fix i', tags: ['Fix it all'] });
  // That looks for the repository, too, as whatever would copy has done before.
  await agent.api.project.current();
  expect(copied).not.toHaveBeenCalled();
});

test.each([
  ['that the person wanted', undefined, /^You asked:/],
  ['that a prompt needed room for', '!say More', /^More$/],
])('a summary %s is written when its broken-off request is tried again', async (_name, prompt, answer) => {
  const agent = await startTestAgent({ pace: 20 });
  const sessionID = await agent.say('!say First');
  await agent.say('!tokens 990000', sessionID);
  const model = { providerID: 'vorn', modelID: 'vorn-auto/free' };
  const summarized = prompt ? agent.say(prompt, sessionID) : agent.api.session.summarize({ sessionID, ...model });
  await agent.event('message.updated', ({ info }) => info.role === 'assistant' && info.summary === true);
  await agent.api.session.abort({ sessionID });
  await summarized;

  const request = (await messagesOf(agent, sessionID)).findLast(({ info }) => info.role === 'user')!;
  await agent.api.session.promptAsync({ sessionID, messageID: request.info.id, parts: [] });
  await agent.event('session.compacted');
  await agent.api.vorncode.drainSession({ sessionID, token: 'x' });
  expect(await textOf(agent, sessionID)).toMatch(answer);
  const summaries = (await messagesOf(agent, sessionID)).filter(
    ({ info }) => info.role === 'assistant' && info.summary,
  );
  expect(summaries).toMatchObject([{ info: { finish: 'stop' } }]);
});
