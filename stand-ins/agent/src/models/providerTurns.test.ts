import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { ModelReference, PromptPart, TokenUsage } from '@vorn/agent-client';
import { startModelProviders } from '@vorn/stand-in-model-providers';
import { afterAll, beforeAll, expect, onTestFinished, test, vi } from 'vitest';
import { callsOf, createFolder, messagesOf, startTestAgent, textOf } from '../testing/testAgent';
import type { ConversationEntry, ModelRequest, SaidContent } from './model';
import { packagedModel } from './packagedModel';
import type { ModelEndpoint } from './packagedModel';
import type { PackageName } from './packages';

/**
 * Set before the first test and shared by all. Its url is unknown while the tables below are
 * built, so these hold only paths.
 */
let providers: Awaited<ReturnType<typeof startModelProviders>>;
beforeAll(async () => void (providers = await startModelProviders({ pace: 0 })));
afterAll(() => providers.close());

/** Where each provider stands, its header for the key, and models that differ in what they want. */
const PROVIDERS: [npm: PackageName, path: string, keyHeader: string, ...models: string[]][] = [
  ['@ai-sdk/openai', '/openai/v1', 'authorization', 'gpt-5.5', 'gpt-4.1'],
  ['@ai-sdk/anthropic', '/anthropic/v1', 'x-api-key', 'claude-sonnet-4-5', 'claude-opus-4-8', 'claude-opus-5-5'],
  ['@ai-sdk/google', '/google/v1beta', 'x-goog-api-key', 'gemini-3.1-pro-preview', 'gemini-2.5-flash'],
  ['@ai-sdk/mistral', '/mistral/v1', 'authorization', 'mistral-large-latest', 'magistral-medium-latest'],
  ['@ai-sdk/deepseek', '/deepseek', 'authorization', 'deepseek-v4-pro'],
  ['@ai-sdk/moonshotai', '/moonshot/v1', 'authorization', 'kimi-k2.6', 'moonshot-v1-128k'],
  ['@ai-sdk/xai', '/xai/v1', 'authorization', 'grok-4.5'],
  ['@ai-sdk/groq', '/groq/openai/v1', 'authorization', 'openai/gpt-oss-120b', 'llama-3.3-70b-versatile'],
  [
    '@openrouter/ai-sdk-provider',
    '/openrouter/api/v1',
    'authorization',
    'google/gemini-3.1-pro-preview',
    'deepseek/deepseek-v4-pro',
  ],
  ['@ai-sdk/openai-compatible', '/plain/v1', 'authorization', 'local-model'],
  ['@ai-sdk/openai-compatible', '/gateway/v1', 'authorization', 'thinking-model'],
];

/**
 * The path stands in for baseUrl until goOn can put the url of the running providers before it.
 */
type Speaker = Omit<ModelEndpoint, 'baseUrl'> & { path: string; effort?: string };

/**
 * Each model stands here twice, without an effort and with a high one: 19 models make 38 speakers.
 */
const speakers = PROVIDERS.flatMap(([npm, path, keyHeader, ...models]) =>
  models.flatMap((modelID): Speaker[] => {
    // The npm name serves as the provider's ID, too. The two compatible servers share it, and only
    // their model IDs keep them apart when promptFor asks whose answer an entry is.
    const speaker = { npm, path, providerID: npm, modelID, headers: { [keyHeader]: 'a-good-key' }, outputLimit: 8192 };
    return [speaker, { ...speaker, effort: 'high' }];
  }),
);
/** One of each provider. */
const others = speakers.filter(
  ({ modelID, effort }) => !effort && PROVIDERS.some(([, , , first]) => first === modelID),
);
/**
 * Names a speaker in titles and in lists of failures, where the same model can appear with several
 * efforts.
 */
const nameOf = ({ modelID, effort = 'no effort' }: Speaker) => `${modelID} (${effort})`;

const tools: ModelRequest['tools'] = ['read', 'list'].map((name) => ({
  name,
  description: `${name}s`,
  parameters: { type: 'object', properties: { path: { type: 'string' } }, required: ['path'] },
}));
const promptOf = (text: string): ConversationEntry => ({ role: 'user', content: [{ type: 'text', text }] });

