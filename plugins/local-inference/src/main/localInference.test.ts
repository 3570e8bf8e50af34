/*
 * Drives local inference through its service objects and over HTTP, with a played server in place
 * of llama.cpp. The written model files set what is answered, how long that takes and where it
 * fails. The request log in the storage folder shows what got through to the server, which lets
 * tests wait until a prompt is really under way. State changes arrive asynchronously, so many
 * expectations are polled with vi.waitFor.
 */
import { once } from 'node:events';
import { readFileSync } from 'node:fs';
import { createServer } from 'node:net';
import type { AddressInfo } from 'node:net';
import { join, relative } from 'node:path';
import { describe, expect, it, test, vi } from 'vitest';
import {
  ask,
  PLAYED_SERVER,
  postChat,
  runLocalInference,
  temporaryFolder,
  writePlayedModel,
} from './testing/runLocalInference';

/** A running server with one model, and how it is reached. */
async function runOne(does: Parameters<typeof writePlayedModel>[1] = {}) {
  const inference = await runLocalInference();
  const folder = temporaryFolder();
  const id = await inference.add(writePlayedModel(join(folder, 'one.gguf'), does));
  return { ...inference, folder, id, server: await inference.connection() };
}

/** What the server was asked, oldest first. */
const requestsTo = (storageFolder: string): Record<string, unknown>[] =>
  readFileSync(join(storageFolder, 'runtime/requests.jsonl'), 'utf8')
    .split('\n')
    .filter(Boolean)
    .map((line) => JSON.parse(line) as Record<string, unknown>);

describe('while a model answers', () => {
  it('the next one waits for its turn, and a new one breaks off neither', async () => {
    const { add, folder, id, server, modelServer, provider, storageFolder } = await runOne({
      says: 'One two three four five.',
      answerMs: 900,
    });
    const other = await add(writePlayedModel(join(folder, 'two.gguf'), { says: 'Second.' }));
    // One full answer proves that the second model is being served before statuses are recorded,
    // so its own arrival cannot disturb what follows.
    await vi.waitFor(async () => expect(await ask(server, other)).toBe('Second.'));
    const seen = new Set<string>();
    modelServer.subscribe(({ status }) => void seen.add(status.status));

    const first = ask(server, id);
    // The first prompt must have reached the server before the second is sent; otherwise the two
    // could arrive in either order.
    await vi.waitFor(() => expect(requestsTo(storageFolder).at(-1)).toMatchObject({ model: id }));
    const second = ask(server, other);
    const third = await add(writePlayedModel(join(folder, 'three.gguf'), { says: 'Third.' }));
    // It can be chosen at once.
    expect(Object.keys(provider()?.models ?? {})).toEqual([id, other, third]);
    // All three texts have to be whole. Had adding the third model cut off the running answer or
    // the waiting one, its text would be missing here.
    expect(await Promise.all([first, second, ask(server, third)])).toEqual([
      'One two three four five.',
      'Second.',
      'Third.',
    ]);
    expect([...seen]).not.toContain('error');
  });

  it('switching off ends it with the reason, and the agent no longer hears of the models', async () => {
    const says = 'word '.repeat(1000);
    // An answer set to take a minute cannot end by itself before the server is switched off.
    const { id, server, modelServer, provider, storageFolder } = await runOne({ says, answerMs: 60_000 });
    // One plain and one streamed request, because the reason has to reach a client whose response
    // has already begun as well as one that has received nothing.
    const answers = [false, true].map((stream) => postChat(server, { model: id, stream, messages: [] }));
    await vi.waitFor(() => expect(requestsTo(storageFolder)).toHaveLength(2));
    // Its first word is there, while the other has heard nothing yet.
    await answers[1];
    const seen: string[] = [];
    modelServer.subscribe(({ status }) => void seen.push(status.status));
    await modelServer.methods.disconnect();
    for (const answer of answers) expect(await (await answer).text()).toContain('was switched off.');
    // Only the first and last status are compared, so the steps between them may vary.
    expect([seen[0], seen.at(-1)]).toEqual(['stopping', 'disconnected']);
    expect(provider()).toBeUndefined();
    // While switched off, preparing a model must fail and not quietly start the server again.
    await expect(modelServer.methods.prepare({ modelId: id })).rejects.toThrow('could not be prepared');
    await modelServer.methods.connect();
    expect(provider()?.models).toHaveProperty(id);
  });

  it('whoever waits for the only model reads why it does not answer once that is removed', async () => {
    const { id, server, models, storageFolder } = await runOne({ answerMs: 60_000 });
    const answer = postChat(server, { model: id, messages: [] });
    // Removing the model earlier would test a prompt for an unknown model, not one that is already
    // waiting.
    await vi.waitFor(() => expect(requestsTo(storageFolder)).toHaveLength(1));
    await models.methods.removeModel({ id, mode: 'registry-only' });
    expect(await (await answer).text()).toContain('model is unavailable.');
  });

  it('a model that died answers the next prompt, although the server learns of it only later', async () => {
    const { id, server, storageFolder } = await runOne({ says: 'Here again.', diesOnce: true });
    expect(await ask(server, id)).toBe('Here again.');
    // The prompt was sent once, but the log holds two requests: the one on which the model died
    // and the repeat that brought the answer.
    expect(requestsTo(storageFolder)).toHaveLength(2);
  });

  it('an answer that ends early does not look complete', async () => {
    const { id, server } = await runOne({ says: 'One two three.', answerMs: 60, breaksOffAfter: 2 });
    const response = await postChat(server, { model: id, stream: true, messages: [] });
    // The status has gone out before the answer breaks off, so the failure can only show while the
    // body is read. A stream that closed normally would pass for a full answer.
    expect(response.status).toBe(200);
    await expect(response.text()).rejects.toThrow();
  });
});

