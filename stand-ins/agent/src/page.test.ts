/*
 * Runs the agent's client in real Chromium pages, against a test agent on another origin. The
 * client is bundled once into memory before the tests. openPages then serves it from a small local
 * server and opens the windows, in which the tests call the client through a global variable. The
 * tests cover what depends on the browser: calls across origins, readable response headers and
 * many open event streams.
 */
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { fileURLToPath } from 'node:url';
import type { AgentClient, AgentPart } from '@vorn/agent-client';
import { chromium } from 'playwright-core';
import type { Page } from 'playwright-core';
import { build } from 'vite';
import { beforeAll, expect, onTestFinished, test } from 'vitest';
import { findOnPath } from '../../../scripts/lib.mjs';
import { startTestAgent } from './testing/testAgent';
import type { TestAgent } from './testing/testAgent';

/**
 * The agent has to be started with this very origin in `corsOrigins`. It names no port, so the
 * browser takes 80, which the resolver rule in openPages sends to the server's real port.
 */
const APP = 'http://app.localhost';
let clientModule = '';

beforeAll(async () => {
  const entry = fileURLToPath(new URL('../../../packages/agent-client/src/index.ts', import.meta.url));
  const lib = { entry, formats: ['es' as const], fileName: 'client' };
  // `write: false` keeps the bundle in memory, and `configFile: false` keeps a Vite configuration
  // nearby from changing it.
  const results = await build({ configFile: false, logLevel: 'silent', build: { write: false, lib } });
  // Vite returns an array or a single result, depending on the build, so both are brought into one
  // form.
  const [result] = Array.isArray(results) ? results : [results];
  if (result && 'output' in result) clientModule = result.output[0].code;
});

/** Window pages, each of which reaches the agent under a host name of its own. */
async function openPages(agent: TestAgent, count: number): Promise<Page[]> {
  // The path of a page becomes its host name: `/w0` calls `w0.agent.localhost`. Browsers limit the
  // HTTP/1.1 connections to one host, usually to six, and an event stream keeps one of them busy.
  const html = `<!doctype html><title>Window</title><script type="module">
    import { createAgentClient } from '/client.js';
    globalThis.client = createAgentClient({
      baseUrl: 'http://' + location.pathname.slice(1) + '.agent.localhost:${new URL(agent.url).port}',
      directory: ${JSON.stringify(agent.folder.path)},
      headers: { Authorization: 'Basic ' + btoa('vorn:secret') },
      throwOnError: true,
    });
  </script>`;
  // A page from the loopback address, like the program's own: others may not call there.
  const server = createServer(({ url }, response) => {
    // Any other path gets the page, so `/w0` and `/w1` differ only in their address.
    const isModule = url === '/client.js';
    response.setHeader('content-type', isModule ? 'text/javascript' : 'text/html').end(isModule ? clientModule : html);
  });
  // Port 0 lets the system choose a free one, which is known only once the server listens.
  await new Promise<void>((listening) => server.listen(0, '127.0.0.1', listening));
  const { port } = server.address() as AddressInfo;
  const browser = await chromium.launch({
    executablePath: process.env.CHROMIUM_PATH ?? findOnPath('chromium'),
    args: [
      '--no-sandbox',
      `--host-resolver-rules=MAP app.localhost:80 127.0.0.1:${port}, MAP *.agent.localhost 127.0.0.1`,
    ],
  });
  // Registered here, the cleanup also runs when the test fails.
  onTestFinished(async () => {
    await browser.close();
    server.close();
  });
  return Promise.all(
    Array.from({ length: count }, async (_, index) => {
      const page = await browser.newPage();
      // Module scripts run before the load event that goto waits for, so `globalThis.client` is
      // set when the page is handed out.
      await page.goto(`${APP}/w${index}`);
      return page;
    }),
  );
}

test('a page prompts the agent, sees the answer come in and allows a change', async () => {
  // Makes the write ask for permission, which the page then has to give.
  const config = { permission: { edit: 'ask' as const } };
  const agent = await startTestAgent({ corsOrigins: [APP], config });
  const [page] = await openPages(agent, 1);
  // The function runs inside the page, so it sees no variables of the test, and what it returns
  // has to be serializable.
  const seen = await page!.evaluate(async () => {
    const { client } = globalThis as unknown as { client: AgentClient };
    const { stream } = await client.global.event({ headers: { 'x-vorn-sse-skip-fork-sync': '1' } });
    // The first event shows that the stream is open, so the prompt is not sent before anybody
    // listens.
    await stream.next();
    const { data: session } = await client.session.create({});
    // "First" is no command and adds no step. The write is the only scripted message, so the turn
    // after it says "Done.", which is the whole text expected below.
    const text = 'First\n\n!tool write {"filePath":"a.txt","content":"x"}';
    await client.session.promptAsync({ sessionID: session.id, parts: [{ type: 'text', text }] });
    let said = '';
    let written: AgentPart | undefined;
    for await (const { payload } of stream) {
      if (payload.type === 'message.part.delta') said += payload.properties.delta;
      if (payload.type === 'message.part.updated' && payload.properties.part.type === 'tool') {
        // Later updates replace earlier ones, so at the end this is the final state of the call.
        written = payload.properties.part;
      }
      // Without this reply the tool would go on waiting and the session would not become idle.
      if (payload.type === 'permission.asked') {
        await client.permission.reply({ requestID: payload.properties.id, reply: 'once', interactive: true });
      }
      if (payload.type === 'session.idle') break;
    }
    return { said, written };
  });
  expect(seen).toMatchObject({ said: 'Done.', written: { tool: 'write', state: { status: 'completed' } } });
});

test('a page sees that there is older history', async () => {
  const agent = await startTestAgent({ corsOrigins: [APP] });
  const { data: session } = await agent.api.session.create({});
  agent.fillSession(session.id, 120);
  const [page] = await openPages(agent, 1);
  const counts = await page!.evaluate(async (sessionID) => {
    const { client } = globalThis as unknown as { client: AgentClient };
    const newest = await client.session.messages({ sessionID, limit: 50 });
    // Across origins a page can read such a header only if the server exposes it; otherwise this
    // is null.
    const before = newest.response.headers.get('x-next-cursor')!;
    // The limit is far above what is left, so one request brings the other 70 of the 120.
    const older = await client.session.messages({ sessionID, limit: 1_000_000, before });
    return [newest.data.length, older.data.length];
  }, session.id);
  expect(counts).toEqual([50, 70]);
});

test('eight windows that follow the events can still call, all at once', async () => {
  const agent = await startTestAgent({ corsOrigins: [APP] });
  const pages = await openPages(agent, 8);
  const answered = await Promise.all(
    pages.map((page) =>
      page.evaluate(async () => {
        const { client } = globalThis as unknown as { client: AgentClient };
        const { stream } = await client.global.event();
        // Waits until the stream really holds its connection, so the calls below have to manage
        // beside it.
        await stream.next();
        const calls = Array.from({ length: 25 }, () => client.session.status({}));
        return (await Promise.all(calls)).length;
      }),
    ),
  );
  expect(answered).toEqual(Array(8).fill(25));
});