/** The conversation with one more answer in it, and what its tools returned. */
async function goOn(conversation: ConversationEntry[], { path, effort, ...endpoint }: Speaker, offered = tools) {
  const content: SaidContent[] = [];
  // Gathers the chunks of one part. An "end" tells whether they were text or reasoning, and the
  // text has to be emptied there, or the next part would begin with the words of this one.
  let text = '';
  const stream = packagedModel({ ...endpoint, baseUrl: providers.url + path });
  const request = {
    system: 'You are a test.',
    conversation: () => conversation,
    tools: offered,
    mustCallTool: false,
    attempt: 1,
  };
  // The effort is left out altogether when there is none, instead of being passed as undefined.
  for await (const chunk of stream({ ...request, ...(effort && { effort }), signal: new AbortController().signal })) {
    if (chunk.type === 'text' || chunk.type === 'reasoning') text += chunk.text;
    if (chunk.type === 'end') {
      // The metadata has to stay with its part: promptFor gives it back when the same model goes
      // on, and leaves it out for others.
      content.push({ type: chunk.of, text, metadata: chunk.metadata });
      text = '';
    }
    // A refusal becomes an error, so that the tests can list its text beside the name of the
    // speaker.
    if (chunk.type === 'refused') throw new Error(chunk.text);
    if (chunk.type === 'call') content.push(chunk);
  }
  // Each call gets a result at once, so the conversation that is returned can be sent again as it
  // is. An answer with two calls adds three entries: itself and two results.
  const results = content.flatMap((part): ConversationEntry[] =>
    part.type === 'call'
      ? [{ role: 'tool', callID: part.callID, tool: part.tool, output: 'One.', failed: false, media: [] }]
      : [],
  );
  // Which model has answered is kept with the answer. By this promptFor tells a model's own calls
  // and thoughts from foreign ones.
  const { providerID, modelID } = endpoint;
  return [...conversation, { role: 'assistant' as const, model: { providerID, modelID }, content }, ...results];
}

/**
 * Empty if the last answer has called a tool, since a result then stands at the end. Thoughts are
 * not counted as text.
 */
const lastTextOf = (conversation: ConversationEntry[]) => {
  const last = conversation.at(-1);
  return last?.role === 'assistant'
    ? last.content.flatMap((part) => (part.type === 'text' ? part.text : [])).join('')
    : '';
};

test.each(speakers.map((speaker) => [nameOf(speaker), speaker] as const))(
  '%s takes over from other models in the middle of its work, and hands over to them',
  async (_name, speaker) => {
    // The first two answers call tools, three times in all, and the third sums up. So the speaker
    // reads foreign calls in the middle of the work, the other model reads the speaker's, and the
    // speaker at last answers a person after a history of both.
    const change = async (other: Speaker) => {
      let conversation = await goOn([promptOf('steps')], other);
      conversation = await goOn(conversation, speaker);
      conversation = await goOn(conversation, other);
      expect(lastTextOf(conversation)).toBe('Finished after 2 steps with 3 results.');
      conversation = await goOn([...conversation, promptOf('say Thanks.')], speaker);
      return lastTextOf(conversation);
    };
    // An error stands in the place of the answer, so one pair that fails does not hide the rest.
    const answers = await Promise.all(
      others.map(async (other) => [nameOf(other), await change(other).catch((error: Error) => error.message)]),
    );
    // Comparing what is left with an empty list shows each pair that failed, together with what it
    // said.
    expect(answers.filter(([, answer]) => answer !== 'Thanks.')).toEqual([]);
  },
);

test.each([
  ['https://api.deepseek.com', '/deepseek', 'deepseek-v4-pro'],
  ['http://api.moonshot.cn/v1', '/moonshot/v1', 'kimi-k2.6'],
  ['https://codestral.mistral.ai/v1/', '/mistral/v1/', 'mistral-large-latest'],
  ['https://openrouter.ai/api/v1', '/openrouter/api/v1', 'google/gemini-3.1-pro-preview'],
])('a provider that is added by %s takes over from other models, too', async (address, path, modelID) => {
  // The real fetch has to be taken before the spy is in place. Otherwise the replacement would
  // call itself without end.
  const { fetch } = globalThis;
  vi.spyOn(globalThis, 'fetch').mockImplementation((target, init) =>
    fetch(typeof target === 'string' ? target.replace(address, providers.url + path) : target, init),
  );
  // The spy sits on the global fetch, so it must go even if the test fails, or later tests would
  // send through it.
  onTestFinished(() => void vi.restoreAllMocks());
  // Both are configured as plain compatible servers. Only the address tells that one of them
  // belongs to a provider with wishes of its own.
  const providerOf = (baseURL: string, model: string) => ({
    npm: '@ai-sdk/openai-compatible',
    options: { baseURL, apiKey: 'a-good-key' },
    models: { [model]: {} },
  });
  const provider = {
    mine: providerOf(address, modelID),
    other: providerOf(`${providers.url}/plain/v1`, 'local-model'),
  };
  const agent = await startTestAgent({ config: { provider } });
  const { data: session } = await agent.api.session.create({});
  const ask = async (text: string, model: ModelReference) => {
    await agent.api.session.prompt({ sessionID: session.id, parts: [{ type: 'text', text }], model });
    return textOf(agent, session.id);
  };
  // The other model does the whole work first, so its calls and results are in the session when
  // the model under test takes over.
  await ask('steps', { providerID: 'other', modelID: 'local-model' });
  expect(await ask('steps', { providerID: 'mine', modelID })).toContain('Finished after 2 steps with 3 results.');
  // Shows that the last request went through the replaced address and not to the plain server.
  expect(providers.requests.at(-1)?.path).toContain(path);
});