it('gives requests the form that the model wants', async () => {
  const { id, server, models, storageFolder } = await runOne();
  const system = (content: string) => ({ role: 'system', content });
  // The request carries values that compete with the model's settings, and system messages at both
  // ends, so the expectations below can tell which side wins.
  const request = {
    model: id,
    messages: [system('One'), { role: 'user', content: 'Hello' }, system('Two')],
    tools: [{ type: 'function' }],
    tool_choice: 'auto',
    temperature: 1.5,
    top_p: 0.5,
    max_completion_tokens: 9,
  };
  // Settings are replaced as a whole on each call, so nothing from an earlier call carries over to
  // the next.
  const askWith = async (settings: Parameters<typeof models.methods.updateModel>[0]['settings']) => {
    await models.methods.updateModel({ id, settings });
    expect((await postChat(server, request)).status).toBe(200);
    return requestsTo(storageFolder).at(-1)!;
  };
  const plain = await askWith({ maxResponseTokens: 512, temperature: 0.2 });
  // The two system messages become one with other text. The temperature 0.2 from the settings
  // beats 1.5, while top_p, which they do not set, stays at 0.5. The limit of 512 goes out as
  // max_tokens, and the 9 in max_completion_tokens is dropped.
  expect(plain).toMatchObject({
    messages: [system(expect.stringContaining('running locally')), { role: 'user' }],
    temperature: 0.2,
    top_p: 0.5,
    max_tokens: 512,
  });
  for (const field of ['tools', 'tool_choice', 'max_completion_tokens']) expect(plain).not.toHaveProperty(field);

  // With this setting the request must arrive unchanged, tools and both system messages included.
  // That also shows that the earlier temperature and limit are gone.
  const withContext = await askWith({ includeVornContext: true });
  expect(withContext).toEqual(request);
});

// The limit is inclusive: 16 * 2 ** 20 is 16,777,216 bytes, and one more is refused. The 400 in
// the first row is therefore not about size.
test.each([
  ['of 16 MiB arrives', 16 * 2 ** 20, 400],
  ['that is a byte longer does not', 16 * 2 ** 20 + 1, 502],
])('a request %s', async (_, size, status) => {
  const { server } = await runOne();
  const body = JSON.stringify({ model: '', text: '' });
  // The empty frame has 22 characters, so the first row is filled with 16,777,194 letters. All of
  // it is ASCII, which makes the string length equal to the byte count.
  const response = await postChat(server, body.replace('"text":""', `"text":"${'x'.repeat(size - body.length)}"`));
  expect(response.status).toBe(status);
  if (status === 502) expect(await response.json()).toEqual({ error: { message: 'Local chat request is too large.' } });
});

