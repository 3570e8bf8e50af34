/*
 * Runs whole agents against a scripted HTTP endpoint, to check that they understand real model
 * protocols and survive the ways in which servers fail. A test queues its answers, starts an agent
 * whose provider `own` points to the endpoint, sends a prompt, and waits for the session to come
 * to rest before it reads the messages. The endpoint hands out one answer per model request and
 * records the request, so both sides can be compared: what went over the wire and what the agent
 * kept. The order of a queue is therefore part of the test, since one request more or less shifts
 * the answers after it. The same short conversation, which reads a file, edits it and says that it
 * is done, exists in three wire formats, and many tests run once for each.
 */
import { cpSync, readFileSync } from 'node:fs';
import { createServer } from 'node:http';
import type { IncomingMessage, ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import type { PromptPart } from '@vorn/agent-client';
import { expect, onTestFinished, test, vi } from 'vitest';
import { callsOf, createFolder, messagesOf, startTestAgent, textOf } from '../testing/testAgent';
import type { TestAgent } from '../testing/testAgent';

/**
 * A list becomes an event stream with status 200, an object with a status becomes plain JSON,
 * `breaksAfter` cuts the connection after its events, and `silence` leaves the request open
 * without even a header.
 */
type Answer =
  /** Events, or how a server writes one itself. */
  | (object | string)[]
  | { status: number; body: object; headers?: Record<string, string> }
  | { breaksAfter: object[] }
  | 'silence';
type Received = { url: string; headers: IncomingMessage['headers']; body: Record<string, unknown> };

/** An endpoint that plays one recorded answer after the other. */
async function startEndpoint(answers: Answer[], models: object[] = []) {
  const received: Received[] = [];
  const server = createServer((request, response) => void play(request, response));
  const play = async (request: IncomingMessage, response: ServerResponse) => {
    // A GET on whatever path is answered with the model list and is not recorded, so `received`
    // counts requests to the model alone.
    if (request.method === 'GET') return void response.end(JSON.stringify({ data: models }));
    let text = '';
    for await (const chunk of request) text += String(chunk);
    received.push({ url: request.url!, headers: request.headers, body: JSON.parse(text) });
    // With the queue used up, a request gets a stream without events instead of an exception.
    // Tests that care about surplus requests check the length of `received`.
    const answer = answers.shift() ?? [];
    if (answer === 'silence') return;
    // Objects are wrapped as server-sent events, each closed by a blank line. Strings go out
    // untouched, which allows `[DONE]` or an event that stops in the middle.
    const eventsOf = (events: (object | string)[]) =>
      events.map((event) => (typeof event === 'string' ? event : `data: ${JSON.stringify(event)}\n\n`)).join('');
    if ('breaksAfter' in answer) {
      response.writeHead(200, { 'content-type': 'text/event-stream' });
      // The pause gives the client time to read the events before the socket is destroyed. Without
      // it the reset could overtake them, and the test would see an answer that never began.
      response.write(eventsOf(answer.breaksAfter), () => setTimeout(() => response.destroy(), 100));
      return;
    }
    if (!Array.isArray(answer)) {
      // The wait of zero seconds keeps tests with retries short. The headers of the answer come
      // last, so they can replace the content type.
      response
        .writeHead(answer.status, { 'content-type': 'application/json', 'retry-after': '0', ...answer.headers })
        .end(JSON.stringify(answer.body));
      return;
    }
    response.writeHead(200, { 'content-type': 'text/event-stream' });
    response.end(eventsOf(answer));
  };
  // On a busy machine it would close an unused connection just as a request comes.
  server.keepAliveTimeout = 0;
  await new Promise<void>((listening) => server.listen(0, '127.0.0.1', listening));
  // Open connections go first, as a request left in silence would otherwise keep the server from
  // closing.
  onTestFinished(() => {
    server.closeAllConnections();
    server.close();
  });
  return { baseURL: `http://127.0.0.1:${(server.address() as AddressInfo).port}/v1`, received };
}

/**
 * One wire format: the package that speaks it, the path it must call, and the event streams for
 * the three steps. The calls have the ids `c1` for reading and `c2` for editing in each format.
 */
type Format = {
  npm: string;
  path: string;
  read: object[];
  edit: object[];
  say: object[];
  /** Where the request holds what the tools answered. */
  results: (body: Record<string, unknown>) => unknown;
};

const readInput = '{"filePath":"a.txt"}';
const editInput = '{"filePath":"a.txt","oldString":"two","newString":"three"}';

/**
 * One chunk of a streamed chat completion. A reason of null means that more is to come.
 */
const completion = (delta: object, reason: string | null = null) => ({
  choices: [{ index: 0, delta, finish_reason: reason }],
});
/**
 * The arguments are split after nine characters, so `{"filePath":"a.txt"}` arrives as `{"filePat`
 * and `h":"a.txt"}`. Neither half is valid JSON, so the agent has to join them first. The reason
 * stands alone in the last event, which lets tests cut it off with `slice(0, -1)`.
 */
const completionCall = (id: string, name: string, input: string) => [
  completion({ role: 'assistant', content: null, reasoning_content: 'Hm.' }),
  completion({ tool_calls: [{ index: 0, id, type: 'function', function: { name, arguments: '' } }] }),
  completion({ tool_calls: [{ index: 0, function: { arguments: input.slice(0, 9) } }] }),
  completion({ tool_calls: [{ index: 0, function: { arguments: input.slice(9) } }] }),
  completion({}, 'tool_calls'),
];
/**
 * These counts belong to the steps that call a tool. The closing answers of `formats` have 100 and
 * 20 instead, so the two kinds cannot be mixed up.
 */
const usage = { input_tokens: 9, output_tokens: 3 };
/**
 * Here the arguments come whole, in the event that finishes the call. The id `rs_1` ties the
 * thought to its item, and `call_id` is what the tool's answer must refer to later.
 */
const responsesCall = (id: string, name: string, input: string) => [
  { type: 'response.output_item.added', output_index: 0, item: { type: 'reasoning', id: 'rs_1' } },
  { type: 'response.reasoning_summary_text.delta', item_id: 'rs_1', summary_index: 0, delta: 'Hm.' },
  { type: 'response.output_item.done', output_index: 0, item: { type: 'reasoning', id: 'rs_1' } },
  {
    type: 'response.output_item.done',
    output_index: 1,
    item: { type: 'function_call', id: 'fc_1', call_id: id, name, arguments: input, status: 'completed' },
  },
  { type: 'response.completed', response: { usage } },
];
/**
 * The single output token is only a first count. The later `message_delta` brings the final one,
 * and a test expects 20 in the end, not 21.
 */
const messagesStart = (input_tokens: number) => ({
  type: 'message_start',
  message: { id: 'msg_1', model: 'small', usage: { input_tokens, output_tokens: 1 } },
});
/**
 * The thought and its signature arrive as separate deltas of block 0. The call is block 1: it
 * starts with an empty input, and its JSON is put together from the two partial pieces.
 */
const messagesCall = (id: string, name: string, input: string) => [
  messagesStart(9),
  { type: 'content_block_start', index: 0, content_block: { type: 'thinking', thinking: '' } },
  { type: 'content_block_delta', index: 0, delta: { type: 'thinking_delta', thinking: 'Hm.' } },
  { type: 'content_block_delta', index: 0, delta: { type: 'signature_delta', signature: 'signed' } },
  { type: 'content_block_stop', index: 0 },
  { type: 'content_block_start', index: 1, content_block: { type: 'tool_use', id, name, input: {} } },
  { type: 'content_block_delta', index: 1, delta: { type: 'input_json_delta', partial_json: input.slice(0, 9) } },
  { type: 'content_block_delta', index: 1, delta: { type: 'input_json_delta', partial_json: input.slice(9) } },
  { type: 'content_block_stop', index: 1 },
  { type: 'message_delta', delta: { stop_reason: 'tool_use' }, usage: { output_tokens: 3 } },
  { type: 'message_stop' },
];

/**
 * The entries must stay equal in content, since shared tests expect the thought `Hm.`, the text
 * `It is done.`, 100 input tokens and 20 output tokens from each. Their order counts too: tests
 * pick chat completions as 0, responses as 1 and messages as 2.
 */
const formats: Format[] = [
  {
    npm: '@ai-sdk/openai-compatible',
    path: '/v1/chat/completions',
    read: completionCall('c1', 'read', readInput),
    edit: completionCall('c2', 'edit', editInput),
    say: [
      completion({ content: 'It is ' }),
      completion({ content: 'done.' }, 'stop'),
      { choices: [], usage: { prompt_tokens: 100, completion_tokens: 20 } },
    ],
    // In this format a tool's answer is a message with a role of its own.
    results: ({ messages }) => (messages as { role: string }[]).filter(({ role }) => role === 'tool'),
  },
  {
    npm: '@ai-sdk/openai',
    path: '/v1/responses',
    read: responsesCall('c1', 'read', readInput),
    edit: responsesCall('c2', 'edit', editInput),
    say: [
      { type: 'response.output_item.added', output_index: 0, item: { type: 'message', id: 'msg_1' } },
      { type: 'response.output_text.delta', item_id: 'msg_1', delta: 'It is ' },
      { type: 'response.output_text.delta', item_id: 'msg_1', delta: 'done.' },
      { type: 'response.output_item.done', output_index: 0, item: { type: 'message', id: 'msg_1' } },
      { type: 'response.completed', response: { usage: { input_tokens: 100, output_tokens: 20 } } },
    ],
    // Here it is an item in the flat input list, without a role.
    results: ({ input }) => (input as { type?: string }[]).filter(({ type }) => type === 'function_call_output'),
  },
  {
    npm: '@ai-sdk/anthropic',
    path: '/v1/messages',
    read: messagesCall('c1', 'read', readInput),
    edit: messagesCall('c2', 'edit', editInput),
    say: [
      messagesStart(100),
      { type: 'content_block_start', index: 0, content_block: { type: 'text', text: '' } },
      { type: 'content_block_delta', index: 0, delta: { type: 'text_delta', text: 'It is ' } },
      { type: 'content_block_delta', index: 0, delta: { type: 'text_delta', text: 'done.' } },
      { type: 'content_block_stop', index: 0 },
      { type: 'message_delta', delta: { stop_reason: 'end_turn' }, usage: { output_tokens: 20 } },
      { type: 'message_stop' },
    ],
    // Here the answers are blocks inside the content of messages, so the blocks of all messages
    // are flattened before they are filtered.
    results: ({ messages }) =>
      (messages as { content: { type: string }[] }[]).flatMap(({ content }) =>
        content.filter(({ type }) => type === 'tool_result'),
      ),
  },
];

/**
 * Settings for a provider `own` with one model. The team header and the key are there to be found
 * again in the requests, and the prices count per million tokens. A test can pass other limits, or
 * take `own` apart and replace the models.
 */
const providerFor = (npm: string, baseURL: string, limit = { context: 100_000, output: 100 }) => ({
  own: {
    npm,
    name: 'Own',
    options: { baseURL, apiKey: 'key', headers: { 'x-team': 'blue' } },
    models: { small: { name: 'Small', limit, cost: { input: 2, output: 10 } } },
  },
});

/**
 * Sends the first prompt of a new session and returns while the answer is still under way. That
 * lets a test watch events such as a permission request, but it must await `rest` before it reads
 * the finished messages.
 */
const askAgent = async (agent: TestAgent, text: string, variant?: string) => {
  const { data: session } = await agent.api.session.create({});
  const parts: PromptPart[] = [{ type: 'text', text }];
  const model = { providerID: 'own', modelID: 'small' };
  await agent.api.session.promptAsync({ sessionID: session.id, parts, model, variant });
  return session.id;
};
/**
 * Resolves when the session has nothing left to do; the tests depend on this before they look at
 * messages, calls and files.
 */
const rest = (agent: TestAgent, sessionID: string) => agent.api.vorncode.drainSession({ sessionID, token: 't' });

test.each(formats)(
  'a model that speaks $npm reads, edits and answers',
  async ({ npm, path, read, edit, say, results }) => {
    // One answer per step: the call to read, the call to edit after the file was read, and the
    // closing words.
    const { baseURL, received } = await startEndpoint([read, edit, say]);
    const config = { provider: providerFor(npm, baseURL), permission: { edit: 'ask' as const } };
    const agent = await startTestAgent({ files: { 'a.txt': 'one\ntwo\n' }, config });
    const sessionID = await askAgent(agent, 'Change two', 'high');

    const request = await agent.event('permission.asked');
    // The edit is asked for but not yet allowed, so the file must still be untouched.
    expect(readFileSync(join(agent.folder.path, 'a.txt'), 'utf8')).toBe('one\ntwo\n');
    await agent.api.permission.reply({ requestID: request.id, reply: 'once' });
    await rest(agent, sessionID);

    expect(readFileSync(join(agent.folder.path, 'a.txt'), 'utf8')).toBe('one\nthree\n');
    expect(await callsOf(agent, sessionID)).toMatchObject([
      { tool: 'read', output: expect.stringContaining('2| two') },
      { tool: 'edit', metadata: { diff: expect.stringContaining('+three') } },
    ]);
    expect(await textOf(agent, sessionID)).toBe('It is done.');
    // The session holds four messages: the prompt, the step that reads, the step that edits and
    // the closing answer. The names `first` and `last` refer to the answers only.
    const [, first, , last] = await messagesOf(agent, sessionID);
    expect(first?.parts.find(({ type }) => type === 'reasoning')).toMatchObject({ text: 'Hm.' });
    // The cost follows from the prices in `providerFor`: 100 tokens at 2 and 20 tokens at 10 make
    // 400, which divided by a million is 0.0004.
    expect(last?.info).toMatchObject({ tokens: { input: 100, output: 20 }, cost: 0.0004, finish: 'stop' });

    expect(received.map(({ url }) => url)).toEqual([path, path, path]);
    expect(received[0]?.headers).toMatchObject({ 'x-team': 'blue' });
    // The formats put the key into different headers, so the text of all of them is searched.
    expect(JSON.stringify(received[0]?.headers)).toContain('key');
    // Each request repeats the conversation so far: no tool has answered before the first, one
    // before the second and two before the third.
    expect(received.map(({ body }) => (results(body) as object[]).length)).toEqual([0, 1, 2]);
    expect(JSON.stringify(results(received[2]!.body))).toContain('Changed a.txt.');
  },
);

// Servers differ in how they mark the fragments of parallel calls. The first case has only ids to
// tell them apart. The second has only indexes, and the name comes again with a later fragment,
// which must neither start another call nor be appended to the first name.
test.each([
  [
    'counts none and names each',
    [
      { id: 'a', function: { name: 'read', arguments: '{"filePath":"a.txt"}' } },
      { id: 'b', function: { name: 'read', arguments: '{"filePath":"b.txt"}' } },
    ],
  ],
  [
    'counts each, names none and repeats the tool',
    [
      { index: 0, function: { name: 'read', arguments: '{"filePath":' } },
      { index: 0, function: { name: 'read', arguments: '"a.txt"}' } },
      { index: 1, function: { name: 'read', arguments: '{"filePath":"b.txt"}' } },
    ],
  ],
])('two calls stay apart when the endpoint %s', async (_way, pieces) => {
  const { npm, say } = formats[0]!;
  // Each piece travels in an event of its own, and the reason follows once after the last one.
  const read = [...pieces.map((piece) => completion({ tool_calls: [piece] })), completion({}, 'tool_calls')];
  const { baseURL } = await startEndpoint([read, say]);
  const files = { 'a.txt': 'first', 'b.txt': 'second' };
  const agent = await startTestAgent({ files, config: { provider: providerFor(npm, baseURL) } });
  const sessionID = await askAgent(agent, 'Read both');
  await rest(agent, sessionID);
  // A call without output is kept as it is, so a failed comparison shows its error and not just
  // `undefined`.
  const outputs = (await callsOf(agent, sessionID)).map((call) => ('output' in call ? call.output : call));
  expect(outputs).toEqual([expect.stringContaining('first'), expect.stringContaining('second')]);
});

test.each(formats)('arguments that $npm did not finish run nothing, and the model is told', async (format) => {
  // Finds the builder that belongs to the format. The third format has no entry in the table and
  // gets `messagesCall` from the fallback.
  const call = { [formats[0]!.npm]: completionCall, [formats[1]!.npm]: responsesCall }[format.npm] ?? messagesCall;
  // The pattern's string and the object are never closed, while the stream around them ends as
  // usual. What is wrong is therefore in the arguments alone, not in the connection.
  const { baseURL, received } = await startEndpoint([call('c1', 'glob', '{"pattern":"*'), format.say]);
  const agent = await startTestAgent({ config: { provider: providerFor(format.npm, baseURL) } });
  const sessionID = await askAgent(agent, 'List them');
  await rest(agent, sessionID);
  expect(await callsOf(agent, sessionID)).toMatchObject([{ error: expect.stringContaining('did not run') }]);
  // The second request must carry the failure as the tool's answer, so that the model can try
  // again.
  expect(JSON.stringify(format.results(received[1]!.body))).toContain('did not run');
});

test('whatever MCP servers call their tools, models get names that they take, and each once', async () => {
  const { npm, say } = formats[0]!;
  const { baseURL, received } = await startEndpoint([say]);
  const command = [process.execPath, fileURLToPath(new URL('../testing/localMcpServer.mjs', import.meta.url))];
  // The two `send` names differ only in a character that models do not take, and the two long ones
  // only after the hundredth character. Replacing characters and cutting to length, name by name,
  // would make each pair equal.
  const environment = { TOOLS: JSON.stringify(['patch', 'send.now', 'send/now', 'x'.repeat(100), 'x'.repeat(101)]) };
  const mcp = { apply: { type: 'local', command, environment } };
  const agent = await startTestAgent({ config: { provider: providerFor(npm, baseURL), mcp } });
  // A turn goes on without a server that takes long to start.
  await vi.waitFor(async () => expect((await agent.api.mcp.status()).data).toEqual({ apply: { status: 'connected' } }));
  await rest(agent, await askAgent(agent, 'Hello'));
  const names = (received[0]!.body.tools as { function: { name: string } }[]).map((tool) => tool.function.name);
  // Letters, digits, underscores and hyphens are allowed, from 1 to 64 of them. Comparing the rest
  // with an empty list makes a failure print the names at fault.
  expect(names.filter((name) => !/^[\w-]{1,64}$/.test(name))).toEqual([]);
  expect(names.filter((name) => /^apply_(patch|send|x)/.test(name))).toHaveLength(4);
});

test('an answer that breaks off keeps what was said and names the endpoint', async () => {
  const { npm, say } = formats[0]!;
  // Only `It is ` gets through before the connection is cut, without any reason for an end.
  const { baseURL } = await startEndpoint([{ breaksAfter: say.slice(0, 1) }]);
  const agent = await startTestAgent({ config: { provider: providerFor(npm, baseURL) } });
  const sessionID = await askAgent(agent, 'Hello');
  const { error } = await agent.event('session.error');
  expect(error.data).toMatchObject({ message: `The connection to ${baseURL}/chat/completions broke off.` });
  await rest(agent, sessionID);
  expect(await textOf(agent, sessionID)).toBe('It is ');
});

test.each(formats)('an answer of $npm is whole, though its connection is reset after the end', async ({ npm, say }) => {
  // The complete answer is sent, including its end, and the reset comes 100 ms later. The agent
  // must go by the events and not by how the socket closes.
  const { baseURL } = await startEndpoint([{ breaksAfter: say }]);
  const agent = await startTestAgent({ config: { provider: providerFor(npm, baseURL) } });
  const sessionID = await askAgent(agent, 'Hello');
  await rest(agent, sessionID);
  // The list has to have exactly these two entries, so an additional message would fail the test
  // as well.
  expect(await messagesOf(agent, sessionID)).toMatchObject([{}, { info: { finish: 'stop' } }]);
});

// Columns: the reason the server gives, the text before it, and a part of the error that the
// person should see. The last case ends in the regular way and is an error only because there is
// no text.
test.each([
  ['length', 'It is ', 'The answer was cut off'],
  ['content_filter', 'It is ', 'The model refused'],
  ['insufficient_system_resource', 'It is ', 'for the reason "insufficient_system_resource"'],
  ['stop', '', 'The model gave an empty answer'],
])('an answer that ends with "%s" after "%s" is not taken for a whole one', async (reason, content, message) => {
  // Text and reason share a single event here, so the text must be taken in before the reason is
  // judged.
  const { baseURL } = await startEndpoint([[completion({ content }, reason)]]);
  const agent = await startTestAgent({ config: { provider: providerFor(formats[0]!.npm, baseURL) } });
  const sessionID = await askAgent(agent, 'Hello');
  await rest(agent, sessionID);
  const [, answer] = await messagesOf(agent, sessionID);
  expect(answer?.info).toMatchObject({ error: { data: { message: expect.stringContaining(message) } } });
  // The error stands beside the text and does not replace it.
  expect(await textOf(agent, sessionID)).toBe(content);
});

// Neither end has a reason that the protocol knows: the first uses another word, the second gives
// none and only marks the end of the stream.
test.each([
  ['a word of its own', completion({}, 'eos')],
  ['[DONE] and no reason', 'data: [DONE]\n\n'],
])('an answer is whole when its server ends it with %s', async (_what, end) => {
  const { npm, read } = formats[0]!;
  // The usual last event of the call is swapped for the odd one. The agent must then see from the
  // call itself that a tool is to run, and from its absence in the second answer that the turn is
  // over.
  const { baseURL } = await startEndpoint([
    [...read.slice(0, -1), end],
    [completion({ content: 'It is done.' }), end],
  ]);
  const agent = await startTestAgent({ files: { 'a.txt': 'x' }, config: { provider: providerFor(npm, baseURL) } });
  const sessionID = await askAgent(agent, 'Read it');
  await rest(agent, sessionID);
  expect(await callsOf(agent, sessionID)).toMatchObject([{ tool: 'read', status: 'completed' }]);
  expect((await messagesOf(agent, sessionID)).at(-1)?.info).toMatchObject({ finish: 'stop' });
  // The events since the start are searched, so an error that was mended later would be found too.
  expect(agent.events.filter(({ type }) => type === 'session.error')).toEqual([]);
});

/**
 * Cuts a text into chunks of three characters, so that a tag is spread over several events:
 * `<think>` comes as `<th`, `ink` and `>` with what follows. The pattern `[^]` also takes line
 * breaks, which a dot would leave out. An empty text has no match and gives no chunks.
 */
const inPieces = (text: string) => (text.match(/[^]{1,3}/g) ?? []).map((content) => completion({ content }));

// Columns: where the thoughts are, the raw text, the thoughts to be found and the answer to be
// left. Tags that the answer merely mentions, in backticks or in a code block, must stay in it.
test.each([
  ['between tags', '<think>\nHm <b>.\n</think>\n\nIt is done.', 'Hm <b>.', 'It is done.'],
  ['before their end alone, as its template has begun them', 'Hm.\n</think>\n\nIt is done.', 'Hm.', 'It is done.'],
  ['without their end', '<think>Hm. So', 'Hm. So', ''],
  ['nowhere, but speaks of them', ' Put it in `<think>` and\n</think>.', '', ' Put it in `<think>` and\n</think>.'],
  ['nowhere, but in code', 'So:\n```\n</think>\n```', '', 'So:\n```\n</think>\n```'],
  ['empty between tags', '<think>\n\n</think>\n\nIt is done.', '', 'It is done.'],
])('a server has the thoughts in its text %s', async (_where, text, thoughts, answer) => {
  const { npm, say } = formats[0]!;
  // The title is asked from the same model, so its answer has the same thoughts around it, with
  // only the answer exchanged. They must not end up in the title.
  const title = inPieces(text.replace(answer, 'A title'));
  const end = completion({}, 'stop');
  // The long prompt below leads to a request for a title. The queue expects it second, after the
  // reply and before the next prompt.
  const { baseURL, received } = await startEndpoint([[...inPieces(text), end], [...title, end], say]);
  const agent = await startTestAgent({ config: { provider: providerFor(npm, baseURL) } });
  const sessionID = await askAgent(agent, 'Please find out why parcels to Oslo have been arriving late since March');
  await rest(agent, sessionID);
  const [, reply] = await messagesOf(agent, sessionID);
  const textIn = (type: string) =>
    reply?.parts.flatMap((part) => (part.type === type ? (part as { text: string }).text : []));
  // Blank space around thoughts does not matter. The answer is compared exactly, down to the space
  // with which one of the cases begins.
  expect(textIn('reasoning')?.join('').trim()).toBe(thoughts);
  expect(textIn('text')?.join('')).toBe(answer);
  // The rest is about sending thoughts back together with an answer, so cases that lack either one
  // stop here.
  if (!thoughts || !answer) return;
  // Without this wait the next prompt could take the title's answer from the queue.
  await agent.event('session.updated', ({ info }) => info.title === 'A title');
  await agent.say('And now?', sessionID);
  // The third request holds the system message, the first prompt, the reply and the new prompt.
  // The thoughts return between a full pair of tags, even where the server had sent only the
  // closing one.
  expect(received[2]?.body.messages).toMatchObject([
    {},
    {},
    { content: `<think>\n${thoughts}\n</think>\n\n${answer}` },
    {},
  ]);
});

// In the first case the field is missing, in the second it is null; code that reads the first
// choice must cope with both.
test.each([{}, { choices: null }])(
  'the event that counts the tokens may have %o in place of its choices',
  async (choices) => {
    const { npm, read, say } = formats[0]!;
    const counts = { ...choices, usage: { prompt_tokens: 100, completion_tokens: 20 } };
    // The counts come after the event with the reason, for the call as well as for the answer.
    // `slice(0, 2)` takes away the regular event with the counts, so the tokens can come only from
    // the odd one.
    const { baseURL } = await startEndpoint([
      [...read, counts],
      [...say.slice(0, 2), counts],
    ]);
    const agent = await startTestAgent({ files: { 'a.txt': 'x' }, config: { provider: providerFor(npm, baseURL) } });
    const sessionID = await askAgent(agent, 'Read it');
    await rest(agent, sessionID);
    expect(await callsOf(agent, sessionID)).toMatchObject([{ tool: 'read', status: 'completed' }]);
    expect((await messagesOf(agent, sessionID)).at(-1)?.info).toMatchObject({ finish: 'stop', tokens: { input: 100 } });
  },
);

test('a server that answers as a whole, though it was asked for pieces, is understood', async () => {
  // Builds a completion in one piece: a plain JSON body that has a `message` where a stream has
  // deltas. The endpoint sends it as `application/json`, although the agent asked for a stream.
  const whole = (message: object, finish_reason: string) => {
    const choices = [{ index: 0, message: { role: 'assistant', ...message }, finish_reason }];
    const body = { object: 'chat.completion', choices, usage: { prompt_tokens: 9, completion_tokens: 3 } };
    return { status: 200, body };
  };
  const call = { id: 'call_1', type: 'function', function: { name: 'read', arguments: readInput } };
  const { baseURL } = await startEndpoint([
    whole({ content: null, tool_calls: [call] }, 'tool_calls'),
    whole({ content: 'It is two.' }, 'stop'),
  ]);
  const config = { provider: providerFor(formats[0]!.npm, baseURL) };
  const agent = await startTestAgent({ files: { 'a.txt': 'two' }, config });
  const sessionID = await askAgent(agent, 'Read it');
  await rest(agent, sessionID);
  expect(await callsOf(agent, sessionID)).toMatchObject([{ output: expect.stringContaining('two') }]);
  // Three messages are expected: the prompt, the call and the answer. The counts must come from
  // the body, as there are no events.
  expect(await messagesOf(agent, sessionID)).toMatchObject([{}, {}, { info: { tokens: { input: 9, output: 3 } } }]);
  expect(await textOf(agent, sessionID)).toBe('It is two.');
});

test('an answer that ends in the middle of an event has broken off', async () => {
  const { npm, say } = formats[0]!;
  // The last string lacks the rest of its JSON and the blank line that closes an event. The
  // response itself ends in good order, so only this remainder shows that something is missing.
  const { baseURL } = await startEndpoint([[...say.slice(0, 1), 'data: {"choices":[{"delta":']]);
  const agent = await startTestAgent({ config: { provider: providerFor(npm, baseURL) } });
  await askAgent(agent, 'Hello');
  const { error } = await agent.event('session.error');
  expect(error.data).toMatchObject({ message: `The connection to ${baseURL}/chat/completions broke off.` });
});

// The additional case sends the events of the first format through another package, which has to
// obey the same rule.
test.each([...formats, { ...formats[0]!, npm: '@openrouter/ai-sdk-provider' }])(
  'a call of $npm runs nothing when the answer ends before its end',
  async (format) => {
    // Leaving out the last event of `read` still delivers complete arguments. In the third format
    // even the stop reason arrives and only `message_stop` is missing. Nothing may run in any of
    // these cases, since the answer was not finished.
    const { npm, path, read, say } = format;
    // A proxy may close the connection in good order.
    const { baseURL } = await startEndpoint([read.slice(0, -1), say]);
    const agent = await startTestAgent({ files: { 'a.txt': 'x' }, config: { provider: providerFor(npm, baseURL) } });
    const sessionID = await askAgent(agent, 'Read it');
    const { status } = await agent.event('session.status', (told) => told.status.type === 'retry');
    // `baseURL` ends with `/v1` already, so that part is taken off the path before the two are
    // joined.
    expect(status).toMatchObject({ message: `The connection to ${baseURL}${path.replace('/v1', '')} broke off.` });
    await rest(agent, sessionID);
    // The given-up attempt leaves no call behind. The check below also covers its thought `Hm.`,
    // because reasoning parts have a text, too.
    expect(await callsOf(agent, sessionID)).toEqual([]);
    const [, answer] = await messagesOf(agent, sessionID);
    expect(answer?.parts.flatMap((part) => ('text' in part ? part.text : []))).toEqual(['It is done.']);
  },
);

test.each([
  ['a web page', 'text/html'],
  ['something else', 'application/json'],
])('%s in place of a model is called so at once', async (name, type) => {
  // The status says that all is well, so the agent can tell only by the content type that this is
  // no stream of a model. The body is the same in both cases.
  const { baseURL } = await startEndpoint([{ status: 200, body: {}, headers: { 'content-type': type } }]);
  const agent = await startTestAgent({ config: { provider: providerFor(formats[0]!.npm, baseURL) } });
  await askAgent(agent, 'Hello');
  const { error } = await agent.event('session.error');
  expect(error.data).toMatchObject({ message: expect.stringContaining(`answered with ${name}`) });
});

test('a model of OpenAI may leave out arguments that are optional', async () => {
  const { npm, say } = formats[1]!;
  const { baseURL, received } = await startEndpoint([say]);
  const agent = await startTestAgent({ config: { provider: providerFor(npm, baseURL) } });
  await rest(agent, await askAgent(agent, 'Hello'));
  const tools = received[0]!.body.tools as { name: string; strict?: boolean }[];
  // Strict mode at OpenAI demands that a schema lists every property as required, so a tool with
  // optional arguments has to switch it off.
  expect(tools.find(({ name }) => name === 'read')).toMatchObject({ strict: false });
});

test('thoughts go back to the model as it signed them', async () => {
  const { npm, read, say } = formats[2]!;
  const { baseURL, received } = await startEndpoint([read, say]);
  const agent = await startTestAgent({ files: { 'a.txt': 'x' }, config: { provider: providerFor(npm, baseURL) } });
  await rest(agent, await askAgent(agent, 'Read it'));
  // Servers that only speak as Anthropic does may refuse this.
  expect(JSON.stringify(received[0]!.body.tools)).not.toContain('eager_input_streaming');
  // The thought must come back with its signature unchanged and ahead of the call it led to, both
  // in one assistant message, followed by the tool's answer.
  expect(received[1]?.body.messages).toMatchObject([
    { role: 'user' },
    {
      role: 'assistant',
      content: [
        { type: 'thinking', thinking: 'Hm.', signature: 'signed' },
        { type: 'tool_use', id: 'c1' },
      ],
    },
    { role: 'user', content: [{ type: 'tool_result', tool_use_id: 'c1' }] },
  ]);
});

// The last column says how many refusals it takes until the agent leaves the picture out. The
// first message clearly speaks of images, so one is enough. The second is vague, so the picture is
// tried once more.
test.each([
  [500, 'image input is not supported - hint: if this is unexpected, you may need to provide the mmproj', 1],
  // This could be about anything.
  [400, 'unsupported content[].type', 2],
])('a picture does not lock the chat where a server says %s: %s', async (status, message, times) => {
  const refusals = Array.from({ length: times }, () => ({ status, body: { error: { code: status, message } } }));
  // The provider is configured with nothing but its address, so the model is known from the list,
  // which does not say whether it takes pictures.
  const { baseURL, received } = await startEndpoint([...refusals, formats[0]!.say], [{ id: 'small' }]);
  const agent = await startTestAgent({ config: { provider: { own: { options: { baseURL } } } } });
  const { data: session } = await agent.api.session.create({});
  const picture = { type: 'file' as const, mime: 'image/gif', filename: 'a.gif', url: 'data:,GIF89a' };
  await agent.api.session.prompt({
    sessionID: session.id,
    model: { providerID: 'own', modelID: 'small' },
    parts: [{ type: 'text', text: 'What is it?' }, picture],
  });
  // For each request this picks the first sign of either a picture or the note in its place. With
  // two refusals the result is `image_url`, `image_url`, `You cannot see`.
  expect(received.map(({ body }) => /image_url|You cannot see/.exec(JSON.stringify(body))?.[0])).toEqual([
    ...refusals.map(() => 'image_url'),
    'You cannot see',
  ]);
});

// The server is busy in two ways: with a status of its own, or with a stream that starts well and
// has an error as its only event.
test.each([
  ['is busy', { status: 503, body: { message: 'Busy' } }],
  ['begins its answer only to say so', [{ error: { message: 'Overloaded' } }]],
])('a server that %s after it refused something is asked again, and the refusal is told once', async (_how, busy) => {
  const { npm, read, say } = formats[0]!;
  const refusal = {
    status: 400,
    body: { message: "property 'messages.2.assistant.reasoning_content' is unsupported" },
  };
  // The same refusal stands before and after the busy answer. The agent thus meets it twice in one
  // turn but may tell the person only once.
  const { baseURL } = await startEndpoint([read, refusal, busy, refusal, say]);
  const agent = await startTestAgent({ files: { 'a.txt': 'x' }, config: { provider: providerFor(npm, baseURL) } });
  const sessionID = await askAgent(agent, 'Read it');
  await rest(agent, sessionID);
  // The text has to begin with the notice and end with the answer. The negative lookahead rules
  // out a second `The model` in between, and the `s` flag lets the dots run across line breaks.
  expect(await textOf(agent, sessionID)).toMatch(/^The model goes on without(?!.*The model).*It is done\.$/s);
});

test('a model of Google gets the signatures of its calls back also from a server of another kind', async () => {
  const { npm, say } = formats[0]!;
  // The same fragment is sent with the call and looked for in the next request, so it must return
  // at the very same place.
  const signed = { extra_content: { google: { thought_signature: 'signed' } } };
  const call = { id: 'c1', function: { name: 'read', arguments: readInput }, ...signed };
  const { baseURL, received } = await startEndpoint([[completion({ tool_calls: [call] }, 'tool_calls')], say]);
  const agent = await startTestAgent({ config: { provider: providerFor(npm, baseURL) } });
  await rest(agent, await askAgent(agent, 'Read it', 'high'));
  // The variant `high` that was given to `askAgent` shows up as `reasoning_effort`. The four
  // messages are the system message, the prompt, the call and the tool's answer.
  expect(received[1]!.body).toMatchObject({
    reasoning_effort: 'high',
    messages: [{}, {}, { tool_calls: [signed] }, {}],
  });
});

test('a model that sees nothing is told so when it reads a picture', async () => {
  const { npm, read, say, results } = formats[0]!;
  const { baseURL, received } = await startEndpoint([read, say]);
  // The file is named as text but begins like a GIF, so the agent must go by the content to notice
  // the picture.
  const agent = await startTestAgent({ files: { 'a.txt': 'GIF89a' }, config: { provider: providerFor(npm, baseURL) } });
  await rest(agent, await askAgent(agent, 'Read it'));
  expect(results(received[1]!.body)).toMatchObject([{ content: 'Read a.txt.\n(You cannot see a.txt.)' }]);
});

test('thoughts that are signed after a refusal go back again, as some models want those of their calls', async () => {
  const { npm, read, edit, say } = formats[2]!;
  const refusal = { status: 400, body: { error: { message: 'Invalid signature in thinking block' } } };
  // Two prompts share this queue: the first uses up `read` and `say`, the second meets the refusal
  // and then goes on with a newly signed call.
  const { baseURL, received } = await startEndpoint([read, say, refusal, edit, say]);
  const agent = await startTestAgent({ files: { 'a.txt': 'two' }, config: { provider: providerFor(npm, baseURL) } });
  const sessionID = await askAgent(agent, 'Read it');
  await rest(agent, sessionID);
  await agent.say('Change two', sessionID);
  // Splitting at the quoted word gives one piece more than there are signatures, hence the minus
  // one.
  const signatures = received.map(({ body }) => JSON.stringify(body).split('"signed"').length - 1);
  // Nothing is signed in the first request. The second and third carry the signature of the first
  // call, and the third is refused for it. The fourth goes without any, and its answer brings a
  // new signature. The fifth carries that one alone, so the old one stays away.
  expect(signatures).toEqual([0, 1, 1, 0, 1]);
});

test('a full context is summed up, and the conversation goes on from there', async () => {
  const { npm, say } = formats[0]!;
  // 90,000 and 5,000 tokens make 95,000 of the 100,000 that `providerFor` gives the model, which
  // counts as full.
  const full = [...say.slice(0, 2), { choices: [], usage: { prompt_tokens: 90_000, completion_tokens: 5000 } }];
  const summary = [completion({ content: 'They greeted.' }, 'stop')];
  const { baseURL, received } = await startEndpoint([full, summary, say]);
  const agent = await startTestAgent({ config: { provider: providerFor(npm, baseURL) } });
  const sessionID = await askAgent(agent, 'Hello');
  await rest(agent, sessionID);
  await agent.say('And now?', sessionID);
  expect(await agent.event('session.compacted')).toEqual({ sessionID });
  // Just two messages are left. The summary and the new prompt are joined into one, and the
  // greeting itself is no longer sent.
  expect(received[2]?.body.messages).toMatchObject([
    { role: 'system' },
    { role: 'user', content: 'They greeted.\n\nAnd now?' },
  ]);
});

// The cases differ in how the first attempt at a summary fails: it is refused as too long, or it
// is cut off while the model is still thinking.
test.each([
  ['no longer fits', undefined],
  ['leaves room only for thoughts', [completion({ content: '<think>Hm.' }, 'length')]],
])('a conversation that %s is summed up from what does, and the prompt is answered', async (_how, thoughts) => {
  const { npm, say } = formats[0]!;
  const error = { message: 'request (611 tokens) exceeds the available context size (512 tokens)' };
  const tooLong = { status: 400, body: { error: { ...error, type: 'exceed_context_size_error' } } };
  const summary = [completion({ content: 'They greeted.' }, 'stop')];
  // The first two entries answer the first two prompts. `And now?` is refused, the first attempt
  // at a summary fails, the second succeeds, and the prompt gets its answer. The last three belong
  // to the prompt of a thousand words: refused, summed up, refused again.
  const { baseURL, received } = await startEndpoint([
    say,
    say,
    tooLong,
    thoughts ?? tooLong,
    summary,
    say,
    tooLong,
    summary,
    tooLong,
  ]);
  const agent = await startTestAgent({ config: { provider: providerFor(npm, baseURL) } });
  const sessionID = await askAgent(agent, 'Hello');
  await rest(agent, sessionID);
  await agent.say('word '.repeat(400), sessionID);
  await agent.say('And now?', sessionID);
  expect(await textOf(agent, sessionID)).toBe('It is done.');
  const lengths = received.map(({ body }) => JSON.stringify(body.messages).length);
  // Entries 3 and 4 are the two attempts at a summary. The second has to be at least a fifth
  // shorter, or it would run into the same limit.
  expect(lengths[4]).toBeLessThan(lengths[3]! * 0.8);
  // In JSON text line breaks are escaped, so the dot can reach from the first prompt to the latest
  // one.
  expect(JSON.stringify(received[4]?.body.messages)).toMatch(/User: Hello.*And now\?/);
  expect(received[5]?.body.messages).toMatchObject([{}, { content: 'They greeted.\n\nAnd now?' }]);
  // The refusals on the way were dealt with, so none of them may remain as an error in the chat.
  expect((await messagesOf(agent, sessionID)).filter(({ info }) => 'error' in info)).toEqual([]);

  // One that is too long by itself stays so.
  await agent.say('word '.repeat(1000), sessionID);
  const message = expect.stringContaining(error.message);
  // Once the conversation is summed up there is nothing left to shorten, so the server's own
  // message is shown.
  expect((await messagesOf(agent, sessionID)).at(-1)?.info).toMatchObject({ error: { data: { message } } });
});

// The summary has served its purpose only when the step after it succeeds. The five cases let that
// step fail in different ways; in the last two the server stays silent, and the test ends the step
// itself.
test.each<[how: string, answer: Answer]>([
  ['is refused, too', { status: 400, body: { error: 'The prompt exceeds the context size.' } }],
  ['has no room for its answer', [completion({ content: 'It' }, 'length'), { usage: { prompt_tokens: 9 } }]],
  ['breaks off', { breaksAfter: [completion({ content: 'It' })] }],
  ['is stopped', 'silence'],
  ['ends with the agent', 'silence'],
])('a summary goes when the step after it %s, and another model knows the whole chat', async (how, answer) => {
  const { npm, say } = formats[0]!;
  const full = [...say.slice(0, 2), { choices: [], usage: { prompt_tokens: 90_000, completion_tokens: 5000 } }];
  const summary = [completion({ content: 'Nothing was said.' }, 'stop')];
  const { baseURL, received } = await startEndpoint([full, summary, answer, say]);
  const { own } = providerFor(npm, baseURL);
  // It has ten times the room of `small`, so the whole chat fits into it without a summary.
  const large = { name: 'Large', limit: { context: 1_000_000, output: 100 } };
  const config = { provider: { own: { ...own, models: { ...own.models, large } } } };
  const state = createFolder();
  let agent = await startTestAgent({ config, state: state.path });
  const sessionID = await askAgent(agent, 'My cat is called Mitzi.');
  await rest(agent, sessionID);
  // Taken before the summary exists, to show later that the chat is the same again, with only the
  // new prompt and the failed answer added.
  const before = await messagesOf(agent, sessionID);
  const usage = async () => (await agent.api.vorncode.sessionModelUsage({ sessionID })).data.totals;
  const { cost } = await usage();
  // Not awaited yet, because with a silent server it would not resolve by itself. The third
  // request shows instead that the step after the summary has begun.
  const asked = agent.say('And now?', sessionID);
  await vi.waitFor(() => expect(received).toHaveLength(3));
  // The name is gone from the request, so the summary was really in use before the step failed.
  expect(JSON.stringify(received[2]?.body.messages)).not.toContain('Mitzi');
  // Copying the state in the middle of the step gives what an agent would leave behind if it ended
  // there. A new agent starts from the copy and has to put the chat in order from the files alone.
  if (how === 'ends with the agent') {
    const left = createFolder();
    cpSync(state.path, left.path, { recursive: true });
    agent = await startTestAgent({ config, state: left.path });
  } else {
    // The abort must come before the wait for `asked`, or the test would hang on the silent
    // server.
    if (how === 'is stopped') await agent.api.session.abort({ sessionID });
    await asked;
  }

  // The failed answer has an error and counts no input tokens, even in the case where the endpoint
  // reported 9.
  const failed = { info: { role: 'assistant', error: {}, tokens: { input: 0 } } };
  await vi.waitFor(async () =>
    expect(await messagesOf(agent, sessionID)).toMatchObject([...before, { info: { role: 'user' } }, failed]),
  );
  // The summary is out of the chat but still has to be paid for. At 2 per million, 0.0001 is the
  // price of 50 input tokens.
  expect((await usage()).cost, 'with the summary').toBeGreaterThan(cost + 0.0001);
  const model = { providerID: 'own', modelID: 'large' };
  await agent.api.session.prompt({ sessionID, parts: [{ type: 'text', text: 'Its name?' }], model });
  const sent = JSON.stringify(received.at(-1)?.body.messages);
  // The larger model must get the original words and no trace of the summary, which claims that
  // nothing was said.
  expect([sent.includes('Mitzi'), sent.includes('Nothing was said')]).toEqual([true, false]);
});

test('an answer costs nothing where the provider does not know the price before', async () => {
  const { npm, say } = formats[0]!;
  // Taken as a number, -1 would make the cost negative. The model is not configured, so its price
  // can come only from this list.
  const pricing = { prompt: '-1', completion: '-1' };
  const { baseURL } = await startEndpoint([say], [{ id: 'small', pricing }]);
  const agent = await startTestAgent({ config: { provider: { own: { npm, options: { baseURL } } } } });
  const sessionID = await askAgent(agent, 'Hello');
  await rest(agent, sessionID);
  expect((await messagesOf(agent, sessionID)).at(-1)?.info).toMatchObject({ cost: 0, tokens: { input: 100 } });
});

// Both servers put a bare string where others have an object with a message. The second uses the
// status for too many requests, which normally leads to another try, so the text has to decide
// here.
test.each([
  [400, 'The number of tokens to keep from the initial prompt is greater than the context length.'],
  // The next minute brings no more room for it.
  [429, 'Request too large for small on tokens per min (TPM): Limit 30000, Requested 30100.'],
])('a turn is summed up each time that it fills what nobody told, as in %s: %s', async (status, error) => {
  const { npm, read, edit, say } = formats[0]!;
  const tooLong = { status, body: { error } };
  // The turn goes: call to read, too long, summary, call to edit, too long, summary, too long. The
  // second and third refusals each follow a step made after a summary, and the last one ends the
  // turn with the server's error.
  const answers = [read, tooLong, say, edit, tooLong, say, tooLong];
  const { baseURL, received } = await startEndpoint(answers, [{ id: 'small' }]);
  const agent = await startTestAgent({
    files: { 'a.txt': 'two' },
    config: { provider: { own: { npm, options: { baseURL } } } },
  });
  const sessionID = await askAgent(agent, 'Change two');
  await rest(agent, sessionID);
  // Both calls are still in the chat, although each was followed by a summary.
  expect(await callsOf(agent, sessionID)).toMatchObject([{ tool: 'read' }, { tool: 'edit' }]);
  // Seven requests for seven answers: no refusal was simply tried again.
  expect(received).toHaveLength(7);
  expect((await messagesOf(agent, sessionID)).at(-1)?.info).toMatchObject({
    error: { data: { message: expect.stringContaining(error) } },
  });
});

test('the endpoint tells how much a model can keep in mind, once it is loaded', async () => {
  const { npm, say } = formats[0]!;
  // The object is kept in a variable because the test changes it later, and the endpoint reads it
  // anew for each list.
  const listed = { id: 'small', status: { value: 'unloaded' }, meta: undefined as object | undefined };
  // 15,020 tokens are little for the size assumed at first but nearly fill the one that the
  // endpoint reports later.
  const full = [...say.slice(0, 2), { choices: [], usage: { prompt_tokens: 15_000, completion_tokens: 20 } }];
  const { baseURL } = await startEndpoint([full, say, say], [listed]);
  const { own } = providerFor(npm, baseURL);
  const agent = await startTestAgent({
    config: { provider: { own: { ...own, models: { small: { name: 'Small' } } } } },
  });
  const known = async () => {
    const { all } = (await agent.api.provider.list({})).data;
    return all.find(({ id }) => id === 'own')?.models['small']?.limit.context;
  };
  // This size is assumed as long as neither the configuration nor the endpoint names one.
  expect(await known()).toBe(128_000);
  const sessionID = await askAgent(agent, 'Hello');
  await rest(agent, sessionID);
  // The size appears only after the first answer, so a list that was read once at the start would
  // not be enough.
  Object.assign(listed, { status: { value: 'loaded' }, meta: { n_ctx: 16_384 } });
  await agent.say('And now?', sessionID);
  // With 16,384 known, the 15,020 tokens of the first answer leave too little room, and a summary
  // is made before the second prompt is answered.
  await agent.event('session.compacted');
  expect(await known()).toBe(16_384);
});

// Columns: the room listed at the start, the room after the restart, and refusals to be met on the
// way. The agent must not cling to the old number, whether the new one is larger than the chat or
// not.
test.each<[before: number, now: number, refused: Answer[]]>([
  [1000, 16_000, [{ status: 400, body: { error: 'The prompt exceeds the context size.' } }]],
  [5000, 16_000, []],
  [5000, 30_000, []],
])('a server with room for %i tokens that was started anew with %i gets as much of a chat as that', async (...row) => {
  const [before, now, refused] = row;
  const { npm, say } = formats[0]!;
  const listed = { id: 'small', context_length: before };
  // The answer has 70,000 characters, and its counts add up to 20,000 tokens. That lies between
  // the new sizes 16,000 and 30,000.
  const long = [
    completion({ content: 'word '.repeat(14_000) }, 'stop'),
    { choices: [], usage: { prompt_tokens: 2000, completion_tokens: 18_000 } },
  ];
  const { baseURL, received } = await startEndpoint([long, ...refused, say, say], [listed]);
  const { own } = providerFor(npm, baseURL);
  const agent = await startTestAgent({ config: { provider: { own: { ...own, models: {} } } } });
  const sessionID = await askAgent(agent, 'Hello');
  await rest(agent, sessionID);
  listed.context_length = now;
  await agent.say('And now?', sessionID);
  const isSummedUp = (await messagesOf(agent, sessionID)).some(({ info }) => info.role === 'assistant' && info.summary);
  // At 16,000 the chat of 20,000 tokens has to be summed up, at 30,000 it fits.
  expect(isSummedUp).toBe(now < 20_000);
  // This is the first request after the restart that was not refused. Measured by the old room of
  // 1,000 or 5,000 tokens it would hold far less of the 70,000 characters.
  expect(JSON.stringify(received[1 + refused.length]?.body.messages).length).toBeGreaterThan(40_000);
});

// The status alone does not decide. The 502 would be worth another try, but its header forbids it,
// and the 501 will not change by waiting.
test('a busy endpoint is asked again, a refusal is not', async () => {
  const { npm, say } = formats[0]!;
  const busy = { status: 429, body: { error: { message: 'Slow down' } } };
  const refused = { status: 401, body: { error: { message: 'Wrong key' } } };
  const lost = { status: 502, body: { error: { message: 'Damaged' } }, headers: { 'x-should-retry': 'false' } };
  const unknown = { status: 501, body: { error: { message: 'Not implemented' } } };
  const { baseURL, received } = await startEndpoint([busy, say, refused, lost, unknown]);
  const agent = await startTestAgent({ config: { provider: providerFor(npm, baseURL) } });
  const sessionID = await askAgent(agent, 'Hello');
  const retry = await agent.event('session.status', ({ status }) => status.type === 'retry');
  expect(retry.status).toMatchObject({ message: 'Slow down', attempt: 1 });
  await rest(agent, sessionID);
  expect(await textOf(agent, sessionID)).toBe('It is done.');
  await agent.say('Again', sessionID);
  // The first prompt took two requests, busy and answered. Each of the three refusals adds exactly
  // one, which gives 3, 4 and 5.
  expect(received).toHaveLength(3);
  // The error names the full address of the request, so that the person sees which endpoint
  // refused.
  const error = { data: { statusCode: 401, message: 'Wrong key', metadata: { url: `${baseURL}/chat/completions` } } };
  expect(await agent.event('session.error')).toMatchObject({ error });
  await agent.say('And again', sessionID);
  expect(received).toHaveLength(4);
  await agent.say('Once more', sessionID);
  expect(received).toHaveLength(5);
});

test('a chat with a long first prompt gets a title of a few words from its model', async () => {
  const { npm, say } = formats[0]!;
  // Models tend to decorate a title. The quotes, the final dot and the second line must go, which
  // leaves `Late parcels in Oslo`.
  const title = [completion({ content: '"Late parcels in Oslo."\nThat fits.' }, 'stop')];
  // The reply comes first in the queue and the title second, so the agent must ask in this order.
  const { baseURL } = await startEndpoint([say, title]);
  const agent = await startTestAgent({ config: { provider: providerFor(npm, baseURL) } });
  await askAgent(agent, 'Please find out why parcels to Oslo have been arriving late since March');
  await agent.event('session.updated', ({ info }) => info.title === 'Late parcels in Oslo');
});

test('the model reads what a command had printed before the person stopped it', async () => {
  // The command prints at once and then sleeps for a minute, so it is sure to be still running
  // when it is stopped.
  const command = completionCall('c1', 'bash', '{"command":"echo 3 errors; sleep 60"}');
  const { baseURL, received } = await startEndpoint([command, [completion({ content: 'I see.' }, 'stop')]]);
  const config = { permission: { bash: 'allow' as const }, provider: providerFor(formats[0]!.npm, baseURL) };
  const agent = await startTestAgent({ config });
  const sessionID = await askAgent(agent, 'Build it');
  // Stopping earlier could come before the output. The test waits until the running call shows the
  // printed line.
  await agent.event(
    'message.part.updated',
    ({ part }) =>
      part.type === 'tool' && part.state.status === 'running' && part.state.metadata?.output === '3 errors\n',
  );
  await agent.api.session.abort({ sessionID });
  await agent.say('What went wrong?', sessionID);
  const content = expect.stringContaining('had printed:\n3 errors');
  // The stopped call still gets an answer under its id, since this protocol wants one for each
  // call, and the answer holds what was printed.
  expect(received[1]?.body.messages).toContainEqual({ role: 'tool', tool_call_id: 'c1', content });
});

test('a stop reaches a model that has not said anything yet', async () => {
  const { baseURL, received } = await startEndpoint(['silence']);
  const agent = await startTestAgent({ config: { provider: providerFor(formats[0]!.npm, baseURL) } });
  const sessionID = await askAgent(agent, 'Hello');
  // The request must have arrived before the abort; otherwise the test would stop a turn that
  // never reached the model.
  while (received.length === 0) await new Promise((resolve) => setTimeout(resolve, 5));
  await agent.api.session.abort({ sessionID });
  expect((await messagesOf(agent, sessionID)).at(-1)?.info).toMatchObject({ error: { name: 'MessageAbortedError' } });
});

test('a model that nobody can reach fails before any reply', async () => {
  const agent = await startTestAgent();
  const { data: session } = await agent.api.session.create({});
  const parts: PromptPart[] = [{ type: 'text', text: 'Hello' }];
  const model = { providerID: 'openai', modelID: 'x' };
  await agent.api.session.promptAsync({ sessionID: session.id, parts, model });
  expect(await agent.event('session.error')).toMatchObject({
    error: { data: { message: 'OpenAI needs an API key.' } },
  });
  // The session has to become idle after the error as well, or a client would go on waiting.
  await agent.event('session.idle');
  // Only the prompt is there; no empty reply was added for a model that could not be asked.
  expect(await messagesOf(agent, session.id)).toHaveLength(1);
});

test('a provider counts as connected once it has a key', async () => {
  // The test starts no server here, so the provider must be listed from its configuration alone.
  // It counts as connected through the key that `providerFor` puts there.
  const agent = await startTestAgent({ config: { provider: providerFor(formats[0]!.npm, 'http://127.0.0.1:9/v1') } });
  const list = async () => (await agent.api.provider.list({})).data;
  expect(await list()).toMatchObject({
    connected: ['vorn', 'own'],
    default: { vorn: 'vorn-auto/free', own: 'small' },
    all: expect.arrayContaining([expect.objectContaining({ id: 'own', source: 'config' })]),
  });
  await agent.api.auth.set({ providerID: 'own', auth: { type: 'api', key: 'k' } });
  // The key set through the API now stands in place of the one in the configuration, which is
  // `key`.
  expect((await list()).all.find(({ id }) => id === 'own')).toMatchObject({ key: 'k' });
});

/**
 * A record with a single text field can be filled from plain words. One with two fields cannot, as
 * nothing says which words belong where.
 */
const subject = { message: { type: 'string', maxLength: 256 } };
const pullRequest = { title: { type: 'string' }, body: { type: 'string' } };

// Columns: what counts, the schema, the model's answers in turn, and the record. In the third case
// `{this}` is no JSON, so the search goes on to the next brace, and the braces inside the string
// must not end the object. In the fifth, the second answer is split: its first line loses the
// heading mark and becomes the title, the remainder becomes the body.
test.each([
  ['its first line', subject, ['Here is one:\n\n```\nFix the login\n```\nIt is short.'], { message: 'Fix the login' }],
  ['what it put in quotes', subject, ['"Fix `a` and `b`"'], { message: 'Fix `a` and `b`' }],
  ['the JSON among them', subject, ['Use {this}: {"message": "Fix {a}"} – done'], { message: 'Fix {a}' }],
  ['what it says when it is asked again', pullRequest, ['Hm.', '{"title":"A","body":""}'], { title: 'A', body: '' }],
  ['their lines in the end', pullRequest, ['Hm.', '# Add A\n\n- one\n- two'], { title: 'Add A', body: '- one\n- two' }],
  ['nothing when there is none', subject, [' '], undefined],
])('of a model that answers a wanted record in words, %s counts', async (_what, properties, answers, structured) => {
  const { npm } = formats[0]!;
  // There is one stream for each answer, and the last check makes sure that they are all used: one
  // request where the first answer settles it, two where the agent asks again.
  const { baseURL, received } = await startEndpoint(answers.map((content) => [completion({ content }, 'stop')]));
  const agent = await startTestAgent({ config: { provider: providerFor(npm, baseURL) } });
  const { data: session } = await agent.api.session.create({});
  const { data } = await agent.api.session.prompt({
    sessionID: session.id,
    model: { providerID: 'own', modelID: 'small' },
    parts: [{ type: 'text', text: 'Write it' }],
    format: { type: 'json_schema', schema: { type: 'object', properties } },
  });
  expect(data?.info.structured).toEqual(structured);
  expect(received).toHaveLength(answers.length);
});
