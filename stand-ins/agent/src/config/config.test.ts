/*
 * Checks the configuration from the text of one file up to a running agent. Some tests call the
 * functions directly on folders made for them; the others start a test agent, lead it to its
 * configuration through environment variables, and look at its answers, its events and the files
 * that its tools leave behind. Prompts that begin with `!tool` make that agent call a tool, so a
 * file that a command would have created shows whether the command ran. Several tests rewrite the
 * configuration while the agent works, and there the order of the steps matters.
 */
import { execFileSync } from 'node:child_process';
import { chownSync, existsSync, lstatSync, readdirSync, readFileSync, statSync, symlinkSync } from 'node:fs';
import { join } from 'node:path';
import type { PermissionAction } from '@vorn/agent-client';
import { expect, test, vi } from 'vitest';
import { remove } from '../marketplace/Marketplace';
import { writeSkill } from '../marketplace/skillFiles';
import { callsOf, createFolder, messagesOf, startTestAgent } from '../testing/testAgent';
import { findAgent } from './agents';
import { changeConfigFile } from './configFile';

// The types know no null for a permission, hence the casts; at run time null means a deletion.
test('a change merges into the file, deletes what is null, and leaves the rest as it is written', () => {
  const { path } = createFolder({
    'vorn.jsonc': `{
  // My favourite
  "model": "a/b",
  "permission": { "bash": { "ls *": "allow" }, "edit": "ask" },
}
`,
  });
  const file = join(path, 'vorn.jsonc');
  // The change holds every kind of edit: `ls *` and `edit` go, `*` and `read` come, and `provider`
  // is a new section. The null in `gone` has nothing to delete and must not be written into the
  // file.
  const changed = changeConfigFile(file, {
    permission: { bash: { 'ls *': null as never, '*': 'ask' }, edit: null as never, read: { '*': 'allow' } },
    provider: { own: { name: 'Own', gone: null } },
  });
  // The result is read from the file again, so this also shows that the written text can be
  // parsed.
  expect(changed).toEqual({
    model: 'a/b',
    permission: { bash: { '*': 'ask' }, read: { '*': 'allow' } },
    provider: { own: { name: 'Own' } },
  });
  expect(readFileSync(file, 'utf8')).toContain('// My favourite');
});

/**
 * The commas and comments stand where an edit easily harms them: a comment before a comma, one
 * after it, and one behind the last member that has a comma in its own words.
 */
const WITH_COMMAS = `{
  // Mine
  "provider": {
    "own": { "name": "Own" /* here */, }, // At work
  },
  "permission": { "bash": { "ls *": "allow" } },
  /* The end, */
}
`;

test.each([
  ['commas at all ends', WITH_COMMAS],
  ['none of them', WITH_COMMAS.replace(/,(?=( \/\/.*)?\s*}|\n  \/\*)/g, '')],
  ['the ends of lines of Windows', WITH_COMMAS.replaceAll('\n', '\r\n')],
])('what is changed and changed back leaves the file as it was, with %s', (_name, text) => {
  const { path } = createFolder({ 'vorn.jsonc': text });
  const file = join(path, 'vorn.jsonc');
  // An empty change makes no edits, so this is the configuration as the file holds it at first.
  const before = changeConfigFile(file, {});
  // The pairs add a neighbour, change a value, add a key, add a section and add a rule, and each
  // takes its change back. The file is not written anew between them, so a trace left by one pair
  // would also show in the next.
  for (const [there, back] of [
    [{ provider: { next: { name: 'Next', options: { apiKey: 'k' } } } }, { provider: { next: null } }],
    [{ provider: { own: { name: 'Other' } } }, { provider: { own: { name: 'Own' } } }],
    [{ provider: { own: { npm: 'x' } } }, { provider: { own: { npm: null } } }],
    [{ mcp: { files: { command: ['files'] } } }, { mcp: { files: null } }],
    [{ permission: { bash: { 'rm *': 'deny' } } }, { permission: { bash: { 'rm *': null as never } } }],
  ] as const) {
    expect(changeConfigFile(file, there)).toMatchObject(there);
    expect(changeConfigFile(file, back)).toEqual(before);
    // Compared as text, since an equal configuration would not show a lost comma, comment or line
    // ending. The `mcp` section, which came only with the change, has to vanish altogether.
    expect(readFileSync(file, 'utf8')).toBe(text);
  }
  // Here the section stays, though its last provider goes, and so does the comment that stands in
  // it.
  expect(changeConfigFile(file, { provider: { own: null } }).provider).toEqual({});
  expect(readFileSync(file, 'utf8')).toContain('// At work');
});