/** Those that do not say hello, with what they say instead. */
async function failuresOf(asked: Speaker[], offered?: ModelRequest['tools']) {
  // Without a list of its own, "offered" is undefined here, and goOn then falls back to its two
  // usual tools.
  const answers = asked.map(async (speaker) => {
    const answer = goOn([promptOf('say Hello.')], speaker, offered).then(lastTextOf);
    return [nameOf(speaker), await answer.catch((error: Error) => error.message)];
  });
  return (await Promise.all(answers)).filter(([, answer]) => answer !== 'Hello.');
}

test('every provider takes whatever effort an agent names', async () => {
  const efforts = ['none', 'minimal', 'xhigh', 'max', 'fast'];
  // The named effort replaces the one a speaker has, so each model is asked with each of the five
  // names, and twice, as it stands in the list twice.
  expect(await failuresOf(speakers.flatMap((speaker) => efforts.map((effort) => ({ ...speaker, effort }))))).toEqual(
    [],
  );
});

test('every provider takes tools that are described in odd ways, as those of MCP servers', async () => {
  // Two things at once that plainSchema rewrites: "oneOf" becomes "anyOf", and a list under
  // "items" becomes one schema with "anyOf".
  const filter = { oneOf: [{ type: 'string' }, { type: 'array', items: [{ type: 'number' }] }] };
  // Each schema is odd in its own way: no properties, a list without items, references into the
  // schema, to itself and to nothing, alternatives at the top, allowed values that are no texts,
  // and names that some providers do not take. In the sixth, "const" and "enum" are names of
  // arguments and must not be read as keywords. For the first argument of the fifth, plainSchema
  // gives a number described as "Allowed: 1."
  const odd: Record<string, unknown>[] = [
    { type: 'object' },
    { type: 'object', properties: { list: { type: 'array' }, filter, same: { $ref: '#/properties/filter/oneOf/0' } } },
    { type: 'object', properties: { parent: { $ref: '#' }, lost: { $ref: '#/$defs/lost' } } },
    { type: 'object', anyOf: [{ properties: { path: { type: 'string' } } }, { properties: { url: filter } }] },
    { type: 'object', properties: { version: { const: 1 }, size: { type: 'integer', enum: [1, 2] } } },
    { type: 'object', properties: { const: { type: 'string', enum: ['a', null] }, enum: { enum: ['a', 1, true] } } },
    { type: 'object', properties: { $filter: { type: 'string' }, 'include[]': filter }, required: ['$filter'] },
  ];
  // All seven go out in one request, so a single schema that a provider does not take is enough to
  // cost the answer. The index in the name helps to find it.
  const offered = odd.map((parameters, index) => ({ name: `odd${index}`, description: 'Odd', parameters }));
  expect(await failuresOf(speakers, offered)).toEqual([]);
});

/** The names by which people know them. */
const IDS: Partial<Record<PackageName, string>> = {
  '@ai-sdk/openai-compatible': 'own',
  '@openrouter/ai-sdk-provider': 'openrouter',
};

/** A chat with the first model of a provider, or with another one. */
async function startChat(
  [npm, path, , firstModel]: (typeof PROVIDERS)[number],
  files: Record<string, string> = {},
  plugin: string[] = [],
) {
  const providerID = IDS[npm] ?? npm.replace('@ai-sdk/', '');
  const options = { baseURL: providers.url + path, apiKey: 'a-good-key' };
  // Plugins come in by the environment and the provider by the config, so the two are merged as
  // they would be for a person who uses both.
  const agent = await startTestAgent({
    files,
    config: { provider: { [providerID]: { options } } },
    environment: { VORN_CONFIG_CONTENT: JSON.stringify({ plugin }) },
  });
  const { data: session } = await agent.api.session.create({});
  // A missing model means the first one of the row. Tests that name no model in their row have to
  // pass one with each prompt.
  const ask = async (prompt: string | PromptPart[], modelID = firstModel!) => {
    const parts = typeof prompt === 'string' ? [{ type: 'text' as const, text: prompt }] : prompt;
    await agent.api.session.prompt({ sessionID: session.id, parts, model: { providerID, modelID } });
    return textOf(agent, session.id);
  };
  // The messages are read anew at each call, since they change with each turn.
  return { agent, ask, providerID, sessionID: session.id, messages: () => messagesOf(agent, session.id) };
}

/**
 * A script of two answers: the first makes the given calls, the second comes once their results
 * are there.
 */
const playing = (...calls: { name: string; input: unknown }[]) =>
  `play ${JSON.stringify([{ text: 'I look.', calls }, { text: 'Done.' }])}`;

