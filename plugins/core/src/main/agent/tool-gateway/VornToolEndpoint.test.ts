import { request } from 'node:http';
import { expect, onTestFinished, test } from 'vitest';
import { VornToolEndpoint } from './VornToolEndpoint';

const noTools = { listTools: () => [], callTool: async () => ({ content: [] }), subscribe: () => () => {} };

async function startEndpoint() {
  const endpoint = new VornToolEndpoint(noTools);
  onTestFinished(() => endpoint.stop());
  const { url, token } = await endpoint.start();
  const ask = (path: string, headers: Record<string, string>) =>
    new Promise<{ status?: number; challenge?: string; body: string }>((resolve, reject) => {
      const call = request(new URL(path, url), { method: 'POST', headers }, async (response) => {
        const body = (await response.toArray()).join('');
        const { statusCode, headers: answered } = response;
        resolve({ status: statusCode, challenge: answered['www-authenticate'], body });
      });
      call.on('error', reject);
      call.end('{}');
    });
  return { ask, authorization: `Bearer ${token}` };
}

test('turns away web pages, strangers, other paths and unknown sessions, in this order', async () => {
  const { ask, authorization } = await startEndpoint();
  expect(await ask('/x', { authorization, origin: 'http://example.com' })).toMatchObject({ status: 403 });
  expect(await ask('/x', {})).toMatchObject({ status: 401, challenge: 'Bearer' });
  expect(await ask('/mcp', { authorization: 'Bearer guessed' })).toMatchObject({ status: 401 });
  expect(await ask('/x', { authorization, 'mcp-session-id': 'nobody' })).toMatchObject({ status: 404, body: '' });
  expect(await ask('/mcp', { authorization, 'mcp-session-id': 'nobody' })).toMatchObject({
    status: 404,
    body: '{"jsonrpc":"2.0","error":{"code":-32001,"message":"Session not found"},"id":null}',
  });
});