test('the file of a person who links it from elsewhere is changed there, and stays closed to others', () => {
  // The link is relative, so it has to be resolved from the folder in which it lies.
  const { path } = createFolder({ 'own/vorn.jsonc': '{ "provider": { "own": { "options": { "apiKey": "k" } } } }' });
  const [file, link] = [join(path, 'own/vorn.jsonc'), join(path, 'vorn.jsonc')];
  symlinkSync('own/vorn.jsonc', link);
  changeConfigFile(link, { model: 'a/b' });
  // Replacing the file at the path of the link would leave an ordinary file here, and the person's
  // own file unchanged.
  expect(lstatSync(link).isSymbolicLink()).toBe(true);
  expect(readFileSync(file, 'utf8')).toContain('a/b');
  // The mask leaves only the permission bits. The file holds a key, so nobody but its owner may
  // read or write it.
  expect(statSync(file).mode & 0o777).toBe(0o600);
});

test('an agent may have the name of what every record has', () => {
  // A plain object would give its inherited `constructor` function for this name, as if such an
  // agent were known already.
  const config = { merged: { agent: { constructor: { prompt: 'Construct.' } } }, ofProject: {}, rules: [] };
  expect(findAgent(config, 'constructor').prompt).toBe('Construct.');
});

// Nobody else can give a file away.
test.runIf(process.getuid?.() === 0)('a start with sudo leaves the configuration to the person', () => {
  const { path } = createFolder();
  // Root runs this test, so a newly created file would belong to user 0. Any other number shows
  // whether the owner of the folder is taken over.
  chownSync(path, 1234, 1234);
  const file = join(path, 'vorn.jsonc');
  changeConfigFile(file, { model: 'a/b' });
  expect(statSync(file)).toMatchObject({ uid: 1234, gid: 1234 });
});

test('a skill that comes while the agent works is there once it has answered, and the window is told', async () => {
  const { path, write } = createFolder();
  const agent = await startTestAgent({ environment: { VORN_CONFIG_DIR: path } });
  const names = async () => (await agent.api.command.list()).data!.map(({ name }) => name);
  // This first list is made before the skill exists, so the second one is right only if the agent
  // looks again.
  expect(await names()).not.toContain('own');
  write({ 'skills/own/SKILL.md': 'Mine' });
  await agent.say('Hello');
  expect(await names()).toContain('own');
  // One event for the one change: a window that is told more often would load everything again for
  // nothing.
  expect(agent.events.filter(({ type }) => type === 'server.instance.disposed')).toHaveLength(1);
});