test.each(PROVIDERS)('with %s, a turn of ten steps reads most of it from the cache', async (...provider) => {
  // Nine files of 1,400 characters each. Nine steps read one apiece and the tenth says "Done.", so
  // every request repeats all that came before it.
  const files = Object.fromEntries(Array.from({ length: 9 }, (_, i) => [`${i}.md`, `Line ${i}\n`.repeat(200)]));
  const { ask, messages } = await startChat(provider, files);
  const steps = Object.keys(files).map((filePath) => ({
    text: 'Next.',
    calls: [{ name: 'read', input: { filePath } }],
  }));
  expect(await ask(`play ${JSON.stringify([...steps, { text: 'Done.' }])}`)).toBe('Done.');
  const counts = (await messages()).flatMap(({ info }) => (info.role === 'assistant' ? info.tokens : []));
  const sum = (count: (tokens: TokenUsage) => number) => counts.reduce((total, tokens) => total + count(tokens), 0);
  // The three counts do not overlap, so their sum is the whole of what was sent. More than 70
  // percent of it over the whole turn has to come from the cache, which fails if the beginning of
  // the prompt changes between steps or if markForCache sets its marks wrongly.
  expect(sum(({ cache }) => cache.read) / sum(({ input, cache }) => input + cache.read + cache.write)).toBeGreaterThan(
    0.7,
  );
});

const picture = Buffer.from(
  'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==',
  'base64',
);

test.each(PROVIDERS)('with %s, no picture, file or call locks a chat', async (...provider) => {
  const { agent, ask } = await startChat(provider, { 'empty.png': '', 'a.pdf': '%PDF-1.4 one' });
  // Binary files are written here because startChat takes its files as texts. This one is a PNG
  // under the name of a JPEG.
  writeFileSync(join(agent.folder.path, 'really.jpg'), picture);
  // The first 40 bytes still begin like a PNG, but the end is gone.
  writeFileSync(join(agent.folder.path, 'half.png'), picture.subarray(0, 40));
  // The zeros come after a whole picture, so its end is still found and only its size, a little
  // over 5 MB, can speak against it.
  writeFileSync(join(agent.folder.path, 'large.png'), Buffer.concat([picture, Buffer.alloc(5_500_000)]));
  const read = (filePath: string) => ({ name: 'read', input: { filePath } });
  // The last model of the row reads first and the first one afterwards. Where a row has two
  // models, the second turn also takes over a foreign history.
  expect(await ask(playing(read('really.jpg'), read('half.png')), provider.at(-1))).toContain('Done.');
  expect(await ask(playing(read('really.jpg'), read('empty.png'), read('large.png')))).toContain('Done.');
  expect(await ask(playing(read('a.pdf')))).toContain('Done.');
  // A name with a dot, which nameFor turns into "functions_bash", and arguments that break off in
  // the middle. Both stay in the history and go back to the provider with the next request.
  expect(await ask(playing({ name: 'functions.bash', input: {} }, { name: 'read', input: '{"half' }))).toContain(
    'Done.',
  );
  // The plain question is the real check. All that was read and called above is sent along with
  // it, so one part that the provider refuses would make this and each later turn fail.
  expect(await ask('say Still here.')).toBe('Still here.');
});

test('an answer is whole though no blank line ends its last event', async () => {
  const answers = others.map(async (speaker) => {
    // The name of the speaker makes each prompt a different one, as all of them are under way at
    // the same time.
    const answer = goOn([promptOf(`fault unended always\n${nameOf(speaker)}`)], speaker).then(lastTextOf);
    return [nameOf(speaker), await answer.catch((error: Error) => error.message)];
  });
  const isWhole = ([, answer]: (string | undefined)[]) => answer === 'The fault is over; this is the answer.';
  expect((await Promise.all(answers)).filter((answer) => !isWhole(answer))).toEqual([]);
});

/** Each tool answers its arguments. */
const ODD_TOOLS = `const execute = async (args) => ({ output: JSON.stringify(args) });
const toolOf = (properties) => ({ description: 'Odd', parameters: { type: 'object', properties }, execute });
export default { server: () => ({ tool: {
  crm_get: toolOf({ id: { type: 'any' } }),
  crm_list: toolOf({ $filter: { type: 'string' }, _filter: { type: 'string' }, 'include[]': { type: 'array' } }),
  crm_put: toolOf({ value: { type: 'any' } }),
} }) };`;

