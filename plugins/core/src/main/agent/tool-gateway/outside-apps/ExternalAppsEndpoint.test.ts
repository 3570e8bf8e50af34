/*
 * Runs the endpoint on a real loopback port with an in-memory store and talks to it over HTTP,
 * partly through the MCP client and partly with hand-made requests. The tool behind it hangs until
 * its signal aborts, which lets the tests see whether a removed app or a lost connection reaches a
 * running call. Cleanup is registered with `onTestFinished` where each resource is made, so it
 * also happens when an assertion fails.
 */
import { once } from 'node:events';
import { createServer, get, type IncomingMessage } from 'node:http';
import type { AddressInfo } from 'node:net';
import { Client, StreamableHTTPClientTransport } from '@modelcontextprotocol/client';
import { expect, onTestFinished, test, vi } from 'vitest';

import { memoryStorage } from '@vorn/kernel/testing';
import type { ExternalAppsState } from '../../../../contracts';
import type { ToolSurface } from '../toolSurfaces';
import { ExternalAppsEndpoint } from './ExternalAppsEndpoint';
import { openExternalAppsStore } from './externalAppsStore';

/** One tool, which answers only when its caller gives up. */
function waitingTool() {
  // One signal per call, in the order of the calls; its length tells a test that the call has
  // reached the tool.
  const signals: AbortSignal[] = [];
  const surface: ToolSurface = {
    listTools: () => [
      {
        name: 'wait',
        title: 'Wait',
        description: 'Waits.',
        inputSchema: { type: 'object' },
        annotations: { title: 'Wait', readOnlyHint: true, destructiveHint: false },
      },
    ],
    async callTool(_name, _args, signal) {
      signals.push(signal);
      // An aborted signal sends no further 'abort' event, so waiting on one without this check
      // would never end.
      if (!signal.aborted) await once(signal, 'abort');
      return { content: [] };
    },
    subscribe: () => () => {},
  };
  return { surface, signals };
}

function createEndpoint({ surface }: { surface: ToolSurface }) {
  // An object rather than a plain boolean, so a test can switch the feature off after the endpoint
  // has been built.
  const feature = { isOn: true };
  const published: ExternalAppsState[] = [];
  const logger = { debug() {}, info() {}, warn() {}, error() {} };
  const store = openExternalAppsStore(memoryStorage());
  // Default port 0 lets the system choose a free port, so tests do not compete for a fixed one.
  // The real number is read from the listener's URL.
  const endpoint = new ExternalAppsEndpoint({
    surface,
    store,
    defaultPort: 0,
    isAvailable: () => feature.isOn,
    onChange: (state) => published.push(state),
    logger,
  });
  onTestFinished(() => endpoint.dispose());
  return { endpoint, feature, store, published };
}

const urlOf = ({ state: { listener } }: ExternalAppsEndpoint) => (listener.status === 'running' ? listener.url : '');

/** A request with headers that `fetch` would not send. */
const ask = (url: string, headers: Record<string, string>) =>
  new Promise<IncomingMessage>((answered, failed) => {
    // Only status and headers matter here; `resume` discards the body so that the response can
    // end.
    get(url, { headers }, (response) => answered(response.resume())).on('error', failed);
  });

async function connect(url: string, token: string) {
  const client = new Client({ name: 'outside', version: '1' });
  const headers = { authorization: `Bearer ${token}` };
  // The headers in `requestInit` go along with each request of the transport, since the endpoint
  // authorizes every one and not just the first.
  await client.connect(new StreamableHTTPClientTransport(new URL(url), { requestInit: { headers } }));
  onTestFinished(() => client.close());
  return client;
}

test('a paired app uses the tools until it is removed', async () => {
  const { surface, signals } = waitingTool();
  const { endpoint, store, published } = createEndpoint({ surface });
  // Pairing is refused while the setting is off, even though the feature itself is available.
  await expect(endpoint.createClient('Helper')).rejects.toThrow(
    'Turn on Allow external AI apps before pairing an app.',
  );
  await endpoint.setEnabled(true);
  const { app, token } = await endpoint.createClient('Helper');
  // Checks the whole stored state, where only the token's hash may appear.
  expect(JSON.stringify(store.snapshot())).not.toContain(token);

  const client = await connect(urlOf(endpoint), token);
  expect((await client.listTools()).tools.map(({ name }) => name)).toEqual(['wait']);
  // Windows learn of the use without anything else having changed.
  expect(published.at(-1)?.apps).toMatchObject([{ name: 'Helper', lastUsedAt: expect.any(String) }]);

  // This call is still open when the app is removed and may then fail; the empty catch keeps that
  // from counting as an unhandled rejection.
  client.callTool({ name: 'wait' }).catch(() => {});
  await vi.waitFor(() => expect(signals).toHaveLength(1));
  // Removal closes the app's sessions, which has to abort the call still running in one of them.
  await endpoint.revokeClient(app.id);
  await vi.waitFor(() => expect(signals[0]?.aborted).toBe(true));
  // The same token now matches no stored app, and the listener itself goes on running.
  expect((await ask(urlOf(endpoint), { authorization: `Bearer ${token}` })).statusCode).toBe(401);
});

