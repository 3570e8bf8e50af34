import type { ToolCategory } from '@vorn/plugin-chat/contracts';
import { isToolCall, type Part, planRoleOf } from './messageParts';

type McpKind = `mcp:${string}`;
export type NamedKind = ToolCategory | 'thinking' | 'tools';
/** What the agent does in a step: it decides how steps are grouped, coloured and told. */
export type ActivityKind = NamedKind | McpKind;

const TOOLS_BY_KIND: Partial<Record<NamedKind, readonly string[]>> = {
  editing: ['edit', 'apply_patch', 'notebook_edit'],
  writing: ['write'],
  reading: ['read', 'notebook_read'],
  searching: ['grep', 'glob', 'list', 'codebase_search', 'semantic_search'],
  web: ['webfetch', 'websearch'],
  terminal: ['bash', 'interactive_terminal', 'background_process'],
  planning: ['todowrite', 'todoread', 'plan_exit'],
  asking: ['question', 'ask_question', 'request_user_input', 'requestuserinput'],
  skill: ['skill'],
  subagent: ['task', 'board_read', 'board_post'],
};

const TOOL_KINDS = new Map(
  Object.entries(TOOLS_BY_KIND).flatMap(([kind, tools]) => tools.map((tool) => [tool, kind as NamedKind] as const)),
);

const GROUP_KINDS = new Set<string>([...Object.keys(TOOLS_BY_KIND), 'thinking', 'tools']);

let contributedKinds: ReadonlyMap<string, ActivityKind> = new Map();

/** The kinds that plugins give the tools of their own, by exact name. */
export function setToolCategories(kinds: ReadonlyMap<string, ActivityKind>): void {
  contributedKinds = kinds;
}

/** A built-in tool's kind stays what it is, in whatever case the agent writes its name. */
export const activityKindOf = (toolName: string): ActivityKind | undefined =>
  TOOL_KINDS.get(toolName.toLowerCase()) ?? contributedKinds.get(toolName);

export const isTodoTool = (toolName: string): boolean => ['todowrite', 'todoread'].includes(toolName.toLowerCase());
export const isTaskTool = (toolName: string): boolean => toolName.toLowerCase() === 'task';

const MCP_NAME = /^([a-z][a-z\d-]*)_(.+)$/is;

/** The MCP server and the tool that a name like `github_create_issue` stands for. */
export function mcpToolOf(toolName: string): { server: string; tool: string } | undefined {
  if (activityKindOf(toolName)) return undefined;
  const [, server, tool] = MCP_NAME.exec(toolName) ?? [];
  return server && tool ? { server: server.toLowerCase(), tool } : undefined;
}

export const mcpServerOfKind = (kind: ActivityKind): string | undefined =>
  kind.startsWith('mcp:') ? kind.slice('mcp:'.length) : undefined;

function kindOfTool(toolName: string): ActivityKind {
  const server = mcpToolOf(toolName)?.server;
  return activityKindOf(toolName) ?? (server ? `mcp:${server}` : 'tools');
}

export type GroupKey = `group-${string}`;

export const groupKeyOfTool = (toolName: string): GroupKey => `group-${kindOfTool(toolName).replace(':', '-')}`;

/** The kind of a subgroup, or undefined for the groups of other levels. */
export function parseGroupKey(key: string): ActivityKind | undefined {
  const name = key.startsWith('group-') ? key.slice('group-'.length) : '';
  if (name.startsWith('mcp-')) return name === 'mcp-' ? undefined : `mcp:${name.slice('mcp-'.length)}`;
  return GROUP_KINDS.has(name) ? (name as NamedKind) : undefined;
}

export function activityKindOfPart(part: Part | undefined): ActivityKind | undefined {
  if (part?.type === 'reasoning') return 'thinking';
  if (!isToolCall(part)) return undefined;
  const { toolName } = part;
  if (planRoleOf(part)) return undefined;
  if (!toolName) return 'tools';
  return isTodoTool(toolName) || isTaskTool(toolName) ? undefined : kindOfTool(toolName);
}