test.each(PROVIDERS)('with %s at %s, an odd tool costs no more than itself', async (...provider) => {
  const plugins = createFolder({ 'crm.js': ODD_TOOLS });
  const { agent, ask, sessionID, messages } = await startChat(provider, {}, [`file://${plugins.path}/crm.js`]);
  // The names as the model knows them. "$filter" turns into "_filter", which another argument has
  // already, so it becomes "_filter_2"; "include[]" becomes "include__".
  const input = { _filter_2: 'a', _filter: 'b', include__: [] };
  expect(await ask(playing({ name: 'crm_list', input }))).toContain('Done.');
  const [call] = await callsOf(agent, sessionID);
  // The tool has to get its own names back. Its output is what it was given, written as JSON, so
  // the order of the arguments counts as well.
  const own = { $filter: 'a', _filter: 'b', 'include[]': [] };
  expect(call).toMatchObject({ input: own, output: JSON.stringify(own) });
  expect(JSON.stringify(providers.requests.at(-1)?.body)).toContain('_filter_2');

  // A task runs a conversation of its own, which has to get by without the refused tools, too.
  await ask(playing({ name: 'task', input: { description: 'Look', prompt: 'say Seen.' } }));
  expect((await callsOf(agent, sessionID)).at(-1)).toMatchObject({ output: expect.stringMatching(/>\s*Seen\.\s*</) });
  // The two tools with the type "any" are named together, in one note for the whole chat, while
  // "crm_list" is not among them.
  const told = JSON.stringify(await messages()).match(/without the tool \w+(, the tool \w+)*/g);
  // These two servers take every tool, so there is no note, and match gives null instead of a
  // list.
  const takesAll = ['/plain/v1', '/gateway/v1'].includes(provider[1]);
  expect(told).toEqual(takesAll ? null : ['without the tool crm_get, the tool crm_put']);
});

test.each(['gpt-5.5', 'gpt-4.1'])(
  '%s answers with as many tools as it takes, and says once that there are more',
  async (model) => {
    // 140 tools in addition to those the agent has itself, so more than 128 are there in any case.
    const many = `const tool = { description: 'One of many', parameters: { type: 'object' }, execute: async () => ({ output: '' }) };
export default { server: () => ({ tool: Object.fromEntries(Array.from({ length: 140 }, (_, i) => ['crm_' + i, tool])) }) };`;
    const plugins = createFolder({ 'crm.js': many });
    const { ask } = await startChat(PROVIDERS[0]!, {}, [`file://${plugins.path}/crm.js`]);
    // The note and the answer come in one text with lines between them, hence the "s" flag. The
    // next answer has to be exact, which leaves no room for a second note.
    expect(await ask('say Hello.', model)).toMatch(/without the tools beyond 128, refused.*Hello\.$/s);
    expect(await ask('say Again.', model)).toBe('Again.');
    const offered = (providers.requests.at(-1)!.body as { tools: { name: string }[] }).tools.map(({ name }) => name);
    // That "read" still comes first shows that the limit is not filled with tools of the plugin
    // ahead of it.
    expect([offered.length, offered[0]]).toEqual([128, 'read']);
  },
);

const fileOf = (mime: string, filename: string, data: Buffer | string) => ({
  type: 'file' as const,
  mime,
  filename,
  url: `data:${mime};base64,${Buffer.from(data).toString('base64')}`,
});

const pdfAndPicture = [fileOf('application/pdf', 'plan.pdf', '%PDF-1.4 one'), fileOf('image/png', 'a.png', picture)];

test.each<[npm: PackageName, path: string, modelID: string]>([
  ['@ai-sdk/xai', '/xai/v1', 'grok-4.5'],
  ['@ai-sdk/openai-compatible', '/plain/v1', 'local-model'],
  ['@ai-sdk/openai-compatible', '/gateway/v1', 'thinking-model'],
  ['@ai-sdk/openai-compatible', '/vllm/v1', 'sees-pictures'],
  ['@ai-sdk/openai-compatible', '/vllm/v1', 'on-an-older-server'],
])('with %s at %s, %s refuses only the PDF of a chat, and the person is told once', async (npm, path, modelID) => {
  // The third place, the header for the key, is not used by startChat. It is filled only to keep
  // the form of a row.
  const { ask, messages } = await startChat([npm, path, 'authorization', modelID]);
  // The turn is not lost: the note comes first, then the answer, which repeats what the model has
  // read. In place of the PDF that is a sentence.
  expect(await ask([{ type: 'text', text: 'What is in it?' }, ...pdfAndPicture])).toMatch(
    /without the files of this chat, refused.*I read: What is in it\?.*You cannot see plan\.pdf/s,
  );
  // The PDF is still in the chat, but its refusal is remembered, so this answer comes without a
  // note.
  expect(await ask('say Gone.')).toBe('Gone.');
  expect(JSON.stringify(await messages()).match(/The model goes on/g)).toHaveLength(1);
  // The picture from the first prompt is still sent: only the PDF was left out.
  expect(JSON.stringify(providers.requests.at(-1)?.body)).toContain('data:image/png');
});