test('the configuration comes from all its places, later ones over earlier ones', async () => {
  // The skill `fix` has an empty file and takes its name from its folder. The description of `sum`
  // has a second colon, which strict YAML does not accept in a value without quotes.
  const desktop = createFolder({
    'vorn.jsonc': '{ "agent": { "build": { "description": "Mine" }, "helper": { "prompt": "Help" } } }',
    'skills/pdf/SKILL.md': '---\ndescription: Reads PDF files\n---\nUse a viewer.',
    'skills/fix/SKILL.md': '',
    'skills/sum/SKILL.md': '---\nname: sum\ndescription: Adds up. Use when: a sum is wanted\n---\n',
  });
  // The command `fix` comes from another place than the skill `fix`, and both have to remain.
  const { api } = await startTestAgent({
    config: { command: { fix: { template: 'Fix $1 in $ARGUMENTS', description: 'Fixes' } } },
    environment: { VORN_CONFIG_DIR: desktop.path },
  });
  const agents = (await api.app.agents()).data!;
  // `build` adds no agent of its own, because it changes `code`; the new `helper` follows the
  // built-in ones.
  expect(agents.map(({ name }) => name)).toEqual(['code', 'plan', 'ask', 'debug', 'general', 'helper']);
  expect(agents[0]).toMatchObject({ description: 'Mine', mode: 'primary', native: true });
  expect((await api.app.skills()).data).toMatchObject([
    { name: 'fix' },
    { name: 'pdf', description: 'Reads PDF files' },
    { name: 'sum', description: 'Adds up. Use when: a sum is wanted' },
  ]);
  // The list also holds the built-in commands and the skill `fix`, so only these two entries are
  // looked for.
  expect((await api.command.list()).data).toEqual(
    expect.arrayContaining([
      { name: 'fix', description: 'Fixes', source: 'command', hints: ['$1', '$ARGUMENTS'] },
      { name: 'pdf', description: 'Reads PDF files', source: 'skill', hints: [] },
    ]),
  );
  const { data: session } = await api.session.create({});
  // The two words tell the placeholders apart: `$1` takes `a`, and `$ARGUMENTS` takes `a b`.
  const run = async (command: string) => {
    const call = { sessionID: session.id, command, arguments: 'a b' };
    return JSON.stringify((await api.session.command(call)).data.parts);
  };
  expect(await run('fix')).toContain('You said: Fix a in a b');
  // The plain name reaches the command, and only the longer one reaches the skill behind it.
  expect(await run('fix:skill')).toContain('Use the skill');
});

test('neither files beside the skills, nor the mark of a Windows editor, nor a "//" keep anybody from a chat', async () => {
  // The file begins with a byte order mark, which JSON does not allow, and has a key `//` that
  // must not be taken for a comment. One skill has the mark, too, and the line endings of Windows.
  const home = createFolder({
    'vorn/vorn.jsonc': '\uFEFF{ "agent": { "helper": {} }, "permission": { "bash": { "//": "Mine", "*": "ask" } } }',
    'vorn/skills/.gitkeep': '',
    'vorn/skills/README.md': 'My skills',
    'vorn/skills/pdf/SKILL.md': '\uFEFF---\r\ndescription: Reads PDF files\r\n---\r\n',
  });
  const { api } = await startTestAgent({ environment: { XDG_CONFIG_HOME: home.path } });
  // The list must have exactly this length, so neither `.gitkeep` nor `README.md` may count as a
  // skill.
  expect((await api.app.skills()).data).toMatchObject([{ name: 'pdf', description: 'Reads PDF files' }]);
  expect((await api.app.agents()).data!.map(({ name }) => name)).toContain('helper');
});

test("a person's own plugins are there beside those of the program", async () => {
  // The source of a module whose only tool has the given name and answers `Here`.
  const pluginWith = (tool: string) =>
    `export default { server: () => ({ tool: { ${tool}: { parameters: {}, execute: async () => ({ output: 'Here' }) } } }) };`;
  // The last plugin returns nothing from its `server` function, which must not keep the others
  // from loading.
  const { path } = createFolder({
    'own.mjs': pluginWith('own'),
    'programs.mjs': pluginWith('programs'),
    'starts-something.mjs': 'export default { server: () => {} };',
  });
  // The plugins are named in two places, once by a path and once by a file URL. Both tools answer
  // only if the lists are joined; a later list that replaced the earlier one would lose a tool.
  const agent = await startTestAgent({
    config: { plugin: [join(path, 'own.mjs'), join(path, 'starts-something.mjs')] },
    environment: { VORN_CONFIG_CONTENT: JSON.stringify({ plugin: [`file://${path}/programs.mjs`] }) },
  });
  const calls = await callsOf(agent, await agent.say('!tool own\n!tool programs'));
  expect(calls).toMatchObject([{ output: 'Here' }, { output: 'Here' }]);
});