test('is reached under the names of this computer only', async () => {
  const { endpoint } = createEndpoint({ surface: waitingTool().surface });
  await endpoint.setEnabled(true);
  const { token } = await endpoint.createClient('Helper');
  const { port } = new URL(urlOf(endpoint));
  const statusFor = async (host: string) =>
    (await ask(urlOf(endpoint), { authorization: `Bearer ${token}`, host })).statusCode;
  // The right port under a foreign name fails, and so does the right address without its port: the
  // Host header must match as a whole.
  expect(await statusFor(`example.com:${port}`)).toBe(403);
  expect(await statusFor('127.0.0.1')).toBe(403);
  // Shows just that the host check was passed. What a bare GET gets after that is not of interest
  // here.
  expect(await statusFor(`localhost:${port}`)).not.toBe(403);
});

test('a tool learns that its caller has gone', async () => {
  const { surface, signals } = waitingTool();
  const { endpoint } = createEndpoint({ surface });
  await endpoint.setEnabled(true);
  const { token } = await endpoint.createClient('Helper');
  // The client serves to open a session, whose id the hand-made request below then uses.
  const { transport } = await connect(urlOf(endpoint), token);
  const headers = {
    authorization: `Bearer ${token}`,
    'content-type': 'application/json',
    accept: 'application/json, text/event-stream',
    'mcp-session-id': (transport as StreamableHTTPClientTransport).sessionId!,
  };
  const leave = new AbortController();
  const body = JSON.stringify({ jsonrpc: '2.0', id: 7, method: 'tools/call', params: { name: 'wait', arguments: {} } });
  // Sent with `fetch` so that the connection itself can be dropped, without the client library
  // announcing a cancellation to the server.
  fetch(urlOf(endpoint), { method: 'POST', headers, body, signal: leave.signal })
    .then((answer) => answer.text())
    .catch(() => {});
  await vi.waitFor(() => expect(signals).toHaveLength(1));
  // Rules out that the signal was aborted before the caller left.
  expect(signals[0]?.aborted).toBe(false);
  // Dropping the request closes the response on the server, which aborts the request's signal and
  // through it the one the tool was given.
  leave.abort();
  await vi.waitFor(() => expect(signals[0]?.aborted).toBe(true));
});

test('listens only while the person and the feature want it, and says when the port is taken', async () => {
  // Occupies a port that the system picked, so the clash below is certain without a fixed number.
  const other = createServer().listen(0, '127.0.0.1');
  await once(other, 'listening');
  onTestFinished(() => void other.close());
  const { port } = other.address() as AddressInfo;
  const { endpoint, feature } = createEndpoint({ surface: waitingTool().surface });
  // The setting is still off, so this stores the port and opens nothing.
  await endpoint.setPort(port);
  // Resolves although the port is taken: the failure shows in the listener's state and not as a
  // rejection.
  await endpoint.setEnabled(true);
  expect(endpoint.state.listener).toEqual({
    status: 'error',
    message: `Port ${port} is already in use. Choose another port.`,
  });
  // Null returns to the default port. The setting stayed on through the failure, so this starts
  // the listener without another `setEnabled`.
  await endpoint.setPort(null);
  expect(endpoint.state.listener).toMatchObject({ status: 'running' });
  expect((await ask(urlOf(endpoint), {})).statusCode).toBe(401);
  feature.isOn = false;
  await endpoint.refreshAvailability();
  // The person's choice survives the loss of the feature; only the listener stops.
  expect(endpoint.state).toMatchObject({ enabled: true, listener: { status: 'stopped' } });
  // Turning off works while the feature is missing. It is needed here because `setEnabled(true)`
  // on a setting that is already on returns before it asks for availability.
  await endpoint.setEnabled(false);
  await expect(endpoint.setEnabled(true)).rejects.toThrow('External AI apps are not available.');
});