it('opens itself to pages and other computers only when it is told to', async () => {
  const { modelServer, connection } = await runOne();
  // The port is looked up on each call, and no key is sent, as with a browser's preflight.
  const preflight = async () => {
    const { port } = await connection();
    return fetch(`http://127.0.0.1:${port}/v1/models`, { method: 'OPTIONS' });
  };
  const closed = await preflight();
  expect([closed.status, closed.headers.get('access-control-allow-origin')]).toEqual([401, null]);
  const { port } = await connection();
  await modelServer.methods.updateSettings({ serveOnLocalNetwork: true });
  // The new setting takes effect with a delay; until then a refused connection or an old answer
  // just leads to another try.
  await vi.waitFor(async () => {
    const open = await preflight();
    expect([open.status, open.headers.get('access-control-allow-origin')]).toEqual([204, '*']);
  });
  // Opening up must not move the server to another port, or clients that know the address would
  // lose it.
  expect((await connection()).port).toBe(port);
});

it('tells which port is taken, and runs again at another one', async () => {
  const { modelServer, id, connection } = await runOne();
  // Port 0 lets the system pick a free port, which this listener then occupies.
  const other = createServer().listen(0, '127.0.0.1');
  await once(other, 'listening');
  const { port } = other.address() as AddressInfo;
  await modelServer.methods.updateSettings({ port });
  await vi.waitFor(() =>
    expect(modelServer.getState().status).toEqual({ status: 'error', message: `Port ${port} is already in use.` }),
  );
  // The port has to be given up before the retry, which uses the same setting again.
  other.close();
  await modelServer.methods.retry();
  const server = await connection();
  expect(server.port).toBe(port);
  expect(await ask(server, id)).toBe('Hello.');
});

it('runs a server that is named from the folder in which the program was started', async () => {
  // The path is made relative to the working directory, so it resolves only if the server is
  // looked up from there.
  const { add, connection } = await runLocalInference({ server: relative(process.cwd(), PLAYED_SERVER) });
  const id = await add(writePlayedModel(join(temporaryFolder(), 'one.gguf'), { says: 'Hello.' }));
  expect(await ask(await connection(), id)).toBe('Hello.');
});

it('says why llama.cpp cannot be had', async () => {
  const { add, modelServer } = await runLocalInference({ server: '/nowhere/llama-server' });
  await add(writePlayedModel(join(temporaryFolder(), 'one.gguf')));
  await vi.waitFor(() =>
    expect(modelServer.getState().status).toMatchObject({ message: expect.stringContaining('/nowhere/llama-server') }),
  );
});

it('keeps a model whose disk is away, and forgets one whose file is gone', async () => {
  const folder = temporaryFolder();
  // Each model is stored as available, so a different result must come from looking at the files.
  const modelAt = (id: string, path: string) => ({ id, name: id, path, available: true, addedAt: 1 });
  // The folder of the deleted file exists, so that file counts as gone. The folder named disk is
  // never created, which stands for a drive that is not mounted, and its model is kept as
  // unavailable.
  const { models, provider } = await runLocalInference({
    models: [
      modelAt('here', writePlayedModel(join(folder, 'here.gguf'))),
      modelAt('deleted', join(folder, 'deleted.gguf')),
      modelAt('away', join(folder, 'disk/away.gguf')),
    ],
  });
  await vi.waitFor(() =>
    expect(models.getState().models).toMatchObject([
      { id: 'here', available: true },
      { id: 'away', available: false },
    ]),
  );
  // The agent hears only of the model that can be used, not of the one that is merely kept.
  await vi.waitFor(() => expect(Object.keys(provider()?.models ?? {})).toEqual(['here']));
});