test('a plugin that cannot be loaded, a command without words, and names of other programs are told, and stop nobody', async () => {
  // `defalt` is misspelled on purpose, so the module cannot be parsed. The configuration itself is
  // valid JSON, but has names that mean nothing here and a command without a template.
  const home = createFolder({
    'guard.mjs': 'export defalt {};',
    'vorn/vorn.jsonc':
      '{ "permissions": { "bash": { "rm *": "deny" } }, "mcpServers": {}, "command": { "fix": {} }, "agent": { "x": false } }',
  });
  const guard = join(home.path, 'guard.mjs');
  const agent = await startTestAgent({
    environment: { XDG_CONFIG_HOME: home.path, VORN_CONFIG_CONTENT: JSON.stringify({ plugin: [guard] }) },
  });
  await agent.say('Hello');
  // An empty array leaves out every other event, so flatMap filters and maps in one step.
  const problems = agent.events.flatMap(({ type, properties }) =>
    type === 'file.unusable' ? Object.values(properties).join(' ') : [],
  );
  // The whole list is compared: each problem is told once, and the agent `x`, which is no record,
  // brings no message of its own.
  expect(problems).toEqual([
    expect.stringContaining('It is called "permission" here.'),
    expect.stringContaining('It is called "mcp" here.'),
    expect.stringContaining('The command "fix"'),
    expect.stringContaining(guard),
  ]);
});

test('with a broken configuration nothing runs, because its rules are unknown, and the fault is named', async () => {
  const home = createFolder({ 'vorn/vorn.json': '{\n  "permission": \n}' });
  const { api } = await startTestAgent({ environment: { XDG_CONFIG_HOME: home.path } });
  // A session can still be created; it is the prompt that is refused.
  const { data: session } = await api.session.create({});
  const prompt = { sessionID: session.id, parts: [{ type: 'text' as const, text: '!tool bash {"command":"true"}' }] };
  await expect(api.session.promptAsync(prompt)).rejects.toThrow('in line 3');
  // The same prompt goes through once the file is mended, without a new start of the agent.
  home.write({ 'vorn/vorn.json': '{}' });
  await api.session.promptAsync(prompt);
});

// Each text is valid JSON with a value that is no rule: a capital letter, a record one level too
// deep, and an unknown word. The message has to name the whole way to that value.
test.each([
  ['{ "permission": { "bash": { "*": "allow", "touch *": "Deny" } } }', 'permission → bash → touch * is "Deny"'],
  ['{ "permission": { "bash": { "touch *": { "*": "deny" } } } }', 'permission → bash → touch * is {"*":"deny"}'],
  ['{ "agent": { "code": { "permission": "never" } } }', 'agent → code → permission is "never"'],
])('what %s cannot mean is named, and nothing runs that it may forbid', async (text, problem) => {
  const home = createFolder({ 'vorn/vorn.jsonc': text });
  const agent = await startTestAgent({ environment: { XDG_CONFIG_HOME: home.path } });
  await expect(agent.say(MAKE)).rejects.toThrow(problem);
  // The refusal alone would not prove it: the command could have run before the message came.
  expect(existsSync(join(agent.folder.path, 'made'))).toBe(false);
});

/**
 * This call runs until a file `go` appears, so a test decides itself when the next call gets its
 * turn.
 */
const WAIT = '!tool bash {"command":"until [ -e go ]; do sleep 0.05; done"}';
const MAKE = '!tool bash {"command":"touch made"}';

/**
 * Starts an agent whose only rule is for bash, and lets it answer once. What a test writes
 * afterwards therefore meets an agent that already works under the old rule.
 */
async function startWithRules(bash: PermissionAction) {
  const home = createFolder();
  const write = (text: string) => home.write({ 'vorn/vorn.jsonc': text });
  // Written straight into the file, as an editor would do it, and not through the agent.
  const forbid = () => write('{ "permission": { "bash": { "*": "allow", "touch *": "deny" } } }');
  write(JSON.stringify({ permission: { bash } }));
  const agent = await startTestAgent({ environment: { XDG_CONFIG_HOME: home.path } });
  const chat = await agent.say('Hello');
  const hasMade = () => existsSync(join(agent.folder.path, 'made'));
  return { ...agent, agent, chat, hasMade, write, forbid };
}

