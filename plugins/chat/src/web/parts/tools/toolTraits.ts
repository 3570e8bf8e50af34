import type { ContributionOf } from '@vorn/kernel';
import type { ToolCall, toolRendererPoint } from '@vorn/plugin-chat/contracts';
import { toolPermissionName } from '@vorn/plugin-core/contracts';
import { type ActivityKind, setToolCategories } from '../activity/kinds';
import { callStatusOf, type ToolCallPart } from '../activity/messageParts';

export type ToolRenderer = ContributionOf<typeof toolRendererPoint>;

/** Its call ends the agent's planning and is a subject of its own. */
const ALWAYS_STANDALONE = new Set(['plan_exit']);

let renderersByTool: ReadonlyMap<string, readonly ToolRenderer[]> = new Map();

/** The renderers of a tool in order; the first one draws and may hand over to the next. */
export const toolRenderersOf = (toolName: string): readonly ToolRenderer[] => renderersByTool.get(toolName) ?? [];

/** Takes over what plugins say of the looks of tools. It holds for everything that is drawn from then on. */
export function setToolRenderers(contributions: readonly ToolRenderer[]): void {
  const renderers = new Map<string, ToolRenderer[]>();
  const kinds = new Map<string, ActivityKind>();
  for (const contribution of contributions) {
    if (!contribution.implementation) continue;
    const { tools, category } = contribution.metadata;
    for (const tool of tools) {
      const name = tool.includes('/') ? toolPermissionName(tool) : tool;
      renderers.set(name, [...(renderers.get(name) ?? []), contribution]);
      if (category && !kinds.has(name)) kinds.set(name, category);
    }
  }
  renderersByTool = renderers;
  setToolCategories(kinds);
}

export function toToolCall(part: ToolCallPart): ToolCall {
  const { toolCallId, toolName, args, result, isError } = part;
  return {
    toolCallId,
    toolName,
    args,
    get argsText() {
      return JSON.stringify(args);
    },
    status: callStatusOf(part),
    ...(result !== undefined && { result }),
    ...(isError !== undefined && { isError }),
  };
}

export function isStandaloneTool(part: ToolCallPart): boolean {
  if (ALWAYS_STANDALONE.has(part.toolName.toLowerCase())) return true;
  const [first] = toolRenderersOf(part.toolName);
  if (first?.metadata.standalone) return true;
  try {
    return first?.implementation?.isStandalone?.(toToolCall(part)) ?? false;
  } catch {
    // A plugin's mistake leaves its call among the others.
    return false;
  }
}