test('a model that takes neither PDFs nor pictures costs a chat none of them for the next model', async () => {
  const provider: (typeof PROVIDERS)[number] = ['@ai-sdk/openai-compatible', '/vllm/v1', 'authorization', 'text-only'];
  const { agent, ask, messages } = await startChat(provider);
  // Both kinds are refused within one turn, and one note names both.
  expect(await ask(pdfAndPicture)).toContain('without the files of this chat, the pictures of this chat, refused');
  // The files are long gone.
  expect(await ask(pdfAndPicture.slice(1))).toContain('without the pictures of this chat, refused');
  writeFileSync(join(agent.folder.path, 'b.png'), picture);
  const look = { text: 'I look.', calls: [{ name: 'read', input: { filePath: 'b.png' } }] };
  // Two steps read the same picture. Together they bring only one more note, which makes three in
  // the chat.
  expect(await ask(`play ${JSON.stringify([look, look, { text: 'Done.' }])}`)).toBe('Done.');
  expect(JSON.stringify(await messages()).match(/The model goes on/g)).toHaveLength(3);
  await ask('say Seen.', 'sees-pictures');
  // One picture from each of the two prompts and two from reading. The chat has kept all four,
  // though the model before never took any.
  expect(JSON.stringify(providers.requests.at(-1)?.body).match(/data:image\/png/g)).toHaveLength(4);
});

test('a chat with more large pictures than its provider takes goes on with the newest ones', async () => {
  const { ask, messages } = await startChat(PROVIDERS.find(([npm]) => npm === '@ai-sdk/anthropic')!);
  // A copy, as the next line writes into it and other tests use the picture itself.
  const large = Buffer.from(picture);
  // A PNG holds its width at byte 16, as four bytes with the highest first. The picture now claims
  // to be 3,000 pixels wide without growing in bytes.
  large.writeUInt32BE(3000, 16);
  const photos = (count: number) => Array.from({ length: count }, (_, at) => fileOf('image/png', `${at}.png`, large));
  const sent = () => JSON.stringify(providers.requests.at(-1)?.body).match(/"image\/png"/g)?.length;
  await ask([{ type: 'text', text: 'say Twenty.' }, ...photos(20)]);
  expect(sent()).toBe(20);
  // The 21st picture is one too many. The cut goes down to ten and not just to twenty, so the next
  // prompts have room and need neither another cut nor another note.
  expect(await ask([{ type: 'text', text: 'say One more.' }, ...photos(1)])).toMatch(
    /without the older pictures.*One more/s,
  );
  expect(sent()).toBe(10);
  expect(await ask([{ type: 'text', text: 'say Next.' }, ...photos(1)])).toBe('Next.');
  expect(sent()).toBe(11);
  expect(JSON.stringify(await messages()).match(/The model goes on/g)).toHaveLength(1);
  // With 12 new ones there would be 23, and just the new ones are left, though these are more than
  // ten. Of 25 new ones only 20 can go.
  for (const [count, seen] of [
    [12, 12],
    [25, 20],
  ] as const) {
    await ask([{ type: 'text', text: 'say All of them.' }, ...photos(count)]);
    expect(sent()).toBe(seen);
  }
});

test('a passing failure takes no picture out of a chat', async () => {
  const groq = PROVIDERS.find(([npm]) => npm === '@ai-sdk/groq')!;
  const { ask } = await startChat(groq);
  await ask([{ type: 'text', text: 'say A picture.' }, fileOf('image/png', 'a.png', picture)]);
  // The request fails once and is then answered. Such a failure must not be taken for a refusal of
  // the picture, which has to be in the last request still.
  expect(await ask('fault miscall')).toBe('The fault is over; this is the answer.');
  expect(JSON.stringify(providers.requests.at(-1)?.body)).toContain('data:image/png');
});

test.each<[npm: PackageName, path: string, modelID: string]>([
  ['@ai-sdk/deepseek', '/deepseek', 'deepseek-v4-pro'],
  ['@ai-sdk/moonshotai', '/moonshot/v1', 'kimi-k2.6'],
  ['@ai-sdk/openai-compatible', '/deepseek', 'deepseek-v4-pro'],
])('with %s at %s, a commit gets its message though %s cannot be made to call a tool', async (npm, path, modelID) => {
  const { agent, sessionID, providerID } = await startChat([npm, path, 'authorization']);
  // Goes past ask, which cannot pass a format. The answer comes as plain text with JSON in it, and
  // the agent has to make the structured value out of that.
  const { data } = await agent.api.session.prompt({
    sessionID,
    parts: [{ type: 'text', text: 'say {"message":"Fix it"}' }],
    model: { providerID, modelID },
    format: { type: 'json_schema', schema: { type: 'object', properties: { message: { type: 'string' } } } },
  });
  expect(data?.info.structured).toEqual({ message: 'Fix it' });
});

test('a server that refuses thoughts gets none from then on', async () => {
  const [, path] = PROVIDERS.find(([npm]) => npm === '@ai-sdk/groq')!;
  const { ask } = await startChat(['@ai-sdk/openai-compatible', path, 'authorization', 'openai/gpt-oss-120b']);
  // Remembers the last request as an object, so that only those that come after it are counted
  // below.
  const last = providers.requests.at(-1)!;
  expect(await ask('steps')).toContain('Finished after 2 steps with 3 results.');
  const since = providers.requests.slice(providers.requests.indexOf(last) + 1);
  // The first request that carries thoughts is refused and teaches the agent. If it forgot this
  // between the steps, there would be more than one refusal.
  expect(since.filter(({ refusal }) => refusal)).toHaveLength(1);
});

