/*
 * Serves a tool surface over HTTP to callers that present the current bearer token. Starting opens
 * the port and creates the token, and the connection with both is what the agent needs to call.
 * Every request that the server passes to the authorization check is compared with the token of
 * that connection, so without a connection none is accepted.
 */
import { createHash, randomBytes, timingSafeEqual } from 'node:crypto';
import type { IncomingMessage } from 'node:http';
import type { Logger } from '@vorn/kernel';
import { type Authorization, bearerOf, MCP_HOST, MCP_PATH, McpHttpServer, UNAUTHORIZED } from './http/McpHttpServer';
import type { ToolSurface } from './toolSurfaces';

export interface ToolEndpointConnection {
  url: string;
  token: string;
}

export const newToken = (): string => randomBytes(32).toString('base64url');
/**
 * Digests have equal length whatever was sent; timingSafeEqual throws when lengths differ.
 */
const digestOf = (text: string) => createHash('sha256').update(text).digest();

/** Where the agent finds the program's tools. Each start has a port and a token of its own. */
export class VornToolEndpoint {
  readonly #server: McpHttpServer;
  #connection?: ToolEndpointConnection | undefined;

  constructor(surface: ToolSurface, logger: Logger) {
    this.#server = new McpHttpServer(surface, (request) => this.#authorize(request), logger);
  }

  get connection(): ToolEndpointConnection | undefined {
    return this.#connection;
  }

  async start(): Promise<ToolEndpointConnection> {
    const port = await this.#server.listen(0);
    // A second start without a stop in between keeps the connection, so a token already handed out
    // stays valid.
    this.#connection ??= { url: `http://${MCP_HOST}:${port}${MCP_PATH}`, token: newToken() };
    return this.#connection;
  }

  async stop(): Promise<void> {
    // Cleared first, so requests that arrive while the server is still closing are refused.
    this.#connection = undefined;
    await this.#server.stop();
  }

  #authorize(request: IncomingMessage): Authorization {
    const [given, expected] = [bearerOf(request), this.#connection?.token];
    if (!given || !expected || !timingSafeEqual(digestOf(given), digestOf(expected))) return UNAUTHORIZED;
    return { principal: 'vorn' };
  }
}
