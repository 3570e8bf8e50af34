import { once } from 'node:events';
import { createServer, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { FlagFile } from './FlagFile';

/** The client connects anew when it hears nothing for five minutes. */
const HEARTBEAT_MS = 60_000;

/** All flags once, and as a stream. The client names its environment and the user, for whom nothing differs here. */
const VALUES_PATH = /^\/sdk\/evalx\/\w+\/contexts?(\/|$)/;
const STREAM_PATH = /^\/eval\/\w+(\/|$)/;

export interface FlagServiceOptions {
  file: string;
  /** 0 takes any free port. */
  port?: number;
}

export interface RunningFlagService {
  url: string;
  close(): void;
}

/** Serves the values of a file, and their changes, on a loopback address. */
export async function startFlagService({ file, port = 0 }: FlagServiceOptions): Promise<RunningFlagService> {
  const streams = new Set<ServerResponse>();
  const sendAll = (stream: ServerResponse) =>
    void stream.write(`event: put\ndata: ${JSON.stringify(flagFile.flags)}\n\n`);
  const flagFile = new FlagFile(file, () => streams.forEach(sendAll));

  const server = createServer((request, response) => {
    const { pathname } = new URL(request.url ?? '/', 'http://127.0.0.1');
    request.resume();
    if (VALUES_PATH.test(pathname)) {
      response.writeHead(200, { 'content-type': 'application/json' }).end(JSON.stringify(flagFile.flags));
    } else if (STREAM_PATH.test(pathname)) {
      response.writeHead(200, { 'content-type': 'text/event-stream', 'cache-control': 'no-cache' });
      streams.add(response);
      response.on('close', () => streams.delete(response));
      sendAll(response);
    } else {
      response.writeHead(404).end();
    }
  });
  const heartbeat = setInterval(() => streams.forEach((stream) => stream.write(':\n')), HEARTBEAT_MS);

  server.listen(port, '127.0.0.1');
  await once(server, 'listening');
  return {
    url: `http://127.0.0.1:${(server.address() as AddressInfo).port}`,
    close() {
      clearInterval(heartbeat);
      flagFile.close();
      server.close();
      server.closeAllConnections();
    },
  };
}
