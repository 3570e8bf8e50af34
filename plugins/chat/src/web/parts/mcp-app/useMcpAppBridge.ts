/*
 * Gives an MCP app its way to the agent server: loading its page, calling tools and reading
 * resources. The hook keeps the last connection it saw and builds the bridge from it and the
 * composer's directory, so the bridge stays the same object until one of them changes. Pages pass
 * through htmlOf, while tool results and resources go back as the server's data.
 */
import { isRecord } from '@vorn/kernel';
import { useMemo, useState } from 'react';
import { useOptionalComposerPlace } from '../../common/composerContext';
import { directoryClient } from '../../runtime/backend/AgentClientCache';
import { useAgentServerConnection } from '../../runtime/service/useAgentServerConnection';
import { localMcpApp } from './mcpApps';

const APP_TYPE = 'text/html;profile=mcp-app';

/** What an app may ask of its MCP server. The agent server refuses what needs the person's permission. */
export interface McpAppBridge {
  loadHtml(uri: string, server: string): Promise<string>;
  callTool(name: string, input: Record<string, unknown> | undefined, server: string): Promise<unknown>;
  readResource(uri: string, server: string): Promise<unknown>;
}

/**
 * Takes a page as text or as base64 and throws for other types; something that is no record fails
 * as type unknown. With neither text nor blob the page is empty.
 */
function htmlOf(resource: unknown, uri: string): string {
  const { mimeType, text, blob } = isRecord(resource) ? resource : {};
  if (mimeType !== APP_TYPE && mimeType !== 'text/html') {
    const type = typeof mimeType === 'string' ? mimeType : 'unknown';
    throw new Error(`Resource at ${uri} is not an MCP App (mimeType: ${type})`);
  }
  if (typeof text === 'string') return text;
  if (typeof blob !== 'string') return '';
  // atob gives one character per byte, so the bytes still have to be read as UTF-8: "w6k=" becomes
  // C3 A9 and then "é".
  return new TextDecoder().decode(Uint8Array.from(atob(blob), (character) => character.charCodeAt(0)));
}

/** Undefined until the agent server is there. While it starts again, an app stays, and what it asks fails. */
export function useMcpAppBridge(): McpAppBridge | undefined {
  const { connection: current } = useAgentServerConnection();
  const [connection, setConnection] = useState(current);
  // Set while rendering, and only for a connection that is there, so losing it leaves the old one
  // in place.
  if (current && current !== connection) setConnection(current);
  const { directory } = useOptionalComposerPlace() ?? {};
  return useMemo(() => {
    if (!connection) return undefined;
    const { mcp } = directoryClient(connection, directory ?? '');
    const readResource = async (uri: string, server: string) => (await mcp.readResource({ uri, server })).data;
    return {
      readResource,
      // A plugin's own page goes first, and the server is asked only when that gives nothing. If
      // the plugin's loadHtml fails, the load fails too.
      loadHtml: async (uri, server) =>
        (await localMcpApp(uri)?.loadHtml?.()) ?? htmlOf(await readResource(uri, server), uri),
      async callTool(name, input, server) {
        const call = { name, server, ...(input && { arguments: input }) };
        return (await mcp.callTool(call)).data;
      },
    };
  }, [connection, directory]);
}
