import { once } from 'node:events';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { type FilePart, type GlobalAgentEvent, openSseStream } from '@vorn/agent-client';
import { expect, onTestFinished, test } from 'vitest';
import { EventHub } from './EventHub';
import { EventStreams } from './EventStreams';

test('a prompt with many large photos reaches whoever listens, and so does what follows it', async () => {
  const hub = new EventHub();
  const streams = new EventStreams(hub);
  const server = createServer((_request, response) => streams.openEverywhere(response)).listen(0, '127.0.0.1');
  onTestFinished(() => {
    streams.close();
    server.close();
  });
  await once(server, 'listening');
  const { port } = server.address() as AddressInfo;
  const { stream } = openSseStream<GlobalAgentEvent>({ url: `http://127.0.0.1:${port}`, sseMaxRetryAttempts: 1 });
  await stream.next();

  const url = `data:image/png;base64,${'A'.repeat(5_000_000)}`;
  const photos = Array.from({ length: 16 }, (_, index): FilePart => {
    return { type: 'file', mime: 'image/png', url, id: `prt_${index}`, messageID: 'msg_1', sessionID: 'ses_1' };
  });
  for (const part of photos) hub.publish('/', 'message.part.updated', { part });
  hub.publish('/', 'session.idle', { sessionID: 'ses_1' });

  const arrived: string[] = [];
  for await (const { payload } of stream) {
    if (payload.type === 'message.part.updated') arrived.push(payload.properties.part.id);
    if (payload.type === 'session.idle') break;
  }
  expect(arrived).toEqual(photos.map(({ id }) => id));
});
