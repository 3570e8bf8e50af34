/*
 * Runs an HTTP server on the local machine that plays both the OAuth sign-in and the MCP server
 * behind it. Each request is first tried against the sign-in paths, then needs the token, and only
 * then reaches the MCP part. Nothing is remembered between requests: code and token are constants,
 * and a refusal is fixed when the server starts.
 */
import { createServer } from 'node:http';
import type { IncomingMessage, ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import type { McpServer } from '@modelcontextprotocol/server';

export const SAMPLE_TOKEN = 't0ken';

/** Signs everyone in who approves in the browser. With a refusal it changes its mind at the last step. */
export function answerSignIn(
  { url = '/', headers }: IncomingMessage,
  response: ServerResponse,
  refusal?: string,
): boolean {
  // Taken from the request, since the port differs with each start and the addresses in the
  // answers must lead back here.
  const origin = `http://${headers.host}`;
  const { pathname, searchParams: query, search } = new URL(url, origin);
  if (pathname === '/authorize') {
    // The first visit gets a page whose link repeats the query with `approve=yes`; following it
    // leads here and back to the client with a code.
    if (query.has('approve')) {
      const location = `${query.get('redirect_uri')}?code=ok&state=${query.get('state')}`;
      response.writeHead(302, { location }).end();
    } else {
      // The ampersands have to be replaced first, or the one in `&quot;` would be escaped again.
      const link = `${search}&approve=yes`.replaceAll('&', '&amp;').replaceAll('"', '&quot;');
      response
        .setHeader('content-type', 'text/html; charset=utf-8')
        .end(`<!doctype html><title>Sample</title><h1>Let Vorn use the sample?</h1><a href="${link}">Approve</a>`);
    }
    return true;
  }
  const answers: Record<string, object> = {
    '/.well-known/oauth-protected-resource/mcp': { resource: `${origin}/mcp`, authorization_servers: [origin] },
    '/.well-known/oauth-authorization-server': {
      issuer: origin,
      authorization_endpoint: `${origin}/authorize`,
      token_endpoint: `${origin}/token`,
      registration_endpoint: `${origin}/register`,
      response_types_supported: ['code'],
      code_challenge_methods_supported: ['S256'],
    },
    '/register': { client_id: 'c', redirect_uris: ['http://127.0.0.1/mcp-sign-in'] },
    '/token': refusal
      ? { error: 'access_denied', error_description: refusal }
      : { access_token: SAMPLE_TOKEN, token_type: 'Bearer' },
  };
  // A path starts with a slash, so it can't hit a name that the object inherits.
  const answer = answers[pathname];
  if (answer) {
    // Only `/token` with a refusal has an `error`, and so the status 400.
    response.writeHead('error' in answer ? 400 : 200, { 'content-type': 'application/json' });
    response.end(JSON.stringify(answer));
  }
  // False tells the caller that nothing has been sent and the request is still its own to answer.
  return answer !== undefined;
}

/** An MCP server with one tool, for those who signed in. */
export async function startSignInServer(refusal?: string): Promise<{ url: string; close: () => void }> {
  const http = createServer((request, response) => {
    if (answerSignIn(request, response, refusal)) return;
    // This comes after the sign-in paths, which a client must reach before it has a token.
    if (request.headers.authorization !== `Bearer ${SAMPLE_TOKEN}`) return void response.writeHead(401).end();
    void answerCall(request, response);
  });
  // Port 0 lets the system choose a free one, which can be read only once the server listens.
  await new Promise<void>((listening) => http.listen(0, '127.0.0.1', listening));
  return {
    url: `http://127.0.0.1:${(http.address() as AddressInfo).port}/mcp`,
    close: () => {
      http.close();
      // `close` alone lets requests in progress run on, and an open stream would keep the server
      // alive.
      http.closeAllConnections();
    },
  };
}

/**
 * Builds a server and a transport for each request. Without a session id generator the transport
 * keeps no session, so no call depends on an earlier one.
 */
async function answerCall(request: IncomingMessage, response: ServerResponse): Promise<void> {
  const { NodeStreamableHTTPServerTransport } = await import('@modelcontextprotocol/node');
  const { McpServer } = await import('@modelcontextprotocol/server');
  const server: McpServer = new McpServer({ name: 'sample', version: '1.0.0' });
  server.registerTool('greet', { description: 'Greets', annotations: { readOnlyHint: true } }, () => ({
    content: [{ type: 'text', text: 'Hello' }],
  }));
  const transport = new NodeStreamableHTTPServerTransport({ sessionIdGenerator: undefined });
  await server.connect(transport);
  await transport.handleRequest(request, response);
}
