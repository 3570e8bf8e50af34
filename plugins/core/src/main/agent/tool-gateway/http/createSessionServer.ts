import type { Server } from '@modelcontextprotocol/server';
import type { ToolSurface } from '../toolSurfaces';

export type SessionServer = Pick<Server, 'connect' | 'close'>;

/** The MCP server of one client's session. The library loads with the first of them. */
export async function createSessionServer(surface: ToolSurface): Promise<SessionServer> {
  const { Server } = await import('@modelcontextprotocol/server');
  const server = new Server(
    { name: 'vorn-zudovuz', title: 'Vorn Zudovuz', version: '1.0.0' },
    { capabilities: { tools: { listChanged: true } } },
  );
  server.setRequestHandler('tools/list', () => ({ tools: surface.listTools() as never }));
  server.setRequestHandler('tools/call', ({ params }, { mcpReq, http }) => {
    // The library's own signal tells of a cancelled call, the request's of a caller that has gone.
    const signals = [mcpReq.signal, http?.req?.signal].filter((signal) => signal !== undefined);
    return surface.callTool(params.name, params.arguments ?? {}, AbortSignal.any(signals));
  });
  // An application that has left needs no new list.
  const unsubscribe = surface.subscribe(() => void server.sendToolListChanged().catch(() => {}));
  server.onclose = unsubscribe;
  return server;
}
