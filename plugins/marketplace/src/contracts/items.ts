import { z } from 'zod';

const Text = z.string().min(1);
const AnyRecord = z.record(z.string(), z.unknown());

export const MarketplaceItemType = z.enum(['agent', 'skill', 'mcp']);
export type MarketplaceItemType = z.infer<typeof MarketplaceItemType>;

/** For every workspace, or for one. */
export const InstallScope = z.enum(['global', 'workspace']);
export type InstallScope = z.infer<typeof InstallScope>;

/** A value that an MCP server's configuration asks of the user. */
export const McpParameter = z.object({
  name: Text,
  key: Text,
  placeholder: z.string().optional(),
  optional: z.boolean().optional(),
});
export type McpParameter = z.infer<typeof McpParameter>;

/** One of several ways to run an MCP server; `content` is its configuration. */
export const McpInstallMethod = z.object({
  name: Text,
  content: Text,
  parameters: z.array(McpParameter).optional(),
  prerequisites: z.array(z.string()).optional(),
});
export type McpInstallMethod = z.infer<typeof McpInstallMethod>;

const ItemFields = z.object({
  id: Text,
  name: Text,
  description: z.string(),
  category: Text,
  author: z.string().optional(),
  authorUrl: z.url().optional(),
  prerequisites: z.array(z.string()).optional(),
});

const MarketplaceAgent = ItemFields.extend({
  type: z.literal('agent'),
  content: z.object({
    mode: z.enum(['primary', 'subagent', 'all']),
    description: z.string(),
    prompt: z.string(),
    options: AnyRecord.optional(),
    permission: AnyRecord.optional(),
  }),
});
type MarketplaceAgent = z.infer<typeof MarketplaceAgent>;

const MarketplaceSkill = ItemFields.extend({
  type: z.literal('skill'),
  /** Where the skill is fetched from. */
  content: z.url(),
  githubUrl: z.url(),
});
type MarketplaceSkill = z.infer<typeof MarketplaceSkill>;

const MarketplaceMcp = ItemFields.extend({
  type: z.literal('mcp'),
  url: z.url(),
  content: z.union([Text, z.array(McpInstallMethod).min(1)]),
  parameters: z.array(McpParameter).optional(),
});
type MarketplaceMcp = z.infer<typeof MarketplaceMcp>;

export const MarketplaceItem = z.discriminatedUnion('type', [MarketplaceAgent, MarketplaceSkill, MarketplaceMcp]);
export type MarketplaceItem = z.infer<typeof MarketplaceItem>;

/** The configuration that an MCP server is installed with: that of the method, else of the first one. */
export function mcpConfigContent({ content }: Pick<MarketplaceMcp, 'content'>, method?: string): string | undefined {
  if (typeof content === 'string') return content;
  return (content.find(({ name }) => name === method) ?? content[0])?.content;
}
