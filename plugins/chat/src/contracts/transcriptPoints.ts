/*
 * Declares the points at which plugins add to the chat transcript: tool calls, MCP App widgets,
 * markdown, permission requests and local model sources. Every implementation belongs to the
 * renderer and has its shape in `./views`, which is imported for its types alone, so loading these
 * declarations brings in no view code. Where a point has metadata, its schema says what a
 * contribution applies to or how it is presented.
 */
import { defineExtensionPoint, implementedIn } from '@vorn/kernel';
import type { PermissionRequest } from '@vorn/plugin-core/contracts';
import { z } from 'zod';
import type {
  MarkdownExtensionImplementation,
  McpAppImplementation,
  ModelSourceImplementation,
  PermissionRendererImplementation,
  ToolRendererImplementation,
} from './views';

const Name = z.string().min(1);
/**
 * A list must name something. An empty one is rejected, so leaving a list out is the one way to
 * say "no restriction" where it is optional.
 */
const Names = z.array(Name).min(1);

/**
 * The one source for both the `ToolCategory` type and the enum that checks the metadata, so a
 * category added here reaches both.
 */
const TOOL_CATEGORIES = [
  'editing',
  'writing',
  'reading',
  'searching',
  'web',
  'terminal',
  'planning',
  'asking',
  'skill',
  'subagent',
] as const;
export type ToolCategory = (typeof TOOL_CATEGORIES)[number];

/** A name in `tools` is one of the agent's tools, or the key of a desktop tool's contribution, which has a slash. */
export const toolRendererPoint = defineExtensionPoint({
  id: 'vorn.chat/tool-renderer',
  kind: 'additive',
  description: 'How calls to a tool look in the chat transcript.',
  metadata: z.object({
    tools: Names,
    /** Shown as a block of their own, outside the grouped tool activity. */
    standalone: z.boolean().default(false),
    category: z.enum(TOOL_CATEGORIES).optional(),
  }),
  implementation: implementedIn<ToolRendererImplementation>('renderer'),
});

/**
 * The implementation may be left out, since `resourceUri` and `serverId` already say where the
 * widget's HTML is; one that has `loadHtml` supplies the HTML itself.
 */
export const mcpAppPoint = defineExtensionPoint({
  id: 'vorn.chat/mcp-app',
  kind: 'additive',
  description: "An interactive MCP App widget shown for a tool's calls.",
  metadata: z.object({
    tools: Names,
    resourceUri: z.string().startsWith('ui://'),
    /** The MCP server that holds the resource; the default is the desktop's own endpoint. */
    serverId: Name.default('zudovuz'),
  }),
  implementation: implementedIn<McpAppImplementation>('renderer', { required: false }),
});

export const markdownExtensionPoint = defineExtensionPoint({
  id: 'vorn.chat/markdown-extension',
  kind: 'additive',
  description: "Remark plugins and component decorators for the transcript's markdown.",
  implementation: implementedIn<MarkdownExtensionImplementation>('renderer'),
});

/** With neither list a contribution applies to every request. */
const PermissionRendererMetadata = z.object({ tools: Names.optional(), permissions: Names.optional() });

export const permissionRendererPoint = defineExtensionPoint({
  id: 'vorn.chat/permission-renderer',
  kind: 'additive',
  description: "Details and policies for the agent's permission requests and questions.",
  metadata: PermissionRendererMetadata,
  implementation: implementedIn<PermissionRendererImplementation>('renderer'),
});

/**
 * The two lists are alternatives, not joint conditions. With tools `['a/x']` and permissions
 * `['edit']`, a request for `edit` matches whatever its tool, and so does a request from `a/x` for
 * another permission.
 */
export function permissionRendererMatches(
  { tools, permissions }: z.infer<typeof PermissionRendererMetadata>,
  request: Pick<PermissionRequest, 'permission' | 'toolKey'>,
): boolean {
  if (!tools && !permissions) return true;
  // A request may come without a tool key, and then it can match by its permission alone.
  // Comparing with `true` turns the undefined of a missing list into false.
  const isListedTool = request.toolKey !== undefined && tools?.includes(request.toolKey) === true;
  return isListedTool || permissions?.includes(request.permission) === true;
}

export const modelSourcePoint = defineExtensionPoint({
  id: 'vorn.chat/model-source',
  kind: 'additive',
  description: 'A local model provider: its model picker rail and model loading before prompts.',
  metadata: z.object({ aiProviderId: Name, title: Name, settingsSection: Name.optional() }),
  implementation: implementedIn<ModelSourceImplementation>('renderer'),
});
