#!/usr/bin/env node
// Plays the router mode of a llama.cpp server, with models that do what their files say.
import { appendFileSync, readFileSync } from 'node:fs';
import { createServer } from 'node:http';
import { dirname, join } from 'node:path';
import { json } from 'node:stream/consumers';
import { setTimeout as delay } from 'node:timers/promises';
import { parseArgs } from 'node:util';

const text = { type: 'string' };
const flag = { type: 'boolean' };
/**
 * Serves three ends: parsing the command line, printing the help, and telling which keys a preset
 * may hold.
 */
const OPTIONS = {
  host: text,
  port: text,
  'api-key-file': text,
  'models-preset': text,
  'models-max': text,
  'no-models-autoload': flag,
  jinja: flag,
  threads: text,
  'ctx-size': text,
  version: flag,
  help: flag,
};

function fail(sentence) {
  console.error(`error: ${sentence}`);
  process.exit(1);
}

function readOptions() {
  try {
    return parseArgs({ options: OPTIONS }).values;
  } catch (error) {
    return fail(`invalid argument: ${error.message}`);
  }
}

const options = readOptions();
if (options.version) {
  console.error('version: 0 (played)');
  process.exit();
}
if (options.help) {
  for (const [name, { type }] of Object.entries(OPTIONS)) console.log(`--${name}${type === 'string' ? ' VALUE' : ''}`);
  process.exit();
}

const presetFile = options['models-preset'];
const requestsFile = join(dirname(presetFile), 'requests.jsonl');
const authorization = `Bearer ${readFileSync(options['api-key-file'], 'utf8')}`;

/** What a model does, or nothing when its file is no model. */
function readBehaviour(path) {
  try {
    const content = readFileSync(path, 'utf8');
    // After the four letters comes JSON. A file with GGUF{"says":"Hi"} makes a model that says Hi;
    // GGUF alone gives {}, a model with the defaults. Another beginning or broken JSON makes it no
    // model.
    return content.startsWith('GGUF') ? JSON.parse(content.slice(4) || '{}') : undefined;
  } catch {
    return undefined;
  }
}

const models = new Map();
for (const line of readFileSync(presetFile, 'utf8').split('\n')) {
  const [, section] = /^\[(.+)\]$/.exec(line) ?? [];
  // The value ends before a # or ;, so "threads = 4 ; few" gives "4 " with the space still on it.
  const [, name, value] = /^([\w-]+)\s*=\s*([^#;]*)/.exec(line) ?? [];
  if (section) models.set(section, { id: section, status: 'unloaded', failed: false, answers: 0, usedAt: 0 });
  // A Map keeps its order of insertion, so the last model is the one whose section is being read.
  const model = [...models.values()].at(-1);
  // The key model is no command-line option and has to be handled before the check for unknown
  // names.
  if (name === 'model') model.does = readBehaviour(value.trim());
  else if (name && !Object.hasOwn(OPTIONS, name)) fail(`option '${name}' not recognized in preset '${model.id}'`);
}

/**
 * A model that is still loading counts too, and takes up a place.
 */
const isRunning = ({ status }) => status !== 'unloaded';

/** Makes room for a model as the real server does: one that answers is not sent away. */
function load(model) {
  const running = [...models.values()].filter(isRunning);
  if (running.length >= Number(options['models-max'])) {
    // Of those without an open answer, the one used longest ago goes; one never used has usedAt 0
    // and goes first.
    const [idle] = running.filter(({ answers }) => answers === 0).sort((one, other) => one.usedAt - other.usedAt);
    if (!idle) return false;
    idle.status = 'unloaded';
  }
  model.status = 'loading';
  model.failed = false;
  // The caller is answered before loading ends and learns the outcome from the list. A file that
  // is no model goes from loading back to unloaded, with failed set.
  void delay(model.does?.loadMs ?? 0).then(() => {
    model.status = model.does ? 'loaded' : 'unloaded';
    model.failed = !model.does;
  });
  return true;
}

async function chat(model, { stream }, response) {
  const { says = 'Hello.', answerMs = 0, breaksOffAfter = Infinity } = model.does;
  // Splits before each space and keeps it, so the pieces joined give the text again: "Hi there"
  // becomes "Hi" and " there".
  const words = says.split(/(?= )/);
  const event = (delta, reason) =>
    `data: ${JSON.stringify({ choices: [{ index: 0, delta, finish_reason: reason }] })}\n\n`;
  if (stream) response.writeHead(200, { 'content-type': 'text/event-stream' });
  for (const [index, content] of words.entries()) {
    // The whole time is shared out: 1000 ms over four words is 250 ms before each.
    await delay(answerMs / words.length);
    // With breaksOffAfter 2, a stream carries two words and is then cut without an end; an
    // unstreamed answer is cut before anything is sent.
    if (index >= breaksOffAfter) return response.destroy();
    if (stream) response.write(event({ content }, null));
  }
  if (stream) return response.end(`${event({}, 'stop')}data: [DONE]\n\n`);
  const message = { role: 'assistant', content: says };
  return response
    .writeHead(200, { 'content-type': 'application/json' })
    .end(JSON.stringify({ choices: [{ index: 0, message, finish_reason: 'stop' }] }));
}

const server = createServer(async (request, response) => {
  const answer = (status, body) =>
    response.writeHead(status, { 'content-type': 'application/json' }).end(JSON.stringify(body));
  const refuse = (code, message) => answer(code, { error: { code, message } });
  // Comes before the key is checked, so health can be asked without one.
  if (request.url === '/health') return answer(200, { status: 'ok' });
  if (request.headers.authorization !== authorization) return refuse(401, 'Invalid API Key');
  if (request.method === 'GET') {
    // The states are copied before the loop below changes them. A model that has just died is
    // therefore listed as loaded once more, and as unloaded the next time.
    const data = [...models.values()].map(({ id, status, failed }) => ({
      id,
      status: { value: status, ...(failed && { failed }) },
    }));
    for (const model of models.values()) {
      if (model.death === 'unseen') Object.assign(model, { death: 'seen', status: 'unloaded' });
    }
    return answer(200, { data });
  }
  const body = await json(request);
  const model = models.get(body.model);
  if (!model) return refuse(400, `model '${body.model}' not found`);
  if (request.url === '/models/load') {
    if (isRunning(model)) return refuse(400, 'model is already running');
    return load(model) ? answer(200, { success: true }) : refuse(500, 'model limit reached, try again later');
  }
  if (model.status !== 'loaded') return refuse(400, 'model is not loaded');
  appendFileSync(requestsFile, `${JSON.stringify(body)}\n`);
  model.answers += 1;
  model.usedAt = performance.now();
  // Close comes after a finished answer as well as a broken connection, so the count falls once
  // either way. Without it load would never see the model as idle again.
  response.on('close', () => (model.answers -= 1));
  // The mark outlasts a reload, so the model dies at its first chat and answers the later ones.
  if (model.does.diesOnce && !model.death) {
    // The next list still has it, as the real server's may.
    model.death = 'unseen';
    return response.writeHead(500).end('proxy error: Could not establish connection');
  }
  return chat(model, body, response);
});

// The slowest model decides how long the port stays shut; with no models the wait is 0.
await delay(Math.max(0, ...[...models.values()].map(({ does }) => does?.healthyAfterMs ?? 0)));
server.listen(Number(options.port), options.host);
