import { readFileSync } from 'node:fs';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { Agent, getGlobalDispatcher, setGlobalDispatcher } from 'undici';
import { afterEach, expect, test } from 'vitest';
import { createAgentClient } from './AgentClient';
import { sendWithoutTimeout } from './transport';

const closers: (() => void)[] = [];
afterEach(() => closers.splice(0).forEach((close) => close()));

test('a stream that is silent for longer than the time limit of the transport goes on', async () => {
  const usual = getGlobalDispatcher();
  setGlobalDispatcher(new Agent({ bodyTimeout: 1000, headersTimeout: 1000 }));
  const server = createServer((request, response) => {
    response.write('data: 1\n\n');
    setTimeout(() => response.end('data: 2\n\n'), request.url === '/global/event' ? 3500 : 0);
  });
  closers.push(
    () => setGlobalDispatcher(usual),
    () => void server.close(),
  );
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));

  const client = createAgentClient({ baseUrl: `http://127.0.0.1:${(server.address() as AddressInfo).port}` });
  const { stream } = await client.global.event({ sseMaxRetryAttempts: 1 });
  const values: unknown[] = [];
  for await (const value of stream) values.push(value);
  expect(values).toEqual([1, 2]);
});

test.runIf(process.platform === 'linux')('whoever stays silent is soon probed for whether they are there', async () => {
  const server = createServer((_request, response) => response.flushHeaders());
  closers.push(() => server.close().closeAllConnections());
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
  const { port } = server.address() as AddressInfo;
  await sendWithoutTimeout(`http://127.0.0.1:${port}/`);
  // The system's own list: to whom a connection leads, its state, its queues, and which timer ends in how many ticks.
  const remote = `0100007F:${port.toString(16).toUpperCase().padStart(4, '0')}`;
  const [, timer, ticks = ''] = new RegExp(`${remote} 01 \\S+ (\\w+):(\\w+)`).exec(
    readFileSync('/proc/net/tcp', 'utf8'),
  )!;
  expect(timer).toBe('02');
  expect(parseInt(ticks, 16)).toBeLessThanOrEqual(400);
});
