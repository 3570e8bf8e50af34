/*
 * Declares three additive extension points through which plugins add to the Vorn server's setup,
 * along with the zod schemas that check their metadata. They differ in where the content comes
 * from: an agent extension is metadata alone, server environment variables come only from an
 * implementation in the main process, and an MCP server may use either. Implementations share the
 * `ContributedSource` shape and differ in the value it carries.
 */
import { defineExtensionPoint, implementedIn } from '@vorn/kernel';
import { z } from 'zod';
import type { ContributedSource } from './contributedSource';
import { ModelRef } from './models';

/**
 * Refuses '' but does not trim, so ' ' passes.
 */
const Text = z.string().min(1);

/** A local server's command line; a contribution with an implementation answers its whole entry instead. */
export const McpServerMetadata = z.object({
  command: Text.optional(),
  args: z.array(z.string()).default([]),
  env: z.record(z.string(), z.string()).optional(),
});
/**
 * The parsed shape: `args` is [] here when a contribution leaves it out.
 */
export type McpServerMetadata = z.infer<typeof McpServerMetadata>;

export type McpServerImplementation = ContributedSource<unknown>;

/**
 * `required: false` lets a contribution with a fixed command do without code, which is also why
 * `command` is optional in the metadata.
 */
export const mcpServerPoint = defineExtensionPoint({
  id: 'vorn.core/mcp-server',
  kind: 'additive',
  description: "An MCP server added to Vorn's config.",
  metadata: McpServerMetadata,
  implementation: implementedIn<McpServerImplementation>('main', { required: false }),
  resources: true,
});

/** The paths must be absolute, so a contribution writes them below `${resources}`. */
export const AgentExtensionMetadata = z.discriminatedUnion('type', [
  z.object({ type: z.literal('vorn-plugin'), path: Text }),
  z.object({ type: z.literal('skill'), path: Text }),
  z.object({
    type: z.literal('agent'),
    description: Text,
    prompt: Text,
    mode: z.enum(['primary', 'subagent', 'all']).default('subagent'),
    model: ModelRef.optional(),
  }),
  z.object({
    type: z.literal('command'),
    description: z.string().optional(),
    template: Text,
    agent: Text.optional(),
    model: ModelRef.optional(),
    subtask: z.boolean().optional(),
  }),
]);
/**
 * Narrow on `type` before reading other fields. After parsing, an agent that gave no `mode` has
 * 'subagent'.
 */
export type AgentExtensionMetadata = z.infer<typeof AgentExtensionMetadata>;

export const agentExtensionPoint = defineExtensionPoint({
  id: 'vorn.core/agent-extension',
  kind: 'additive',
  description: 'An agent, command, skill or Vorn plugin added to Vorn.',
  metadata: AgentExtensionMetadata,
  resources: true,
});

export type ServerEnvImplementation = ContributedSource<Record<string, string>>;

export const serverEnvPoint = defineExtensionPoint({
  id: 'vorn.core/server-env',
  kind: 'additive',
  description: 'Environment variables for the Vorn server process.',
  implementation: implementedIn<ServerEnvImplementation>('main'),
});
