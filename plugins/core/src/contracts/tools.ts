import { defineDecision, defineExtensionPoint, implementedIn } from '@vorn/kernel';
import { z } from 'zod';
import type { PermissionRule } from './permissions';

const PERMISSION_PREFIX = 'zudovuz_';

/** How the error text of a call begins that was refused because nobody is signed in. */
export const SIGN_IN_REQUIRED_MARKER = '[desktop:sign-in-required]';
export const SIGN_IN_DECLINED_MARKER = '[desktop:sign-in-declined]';

export const SignInPrompt = z.object({
  title: z.string().min(1),
  body: z.string().min(1),
  /** Names the group of tools that signing in unlocks. */
  toolsLabel: z.string().min(1),
});
export type SignInPrompt = z.infer<typeof SignInPrompt>;

export const ToolMetadata = z.object({
  title: z.string().min(1),
  /** `ask`: the agent asks the user before every call. */
  approval: z.enum(['auto', 'ask']).default('auto'),
  requiresSignIn: z.boolean().default(false),
  /** The question that the chat asks when the tool was called while nobody is signed in. */
  signInPrompt: SignInPrompt.optional(),
  readOnly: z.boolean().default(false),
  destructive: z.boolean().default(false),
  /** Paired outside AI apps are offered the tool too. */
  external: z.boolean().default(false),
});
export type ToolMetadata = z.infer<typeof ToolMetadata>;

/** Who calls a tool. All ids are null when a paired outside app calls. */
export interface ToolRunContext {
  chatId: string | null;
  workSessionId: string | null;
  workspaceId: string | null;
  /** The agent's id of this call. */
  callId: string | null;
  external: boolean;
  /** Fires when the caller gives up on the call. */
  signal: AbortSignal;
}

export interface ToolImplementation<Input extends z.ZodObject = z.ZodObject> {
  /** What the agent reads to decide when to call the tool. */
  description: string;
  input: Input;
  /** Answers any JSON value, at once or later. A thrown error's message reaches the caller. */
  run(input: z.output<Input>, context: ToolRunContext): unknown;
}

/** Ties the type of `run`'s input to the schema. */
export function defineTool<Input extends z.ZodObject>(tool: ToolImplementation<Input>): ToolImplementation<Input> {
  return tool;
}

export const toolPoint = defineExtensionPoint({
  id: 'vorn.core/tool',
  kind: 'additive',
  description: 'A desktop tool the agent can call.',
  metadata: ToolMetadata,
  implementation: implementedIn<ToolImplementation>('main'),
});

export const ToolApprovalInput = z.object({
  /** The key of the tool's contribution. */
  tool: z.string(),
  /** Absent when asked for a chat as a whole. */
  input: z.unknown().optional(),
  chatId: z.string().nullable(),
  workSessionId: z.string().nullable(),
  external: z.boolean(),
});
export type ToolApprovalInput = z.infer<typeof ToolApprovalInput>;

export const toolApprovalDecision = defineDecision({
  id: 'vorn.core/tool-approval',
  process: 'main',
  description: 'Proceed, ask or reject a tool call.',
  input: ToolApprovalInput,
  failMode: 'closed',
  timeoutMs: 2000,
});

/** The tool's name as the agent sees it, which is also the permission that the agent asks for. */
export function toolPermissionName(toolKey: string): string {
  const name = toolKey.replace(/^vorn\./, '').replace(/[^A-Za-z0-9_]/g, '_');
  return PERMISSION_PREFIX + name;
}

/** The tool's name at the desktop's own MCP endpoint, to which the agent adds the endpoint's prefix. */
export function toolEndpointName(toolKey: string): string {
  return toolPermissionName(toolKey).slice(PERMISSION_PREFIX.length);
}

export function askRulesForTools(
  tools: readonly { key: string; metadata: Pick<ToolMetadata, 'approval'> }[],
): PermissionRule[] {
  return tools
    .filter((tool) => tool.metadata.approval === 'ask')
    .map((tool) => ({ permission: toolPermissionName(tool.key), pattern: '*', action: 'ask' }));
}

/** The text of a tool's result, whatever its form: text parts are joined, anything else is shown as JSON. */
export function toolOutputText(output: unknown): string {
  if (output == null) return '';
  if (typeof output === 'string') return output;
  const parts = Array.isArray(output) ? output : (output as { content?: unknown }).content;
  if (Array.isArray(parts))
    return parts
      .filter(isTextPart)
      .map((part) => part.text)
      .join('\n');
  try {
    return JSON.stringify(output) ?? '';
  } catch {
    return '';
  }
}

function isTextPart(part: unknown): part is { text: string } {
  const { type, text } = (part ?? {}) as { type?: unknown; text?: unknown };
  return type === 'text' && typeof text === 'string';
}