// In each case the old rule would still let the command run, or let the person allow it.
test.each([
  ['just before the prompt', 'allow', MAKE],
  ['while a call before it runs', 'allow', `${WAIT}\n${MAKE}`],
  ['while the person is asked', 'ask', MAKE],
] as const)('what somebody forbids %s does not run', async (_moment, bash, prompt) => {
  const { api, say, event, chat, folder, forbid, hasMade } = await startWithRules(bash);
  // Only the first case has this prompt together with `allow`; the other two forbid later, in the
  // middle of the turn.
  if (prompt === MAKE && bash === 'allow') forbid();
  // Not awaited yet, because the steps below have to happen while the turn is under way.
  const answered = say(prompt, chat);
  if (bash === 'ask') {
    // The question must be open before the rule changes. The person then says yes, and the new
    // rule has to outweigh that answer.
    const { id: requestID } = await event('permission.asked');
    forbid();
    await api.permission.reply({ requestID, reply: 'once' });
  }
  if (prompt !== MAKE) {
    // The first call is surely running now. The rule has to change before `go` is written, or the
    // second call could start under the old one.
    await event('message.part.updated', ({ part }) => part.type === 'tool' && part.state.status === 'running');
    forbid();
    folder.write({ go: '' });
  }
  await answered;
  expect(hasMade()).toBe(false);
});

test('a configuration that breaks in the middle of a turn ends it and is named, until it is mended', async () => {
  const { agent, say, event, chat, folder, write, hasMade } = await startWithRules('allow');
  const answered = say(`${WAIT}\n\n${MAKE}`, chat);
  await event('message.part.updated', ({ part }) => part.type === 'tool' && part.state.status === 'running');
  // A key without a value. The first call still waits for `go`, so the file is already broken when
  // the second one is due.
  write('{ "permission" }');
  folder.write({ go: '' });
  await answered;
  expect(hasMade()).toBe(false);
  // The turn ends in the chat with an error that names the line; `say` itself does not fail.
  expect((await messagesOf(agent, chat)).at(-1)?.info).toMatchObject({
    error: { data: { message: expect.stringContaining('in line 1') } },
  });
  // The same chat goes on, so the broken file has left nothing behind that blocks it.
  write('{ "permission": { "bash": "allow" } }');
  await say(MAKE, chat);
  expect(hasMade()).toBe(true);
});

test('what is installed for a project or for all is there at once, until it is removed', async () => {
  const agent = await startTestAgent();
  const marketplace = agent.api.vorncode.marketplace;
  const { items } = (await marketplace.list()).data as { items: { type: string; id: string; content: unknown }[] };
  // Sends back only what names the item and what it consists of, taken from the listing.
  const order = (wanted: string) => {
    const { type, id, content } = items.find(({ id: known }) => known === wanted)!;
    return { type, id, content };
  };
  const names = async () => (await agent.api.app.agents()).data!.map(({ displayName }) => displayName);
  expect((await marketplace.install({ item: order('reviewer'), target: 'project' })).data).toMatchObject({
    success: true,
  });
  const half = { item: order('own-server'), target: 'global', parameters: { url: 'localhost:9/mcp' } };
  expect((await marketplace.install(half)).data).toMatchObject({
    error: '"localhost:9/mcp" is no address of a server. Begin it with https:// or http://.',
  });
  // No server is expected at this address. The state `failed` further down shows that the agent
  // took up the new entry and tried it.
  const parameters = { url: 'http://127.0.0.1:9/mcp' };
  await marketplace.install({ item: order('own-server'), target: 'global', parameters });
  // What is installed is listed by scope, under its type and ID together.
  expect((await marketplace.list()).data).toMatchObject({
    installed: { project: { 'agent:reviewer': { type: 'agent' } }, global: { 'mcp:own-server': { type: 'mcp' } } },
  });
  expect(await names()).toContain('Code Reviewer');
  // A server that is still starting has no state.
  await vi.waitFor(async () =>
    expect((await agent.api.mcp.status()).data).toMatchObject({ 'own-server': { status: 'failed' } }),
  );

  const item = { type: 'agent', id: 'reviewer' };
  // The agent was installed for the project, so a removal for all finds nothing and must not touch
  // it.
  expect((await marketplace.remove({ item, scope: 'global' })).data).toMatchObject({ success: false });
  expect((await marketplace.remove({ item, scope: 'project' })).data).toEqual({ success: true });
  expect(await names()).not.toContain('Code Reviewer');
});

