/*
 * Sends raw HTTP requests to a running VornToolEndpoint that has no tools, and checks how it
 * refuses them and what it logs. Each test gets an endpoint of its own, which is stopped when the
 * test finishes.
 */
import { request } from 'node:http';
import { silentLogger } from '@vorn/kernel';
import { expect, onTestFinished, test } from 'vitest';
import { VornToolEndpoint } from './VornToolEndpoint';

const noTools = { listTools: () => [], callTool: async () => ({ content: [] }), subscribe: () => () => {} };

async function startEndpoint() {
  const logged: unknown[] = [];
  // Collects the arguments of each warning as one entry, so that a test can look at the error
  // passed along with the message.
  const warn = (...details: unknown[]) => void logged.push(details);
  const endpoint = new VornToolEndpoint(noTools, { ...silentLogger, warn });
  onTestFinished(() => endpoint.stop());
  const { url, token } = await endpoint.start();
  const ask = (path: string, headers: Record<string, string>) =>
    new Promise<{ status?: number; challenge?: string; body: string }>((resolve, reject) => {
      // The path in the options replaces the one in url and is sent as it stands, which lets a
      // test send a malformed one.
      const call = request(url, { path, method: 'POST', headers }, async (response) => {
        const body = (await response.toArray()).join('');
        const { statusCode, headers: answered } = response;
        resolve({ status: statusCode, challenge: answered['www-authenticate'], body });
      });
      call.on('error', reject);
      call.end('{}');
    });
  return { ask, authorization: `Bearer ${token}`, logged };
}

test('turns away web pages, strangers, other paths and unknown sessions, in this order', async () => {
  const { ask, authorization } = await startEndpoint();
  // Most requests here are wrong in more than one way, so the status shows which check comes
  // first: this one has a valid token, but a foreign origin and an unknown path.
  expect(await ask('/x', { authorization, origin: 'http://example.com' })).toMatchObject({ status: 403 });
  expect(await ask('/x', {})).toMatchObject({ status: 401, challenge: 'Bearer' });
  expect(await ask('/mcp', { authorization: 'Bearer guessed' })).toMatchObject({ status: 401 });
  // Both this and the next answer are 404. The empty body tells a wrong path from an unknown
  // session, which gets a JSON-RPC error.
  expect(await ask('/x', { authorization, 'mcp-session-id': 'nobody' })).toMatchObject({ status: 404, body: '' });
  expect(await ask('/mcp', { authorization, 'mcp-session-id': 'nobody' })).toMatchObject({
    status: 404,
    body: '{"jsonrpc":"2.0","error":{"code":-32001,"message":"Session not found"},"id":null}',
  });
});

test('the log tells why a request was not answered', async () => {
  const { ask, authorization, logged } = await startEndpoint();
  // As a URL, "//" lacks a host and cannot be parsed. The caller sees only the status, while the
  // log gets the cause.
  expect(await ask('//', { authorization })).toMatchObject({ status: 500 });
  expect(logged).toMatchObject([[expect.any(String), { code: 'ERR_INVALID_URL' }]]);
});
