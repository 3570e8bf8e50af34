/*
 * Drives agents through their API and checks what sessions do to messages and to the files on
 * disk. A prompt line such as "!tool write" makes the agent run that tool. So a test scripts the
 * agent's part, plays the person by writing to the folder directly, and compares contents, modes
 * and the revert record. Three modules are wrapped so that single tests can alter them; a test
 * puts the old behaviour back or alters one call, because all tests here share the wrappers. Tests
 * about restarts hand one state folder to several agents, and a few use Snapshots without an
 * agent.
 */
import { execFileSync } from 'node:child_process';
import { randomBytes } from 'node:crypto';
import {
  appendFileSync,
  chmodSync,
  chownSync,
  closeSync,
  existsSync,
  mkdirSync,
  openSync,
  readdirSync,
  readFileSync,
  readlinkSync,
  renameSync,
  rmSync,
  statSync,
  symlinkSync,
  truncateSync,
  writeFileSync,
  writeSync,
} from 'node:fs';
import { lstat, rm } from 'node:fs/promises';
import { join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import { git } from '../git';
import { callsOf, createFolder, messagesOf, startTestAgent, textOf } from '../testing/testAgent';
import type { TestAgent } from '../testing/testAgent';
import { chatSaveProblem, writeUnwritten } from './keptFiles';
import { putBack } from './putBack';
import { Snapshots } from './Snapshots';

// Vitest lifts this call above the imports, so the session code gets the wrapped lstat too. It
// calls the real one until a test sets something else, as the test of a disk with whole seconds
// does.
vi.mock('node:fs/promises', async (original) => {
  // The rest of the module is passed on as it is, for the code under test also takes mkdir,
  // rename, cp and rm from it.
  const real = await original<{ lstat: typeof lstat }>();
  return { ...real, lstat: vi.fn(real.lstat) };
});

// What is wrapped is what importers get from the module. A test can thus let one putBack fail,
// while copyFile, move and versionOf from the same module go on as before.
vi.mock('./putBack', async (original) => {
  const real = await original<{ putBack: typeof putBack }>();
  return { ...real, putBack: vi.fn(real.putBack) };
});

// Wrapped for two purposes: one test counts with which files git is called, another rewrites an
// answer of git to look like that of an older one.
vi.mock('../git', async (original) => {
  const real = await original<{ git: typeof git }>();
  return { ...real, git: vi.fn(real.git) };
});

/**
 * Undefined means that nothing is there, so absence and content fit into one comparison. A folder
 * at the path throws, as reading it fails.
 */
const readIfThere = (path: string) => (existsSync(path) ? readFileSync(path, 'utf8') : undefined);
/**
 * The counterpart for names that a listing has given: a folder gives undefined, but a missing path
 * throws, because statSync does. Where a test reads a fixed path with it, it also checks that the
 * file is there.
 */
const readIfFile = (path: string) => (statSync(path).isFile() ? readFileSync(path, 'utf8') : undefined);

// Of 120 messages the newest 50 come first, which leaves 70. Put together again, both pages have
// to run from the first question to answer 60 without a gap or a message that comes twice.
test('older messages come page by page', async () => {
  const agent = await startTestAgent();
  const { data: session } = await agent.api.session.create({});
  const sessionID = session.id;
  agent.fillSession(sessionID, 120);
  const newest = await agent.api.session.messages({ sessionID, limit: 50 });
  // The cursor comes in a header and not in the body. Handing it back as "before" asks for what
  // lies ahead of the page.
  const before = newest.response.headers.get('x-next-cursor')!;
  // The limit is far above the 70 that are left, so this page reaches the beginning. The missing
  // cursor is what tells a client to stop asking.
  const older = await agent.api.session.messages({ sessionID, limit: 1_000_000, before });
  expect(older.response.headers.has('x-next-cursor')).toBe(false);
  const all = [...older.data, ...newest.data].map(({ parts }) => parts.at(-1));
  expect(older.data).toHaveLength(70);
  expect([all[0], all.at(-1)]).toMatchObject([
    { text: expect.stringMatching(/^Question 1:/) },
    { text: expect.stringMatching(/answer 60\.$/) },
  ]);
});

// Each title is put at the front, so ids is [Three, Two, One], the order that the list has to
// have.
test('sessions are listed newest first, below a cursor', async () => {
  const { api } = await startTestAgent();
  const ids: string[] = [];
  for (const title of ['One', 'Two', 'Three']) {
    ids.unshift((await api.session.create({ title })).data.id);
    // Without this wait two sessions could share a millisecond, and neither their order nor a
    // cursor that is a time would be certain.
    await new Promise((resolve) => setTimeout(resolve, 2));
  }
  // The newest one is archived. With "archived" it still leads the list, and without it the list
  // begins with the second.
  await api.session.update({ sessionID: ids[0]!, time: { archived: 5 } });
  const list = async (fields: object) => (await api.experimental.session.list(fields)).data.map(({ id }) => id);
  expect(await list({ roots: true, archived: true, limit: 2 })).toEqual(ids.slice(0, 2));
  expect(await list({ roots: true })).toEqual(ids.slice(1));
  const { data: second } = await api.session.get({ sessionID: ids[1]! });
  // The cursor is the time of the second session itself, and that one is not in the answer: what
  // comes is older than the cursor, so a session at the edge of a page does not come twice.
  expect(await list({ archived: true, cursor: second.time.updated })).toEqual([ids[2]]);
  // Null takes the mark away again, unlike a field that is left out, and the session is back at
  // the head of the list.
  await api.session.update({ sessionID: ids[0]!, time: { archived: null } });
  expect(await list({ roots: true, limit: 1 })).toEqual([ids[0]]);
});

// Goes through the whole life of a revert: taken back, brought back, taken back once more and then
// made final by a new prompt. One file existed before and one is new, so both overwriting and
// removing are covered.
test('revert takes back messages and files, unrevert brings them back, a new prompt settles it', async () => {
  const agent = await startTestAgent({ git: true, files: { 'kept.txt': 'old\n' } });
  const sessionID = await agent.say('!tool read {"filePath":"kept.txt"}');
  await agent.say(
    '!tool write {"filePath":"new.txt","content":"x"}\n!tool write {"filePath":"kept.txt","content":"new"}',
    sessionID,
  );
  const file = (name: string) => join(agent.folder.path, name);
  // Reverting to a prompt hides the prompt itself, too, so the id is that of the second prompt and
  // not of the answer before it.
  const second = (await messagesOf(agent, sessionID)).filter(({ info }) => info.role === 'user')[1]!.info.id;

  const reverted = await agent.api.session.revert({ sessionID, messageID: second });
  expect(reverted.data.revert).toMatchObject({ messageID: second, workspace: 'restored' });
  // The lines are counted from the reverted state to the one before the revert, so they tell what
  // the agent had done: new.txt shows an addition although the revert removes it. The order of the
  // files does not matter here.
  const lines = expect.arrayContaining([
    { file: 'kept.txt', additions: 1, deletions: 1 },
    { file: 'new.txt', additions: 1, deletions: 0 },
  ]);
  const prompt = (await messagesOf(agent, sessionID)).find(({ info }) => info.id === second);
  // The same numbers stand at the session and at the prompt, so a client can show them at either
  // place.
  expect([reverted.data.summary?.diffs, prompt?.info.summary]).toEqual([lines, { diffs: lines }]);
  expect([existsSync(file('new.txt')), readFileSync(file('kept.txt'), 'utf8')]).toEqual([false, 'old\n']);

  const back = await agent.api.session.unrevert({ sessionID });
  expect([back.data.revert, back.data.summary]).toEqual([undefined, undefined]);
  expect([existsSync(file('new.txt')), readFileSync(file('kept.txt'), 'utf8')]).toEqual([true, 'new']);

  await agent.api.session.revert({ sessionID, messageID: second });
  await agent.say('Other', sessionID);
  // A turn with a tool call makes three messages: the prompt, the answer with the call and the
  // closing answer. With the two of "Other" that is five, so nothing of the second turn is left.
  expect(await messagesOf(agent, sessionID)).toHaveLength(5);
  expect(await agent.event('message.removed')).toMatchObject({ sessionID, messageID: second });
  expect((await agent.api.session.get({ sessionID })).data?.revert).toBeUndefined();
});

// The agent has noted absolute paths of the old folders. After the move both ways back have to
// find the new ones: the state in the project, and the repeated edit in the folder beside it,
// which has no state.
test('a session goes on in folders that were moved, and what it did there before can still be taken back', async () => {
  const config = { permission: { external_directory: 'allow' as const } };
  const agent = await startTestAgent({ git: true, config, files: { 'own.txt': 'old' } });
  // The first is the project itself, the second an outer folder for which the configuration above
  // allows access.
  const moves = [agent.folder.path, createFolder({ 'own.txt': 'old' }).path].map((from) => ({
    from,
    to: `${from}-moved`,
  }));
  // The prompt consists of the old path. It is what the person wrote, so the move has to leave it
  // alone even though it looks like a path to be changed, which is checked below.
  const sessionID = await agent.say(agent.folder.path);
  const edits = moves.map(({ from }) => ({ filePath: join(from, 'own.txt'), oldString: 'old', newString: 'new' }));
  const calls = edits.map((edit) => `!tool edit ${JSON.stringify(edit)}`);
  // The task creates a session of a subagent. That one has to move along, so that the list below
  // shows the new folder twice.
  await agent.say([...calls, '!task {"description":"Look","prompt":"Hello"}'].join('\n'), sessionID);
  for (const { from, to } of moves) {
    renameSync(from, to);
    // Under its new name the folder is not the one that was created for the test, so the test
    // clears it away itself.
    onTestFinished(() => rmSync(to, { recursive: true }));
    await agent.api.vorncode.moveSession({ sessionID, from, to });
  }

  const [first, , second] = await messagesOf(agent, sessionID);
  expect(first!.parts).toMatchObject([{ text: agent.folder.path }]);
  const { data: sessions } = await agent.api.experimental.session.list({});
  expect(sessions.map(({ directory }) => directory)).toEqual([moves[0]!.to, moves[0]!.to]);
  const contents = () => moves.map(({ to }) => readFileSync(join(to, 'own.txt'), 'utf8'));
  // The first turn was plain text and made two messages, so the third message is the prompt with
  // the edits.
  const { data } = await agent.api.session.revert({ sessionID, messageID: second!.info.id });
  expect([data.revert?.workspace, contents()]).toEqual(['restored', ['old', 'old']]);
  await agent.api.session.unrevert({ sessionID });
  // A relative path shows where the session works now: the file has to appear in the moved
  // project. The prompt comes after the unrevert, so the edits stay in place.
  await agent.say('!tool write {"filePath":"next.txt","content":"x"}', sessionID);
  expect([existsSync(join(moves[0]!.to, 'next.txt')), contents()]).toEqual([true, ['new', 'new']]);
});

// A revert and a prompt compete for the same session here. If the prompt ran first, it would be
// among the messages that are hidden, so it has to wait for the revert.
test('a prompt that is sent while the session is taken back is answered after that', async () => {
  const agent = await startTestAgent({ git: true });
  const sessionID = await agent.say('First');
  const [first] = await messagesOf(agent, sessionID);
  // Not awaited, for the turn would last a minute. It has to be busy when the revert comes.
  const running = agent.say('!sleep 60000', sessionID);
  await agent.event('session.status', ({ status }) => status.type === 'busy');
  const reverting = agent.api.session.revert({ sessionID, messageID: first!.info.id });
  // The first that a revert does is to stop the turn.
  await agent.event('session.error');
  // All three are awaited together, since the stopped turn and the revert end in their own time.
  // The revert itself is waiting while the prompt is sent.
  await Promise.all([agent.say('Other', sessionID), reverting, running]);
  const { data } = await agent.api.session.get({ sessionID });
  const texts = (await messagesOf(agent, sessionID)).map(({ parts }) => parts.find(({ type }) => type === 'text'));
  // The revert went to the very first message, and the new prompt made that final. What is left
  // are the prompt and one answer, of which it only matters that it has a text.
  expect([data.revert, texts]).toMatchObject([undefined, [{ text: 'Other' }, {}]]);
});

// A summary goes on from the point of the revert just as a prompt does: the mark is gone
// afterwards, and the hidden turn must not have found its way into the text.
test('a summary leaves out what was taken back', async () => {
  const agent = await startTestAgent({ git: true });
  const sessionID = await agent.say('First');
  await agent.say('Second', sessionID);
  const [, , second] = await messagesOf(agent, sessionID);
  await agent.api.session.revert({ sessionID, messageID: second!.info.id });
  const model = { providerID: 'vorn', modelID: 'vorn-auto/free' };
  await agent.api.session.summarize({ sessionID, ...model });
  const { data } = await agent.api.session.get({ sessionID });
  expect([data.revert, await textOf(agent, sessionID)]).toEqual([undefined, expect.not.stringContaining('Second')]);
});

// With this attribute git turns \r\n into \n in what it stores. The old line end has to come back
// all the same, so the content must not pass through that change.
test('files come back as they were: with their line ends, and closed to others', async () => {
  const agent = await startTestAgent({ git: true, files: { '.gitattributes': '* text=auto', 'a.txt': 'old\r\n' } });
  agent.folder.write({ secret: 'old\n', key: 'old\n' });
  const files = ['a.txt', 'secret', 'key', 'new'].map((name) => join(agent.folder.path, name));
  const [, secret, key] = files;
  for (const file of [secret!, key!]) chmodSync(file, 0o600);
  // The umask comes last on purpose: it closes the file "new" alone, while the files before it are
  // written with the usual rights.
  const command = 'echo new > a.txt; echo new > secret; rm key; umask 077; echo new > new';
  const sessionID = await agent.say(`!tool bash ${JSON.stringify({ command })}`);
  const messageID = (await messagesOf(agent, sessionID))[0]!.info.id;
  // For each file either false, if it is gone, or its content and whether others are shut out:
  // 0o600 & 0o077 is 0 and gives true, 0o644 leaves 0o044 and gives false.
  const states = () =>
    files.map((file) => existsSync(file) && [readFileSync(file, 'utf8'), (statSync(file).mode & 0o077) === 0]);
  await agent.api.session.revert({ sessionID, messageID });
  // The key was deleted by the agent, so there is no file left to read a mode from. Its 0o600 has
  // to come from what was noted before, or it would be open to others after the revert.
  expect(states()).toEqual([['old\r\n', false], ['old\n', true], ['old\n', true], false]);
  await agent.api.session.unrevert({ sessionID });
  expect(states()).toEqual([['new\n', false], ['new\n', true], false, ['new\n', true]]);
});

// Here whole files and folders are deleted and made anew, so their modes can't be read from what
// stands in their place.
test('a revert and its undoing bring back who may read and run what', async () => {
  const agent = await startTestAgent({
    git: true,
    files: { key: 'x', secret: 'x', 'run.sh': 'x', 'closed/a.txt': 'x' },
  });
  const { path } = agent.folder;
  const run = (command: string) => `!tool bash ${JSON.stringify({ command })}`;
  // Lists what is below the folder with its mode, such as "run.sh 750". Folders are in it as well,
  // since their modes have to come back like those of files.
  const modes = () => {
    const names = readdirSync(path, { recursive: true, encoding: 'utf8' }).filter((name) => !name.startsWith('.git'));
    return names.toSorted().map((name) => `${name} ${(statSync(join(path, name)).mode & 0o777).toString(8)}`);
  };
  // This mode is set before the first turn, and the others below between the two turns. A state
  // must therefore carry both what was there from the start and what changed later without a new
  // content.
  execFileSync('chmod', ['400', 'secret'], { cwd: path });
  const sessionID = await agent.say(run('echo x > first'));
  execFileSync('sh', ['-c', 'chmod 600 key; chmod 750 run.sh; chmod 700 closed'], { cwd: path });
  const before = modes();
  // Everything is replaced: "secret" comes again with the default mode, "closed" becomes a folder
  // with 711 and another file in it, and "made" is new. Nothing of the old modes is left on the
  // disk.
  const replacing =
    'rm -rf key secret run.sh closed; echo new | tee secret made; mkdir -m 711 closed; echo new > closed/b';
  // The blank line puts the chmod into a step of its own, after the one that made the file. The
  // undoing has to bring back the last mode and not that of the first step.
  await agent.say([run(replacing), run('chmod 600 made')].join('\n\n'), sessionID);
  const after = modes();
  const second = (await messagesOf(agent, sessionID)).filter(({ info }) => info.role === 'user')[1]!;
  const { data } = await agent.api.session.revert({ sessionID, messageID: second.info.id });
  expect(modes()).toEqual(before);
  // The copies may hold what only the person could read, so their folder has to be closed to
  // everybody else.
  expect(statSync(data.revert!.copies!.folder).mode & 0o077).toBe(0);
  await agent.api.session.unrevert({ sessionID });
  expect(modes()).toEqual(after);
});

test('a revert opens no file that the person has closed, and its undoing brings back all modes', async () => {
  // The columns are the mode at first, after the agent's chmod, after the person's, and after the
  // revert. For env the file there has 600, which admits at most 700, and 644 & 700 is 600: it
  // stays closed. For off.sh the 644 there admits 755, since whoever may read may run again, so
  // 755 comes back. For "new" the agent took the rights of others itself, and these are added
  // before the comparison, which leads to 644.
  const cases = {
    env: { before: '644', edited: '644', person: '600', reverted: '600' },
    secret: { before: '600', edited: '600', person: '644', reverted: '600' },
    'own.sh': { before: '755', edited: '755', person: '700', reverted: '700' },
    'off.sh': { before: '755', edited: '644', person: '644', reverted: '755' },
    'on.sh': { before: '644', edited: '755', person: '755', reverted: '644' },
    // As with `mktemp`.
    new: { before: '644', edited: '600', person: '600', reverted: '644' },
  };
  const names = Object.keys(cases);
  const agent = await startTestAgent({ git: true, files: Object.fromEntries(names.map((name) => [name, 'old'])) });
  // Gives one chmod for each file in the state asked for. The agent and the person use the same
  // list, and differ in who runs it.
  const commands = (state: 'before' | 'edited' | 'person') =>
    Object.entries(cases).map(([name, modes]) => `chmod ${modes[state]} ${name}`);
  const change = (state: 'before' | 'person') =>
    execFileSync('sh', ['-c', commands(state).join('; ')], { cwd: agent.folder.path });
  const modes = () => names.map((name) => (statSync(join(agent.folder.path, name)).mode & 0o777).toString(8));
  change('before');
  const command = [...commands('edited'), ...names.map((name) => `echo new > ${name}`)].join('; ');
  const sessionID = await agent.say(`!tool bash ${JSON.stringify({ command })}`);
  change('person');
  // The agent writes once more without touching a mode. The modes that the person chose are thus
  // the ones that stand there when the revert begins.
  await agent.say(
    `!tool bash ${JSON.stringify({ command: names.map((name) => `echo newer > ${name}`).join('; ') })}`,
    sessionID,
  );
  const messageID = (await messagesOf(agent, sessionID))[0]!.info.id;
  await agent.api.session.revert({ sessionID, messageID });
  expect(modes()).toEqual(Object.values(cases).map(({ reverted }) => reverted));
  await agent.api.session.unrevert({ sessionID });
  // The undoing goes back to the moment before the revert, so the person's modes count, not the
  // agent's: env gets 600 and not 644.
  expect(modes()).toEqual(Object.values(cases).map(({ person }) => person));
});

// Three kinds of folders: one that the turn made, one that it made but where the person has put
// something since, and one that was there before.
test('folders that a reverted turn has made for its files go with them, and no others', async () => {
  const agent = await startTestAgent({ git: true });
  const at = (path: string) => join(agent.folder.path, path);
  // Empty at first, and git knows no empty folders. That it is older than the prompt has to be
  // seen from the folder itself.
  mkdirSync(at('mine'));
  const write = (file: string) => `!tool write {"filePath":"${file}","content":"x"}`;
  const sessionID = await agent.say([write('made/deep/a.txt'), write('shared/b.txt'), write('mine/c.txt')].join('\n'));
  writeFileSync(at('shared/own.txt'), 'of the person');
  const [first] = await messagesOf(agent, sessionID);
  await agent.api.session.revert({ sessionID, messageID: first!.info.id });
  // "made" goes with all below it. "shared" stays because of the person's file, and "mine" stays
  // although the revert leaves it empty.
  expect(['made', 'shared', 'shared/b.txt', 'mine', 'mine/c.txt'].map((path) => existsSync(at(path)))).toEqual([
    false,
    true,
    false,
    true,
    false,
  ]);
  await agent.api.session.unrevert({ sessionID });
  // The undoing has to make both folders again before it can put the file there.
  expect(existsSync(at('made/deep/a.txt'))).toBe(true);
});

// Going back further means that the first revert is undone and a new one begins at the earlier
// message. What the person wrote between the two must pass through both steps unharmed.
test('what the person writes after a revert outlives the next one, and taking it back', async () => {
  const agent = await startTestAgent({ git: true, files: { 'notes.txt': 'old' } });
  const sessionID = await agent.say('!tool write {"filePath":"one.txt","content":"1"}');
  await agent.say('!tool write {"filePath":"two.txt","content":"2"}', sessionID);
  const prompts = (await messagesOf(agent, sessionID)).filter(({ info }) => info.role === 'user');
  const revertTo = (index: number) => agent.api.session.revert({ sessionID, messageID: prompts[index]!.info.id });
  const read = (name: string) => {
    const path = join(agent.folder.path, name);
    return existsSync(path) ? readFileSync(path, 'utf8') : undefined;
  };
  await revertTo(1);
  agent.folder.write({ 'notes.txt': 'new', 'mine.txt': 'mine' });
  // two.txt comes back for a moment and goes again together with one.txt. The two files of the
  // person belong to neither turn and stay.
  await revertTo(0);
  expect(['notes.txt', 'mine.txt', 'one.txt', 'two.txt'].map(read)).toEqual(['new', 'mine', undefined, undefined]);
  // The person writes to the very path that the revert has emptied. Undoing must then not put the
  // agent's "1" over it, while two.txt comes back as nobody has touched it.
  agent.folder.write({ 'one.txt': 'my own' });
  await agent.api.session.unrevert({ sessionID });
  expect(['notes.txt', 'mine.txt', 'one.txt', 'two.txt'].map(read)).toEqual(['new', 'mine', 'my own', '2']);
});

test('what the person has written into the files of the agent outlives a revert and the prompt after it', async () => {
  // Read as a pattern, the name [a].txt fits a.txt and not itself. If git got it that way, the
  // revert of the one file would change the other.
  const agent = await startTestAgent({ git: true, files: { '[a].txt': 'old', 'a.txt': 'old', 'b.txt': 'old' } });
  const write = (file: string, content: string) => `!tool write ${JSON.stringify({ filePath: file, content })}`;
  const read = (file: string) => `!tool read ${JSON.stringify({ filePath: file })}`;
  const sessionID = await agent.say(['[a].txt', 'a.txt', 'b.txt'].map(read).join('\n'));
  await agent.say(['[a].txt', 'a.txt', 'b.txt'].map((file) => write(file, 'one')).join('\n'), sessionID);
  agent.folder.write({ 'a.txt': 'one, and mine', 'b.txt': 'one, and mine' });
  // The agent reads what the person wrote into b.txt and replaces it. The state before this step
  // is "one, and mine", so b.txt goes back to that and no further.
  await agent.say(`${read('b.txt')}\n\n${write('b.txt', 'two')}`, sessionID);
  const second = (await messagesOf(agent, sessionID)).filter(({ info }) => info.role === 'user')[1]!.info.id;
  const { data } = await agent.api.session.revert({ sessionID, messageID: second });
  // Both files hold words of the person that came after the agent's first change, so they are
  // named as kept. [a].txt, which the person left alone, goes all the way back to "old".
  expect(data.revert?.kept?.toSorted()).toEqual(['a.txt', 'b.txt'].map((file) => join(agent.folder.path, file)));
  // After a new prompt the undoing is no longer possible. That is why the person's words have to
  // be in the files themselves by now.
  await agent.say('Other', sessionID);
  const contents = ['[a].txt', 'a.txt', 'b.txt'].map((file) => readFileSync(join(agent.folder.path, file), 'utf8'));
  expect(contents).toEqual(['old', 'one, and mine', 'one, and mine']);
});

// The turn stops twice, once for the question and once for the permission. Each time the person
// writes a file, which must not be counted as part of the step that goes on afterwards.
test('what the person writes while the agent waits for an answer is not taken back', async () => {
  const agent = await startTestAgent({ git: true, config: { permission: { bash: 'ask' } } });
  const { data: session } = await agent.api.session.create({});
  const text = '!ask Which?\n\n!tool bash {"command":"echo x > new.txt"}';
  const sessionID = session.id;
  // Not awaited here, because the turn can't end before both replies below have been given.
  const turn = agent.say(text, sessionID);
  const question = await agent.event('question.asked');
  agent.folder.write({ 'first.txt': 'mine' });
  await agent.api.question.reply({ requestID: question.id, answers: [['This']] });
  const permission = await agent.event('permission.asked');
  agent.folder.write({ 'second.txt': 'mine' });
  await agent.api.permission.reply({ requestID: permission.id, reply: 'once' });
  await turn;
  const messageID = (await messagesOf(agent, sessionID))[0]!.info.id;
  await agent.api.session.revert({ sessionID, messageID });
  // Only the file of the command is gone. Had the state been taken before the waiting and not
  // after it, second.txt would have looked like a work of the command.
  expect(readdirSync(agent.folder.path).toSorted()).toEqual(['.git', 'first.txt', 'second.txt']);
});

test('a folder that became a file comes back, and goes again', async () => {
  const agent = await startTestAgent({ git: true, files: { 'a/x.txt': 'x', 'b.txt': 'b' } });
  // Both directions at once: the folder "a" turns into a file, and the file b.txt into a folder.
  // On the way back each has to be cleared before the other kind can stand there.
  const command = 'rm -r a b.txt; echo file > a; mkdir b.txt; echo c > b.txt/c';
  const sessionID = await agent.say(`!tool bash ${JSON.stringify({ command })}`);
  const files = () =>
    readdirSync(agent.folder.path, { recursive: true, encoding: 'utf8' }).filter((name) => !name.startsWith('.git'));
  const messageID = (await messagesOf(agent, sessionID))[0]!.info.id;
  const { data } = await agent.api.session.revert({ sessionID, messageID });
  // For a/x.txt the file "a" is in the way as a part of the path, while for b.txt the folder
  // stands at the path itself. Those are two different cases in putBack.
  expect([data.revert?.workspace, files().toSorted()]).toEqual(['restored', ['a', 'a/x.txt', 'b.txt']]);
  await agent.api.session.unrevert({ sessionID });
  expect(files().toSorted()).toEqual(['a', 'b.txt', 'b.txt/c']);
});

// Giving a folder to another group needs root, so other users skip this test.
test.runIf(process.getuid?.() === 0)('a file that comes back belongs to the group that shares its folder', async () => {
  const agent = await startTestAgent({ git: true });
  const { path } = agent.folder;
  chownSync(path, 0, 50);
  // The leading 2 lets new files take the group of the folder. The draft of a file is therefore
  // made beside its place and then renamed: one made elsewhere and moved in would keep its own
  // group.
  chmodSync(path, 0o2775);
  agent.folder.write({ 'a.txt': 'old' });
  const sessionID = await agent.say('!tool write {"filePath":"a.txt","content":"new"}');
  await agent.api.session.revert({ sessionID, messageID: (await messagesOf(agent, sessionID))[0]!.info.id });
  expect([readFileSync(join(path, 'a.txt'), 'utf8'), statSync(join(path, 'a.txt')).gid]).toEqual(['old', 50]);
});

// "data" was a link to "store" and is a real folder now. The revert must neither follow the link
// and harm "store" nor lose the file that git ignores and so has no state of.
test('a link that became a folder comes back, and what the person has put there is in the copies', async () => {
  const agent = await startTestAgent({ git: true, files: { '.gitignore': '*.csv', 'store/a.txt': 'a' } });
  const at = (path: string) => join(agent.folder.path, path);
  symlinkSync('store', at('data'));
  const sessionID = await agent.say('!tool bash {"command":"rm data; mkdir data; echo x > data/new.txt"}');
  agent.folder.write({ 'data/measured.csv': '1' });
  const messageID = (await messagesOf(agent, sessionID))[0]!.info.id;
  const { data } = await agent.api.session.revert({ sessionID, messageID });
  // readlinkSync throws on anything but a link, so this also proves that no folder is left there.
  // The file in "store" shows that the link was put back without touching its target.
  expect([data.revert?.workspace, readlinkSync(at('data')), existsSync(at('store/a.txt'))]).toEqual([
    'restored',
    'store',
    true,
  ]);
  // The whole folder was moved to the copies, with the ignored file in it, and the session names
  // it so that the person can find it.
  const { folder, files } = data.revert!.copies!;
  expect(files).toContain(at('data'));
  expect(readFileSync(join(folder, 'in the way/data/measured.csv'), 'utf8')).toBe('1');
});

test.each(['plan/own.csv', 'plan/own.txt'])(
  'undoing a revert leaves alone what the person has made: %s',
  async (own) => {
    const agent = await startTestAgent({ git: true, files: { '.gitignore': '*.csv' } });
    const sessionID = await agent.say('!tool write {"filePath":"plan","content":"x"}');
    const messageID = (await messagesOf(agent, sessionID))[0]!.info.id;
    await agent.api.session.revert({ sessionID, messageID });
    agent.folder.write({ [own]: 'mine' });
    // When undoing, nothing may be put away to make room. The folder stays, and the agent's file
    // does not come back.
    await agent.api.session.unrevert({ sessionID });
    expect(readFileSync(join(agent.folder.path, own), 'utf8')).toBe('mine');
  },
);

test('files that do not come back with the messages are named', async () => {
  const agent = await startTestAgent({ git: true, files: { 'a.txt': 'old' } });
  const sessionID = await agent.say('!tool bash {"command":"printf new > a.txt; printf new > b.txt"}');
  await agent.say('!tool bash {"command":"printf new > c.txt"}', sessionID);
  // The first turn had a tool call, so the third message is its closing answer. Going back to it
  // hides the second command but leaves the changes of the first.
  const [first, , second] = (await messagesOf(agent, sessionID)).map(({ info }) => info.id);
  const at = (name: string) => join(agent.folder.path, name);
  await agent.api.session.revert({ sessionID, messageID: first! });
  // One of them the person has brought back themselves.
  agent.folder.write({ 'a.txt': 'mine', 'b.txt': 'new' });
  // This goes forward from the first message, so the earlier revert is undone first. a.txt holds
  // something else now and is named; b.txt holds "new" again, just what would have come back, so
  // it is no loss.
  const upToSecond = await agent.api.session.revert({ sessionID, messageID: second! });
  expect(upToSecond.data.notBack).toEqual([at('a.txt')]);
  agent.folder.write({ 'c.txt': 'mine' });
  const all = await agent.api.session.unrevert({ sessionID });
  expect(all.data.notBack).toEqual([at('c.txt')]);
  // The list is part of the answer to that one call and is not saved with the session, so asking
  // later does not bring the notice up again.
  expect((await agent.api.session.get({ sessionID })).data.notBack).toBeUndefined();
});

// Going from the later message to the first one undoes the earlier revert, too, and b.txt can't
// come back then. But the person wanted it gone anyway, so there is no news in that.
test('who goes back further hears of no files that did not come back', async () => {
  const agent = await startTestAgent({ git: true });
  const sessionID = await agent.say('!tool bash {"command":"printf new > a.txt"}');
  await agent.say('!tool bash {"command":"printf new > b.txt"}', sessionID);
  const [first, , second] = (await messagesOf(agent, sessionID)).map(({ info }) => info.id);
  await agent.api.session.revert({ sessionID, messageID: second! });
  agent.folder.write({ 'b.txt': 'mine' });
  const { data } = await agent.api.session.revert({ sessionID, messageID: first! });
  expect([data.notBack, existsSync(join(agent.folder.path, 'a.txt'))]).toEqual([undefined, false]);
});

test('what is saved while files go back is in the copies, and while they come again it stays', async () => {
  const agent = await startTestAgent({ git: true, files: { 'a.txt': 'old', 'b.txt': 'old' } });
  const file = join(agent.folder.path, 'a.txt');
  const write = (name: string, content: string) => `!tool write {"filePath":"${name}","content":"${content}"}`;
  // One of them the agent has changed back.
  const read = '!tool read {"filePath":"a.txt"}\n!tool read {"filePath":"b.txt"}';
  // b.txt goes to "new" and back to "old", so the revert has nothing to do there. That keeps it
  // out of the copies, whose count is checked below.
  const calls = [read, write('a.txt', 'new'), write('b.txt', 'new'), write('b.txt', 'old')];
  const sessionID = await agent.say(calls.join('\n\n'));
  const messageID = (await messagesOf(agent, sessionID))[0]!.info.id;
  // The real method is taken before it is replaced, since the replacement has to call it.
  const { restore } = Snapshots.prototype;
  // Writes the file at the last moment before files change, after the revert has copied it and
  // noted its version. This holds for one call; the next one goes to the real method again.
  const saveMeanwhile = (text: string) =>
    vi.spyOn(Snapshots.prototype, 'restore').mockImplementationOnce(function (this: Snapshots, ...change) {
      writeFileSync(file, text);
      return restore.apply(this, change);
    });
  saveMeanwhile('mine');
  const { data } = await agent.api.session.revert({ sessionID, messageID });
  expect(readFileSync(file, 'utf8')).toBe('old');
  // The version no longer fits the noted one, so the file is moved to the copies instead of being
  // overwritten. The write tool had named the file, hence the one entry comes from this late move.
  expect(data.revert?.copies).toMatchObject({ files: [file], count: 1 });
  expect(readFileSync(join(data.revert!.copies!.folder, 'in the way/a.txt'), 'utf8')).toBe('mine');
  saveMeanwhile('mine, too');
  await agent.api.session.unrevert({ sessionID });
  // The undoing meets the same late change but puts nothing away: what the person has just saved
  // stays where it is.
  expect(readFileSync(file, 'utf8')).toBe('mine, too');
});

test('a file that cannot be written keeps no other one from coming back, and is named', async () => {
  const agent = await startTestAgent({ git: true, files: { 'b.txt': 'old', 'c.txt': 'old' } });
  const files = ['a.txt', 'b.txt', 'c.txt'].map((name) => join(agent.folder.path, name));
  const sessionID = await agent.say('!tool bash {"command":"for file in a b c; do printf new > $file.txt; done"}');
  const messageID = (await messagesOf(agent, sessionID))[0]!.info.id;
  // Hits the first file that is put back and no other. This way the failure does not depend on
  // rights, which would not stop root.
  vi.mocked(putBack).mockRejectedValueOnce(new Error('Permission denied'));
  const { data } = await agent.api.session.revert({ sessionID, messageID });
  expect(data.revert).toMatchObject({ workspace: 'restored', unwritable: [files[0]] });
  // The file that failed is left out of the lines, for nothing of it was taken back. These names
  // are relative to the project, those of "unwritable" are full paths.
  expect(data.summary?.diffs?.map(({ file }) => file)).toEqual(['b.txt', 'c.txt']);
  // a.txt did not exist before the turn and should have gone, so "new" shows the failure. The
  // other two went back in spite of it.
  expect(files.map((file) => readFileSync(file, 'utf8'))).toEqual(['new', 'old', 'old']);
});

test('what a revert took comes back once the folder is there again, and the messages with it', async () => {
  const agent = await startTestAgent({ git: true, files: { 'a.txt': 'old' } });
  const { path } = agent.folder;
  const sessionID = await agent.say('!tool bash {"command":"printf new > a.txt"}');
  const messageID = (await messagesOf(agent, sessionID))[0]!.info.id;
  await agent.api.session.revert({ sessionID, messageID });
  // Looks like a disk that is not there just now. If the messages came back at this point, the
  // record that leads to the files would be gone with the revert.
  renameSync(path, `${path}-away`);
  // The call fails before anything changes, so the same call succeeds as soon as the folder has
  // its name again.
  await expect(agent.api.session.unrevert({ sessionID })).rejects.toThrow(`no git repository in "${path}" just now`);
  renameSync(`${path}-away`, path);
  const { data } = await agent.api.session.unrevert({ sessionID });
  expect([data.revert, readFileSync(join(path, 'a.txt'), 'utf8')]).toEqual([undefined, 'new']);
});

// Replacing a file that a program has open would leave the program writing to a file without a
// name, and what it saves would be lost.
test.runIf(process.platform === 'linux')('a database that a running server has open stays, and is named', async () => {
  const before = { 'a.db': 'old', 'b.txt': 'old', seen: 'old', 'seen-shm': 'old' };
  const agent = await startTestAgent({ git: true, files: before });
  const files = ['a.db', 'b.txt', 'new.db', 'seen-shm'].map((name) => join(agent.folder.path, name));
  const sessionID = await agent.say(
    '!tool bash {"command":"for file in *.* new.db seen-shm; do printf new > $file; done"}',
  );
  const messageID = (await messagesOf(agent, sessionID))[0]!.info.id;
  // Three are open for writing, one of them for appending. b.txt is open for reading only, and
  // that does not keep it from going back.
  const servers = [openSync(files[0]!, 'r+'), openSync(files[2]!, 'a'), openSync(files[3]!, 'r+')];
  const reader = openSync(files[1]!, 'r');
  const { data } = await agent.api.session.revert({ sessionID, messageID });
  // Writing through the open files shows whether they are still the ones on disk. "saved" covers
  // the three letters of "new" from the start, and the appending one gives "newsaved".
  for (const file of servers) writeSync(file, 'saved');
  for (const file of [...servers, reader]) closeSync(file);
  expect(files.map(readIfThere)).toEqual(['saved', 'old', 'newsaved', 'saved']);
  expect(data.revert?.unwritable).toEqual([files[0], files[2], files[3]]);
  // Since the revert did not take these files, their later changes are no loss when it is undone.
  // b.txt alone comes back.
  expect((await agent.api.session.unrevert({ sessionID })).data.notBack).toBeUndefined();
  expect(files.map(readIfThere)).toEqual(['saved', 'new', 'newsaved', 'saved']);
});

// One open file holds back all the others here. Otherwise the messages would stay hidden while
// half of their files were there again.
test.runIf(process.platform === 'linux')(
  'while a program has one of the files open, none comes back without its messages',
  async () => {
    const agent = await startTestAgent({
      git: true,
      files: { '.gitignore': 'own.txt', 'a.db': 'old', 'own.txt': 'old' },
    });
    const files = ['a.db', 'new.txt', 'own.txt'].map((name) => join(agent.folder.path, name));
    const sessionID = await agent.say(
      '!tool bash {"command":"printf new | tee a.db > new.txt"}\n!tool edit {"filePath":"own.txt","oldString":"old","newString":"new"}',
    );
    expect(files.map(readIfThere)).toEqual(['new', 'new', 'new']);
    const messageID = (await messagesOf(agent, sessionID))[0]!.info.id;
    await agent.api.session.revert({ sessionID, messageID });
    const server = openSync(files[0]!, 'r+');
    // own.txt is ignored by git and comes back as a repeated edit, which is done before the files
    // with a state. That it is still "old" below shows that the check comes ahead of both.
    await expect(agent.api.session.unrevert({ sessionID })).rejects.toThrow(
      `"${files[0]}" is open in a running program.`,
    );
    expect(files.map(readIfThere)).toEqual(['old', undefined, 'old']);
    closeSync(server);
    expect((await agent.api.session.unrevert({ sessionID })).data.notBack).toBeUndefined();
    expect(files.map(readIfThere)).toEqual(['new', 'new', 'new']);
  },
);

// SQLite keeps what is not yet in the database in a file that ends in -wal. An old database beside
// a newer one of these would be neither of the two states.
test('a database goes back only together with what an ended program had not yet written into it', async () => {
  const agent = await startTestAgent({ git: true, files: { '.gitignore': 'a.db-*', 'a.db': 'old', 'b.db': 'old' } });
  const files = ['a.db', 'a.db-wal', 'b.db', 'b.db-wal'].map((name) => join(agent.folder.path, name));
  const sessionID = await agent.say(
    '!tool bash {"command":"for file in a.db b.db; do printf new | tee $file > $file-wal; done"}',
  );
  const messageID = (await messagesOf(agent, sessionID))[0]!.info.id;
  const { data } = await agent.api.session.revert({ sessionID, messageID });
  // Git ignores a.db-wal, so nothing is known of its earlier state and the database stays with it.
  // For b.db both are known: the database goes back and the new file beside it goes.
  expect(files.map(readIfThere)).toEqual(['new', 'new', 'old', undefined]);
  expect(data.revert?.unwritable).toEqual([files[0]]);
});

test('what a program has left beside a database comes back only with the database that it belongs to', async () => {
  // Gives six names, each database followed by its -wal file. The lists that are compared below
  // have this order.
  const names = ['ignored.db', 'written.db', 'seen.db'].flatMap((name) => [name, `${name}-wal`]);
  const before = Object.fromEntries(names.map((name) => [name, 'old']));
  // The pattern hides ignored.db but not ignored.db-wal, so git knows the state of the companion
  // and not of the database.
  const agent = await startTestAgent({ git: true, files: { '.gitignore': '*ignored.db', ...before } });
  const now = () => names.map((name) => readIfThere(join(agent.folder.path, name)));
  const sessionID = await agent.say(
    '!tool bash {"command":"for file in *.db; do printf new | tee $file > $file-shm; rm $file-wal; done"}',
  );
  const messageID = (await messagesOf(agent, sessionID))[0]!.info.id;
  // The person writes into one database. Beside the other lie an empty -wal and a new -shm, such
  // as a program leaves that has merely looked into it; this must not count as a change of
  // seen.db.
  agent.folder.write({ 'written.db': 'mine', 'seen.db-wal': '', 'seen.db-shm': 'seen' });
  const { data: reverted } = await agent.api.session.revert({ sessionID, messageID });
  expect(reverted.revert?.kept?.join()).not.toContain('seen.db');
  // The -wal files of the first two stay away because their databases do not go back. seen.db and
  // its companion come back together.
  expect(now()).toEqual(['new', undefined, 'mine', undefined, 'old', 'old']);
  // Now there is something in it that belongs to the old database. The undoing must leave both
  // alone, or the new database would stand beside changes of the old one.
  agent.folder.write({ 'seen.db-wal': 'mine' });
  const { data } = await agent.api.session.unrevert({ sessionID });
  expect(now()).toEqual(['new', undefined, 'mine', undefined, 'old', 'mine']);
  expect(data.notBack).toEqual([join(agent.folder.path, 'seen.db'), join(agent.folder.path, 'seen.db-wal')]);
});

test('folders that were edited and later became files come back as they were before both', async () => {
  const agent = await startTestAgent({ git: true, files: { '0.txt': '0', 'a/x.txt': '0' } });
  // In the first step a/x.txt and b/x.txt are files in folders, in the second "a" and "b" are
  // files themselves. One path thus needs the state of the first step and its parent that of the
  // second, though both can't be there at once.
  const steps = [
    'mkdir b; for file in 0.txt a/x.txt b/x.txt; do echo 1 > $file; done',
    'rm -r a b; for file in 0.txt a b; do echo 2 > $file; done',
  ];
  const sessionID = await agent.say(steps.map((command) => `!tool bash ${JSON.stringify({ command })}`).join('\n\n'));
  const messageID = (await messagesOf(agent, sessionID))[0]!.info.id;
  const { data } = await agent.api.session.revert({ sessionID, messageID });
  // "b" was first a folder and then a file, and before the turn neither. It must be gone and not
  // left as the folder of the first step.
  expect([data.revert?.workspace, existsSync(join(agent.folder.path, 'b'))]).toEqual(['restored', false]);
  const contents = ['0.txt', 'a/x.txt'].map((file) => readFileSync(join(agent.folder.path, file), 'utf8'));
  expect(contents).toEqual(['0', '0']);
});

// Git can't add an inner repository without a commit and refuses, and it notes one with a commit
// as a single entry instead of its files. Neither may spoil the state of the project around it.
test.each([
  ['no commit yet', 'true'],
  ['a commit', 'git -C inner -c user.name=a -c user.email=a@a commit -q --allow-empty -m x'],
])('a repository within the project that has %s does not keep a revert from the rest', async (_state, commit) => {
  const agent = await startTestAgent({ git: true, files: { 'a.txt': 'old' } });
  const command = `git init -q inner; ${commit}; echo x > inner/x; echo new > a.txt`;
  const sessionID = await agent.say(`!tool bash ${JSON.stringify({ command })}`);
  // One more step after the inner repository is there, so that further states are taken with it in
  // place.
  await agent.say('!tool write {"filePath":"a.txt","content":"newer"}', sessionID);
  const messageID = (await messagesOf(agent, sessionID))[0]!.info.id;
  const { data } = await agent.api.session.revert({ sessionID, messageID });
  expect(data.revert?.workspace).toBe('restored');
  expect(readFileSync(join(agent.folder.path, 'a.txt'), 'utf8')).toBe('old');
});

test('a step goes back, and comes again, however many files it makes', async () => {
  const agent = await startTestAgent({ git: true, files: { 'a.txt': 'old' } });
  // All names together are longer than what the system lets a program start with.
  const folder = Array.from({ length: 14 }, () => 'x'.repeat(240)).join('/');
  // The path of the folder has 14 * 240 + 13 = 3373 characters, which a single path may still
  // have. With 800 files that is about 2.7 million in all, too much to hand to git as arguments.
  const command = `echo new > a.txt; mkdir -p ${folder}; cd ${folder}; for i in $(seq 800); do echo $i > $i; done`;
  const sessionID = await agent.say(
    `!tool bash ${JSON.stringify({ command })}\n\n!tool bash {"command":"echo newer > a.txt"}`,
  );
  // The second value is the count of files, or false once the folder is gone. The count tells
  // whether some names got lost on the way.
  const files = () => [
    readFileSync(join(agent.folder.path, 'a.txt'), 'utf8'),
    existsSync(join(agent.folder.path, folder)) && readdirSync(join(agent.folder.path, folder)).length,
  ];
  expect(files()).toEqual(['newer\n', 800]);
  const messageID = (await messagesOf(agent, sessionID))[0]!.info.id;
  await agent.api.session.revert({ sessionID, messageID });
  expect(files()).toEqual(['old', false]);
  await agent.api.session.unrevert({ sessionID });
  expect(files()).toEqual(['newer\n', 800]);
});

// The command makes "begun", waits for the file of the other session and then goes on. So the
// foreign edit surely falls between the two states of this step.
test('what another session edits while a command runs is not taken back with it', async () => {
  const agent = await startTestAgent({ git: true });
  const waiting = 'until [ -e other.txt ]; do sleep 0.05; done; echo x > own.txt';
  const { data: first } = await agent.api.session.create({});
  // The subagent writes part.txt in the same step. That file has to go back, for what a subagent
  // does belongs to the turn that started it.
  const turn = agent.say(
    `!tool bash ${JSON.stringify({ command: `touch begun; ${waiting}` })}\n!task {"description":"Write","prompt":${JSON.stringify('!tool write {"filePath":"part.txt","content":"x"}')}}`,
    first.id,
  );
  await expect.poll(() => existsSync(join(agent.folder.path, 'begun'))).toBe(true);
  // Without an id this goes to a new session in the same folder, which ends while the first turn
  // is still waiting.
  await agent.say('!tool write {"filePath":"other.txt","content":"x"}');
  await turn;
  const messageID = (await messagesOf(agent, first.id))[0]!.info.id;
  await agent.api.session.revert({ sessionID: first.id, messageID });
  expect(readdirSync(agent.folder.path).toSorted()).toEqual(['.git', 'other.txt']);
});

/** The agent runs a command, does the rest, and while the command runs the person is at work. */
async function sayWhile(agent: TestAgent, sessionID: string, rest: string, atWork: () => unknown): Promise<void> {
  const begun = join(agent.folder.path, 'begun');
  // The loop ends when "go" appears, and the command removes both signals, so they turn up in no
  // later comparison.
  const command = 'touch begun; until [ -e go ]; do sleep 0.05; done; rm begun go';
  const turn = agent.say(`!tool bash ${JSON.stringify({ command })}\n${rest}`, sessionID);
  // Once "begun" is there the step has started and its first state is taken. Work done earlier
  // would count as done before the step, which is another case.
  await expect.poll(() => existsSync(begun)).toBe(true);
  await atWork();
  agent.folder.write({ go: '' });
  // The work is inside the step only if the turn ends after it, so the helper returns when the
  // whole turn is over.
  await turn;
}

test('what the person writes while a command runs goes back with its changes, and is kept', async () => {
  const agent = await startTestAgent({ git: true, files: { 'notes.txt': 'old', 'tidy.txt': 'old' } });
  const sessionID = await agent.say('!tool write {"filePath":"named.txt","content":"x"}');
  // Nobody can tell the person's two files from what the command did. They go back with tidy.txt,
  // and copies of all three are made first.
  await sayWhile(agent, sessionID, '!tool bash {"command":"echo tidied > tidy.txt"}', () =>
    agent.folder.write({ 'notes.txt': 'old, and mine', 'new/own.txt': 'mine' }),
  );
  const messageID = (await messagesOf(agent, sessionID))[0]!.info.id;
  const { data } = await agent.api.session.revert({ sessionID, messageID });
  const names = ['new/own.txt', 'notes.txt', 'tidy.txt'];
  const contentsIn = (folder: string) =>
    names.map((name) => existsSync(join(folder, name)) && readFileSync(join(folder, name), 'utf8'));
  expect(contentsIn(agent.folder.path)).toEqual([false, 'old', 'old']);
  const { folder, files } = data.revert!.copies!;
  // named.txt is missing from the list, though it went back, too: the write tool named it, so it
  // is known to be the agent's.
  expect(files.toSorted()).toEqual(names.map((name) => join(agent.folder.path, name)));
  await agent.say('Other', sessionID);
  expect(contentsIn(folder)).toEqual(['mine', 'old, and mine', 'tidied\n']);
  // After the prompt the session keeps the names and their number but not the folder. The copies
  // themselves are still there, as the line before has read them.
  expect((await agent.api.session.get({ sessionID })).data.copies).toEqual({ files, count: 3 });
  await agent.api.session.delete({ sessionID });
  expect(existsSync(folder)).toBe(false);
});

// The difference to a plain write is noteEdit: the agent is told who saved the file. So it neither
// goes back nor needs a copy.
test('what the person saves in a pane while a command runs stays, also in files of the agent', async () => {
  const agent = await startTestAgent({ git: true, files: { 'before.txt': 'old', 'after.txt': 'old' } });
  const sessionID = await agent.say(
    '!tool read {"filePath":"before.txt"}\n\n!tool write {"filePath":"before.txt","content":"new"}',
  );
  const edit = '!tool edit {"filePath":"after.txt","oldString":"old","newString":"new"}';
  await sayWhile(agent, sessionID, edit, async () => {
    // The edit tool comes to after.txt after this save and turns "old, and mine" into "new, and
    // mine". The file then holds the work of both.
    agent.folder.write({ 'before.txt': 'new, and mine', 'after.txt': 'old, and mine' });
    for (const name of ['before.txt', 'after.txt']) {
      await agent.api.vorncode.snapshot.noteEdit({ path: join(agent.folder.path, name) });
    }
  });
  const messageID = (await messagesOf(agent, sessionID))[0]!.info.id;
  const { data } = await agent.api.session.revert({ sessionID, messageID });
  const files = ['after.txt', 'before.txt'].map((name) => join(agent.folder.path, name));
  expect(files.map((file) => readFileSync(file, 'utf8'))).toEqual(['new, and mine', 'new, and mine']);
  // Nothing went back, so there are no copies, and nothing lacks a state. Both files are named as
  // kept.
  expect([data.revert?.kept?.toSorted(), data.revert?.uncopied, data.revert?.copies]).toEqual([
    files,
    undefined,
    undefined,
  ]);
});

// The agent empties .gitignore, and data/1.csv comes into git's sight in the same step. It looks
// like a new file there, and removing it would destroy what the person had all along.
test('files that git ignored before outlive a revert', async () => {
  const files = { '.gitignore': 'data/', 'a.txt': 'a', 'data/1.csv': '1' };
  const agent = await startTestAgent({ git: true, files });
  const command = 'mv a.txt b.txt; echo new > new.txt';
  const sessionID = await agent.say(
    `!tool write {"filePath":".gitignore","content":""}\n!tool bash ${JSON.stringify({ command })}`,
  );
  const messageID = (await messagesOf(agent, sessionID))[0]!.info.id;
  await agent.api.session.revert({ sessionID, messageID });
  // b.txt and new.txt are gone and a.txt is back, so the step as a whole was taken back and only
  // the unveiled file was spared.
  expect(readdirSync(agent.folder.path).toSorted()).toEqual(['.git', '.gitignore', 'a.txt', 'data']);
  expect(readdirSync(join(agent.folder.path, 'data'))).toEqual(['1.csv']);
});

test('what git tracks although a pattern ignores it goes back, as does what the agent has added in spite of one', async () => {
  const files = { '.gitignore': '.*', '.ci.yml': 'old', '.github/a b.yml': 'old', '.env': 'old' };
  const agent = await startTestAgent({ git: true, files });
  // Forced, these two are tracked although the pattern fits them. .env is left out and stays
  // unknown to git.
  execFileSync('git', ['-C', agent.folder.path, 'add', '--force', '.ci.yml', '.github']);
  // Differs from what git was given just before. The revert has to bring back this content, not
  // the one that was added.
  agent.folder.write({ '.ci.yml': 'mine' });
  const command = "git add --force .new.yml; sed -i 's/$/ new/' .env; rm -r .ci.yml .github";
  const sessionID = await agent.say(
    [
      '!tool write {"filePath":".new.yml","content":"new"}\n',
      `!tool bash ${JSON.stringify({ command })}\n`,
      '!tool bash {"command":"echo new > .ci.yml"}',
    ].join('\n'),
  );
  const messageID = (await messagesOf(agent, sessionID))[0]!.info.id;
  await agent.api.session.revert({ sessionID, messageID });
  const found = ['.ci.yml', '.github/a b.yml', '.env', '.new.yml'].map((name) =>
    readIfThere(join(agent.folder.path, name)),
  );
  // .env keeps the change of the command, because there is no state of it to go back to. .new.yml
  // was ignored at first as well, but the write tool named it, so it goes.
  expect(found).toEqual(['mine', 'old', 'old new', undefined]);
});

test('ignored files that the agent changes and adds to git in one step outlive a revert', async () => {
  const files = { '.gitignore': '*.local', 'edited.local': 'old, mine', 'replaced.local': 'old' };
  const agent = await startTestAgent({ git: true, files });
  // The forced add brings both files into git's sight in the very step that changes them. There is
  // no state from before, and taking them for new files would delete them.
  const command = "sed -i 's/$/ new/' replaced.local; git add --force *.local";
  const sessionID = await agent.say(
    [
      '!tool read {"filePath":"edited.local"}\n',
      '!tool edit {"filePath":"edited.local","oldString":"old","newString":"new"}',
      `!tool bash ${JSON.stringify({ command })}`,
    ].join('\n'),
  );
  const messageID = (await messagesOf(agent, sessionID))[0]!.info.id;
  await agent.api.session.revert({ sessionID, messageID });
  const found = ['edited.local', 'replaced.local'].map((name) => readIfThere(join(agent.folder.path, name)));
  // The edit tool has noted what it replaced, so "new, mine" becomes "old, mine" again. What sed
  // did is known to nobody and stays.
  expect(found).toEqual(['old, mine', 'old new']);
});

test('a revert works in a partial clone that lacks the patterns of folders which are not checked out', async () => {
  const origin = createFolder({ 'a/a.txt': 'old', 'b/.gitignore': '*.log' }, { git: true });
  // Without a repository, since the clone below goes into this folder and needs it empty.
  const agent = await startTestAgent();
  const run = (folder: string, ...args: string[]) => execFileSync('git', ['-C', folder, ...args], { stdio: 'ignore' });
  run(origin.path, 'config', 'uploadpack.allowFilter', 'true');
  run(origin.path, 'add', '.');
  run(origin.path, '-c', 'user.name=a', '-c', 'user.email=a@example.com', 'commit', '--message=a');
  // The filter leaves out the contents of files until they are needed. Git ignores it for a plain
  // path, so the origin is given as a file address.
  run(agent.folder.path, 'clone', '--filter=blob:none', '--sparse', `file://${origin.path}`, '.');
  // Only "a" is checked out, and the content of b/.gitignore has not been fetched. Whoever looks
  // up the patterns must not fail over the missing one.
  run(agent.folder.path, 'sparse-checkout', 'set', 'a');
  const sessionID = await agent.say('!tool bash {"command":"echo new > a/a.txt"}');
  const messageID = (await messagesOf(agent, sessionID))[0]!.info.id;
  await agent.api.session.revert({ sessionID, messageID });
  expect(readIfThere(join(agent.folder.path, 'a/a.txt'))).toBe('old');
});

test('new files that a pattern excepts go with a revert, also with a git that lists them among the ignored', async () => {
  // Gives the function that calls the real git. It is needed to answer the calls below and to be
  // put back at the end.
  const run = vi.mocked(git).getMockImplementation()!;
  onTestFinished(() => void vi.mocked(git).mockImplementation(run));
  // Before version 2.26 it names whatever any pattern fits.
  vi.mocked(git).mockImplementation(async (args, ...rest) => {
    // Calls other than a short check-ignore go through unchanged. One that asks for the details
    // itself is left alone, too, as its answer has another form.
    if (args[0] !== 'check-ignore' || args.includes('--verbose')) return run(args, ...rest);
    const answer = await run([...args, '--verbose'], ...rest);
    // With the details there are four fields for each path, each ended by a null byte: source,
    // line, pattern and path. This keeps the fourth, so the answer looks like a short one but also
    // names paths that an exception like !.env.example fits.
    return answer.replace(/(?:[^\0]*\0){3}([^\0]*\0)/g, '$1');
  });
  const agent = await startTestAgent({ git: true, files: { '.gitignore': '.env*\n!.env.example' } });
  const sessionID = await agent.say('!tool bash {"command":"echo new > .env.example"}');
  const messageID = (await messagesOf(agent, sessionID))[0]!.info.id;
  await agent.api.session.revert({ sessionID, messageID });
  expect(readdirSync(agent.folder.path)).toEqual(['.git', '.gitignore']);
});

test('new files go with a revert also on a disk that knows only the second in which they were made', async () => {
  const look = vi.mocked(lstat).getMockImplementation()!;
  const second = Math.floor(Date.now() / 1000) * 1000;
  // The clock stands still half a second after a full second. Only Date is replaced, so waiting
  // and time limits work as usual.
  vi.useFakeTimers({ toFake: ['Date'], now: second + 500 });
  // Files seem to have been made at the full second, 500 ms before the prompt that made them, and
  // have no time of birth. Compared strictly, they would be older than the turn and would stay.
  vi.mocked(lstat).mockImplementation(async (path) =>
    Object.assign(await look(path), { birthtimeMs: 0, ctimeMs: second }),
  );
  onTestFinished(() => {
    vi.useRealTimers();
    vi.mocked(lstat).mockImplementation(look);
  });
  const agent = await startTestAgent({ git: true });
  const sessionID = await agent.say('!tool bash {"command":"mkdir made; echo new | tee new.txt > made/new.txt"}');
  const messageID = (await messagesOf(agent, sessionID))[0]!.info.id;
  await agent.api.session.revert({ sessionID, messageID });
  // The folder "made" is judged by such times as well, and it has to go together with its file.
  expect(readdirSync(agent.folder.path)).toEqual(['.git']);
});

test('a file that changed only its capitals outlives a revert where both names lead to it', async () => {
  const agent = await startTestAgent({ git: true, files: { 'a.txt': 'text' } });
  const at = (name: string) => join(agent.folder.path, name);
  // Together with the hard link in the command this plays a disk that does not tell capitals
  // apart: .GIT leads to the repository, and A.txt and a.txt are one and the same file.
  symlinkSync('.git', at('.GIT'));
  const command = 'cp a.txt b.txt; mv b.txt a.txt; ln a.txt A.txt';
  const sessionID = await agent.say(`!tool bash ${JSON.stringify({ command })}`);
  const messageID = (await messagesOf(agent, sessionID))[0]!.info.id;
  await agent.api.session.revert({ sessionID, messageID });
  // If the revert took A.txt for a new file and removed it, on such a disk that would remove
  // a.txt, too. So the text has to be there under the new name.
  expect(readIfThere(at('A.txt'))).toBe('text');
});

test('data files are not copied, and outlive a revert, which names those that changed', async () => {
  const state = createFolder();
  const agent = await startTestAgent({
    git: true,
    state: state.path,
    files: { 'a[1] b.csv': '', 'c.csv': '1', d: '' },
  });
  // Makes files of 200 MB that take up hardly any room. c.csv remains small, so it shows that the
  // size decides and not the ending.
  for (const name of ['a[1] b.csv', 'd']) truncateSync(join(agent.folder.path, name), 200_000_000);
  const sessionID = await agent.say(
    '!tool write {"filePath":"a.txt","content":"1"}\n\n!tool bash {"command":"echo 1 > a*.csv"}',
  );
  const snapshots = join(state.path, 'vorn/snapshots');
  // The index is binary. Read as latin1 each byte gives one character, so names in it can be
  // searched for as text.
  const index = readFileSync(join(snapshots, readdirSync(snapshots)[0]!, 'index'), 'latin1');
  expect([index.includes('b.csv'), index.includes('c.csv')]).toEqual([false, true]);
  const messageID = (await messagesOf(agent, sessionID))[0]!.info.id;
  const { data } = await agent.api.session.revert({ sessionID, messageID });
  expect(readdirSync(agent.folder.path).toSorted()).toEqual(['.git', 'a[1] b.csv', 'c.csv', 'd']);
  // The large file "d" is not copied either, but nobody has changed it, so there is nothing to
  // tell of it.
  expect(data.revert?.uncopied).toEqual([join(agent.folder.path, 'a[1] b.csv')]);
});

// Outside the repository there are no states. Each edit is taken back by itself, at the place
// where its lines stand now, so the rest of the file may have changed since.
test('edits beside the repository go back around what the person wrote there, and come again when that is undone', async () => {
  const config = { permission: { external_directory: 'allow' as const } };
  const agent = await startTestAgent({ git: true, config, files: { '.gitignore': 'ignored.txt' } });
  const lines = Array.from({ length: 20 }, (_, line) => `line ${line}`).join('\n');
  const other = createFolder({ 'a.txt': `${lines}\n`, 'gone.txt': 'kept by nobody', 'taken.txt': 'old\n' });
  const at = (name: string) => join(other.path, name);
  // A folder shows as undefined, such as "new", while a file that is gone has no key at all. So
  // both can be told apart in one comparison.
  const files = () => Object.fromEntries(readdirSync(other.path).map((name) => [name, readIfFile(at(name))]));
  const tool = (name: string, input: object) => `!tool ${name} ${JSON.stringify(input)}`;
  const sessionID = await agent.say(tool('read', { filePath: at('gone.txt') }));
  await agent.say(
    [
      tool('edit', { filePath: at('a.txt'), oldString: 'line 3\n', newString: 'agent 3\n' }),
      tool('write', { filePath: at('new/b.txt'), content: 'new' }),
      tool('write', { filePath: 'ignored.txt', content: 'new' }),
      tool('apply_patch', { patchText: `*** Begin Patch\n*** Delete File: ${at('gone.txt')}\n*** End Patch` }),
      tool('edit', { filePath: at('taken.txt'), oldString: 'old', newString: 'agent' }),
    ].join('\n'),
    sessionID,
  );
  // What a subagent does is the agent's, too.
  const prompt = tool('edit', { filePath: at('a.txt'), oldString: 'agent 3\n', newString: 'agent 3\nsubagent\n' });
  await agent.say(tool('task', { description: 'Go on', prompt }), sessionID);
  const after = lines.replace('line 3', 'agent 3\nsubagent');
  expect(files()).toEqual({ 'a.txt': `${after}\n`, new: undefined, 'taken.txt': 'agent\n' });

  const mine = (text: string) => `${text.replace('line 15', 'mine')}\nmine, too\n`;
  other.write({ 'a.txt': mine(after), 'taken.txt': 'mine\n' });
  const prompts = (await messagesOf(agent, sessionID)).filter(({ info }) => info.role === 'user');
  const revertTo = async (index: number) =>
    (await agent.api.session.revert({ sessionID, messageID: prompts[index]!.info.id })).data.revert;
  // Takes back just the subagent's line. The agent's own edit of the same spot is from the turn
  // before and stays.
  await revertTo(2);
  expect(files()['a.txt']).toBe(mine(lines.replace('line 3', 'agent 3')));
  // Now the older edits go as well. taken.txt holds nothing of the agent's any more, so its edit
  // fits nowhere, and the file is named instead of changed.
  expect(await revertTo(1)).toMatchObject({ workspace: 'restored', uncopied: [at('taken.txt')] });
  expect(files()).toEqual({ 'a.txt': mine(lines), 'gone.txt': 'kept by nobody', 'taken.txt': 'mine\n' });
  expect(existsSync(join(agent.folder.path, 'ignored.txt'))).toBe(false);

  await agent.api.session.unrevert({ sessionID });
  // All edits of both turns come again around the person's lines. taken.txt was not taken back, so
  // nothing is repeated there.
  expect(files()).toEqual({ 'a.txt': mine(after), new: undefined, 'taken.txt': 'mine\n' });
  expect([readIfFile(at('new/b.txt')), readIfFile(join(agent.folder.path, 'ignored.txt'))]).toEqual(['new', 'new']);
});

test('a file beside the repository that somebody has gone on with outlives a revert, which names it', async () => {
  const config = { permission: { external_directory: 'allow' as const } };
  const agent = await startTestAgent({ git: true, config });
  const filePath = join(createFolder().path, 'other.txt');
  const sessionID = await agent.say(`!tool write ${JSON.stringify({ filePath, content: 'x\n' })}`);
  // Taking back the creation of a file means deleting it. With this line in it that would cost the
  // person's words, so it counts as an edit that does not fit.
  appendFileSync(filePath, 'mine\n');
  const messageID = (await messagesOf(agent, sessionID))[0]!.info.id;
  const { data } = await agent.api.session.revert({ sessionID, messageID });
  // The agent's "x" stays, too: a file goes back if all of its edits fit, and otherwise not at
  // all.
  expect([data.revert?.uncopied, readFileSync(filePath, 'utf8')]).toEqual([[filePath], 'x\nmine\n']);
  await agent.api.session.unrevert({ sessionID });
  expect(readFileSync(filePath, 'utf8')).toBe('x\nmine\n');
});

test('lines that somebody has brought back themselves do not come twice, by a revert or its undoing', async () => {
  const config = { permission: { external_directory: 'allow' as const } };
  const agent = await startTestAgent({ git: true, config });
  // The agent adds the third line to one file and takes it from the other, so both directions are
  // covered by the same two texts.
  const [short, long] = ['a\nb\n', 'a\nb\nc\n'];
  const other = createFolder({ 'longer.txt': short, 'shorter.txt': long });
  const files = ['longer.txt', 'shorter.txt'].map((name) => join(other.path, name));
  const texts = () => files.map((file) => readFileSync(file, 'utf8'));
  const sessionID = await agent.say(
    [
      ...files.map((filePath) => `!tool read ${JSON.stringify({ filePath })}`),
      '',
      ...files.map((filePath, index) => `!tool write ${JSON.stringify({ filePath, content: [long, short][index] })}`),
    ].join('\n'),
  );
  expect(texts()).toEqual([long, short]);
  // The person puts back the line that the agent removed. The revert finds the work done and must
  // not write "c" a second time.
  other.write({ 'shorter.txt': long });
  const messageID = (await messagesOf(agent, sessionID))[0]!.info.id;
  await agent.api.session.revert({ sessionID, messageID });
  expect(texts()).toEqual([short, long]);
  other.write({ 'longer.txt': long });
  await agent.api.session.unrevert({ sessionID });
  // longer.txt already has its line again, and it must not come twice. In shorter.txt the revert
  // changed nothing, so the undoing does not remove the line either.
  expect(texts()).toEqual([long, long]);
});

/**
 * Each size gives an entry of seven lines that differs from the others in its middle line only.
 * Three lines around a change therefore do not tell which entry it is in.
 */
const entries = (...sizes: number[]) => sizes.map((size) => `{\n  a\n  b\n  size ${size}\n  c\n  d\n}\n`).join('');

// The agent turns the last size of 2, 1, 1 into 2. Without a change by the person it goes back to
// 1. In the second row the work is done already, and the 2 of the first entry must not be taken
// for the agent's. In the third the place is no longer certain, so the file stays; a missing last
// value means the same as now.
test.each([
  ['nobody has changed it', entries(2, 1, 2), entries(2, 1, 1)],
  ['the person has taken the change back', entries(2, 1, 1), undefined],
  ['the person has put an entry before', entries(2, 2, 1, 2), undefined],
])(
  'of a file whose entries are alike only what the agent changed goes back, where %s',
  async (_how, now, after = now) => {
    const config = { permission: { external_directory: 'allow' as const } };
    const agent = await startTestAgent({ git: true, config });
    const other = createFolder({ 'a.txt': entries(2, 1, 1) });
    const filePath = join(other.path, 'a.txt');
    const sessionID = await agent.say(`!tool read ${JSON.stringify({ filePath })}`);
    await agent.say(`!tool write ${JSON.stringify({ filePath, content: entries(2, 1, 2) })}`, sessionID);
    other.write({ 'a.txt': now });
    // The third message closes the turn that only read the file. Everything from there on includes
    // the write.
    const [, , prompt] = await messagesOf(agent, sessionID);
    await agent.api.session.revert({ sessionID, messageID: prompt!.info.id });
    expect(readFileSync(filePath, 'utf8')).toBe(after);
    await agent.api.session.unrevert({ sessionID });
    // Holds for all three rows: where nothing was taken back, nothing may be repeated either.
    expect(readFileSync(filePath, 'utf8')).toBe(now);
  },
);

// The first edit was made without a state, the second with one. Both ways of going back have to
// work together on the same file, from "two" over "one" to "old".
test('what the agent edited before there was a repository goes back, too, and comes again when that is undone', async () => {
  const agent = await startTestAgent({ files: { 'a.txt': 'old\n' } });
  const edit = (oldString: string, newString: string) =>
    `!tool edit ${JSON.stringify({ filePath: 'a.txt', oldString, newString })}`;
  const sessionID = await agent.say(`${edit('old', 'one')}\n!tool write {"filePath":"new.txt","content":"x"}`);
  // From here on there are states. The first of them already holds new.txt, although the agent
  // made it earlier in this very session.
  execFileSync('git', ['init', '--quiet'], { cwd: agent.folder.path });
  await agent.say(`${edit('one', 'two')}\n!tool bash {"command":"rm new.txt"}`, sessionID);
  const files = () => ['a.txt', 'new.txt'].map((name) => readIfThere(join(agent.folder.path, name)));
  const messageID = (await messagesOf(agent, sessionID))[0]!.info.id;
  const { data } = await agent.api.session.revert({ sessionID, messageID });
  // The list is empty and not missing: the files stood there at first and were struck off one
  // after the other as their edits went back. new.txt must not come back with the state from
  // before its removal.
  expect([data.revert?.uncopied, files()]).toEqual([[], ['old\n', undefined]]);
  await agent.api.session.unrevert({ sessionID });
  expect(files()).toEqual(['two\n', undefined]);
});

test('beside the repository an edit goes back although its lines stand there twice, and a file that is gone again is no loss', async () => {
  const config = { permission: { bash: 'allow' as const, external_directory: 'allow' as const } };
  const agent = await startTestAgent({ git: true, config });
  // After the edit all three sizes are 2, and the first was 2 before. Going back has to change the
  // second and the third entry, not whatever matches.
  const other = createFolder({ 'a.txt': entries(2, 1, 1) });
  const [filePath, draft] = ['a.txt', 'draft.txt'].map((name) => join(other.path, name));
  const sessionID = await agent.say(
    [
      `!tool edit ${JSON.stringify({ filePath, oldString: 'size 1', newString: 'size 2', replaceAll: true })}`,
      `!tool write ${JSON.stringify({ filePath: draft, content: 'x' })}`,
      `!tool bash ${JSON.stringify({ command: `rm ${draft}` })}`,
    ].join('\n'),
  );
  const messageID = (await messagesOf(agent, sessionID))[0]!.info.id;
  const { data } = await agent.api.session.revert({ sessionID, messageID });
  // The draft was written and deleted in the same turn. There is nothing to take back, so it is
  // not named as a file that could not go back.
  expect([data.revert?.uncopied, readFileSync(filePath!, 'utf8')]).toEqual([[], entries(2, 1, 1)]);
});

test('what the person keeps out of the repository is not copied, and outlives a revert', async () => {
  const state = createFolder();
  const agent = await startTestAgent({ git: true, state: state.path, files: { 'data/1.csv': '1' } });
  // Patterns in this file hold for one repository and are not shared with others. The states have
  // to heed them just like those of .gitignore.
  agent.folder.write({ '.git/info/exclude': 'data/\n' });
  const sessionID = await agent.say('!tool write {"filePath":"a.txt","content":"1"}');
  agent.folder.write({ 'data/2.csv': '2' });
  const messageID = (await messagesOf(agent, sessionID))[0]!.info.id;
  await agent.api.session.revert({ sessionID, messageID });
  expect(readdirSync(agent.folder.path).toSorted()).toEqual(['.git', 'data']);
  const snapshots = join(state.path, 'vorn/snapshots');
  const index = readFileSync(join(snapshots, readdirSync(snapshots)[0]!, 'index'), 'latin1');
  // The store is a place of its own with its own index. A name in there would mean that the
  // private folder had been copied.
  expect(index).not.toContain('data/');
});

test('a revert takes back what a stopped turn has written', async () => {
  const agent = await startTestAgent({ git: true });
  const { data: session } = await agent.api.session.create({});
  const sessionID = session.id;
  const file = join(agent.folder.path, 'new.txt');
  // Writes at once and then keeps running, so the turn can be stopped when the change is on the
  // disk but the step is not finished.
  const text = '!tool bash {"command":"echo x > new.txt; sleep 60"}';
  await agent.api.session.promptAsync({ sessionID, parts: [{ type: 'text', text }] });
  await expect.poll(() => existsSync(file)).toBe(true);
  await agent.api.session.abort({ sessionID });
  const messageID = (await messagesOf(agent, sessionID))[0]!.info.id;
  await agent.api.session.revert({ sessionID, messageID });
  // This works only if a stopped step still notes what it changed, as a revert goes by these
  // notes.
  expect(existsSync(file)).toBe(false);
});

test('a turn is stopped while the first snapshot is being taken, and nothing of that outlives the agent', async () => {
  const state = createFolder();
  const agent = await startTestAgent({ git: true, state: state.path });
  for (let index = 0; index < 20; index++) {
    agent.folder.write({ [`${index}.bin`]: String(index) });
    // placeholder
    truncateSync(join(agent.folder.path, `${index}.bin`), 100_000_000);
  }
  // The twenty files of 100 MB differ in their first characters, so git has to store each of them.
  // That keeps the first snapshot busy long enough for what follows.
  const { data: session } = await agent.api.session.create({});
  const sessionID = session.id;
  const text = '!tool write {"filePath":"new.txt","content":"x"}';
  await agent.api.session.promptAsync({ sessionID, parts: [{ type: 'text', text }] });
  // Git holds index.lock while it works on the index, so the file tells from outside whether a
  // snapshot is being taken.
  const isTaking = () =>
    readdirSync(state.path, { recursive: true }).some((name) => String(name).endsWith('index.lock'));
  await expect.poll(isTaking).toBe(true);
  // The call is listed already while it waits for the snapshot. A person can therefore see it and
  // stop it.
  await expect.poll(async () => (await callsOf(agent, sessionID)).length).toBe(1);
  await agent.api.session.abort({ sessionID });
  expect((await callsOf(agent, sessionID)).map(({ status }) => status)).toEqual(['error']);
  // Stopping ends the call but not the snapshot, which goes on by itself. Otherwise the first line
  // of the check below would prove nothing about closing.
  expect(isTaking()).toBe(true);
  await agent.close();
  // Closing the agent has to end git and leave no lock behind, and the call that was stopped must
  // not write its file afterwards.
  expect([isTaking(), existsSync(join(agent.folder.path, 'new.txt'))]).toEqual([false, false]);
});

test('a revert works although the agent before was killed while it took a snapshot', async () => {
  const state = createFolder();
  const first = await startTestAgent({ git: true, state: state.path });
  const sessionID = await first.say('!tool write {"filePath":"one.txt","content":"1"}');
  await first.close();
  const snapshots = join(state.path, 'vorn/snapshots');
  // Git refuses to change an index while this file lies beside it. Nobody is left who would remove
  // it, so the next agent has to.
  state.write({ [join('vorn/snapshots', readdirSync(snapshots)[0]!, 'index.lock')]: '' });

  // Gets a folder of its own and no repository. The session brings its directory with it from the
  // saved state, so the revert works in the folder of the first agent.
  const agent = await startTestAgent({ state: state.path });
  const messageID = (await messagesOf(agent, sessionID))[0]!.info.id;
  const { data } = await agent.api.session.revert({ sessionID, messageID });
  expect(data.revert?.workspace).toBe('restored');
  expect(existsSync(join(first.folder.path, 'one.txt'))).toBe(false);
});

test('what was kept of a worktree goes with its last session, and what was kept of the project stays', async () => {
  const state = createFolder().path;
  const agent = await startTestAgent({ git: true, state });
  const run = (...args: string[]) => execFileSync('git', ['-c', 'user.name=a', '-c', 'user.email=a@b', ...args]);
  const worktree = join(agent.folder.path, 'worktree');
  // A worktree needs a commit to start from, so an empty one is made first.
  run('-C', agent.folder.path, 'commit', '--quiet', '--allow-empty', '-m', 'First');
  run('-C', agent.folder.path, 'worktree', 'add', '--quiet', worktree);
  const stores = () => readdirSync(join(state, 'vorn/snapshots'));
  const write = '!tool write {"filePath":"a.txt","content":"1"}';
  const inProject = await agent.say(write);
  // At this point there is a single store, that of the project. Its name is noted to tell it from
  // the one of the worktree later.
  const [project] = stores();

  const api = agent.client(worktree);
  const sessionIDs: string[] = [];
  for (const title of ['One', 'Two']) sessionIDs.push((await api.session.create({ title })).data.id);
  await agent.say(write, sessionIDs[0]);
  expect(stores()).toHaveLength(2);
  // "Two" still lives in the worktree, so the store must stay although that session has written
  // nothing.
  await api.session.delete({ sessionID: sessionIDs[0]! });
  // The project loses its last session here and keeps its store nonetheless. Only that of a
  // worktree goes with the last one.
  await agent.api.session.delete({ sessionID: inProject });
  expect(stores()).toHaveLength(2);
  // An agent that was killed had begun to remove it.
  mkdirSync(join(state, 'vorn/snapshots', `${project}-1`));
  await api.session.delete({ sessionID: sessionIDs[1]! });
  // Waited for, as the removal may end after the answer. The folder with the ending -1 has to go
  // as well, so that just the project is left.
  await expect.poll(stores).toEqual([project]);
});

test('the state of the files is kept although one of them goes meanwhile', async () => {
  const project = createFolder({ 'b.txt': 'b', 'c.txt': 'c' }, { git: true });
  // Random bytes can't be made smaller, and 30 MB of them keep git busy while the next file is
  // deleted.
  writeFileSync(join(project.path, 'a.bin'), randomBytes(30_000_000));
  const store = createFolder().path;
  const snapshots = new Snapshots(store);
  // Not awaited, for the file has to go while the state is being taken.
  const taken = snapshots.take(project.path);
  // Git reads the first file, and has seen the names of the others.
  const isReading = () =>
    readdirSync(store, { recursive: true, encoding: 'utf8' }).some((name) => name.includes('tmp_obj'));
  // Git writes an object under a name with tmp_obj until it is complete. The short interval is
  // there to catch this moment.
  await expect.poll(isReading, { interval: 5 }).toBe(true);
  rmSync(join(project.path, 'b.txt'));
  const before = await taken;
  project.write({ 'c.txt': 'new' });
  // No versions are passed, so c.txt counts as not copied and has to be put away before the old
  // one takes its place. Here it may simply be deleted.
  await snapshots.restore(project.path, before, [join(project.path, 'c.txt')], { putAway: (path) => rm(path) });
  expect(readFileSync(join(project.path, 'c.txt'), 'utf8')).toBe('c');
});

test('for the next state git reads only what has changed, as each file takes long on a slow disk', async () => {
  const project = createFolder({ 'a.txt': 'a', 'b.txt': 'b', 'c.txt': 'c' }, { git: true });
  const snapshots = new Snapshots(createFolder().path);
  const first = await snapshots.take(project.path);
  project.write({ 'b.txt': 'new', 'd.txt': 'd' });
  rmSync(join(project.path, 'c.txt'));
  // Forgets the calls so far but keeps the function, so that below only those of the second state
  // are counted.
  vi.mocked(git).mockClear();
  const second = await snapshots.take(project.path);
  // Without a change the same state comes out again. This call must not add files either, or there
  // would be two entries below.
  expect(await snapshots.take(project.path)).toBe(second);
  const added = vi.mocked(git).mock.calls.flatMap(([args]) => (args.includes('add') ? [args.slice(-3)] : []));
  // One call for all three, and a.txt is not in it. The deleted c.txt has to be named, too, or the
  // new state would still hold it.
  expect(added).toEqual([['b.txt', 'c.txt', 'd.txt']]);
  const changed = await snapshots.changes(project.path, first, second);
  expect(changed).toEqual(['b.txt', 'c.txt', 'd.txt'].map((name) => join(project.path, name)));
});

test('the state of the files is kept where a link has taken the place of a folder', async () => {
  const project = createFolder({ 'data/a.txt': 'a' }, { git: true });
  const snapshots = new Snapshots(createFolder().path);
  const before = await snapshots.take(project.path);
  renameSync(join(project.path, 'data'), join(project.path, 'old'));
  // Through the link data/a.txt can still be read. It has to count as gone nevertheless, since
  // what stands at "data" is a link now and no folder.
  symlinkSync('old', join(project.path, 'data'));
  const changed = await snapshots.changes(project.path, before, await snapshots.take(project.path));
  expect(changed).toEqual(['data', 'data/a.txt', 'old/a.txt'].map((name) => join(project.path, name)));
});

test('a revert that a sudden end broke off can be taken back, but for what the person has written since', async () => {
  const state = createFolder().path;
  const agent = await startTestAgent({ git: true, state });
  const names = ['1.txt', '2.txt', '3.txt'];
  const lines = names.map((name) => `!tool write ${JSON.stringify({ filePath: name, content: 'x' })}`);
  const sessionID = await agent.say(lines.join('\n'));
  const messageID = (await messagesOf(agent, sessionID))[0]!.info.id;
  const files = names.map((name) => join(agent.folder.path, name));
  // Removes two of the three files and then never ends, like an agent that dies in the middle. The
  // revert has been recorded by then, as that happens before the first file changes.
  const broken = vi.spyOn(Snapshots.prototype, 'restore').mockImplementationOnce(async () => {
    files.slice(0, 2).forEach((file) => rmSync(file));
    return new Promise(() => {});
  });
  // Not awaited, because this call gets no answer.
  void agent.api.session.revert({ sessionID, messageID }, { throwOnError: false });
  await expect.poll(() => existsSync(files[1]!)).toBe(false);
  // Both agents run in this process and share the class, so the real method has to be back before
  // the next one undoes the revert.
  broken.mockRestore();

  const next = await startTestAgent({ state });
  agent.folder.write({ '2.txt': 'mine' });
  await next.api.session.unrevert({ sessionID });
  // The first comes back, the second holds the person's text that was written since, and the third
  // had not been removed yet and stays as it was.
  expect(files.map((file) => readFileSync(file, 'utf8'))).toEqual(['x', 'mine', 'x']);
});

test('where nothing can be kept, revert leaves alone what the person has written since', async () => {
  // The agent gets a configuration of its own here, which the update below can change.
  const home = createFolder({ 'vorn/vorn.jsonc': '{}' });
  const agent = await startTestAgent({ git: true, environment: { XDG_CONFIG_HOME: home.path } });
  const sessionID = await agent.say('!tool write {"filePath":"new.txt","content":"x"}');
  agent.folder.write({ 'new.txt': 'mine' });
  await agent.api.global.config.update({ config: { snapshot: false } });
  await agent.api.global.dispose();
  const messageID = (await messagesOf(agent, sessionID))[0]!.info.id;
  const { data } = await agent.api.session.revert({ sessionID, messageID });
  // Nothing but the message and the reason: without snapshots there is no state, so the record
  // must not promise one. The messages are hidden all the same.
  expect(data.revert).toEqual({ messageID, workspace: 'snapshots-disabled' });
  expect(readFileSync(join(agent.folder.path, 'new.txt'), 'utf8')).toBe('mine');
});

test('outside a repository revert hides the messages and says that files stay', async () => {
  const agent = await startTestAgent();
  const sessionID = await agent.say('First');
  const messageID = (await messagesOf(agent, sessionID))[0]!.info.id;
  const { data } = await agent.api.session.revert({ sessionID, messageID });
  // Hiding messages needs no repository, so the call succeeds and gives the reason why the files
  // were left alone.
  expect(data.revert).toEqual({ messageID, workspace: 'not-a-git-repo' });
});

test('a fork holds what was said before the message', async () => {
  const agent = await startTestAgent();
  const sessionID = await agent.say('First');
  await agent.say('Second', sessionID);
  // The fork takes over the metadata, but not the permissions, which were given for the other
  // session.
  await agent.api.session.update({ sessionID, metadata: { a: 1 }, permission: [] });
  const messages = await messagesOf(agent, sessionID);
  // The third message is the second prompt. It is not copied itself, so the fork ends with the
  // answer to the first one.
  const { data: fork } = await agent.api.session.fork({ sessionID, messageID: messages[2]!.info.id });
  expect(fork).toMatchObject({ title: 'First (fork #1)', metadata: { a: 1 }, directory: agent.folder.path });
  expect(fork).not.toHaveProperty('permission');
  const copied = await messagesOf(agent, fork.id);
  expect(copied.map(({ info }) => info.role)).toEqual(['user', 'assistant']);
  // The copies have ids of their own, and the answer points to the copied prompt. Pointing to the
  // old one would lead out of the fork.
  expect(copied[1]!.info).toMatchObject({ parentID: copied[0]!.info.id, sessionID: fork.id });
  await agent.say('Third', fork.id);
  expect(await textOf(agent, fork.id)).toContain('You said: Third');
});

test('a deleted session takes its subagents along', async () => {
  const agent = await startTestAgent();
  const sessionID = await agent.say('!task Look');
  // The session of the subagent is found by its parent, for its id is not part of any answer here.
  const child = await agent.event('session.created', ({ info }) => info.parentID === sessionID);
  await agent.api.session.delete({ sessionID });
  await expect(agent.api.session.get({ sessionID: child.info.id })).rejects.toMatchObject({ cause: { status: 404 } });
  // Archived ones are asked for as well, so a subagent's session that was merely hidden would show
  // up.
  expect((await agent.api.experimental.session.list({ archived: true })).data).toEqual([]);
});

test('usage counts the session and its subagents', async () => {
  const agent = await startTestAgent();
  const sessionID = await agent.say('!task Look');
  const { data } = await agent.api.vorncode.sessionModelUsage({ sessionID });
  expect(data.sessionIDs).toHaveLength(2);
  // Two steps are from the session, the call and the answer after it, and one is from the
  // subagent. They use the same model and so come as one entry.
  expect(data.models).toMatchObject([{ providerID: 'vorn', modelID: 'vorn-auto/free', steps: 3 }]);
  expect(data.totals.tokens.output).toBeGreaterThan(0);
});

test('what was spent stays with the session when its answers go, also after a restart', async () => {
  const state = createFolder().path;
  const first = await startTestAgent({ state });
  // Reduces the usage to what can be compared: the output tokens and the steps of each model.
  const used = async ({ api }: TestAgent, sessionID: string) => {
    const { totals, models } = (await api.vorncode.sessionModelUsage({ sessionID })).data;
    return { output: totals.tokens.output, models: models.map(({ steps }) => steps) };
  };
  const sessionID = await first.say('!tokens {"input":9000,"output":400}');
  await first.say('!task Look', sessionID);
  const before = await used(first, sessionID);
  const messageID = (await messagesOf(first, sessionID))[0]!.info.id;
  await first.api.session.revert({ sessionID, messageID });
  // Hidden answers were paid for, so hiding them changes nothing in the sum, and neither does
  // bringing them back.
  expect(await used(first, sessionID)).toEqual(before);
  await first.api.session.unrevert({ sessionID });
  expect(await used(first, sessionID)).toEqual(before);

  await first.api.session.revert({ sessionID, messageID });
  await first.say('!tokens {"input":9,"output":1000}', sessionID);
  // The new prompt removes the old answers for good, yet their part stays in the sum: 1000 tokens
  // and one step are added to it.
  const after = { output: before.output + 1000, models: [before.models[0]! + 1] };
  expect(await used(first, sessionID)).toEqual(after);
  await first.close();
  expect(await used(await startTestAgent({ state }), sessionID)).toEqual(after);
});

test('a damaged file costs what was in it and nothing else', async () => {
  const state = createFolder().path;
  const first = await startTestAgent({ state });
  const [lost, restored, kept] = [await first.say('Lost'), await first.say('Restored'), await first.say('Kept')];
  const { data: before } = await first.api.session.get({ sessionID: restored });
  await first.close();
  const folder = join(state, 'vorn', 'sessions');
  // All JSON files of this session are cut off in the middle of a value, so nothing is left from
  // which it could be restored.
  for (const name of readdirSync(join(folder, lost))) {
    if (name.endsWith('.json')) writeFileSync(join(folder, lost, name), '{"id":');
  }
  // This is valid JSON but no session. Parsing alone does not notice it, so the content has to be
  // checked, too.
  writeFileSync(join(folder, restored, 'session.json'), 'null');
  // What one start with other rights leaves cannot be read at all. A folder in its place stands for that.
  mkdirSync(join(folder, 'unreadable', 'session.json'), { recursive: true });
  const messages = join(folder, kept, 'messages');
  // Adds a line that breaks off, as a sudden end leaves one. The lines before it must still count.
  for (const name of readdirSync(messages)) appendFileSync(join(messages, name), '{"part":{"id\n');
  mkdirSync(join(messages, 'msg_0.jsonl'));

  const second = await startTestAgent({ state });
  expect((await second.api.experimental.session.list()).data?.map(({ id }) => id)).toEqual([kept, restored]);
  // The damaged session is whole again from what else was saved. Only the times may differ.
  expect((await second.api.session.get({ sessionID: restored })).data).toEqual({ ...before, time: expect.anything() });
  expect(await textOf(second, restored)).toContain('You said: Restored');
  expect(await textOf(second, kept)).toContain('You said: Kept');
  // A loss must not pass in silence. Both sessions are named, the one that is gone and the one
  // that could be restored.
  for (const id of [lost, restored]) await second.event('file.unusable', ({ sentence }) => sentence.includes(id));
});

test('what is said while nothing can be written is answered, told of, and saved once that works again', async () => {
  const state = createFolder().path;
  const first = await startTestAgent({ state });
  const sessionID = await first.say('First');
  const messages = join(state, 'vorn', 'sessions', sessionID, 'messages');
  // In place of a full disk.
  renameSync(messages, join(state, 'away'));
  // A file now stands where the folder of messages was, so writing below it fails. Unlike taken
  // rights this also stops root.
  writeFileSync(messages, '');
  await first.say('Second', sessionID);
  expect(await textOf(first, sessionID)).toContain('You said: Second');
  // The agent runs in this process, so its record of the problem can be read directly.
  expect(chatSaveProblem.current().reason).not.toBeNull();
  rmSync(messages);
  renameSync(join(state, 'away'), messages);
  // Tries at once to write what is waiting. Afterwards the problem has to be cleared, and not stay
  // until the next message.
  writeUnwritten();
  expect(chatSaveProblem.current().reason).toBeNull();
  await first.close();

  const second = await startTestAgent({ state });
  // Both turns with two messages each: the second was saved late but in full, which only a new
  // start from the disk can prove.
  expect(await messagesOf(second, sessionID)).toHaveLength(4);
  expect(await textOf(second, sessionID)).toContain('You said: Second');
});

test('what the next agent deletes does not come back with the last words of the one before', async () => {
  const state = createFolder().path;
  const first = await startTestAgent({ state });
  const { data: session } = await first.api.session.create({});
  const parts = [{ type: 'text' as const, text: '!sleep 60000' }];
  await first.api.session.promptAsync({ sessionID: session.id, parts });
  // Two agents share one state while the first is still in a turn. The second one deletes the
  // session of which the first knows nothing new.
  const second = await startTestAgent({ state });
  await second.api.session.delete({ sessionID: session.id });
  // Closing stops the turn, and the first agent would now write the end of it. That must not make
  // the deleted folder anew, or the next start would find a session in it.
  await first.close();

  const third = await startTestAgent({ state });
  expect((await third.api.experimental.session.list()).data).toEqual([]);
});