test('a removed skill leaves what people wrote into it, put beside it, or link to', () => {
  // `noted` has a file of the person before the skill is installed into it, and `own` lies outside
  // the folder of skills.
  const { path: folder, write } = createFolder({ 'skills/noted/notes.txt': 'mine', 'own/SKILL.md': 'own' });
  const skills = join(folder, 'skills');
  // `plain` stays as it was installed and is the only one that may go without a trace.
  for (const id of ['plain', 'noted', 'changed']) writeSkill(join(skills, id), 'installed');
  write({ 'skills/changed/SKILL.md': 'changed' });
  // Installed again, it must not lose them either.
  writeSkill(join(skills, 'changed'), 'installed');
  write({ 'skills/changed/SKILL.md': 'changed again' });
  symlinkSync('../own', join(skills, 'linked'));
  for (const id of ['plain', 'noted', 'changed', 'linked']) {
    // The four are removed alike; only what lies on the disk can tell what belongs to the person.
    remove({ type: 'skill', id }, { folder, file: join(folder, 'vorn.jsonc') });
  }
  // `plain` is gone and so is the link `linked`. The other two folders stay for what people put
  // there.
  expect(readdirSync(skills)).toEqual(['changed', 'noted']);
  expect(readdirSync(join(skills, 'noted'))).toEqual(['notes.txt']);
  // Both texts of the person remain, each in a file of its own, and the installed text is in
  // neither.
  expect(
    readdirSync(join(skills, 'changed')).map((name) => readFileSync(join(skills, 'changed', name), 'utf8')),
  ).toEqual(['changed again', 'changed']);
  // Removing the link must not reach through it into the folder it leads to.
  expect(readdirSync(join(folder, 'own'))).toEqual(['SKILL.md']);
});

test('a worktree has what is installed for its repository, and a folder that only claims to be one has not', async () => {
  const agent = await startTestAgent({ git: true, files: { 'app/a.txt': '' } });
  const { path } = agent.folder;
  // Names an author for this call alone, since git refuses to commit on a computer where none is
  // set.
  const git = (...args: string[]) =>
    execFileSync('git', ['-C', path, '-c', 'user.name=A', '-c', 'user.email=a@a.example', ...args]);
  // The new worktree needs a commit that it can check out.
  git('commit', '--quiet', '--allow-empty', '-m', 'First');
  const { path: elsewhere } = createFolder();
  git('worktree', 'add', '--quiet', `${elsewhere}/copy`);
  // In a worktree `.git` is a file that leads to the repository. The copy leads there, too, but
  // the repository leads back only to the real worktree.
  const impostor = createFolder({ '.git': readFileSync(`${elsewhere}/copy/.git`, 'utf8') });

  const content = { mode: 'all', description: '', prompt: '' };
  const install = { item: { type: 'agent', id: 'mine', content }, target: 'project' };
  await agent.api.vorncode.marketplace.install(install);
  const hasAgent = async (directory: string) =>
    (await agent.client(directory).app.agents()).data!.some(({ name }) => name === 'mine');
  // In order: the repository, its worktree, the impostor, and the folder around the worktree.
  expect(await Promise.all([path, `${elsewhere}/copy`, impostor.path, elsewhere].map(hasAgent))).toEqual([
    true,
    true,
    false,
    false,
  ]);
});

test('a .git without an end, one that cannot be read, and one that a worktree leads to keep nobody from a chat', async () => {
  const agent = await startTestAgent();
  // Laid out by hand like a worktree, so that the agent follows `.git` to the folder that should
  // lead back.
  const { path } = createFolder({ 'copy/.git': 'gitdir: ../.git/worktrees/copy\n', '.git/worktrees/copy/HEAD': '' });
  symlinkSync('/proc/self/pagemap', join(path, '.git/worktrees/copy/gitdir'));
  // On Linux the first of these files goes on practically without end, and the second fails when
  // it is read from its start.
  const others = ['/proc/self/pagemap', '/proc/self/mem'].map((target) => {
    const other = createFolder();
    symlinkSync(target, join(other.path, '.git'));
    return other.path;
  });
  for (const folder of [join(path, 'copy'), ...others]) {
    // That the agent answers at all is what counts: reading such a file to its end would hold it
    // up, and an error let through would end the request.
    expect((await agent.client(folder).app.agents()).data).not.toEqual([]);
  }
});