test.each(PROVIDERS)('with %s, a conversation that grows too long is summed up', async (...provider) => {
  const { ask, messages } = await startChat(provider);
  // Nobody has told how little this model keeps in mind.
  for (const word of ['one', 'two', 'three', 'four', 'five', 'six', 'seven', 'eight', 'nine', 'ten']) {
    // Each prompt brings about 8,100 characters, so ten of them outgrow the model. Every answer
    // still has to be the right word alone: the person sees neither a failure nor the summary in
    // its place.
    expect(await ask(`say ${word}\n${'and more '.repeat(900)}`, 'small-context')).toBe(word);
  }
  expect((await messages()).filter(({ info }) => info.role === 'assistant' && info.summary)).not.toEqual([]);
});

test('how much a model keeps in mind is known from each provider that tells it', async () => {
  const lengths = PROVIDERS.map(async (provider) => {
    const { agent, providerID } = await startChat(provider);
    // A provider that is not in the list gives undefined as its length, so it shows up in the
    // comparison by its path instead of ending the test with an error.
    const { models = {} } = (await agent.api.provider.list({})).data.all.find(({ id }) => id === providerID) ?? {};
    return [provider[1], Object.values(models).find(({ id }) => id.endsWith('small-context'))?.limit.context];
  });
  // These do not tell the length, and the agent then assumes 128,000 tokens. From the others comes
  // the real one, 16,000.
  const silent = ['/openai/v1', '/deepseek', '/xai/v1', '/gateway/v1'];
  expect(await Promise.all(lengths)).toEqual(
    PROVIDERS.map(([, path]) => [path, silent.includes(path) ? 128_000 : 16_000]),
  );
});

test('a chat with a newer model of OpenAI, which tells no lengths, is not summed up at 200,000 tokens', async () => {
  const { ask, messages } = await startChat(PROVIDERS[0]!);
  // 792,000 characters, far more than fits into the 128,000 tokens that are assumed where nothing
  // better is known.
  await ask(`say one\n${'and more '.repeat(88_000)}`);
  expect(await ask('say two')).toBe('two');
  // Two prompts and two answers. A summary would add messages of its own.
  expect(await messages()).toHaveLength(4);
});

test('a model that has no room for a prompt is asked for no summary, and the person reads how much it needs', async () => {
  const { ask, messages } = await startChat(['@ai-sdk/openai-compatible', '/plain/v1', 'authorization', 'local-model']);
  const long = 'and more '.repeat(8000);
  // The larger model takes the first long prompt, so the small one meets a history that is too
  // long for it from the start.
  await ask(`say One\n${long}`);
  const last = providers.requests.at(-1)!;
  await expect(ask(`say Two\n${long}`, 'small-context')).rejects.toThrow(/ at least 2\d,000 tokens .* your own server/);
  const since = providers.requests.slice(providers.requests.indexOf(last) + 1);
  // Only the prompt itself was posted. A request for a summary would be a second one; requests by
  // other methods, which ask for no answer, are not counted.
  expect(since.filter(({ method }) => method === 'POST')).toHaveLength(1);
  // The failed answer stays in the chat as a message, and no summary stands beside it.
  expect((await messages()).map(({ info }) => info.role)).toEqual(['user', 'assistant', 'user', 'assistant']);
});

test('a model that reads the same files again after each summary is asked about, and goes on if the person wants it', async () => {
  const files = { 'a.md': 'Line a\n'.repeat(4500), 'b.md': 'Line b\n'.repeat(4500) };
  const { agent, ask, sessionID } = await startChat(
    ['@ai-sdk/openai-compatible', '/plain/v1', 'authorization', 'small-context'],
    files,
  );
  const reads = Object.keys(files).map((filePath) => ({
    text: 'Next.',
    calls: [{ name: 'read', input: { filePath } }],
  }));
  // Not awaited, as the turn stops at a question that the test has to answer first. The script
  // reads both files four times, eight reads in all. The catch is set at once, so that the abort
  // below ends in a word and not in an unhandled error.
  const asked = ask(`play ${JSON.stringify(Array(4).fill(reads).flat())}`).catch(() => 'stopped');
  const { id: requestID } = await agent.event('permission.asked', ({ permission }) => permission === 'doom_loop');
  // Six of the eight reads are there when the question comes, three rounds of both files.
  expect(await callsOf(agent, sessionID)).toHaveLength(6);
  await agent.api.permission.reply({ requestID, reply: 'once' });
  // A question with another ID shows that the turn went on after "once", and that this one reply
  // does not hold for good.
  await agent.event('permission.asked', ({ id }) => id !== requestID);
  await agent.api.session.abort({ sessionID });
  expect(await asked).toBe('stopped');
});

