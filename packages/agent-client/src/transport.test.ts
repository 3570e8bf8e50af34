/*
 * Runs the client against a local server that stays silent for longer than the global dispatcher
 * permits, to show that the event stream is not bound by those time limits.
 */
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { Agent, getGlobalDispatcher, setGlobalDispatcher } from 'undici';
import { afterEach, expect, test } from 'vitest';
import { createAgentClient } from './AgentClient';

const closers: (() => void)[] = [];
afterEach(() => closers.splice(0).forEach((close) => close()));

test('a stream that is silent for longer than the time limit of the transport goes on', async () => {
  const usual = getGlobalDispatcher();
  setGlobalDispatcher(new Agent({ bodyTimeout: 1000, headersTimeout: 1000 }));
  const server = createServer((request, response) => {
    response.write('data: 1\n\n');
    // 3500 ms of silence stand against a limit of 1000 ms. Only the path of the event stream gets
    // them.
    setTimeout(() => response.end('data: 2\n\n'), request.url === '/global/event' ? 3500 : 0);
  });
  closers.push(
    () => setGlobalDispatcher(usual),
    () => void server.close(),
  );
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));

  const client = createAgentClient({ baseUrl: `http://127.0.0.1:${(server.address() as AddressInfo).port}` });
  // With more attempts, a timeout would lead to a new connection; with one, it ends the stream at
  // `[1]` and the test fails.
  const { stream } = await client.global.event({ sseMaxRetryAttempts: 1 });
  const values: unknown[] = [];
  for await (const value of stream) values.push(value);
  expect(values).toEqual([1, 2]);
});
