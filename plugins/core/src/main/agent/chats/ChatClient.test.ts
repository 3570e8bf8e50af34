/*
 * Runs the chat client against a local HTTP server that notes the folder named by each request,
 * and checks that a prompt and the tool status request sent along with it name the same one.
 */
import { once } from 'node:events';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { expect, it, onTestFinished, vi } from 'vitest';
import { createVornChatClient } from './ChatClient';

it('has the agent start the tool servers of the very folder in which a prompt is answered', async () => {
  const folders: Record<string, string | null> = {};
  const agent = createServer(({ method, url, headers }, response) => {
    const { pathname, searchParams } = new URL(url!, 'http://127.0.0.1');
    // Accepts the folder from the query or else from the header, whichever way a request carries
    // it.
    folders[`${method} ${pathname}`] = searchParams.get('directory') ?? String(headers['x-vorn-directory']);
    response.setHeader('content-type', 'application/json').end('{}');
  }).listen(0, '127.0.0.1');
  onTestFinished(() => void agent.close());
  await once(agent, 'listening');
  const client = createVornChatClient({
    baseUrl: `http://127.0.0.1:${(agent.address() as AddressInfo).port}`,
    username: 'vorn',
    password: 'secret',
    version: '1',
    globalDirectory: '/',
    gatewayOrigin: 'http://127.0.0.1:9',
  });
  // The bare percent sign, the literal '%20' and the non-ASCII letters would come out changed if
  // the folder were encoded twice or not at all.
  const folder = '/work/50 % Größe %20 文';
  await client.prompt(folder, 'ses_1', { parts: [] });
  await vi.waitFor(() => expect(folders).toEqual({ 'GET /mcp': folder, 'POST /session/ses_1/prompt-async': folder }));
});