test('a model that the tools nearly fill works on without a summary after each step, and once it is full the person reads what fills it', async () => {
  // The description alone has 51,250 characters, which takes up most of a model with 16,000
  // tokens, and it is sent with each request.
  const tool = `{ description: 'Long '.repeat(10250), parameters: { type: 'object' }, execute: async () => ({}) }`;
  const plugins = createFolder({ 'long.js': `export default { server: () => ({ tool: { long: ${tool} } }) };` });
  const { ask, messages } = await startChat(
    ['@ai-sdk/openai-compatible', '/plain/v1', 'authorization', 'small-context'],
    { 'a.md': 'A', 'b.md': 'B' },
    [`file://${plugins.path}/long.js`],
  );
  const look = (filePath: string) => ({ text: 'I look.', calls: [{ name: 'read', input: { filePath } }] });
  expect(await ask(`play ${JSON.stringify([look('a.md'), look('b.md'), { text: 'Done.' }])}`)).toBe('Done.');
  // One prompt and three answers, so no summary came between the steps, which could not have made
  // the tools any smaller.
  expect(await messages()).toHaveLength(4);
  await expect(ask('and more '.repeat(900))).rejects.toThrow(/ tokens here, most of them for its tools\. /);
});

test('who sends more than any model keeps in mind reads that it is the prompt, and can go on', async () => {
  const { ask } = await startChat(['@ai-sdk/openai-compatible', '/plain/v1', 'authorization', 'small-context'], {});
  // 240,000 characters in one prompt. The error has to blame the prompt, where the test before
  // blames the tools.
  await expect(ask('1;paid;2027\n'.repeat(20_000))).rejects.toThrow(/ most of them for your prompt\. Send less, /);
  // The prompt that was too long must not weigh on the chat: a short one gets its answer right
  // after it.
  expect(await ask('say Hello')).toBe('Hello');
});

test('a turn that has had an answer goes on after whatever passes, and says nothing twice', async () => {
  const faults = ['busy', 'full', 'overloaded', 'late', 'garbled', 'page', 'cut', 'reset', 'hangup', 'spent'];
  // All but the last pass by themselves. "spent" stands for a used-up quota, which no further
  // attempt can mend.
  const answers = faults.map(async (fault) => {
    const { ask, messages } = await startChat(PROVIDERS[0]!, { 'a.md': 'A' });
    // The first step succeeds, so the fault strikes in a turn that already holds an answer and a
    // result.
    const look = { text: 'I look.', calls: [{ name: 'read', input: { filePath: 'a.md' } }] };
    const answer = await ask(`play ${JSON.stringify([look, { text: 'Done with it.', fault }])}`).catch(String);
    // Some faults break off an answer halfway. Its beginning must not stay in the message beside
    // the text of the next attempt.
    expect((await messages()).at(-1)?.parts.filter(({ type }) => type === 'text').length).toBeLessThan(2);
    return [fault, answer];
  });
  // "spent" comes after the spread and so replaces the entry that the list of faults has made for
  // it.
  expect(Object.fromEntries(await Promise.all(answers))).toEqual({
    ...Object.fromEntries(faults.map((fault) => [fault, 'Done with it.'])),
    spent: expect.stringContaining('You exceeded your current quota'),
  });
});

test('an answer that the provider only pauses is not taken for a whole one', async () => {
  const anthropic = PROVIDERS.find(([npm]) => npm === '@ai-sdk/anthropic')!;
  const { ask, messages } = await startChat(anthropic);
  // Whether the prompt itself fails is of no matter here. What counts is the error that the
  // message keeps, with the reason for which the answer ended.
  await ask('ends pause_turn').catch(() => {});
  expect((await messages()).at(-1)?.info).toMatchObject({
    error: { data: { message: expect.stringContaining('pause_turn') } },
  });
});

test('no key is ever shown', async () => {
  const [npm, path] = PROVIDERS[0]!;
  // Each key gets an agent of its own, and an error is turned into the text that a person would
  // read.
  const refusal = async (apiKey: string) => {
    const provider = { openai: { npm, options: { baseURL: providers.url + path, apiKey } } };
    const { api } = await startTestAgent({ config: { provider } });
    const { data: session } = await api.session.create({});
    const model = { providerID: 'openai', modelID: 'gpt-5.5' };
    const answer = api.session.prompt({ sessionID: session.id, parts: [{ type: 'text', text: 'Hello' }], model });
    return answer.then(() => 'no refusal', String);
  };
  // A line break at the end, as it comes along when a key is copied, does no harm. One in the
  // middle is reported before anything else about the key.
  expect(await refusal('a-good-key\n')).toBe('no refusal');
  expect(await refusal('two-good\nkeys')).toMatch(/The key for .* holds a line break/);
  // Looks for a piece of the key, as a message could also show just one of its two lines.
  expect(await refusal('two-good\nkeys')).not.toContain('good');
  expect(await refusal('wrong-key')).not.toContain('wrong-key');
});
