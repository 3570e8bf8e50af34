import type { ContributionOf } from '@vorn/kernel';
import type { McpAppImplementation, mcpAppPoint } from '@vorn/plugin-chat/contracts';
import { toolPermissionName } from '@vorn/plugin-core/contracts';
import { setMcpAppToolRefs } from '../../runtime/messages/toolCalls';
import { isSameList } from '../../runtime/state/isSameList';
import type { Part, ToolCallPart } from '../activity/messageParts';
import { isToolCall } from '../activity/messageParts';

interface McpApp {
  resourceUri: string;
  serverId: string;
  implementation: McpAppImplementation | undefined;
}

type Contributions = readonly ContributionOf<typeof mcpAppPoint>[];

let taken: readonly unknown[] = [];
let apps: ReadonlyMap<string, McpApp> = new Map();

/** Takes over which tools bring an app along. It holds for everything that is drawn from then on. */
export function setMcpApps(contributions: Contributions): void {
  // Each chat has a list of its own. Other apps have all replies of a chat converted anew.
  const told = contributions.flatMap(({ metadata, implementation }) => [metadata, implementation]);
  if (isSameList(told, taken)) return;
  taken = told;
  const byTool = new Map<string, McpApp>();
  for (const { metadata, implementation } of contributions) {
    const { resourceUri, serverId } = metadata;
    for (const tool of metadata.tools) {
      const name = tool.includes('/') ? toolPermissionName(tool) : tool;
      // Of two apps for one tool the first counts.
      if (!byTool.has(name)) byTool.set(name, { resourceUri, serverId, implementation });
    }
  }
  apps = byTool;
  setMcpAppToolRefs(apps);
}

/** The app of a call; undefined for a tool that no plugin gave one. */
export function mcpAppOf({ toolName, mcp }: ToolCallPart): { resourceUri: string; serverId: string } | undefined {
  const app = mcp?.app as Partial<McpApp> | undefined;
  const { resourceUri = '', serverId = '' } = app ?? {};
  return apps.has(toolName) && resourceUri.startsWith('ui://') ? { resourceUri, serverId } : undefined;
}

export const isMcpAppCall = (part: Part): boolean => isToolCall(part) && mcpAppOf(part) !== undefined;

/** An app whose page a plugin has itself. */
export const localMcpApp = (uri: string): McpAppImplementation | undefined =>
  [...apps.values()].find(({ resourceUri, implementation }) => resourceUri === uri && implementation?.loadHtml)
    ?.implementation;
