import type { ToolPart } from '@vorn/agent-client';
import type { ThreadMessage, ToolCallMessagePart } from '@assistant-ui/react';
import { planProjectionsOf } from '../plans/planProjections';
import { childSessionOf } from '../controller/childSessions';
import type { AgentSessionState } from '../state/AgentSessionState';
import type { PermissionRequest, ResolvedPermission } from '../state/requests';

interface McpAppToolRef {
  resourceUri: string;
  serverId: string;
}

let mcpAppTools: ReadonlyMap<string, McpAppToolRef> = new Map();

/** The tools whose results a page of their server shows, by tool name. Replaced as a whole. */
export function setMcpAppToolRefs(tools: ReadonlyMap<string, McpAppToolRef>): void {
  mcpAppTools = tools;
}

export const getMcpAppToolRefs = (): ReadonlyMap<string, McpAppToolRef> => mcpAppTools;

type Permissions = AgentSessionState['interactions']['permissions'];
interface PermissionsByCall {
  pending: ReadonlyMap<string, PermissionRequest>;
  resolved: ReadonlyMap<string, ResolvedPermission>;
}

const lookups = new WeakMap<Permissions, PermissionsByCall>();

/** Requests by the tool call that asks; built once for each record. */
export function permissionsByCall(permissions: Permissions): PermissionsByCall {
  const known = lookups.get(permissions);
  if (known) return known;
  const byCall = <Value>(values: Value[], requestOf: (value: Value) => PermissionRequest) =>
    new Map(values.flatMap((value) => (requestOf(value).tool ? [[requestOf(value).tool?.callID ?? '', value]] : [])));
  const lookup: PermissionsByCall = {
    pending: byCall(Object.values(permissions.pending), (request) => request),
    resolved: byCall(Object.values(permissions.resolved), ({ request }) => request),
  };
  lookups.set(permissions, lookup);
  return lookup;
}

type Approval = NonNullable<ToolCallMessagePart['approval']>;

function approvalOf(callId: string, permissions: Permissions): Approval | undefined {
  const { pending, resolved } = permissionsByCall(permissions);
  const asked = pending.get(callId);
  if (asked) {
    const { id, always } = asked;
    return {
      id,
      options: [
        { id: 'once', kind: 'allow-once' },
        ...(always.length > 0
          ? [
              {
                id: 'always',
                kind: 'allow-always',
                description: 'Allow these patterns until VazuReza is restarted.',
                grants: always,
                confirm: true,
              },
            ]
          : []),
        { id: 'reject', kind: 'reject-once' },
      ],
    };
  }
  const answered = resolved.get(callId);
  if (!answered) return undefined;
  const { request, reply } = answered;
  return { id: request.id, approved: reply !== 'reject', optionId: reply } as Approval;
}

function mcpOf(part: ToolPart): { app: McpAppToolRef } | undefined {
  const declared = part.state?.metadata?.mcpApp as McpAppToolRef | undefined;
  const app = mcpAppTools.get(part.tool) ?? declared;
  return app && { app };
}

/** What the views know of a call besides the call itself. */
export interface ToolCallArtifact {
  /** The person stopped it. The server reports an error. */
  isStopped?: boolean;
  /** It belongs to a plan: the plan's card stands in its place, or it is not drawn. */
  plan?: 'card' | 'hidden';
  /** What the person answered, for each question of the call. */
  answers?: readonly (readonly string[])[];
}

const STOPPED: ToolCallArtifact = { isStopped: true };
const PLAN_CARD: ToolCallArtifact = { plan: 'card' };
const PLAN_STEP: ToolCallArtifact = { plan: 'hidden' };

function artifactOf({ callID, messageID, state }: ToolPart, session: AgentSessionState): ToolCallArtifact | undefined {
  const plan = planProjectionsOf(session).byCallId.get(callID);
  if (plan) return plan.anchorCallId === callID ? PLAN_CARD : PLAN_STEP;
  const answers = state?.metadata?.answers as ToolCallArtifact['answers'];
  if (answers) return { answers };
  const info = session.messagesById.get(messageID)?.info;
  const isAborted = info?.role === 'assistant' && info.error?.name === 'MessageAbortedError';
  return state?.status === 'error' && isAborted ? STOPPED : undefined;
}

export interface ToolCallContext {
  state: AgentSessionState;
  parentId?: string;
  position: number;
  /** The thread of a subagent's session. */
  threadOf: (child: AgentSessionState) => readonly ThreadMessage[];
}

/** What the thread shows for one tool call. */
export function toToolCallPart(part: ToolPart, { state, parentId, position, threadOf }: ToolCallContext) {
  const toolCallId = part.callID || part.id || `tool-${position}`;
  const input: unknown = part.state?.input;
  const args = (typeof input === 'object' && input !== null && !Array.isArray(input) ? input : {}) as Record<
    string,
    never
  >;
  const childId = childSessionOf(part);
  const child = childId ? state.childSessionsById[childId] : undefined;
  const approval = approvalOf(toolCallId, state.interactions.permissions);
  const mcp = mcpOf(part);
  const artifact = artifactOf(part, state);
  return {
    type: 'tool-call' as const,
    toolCallId,
    toolName: part.tool || 'tool',
    args,
    // What the agent wrote into files is long enough once: the views that want it as text make it.
    argsText: '',
    ...(part.state?.status === 'completed' && { result: part.state.output }),
    ...(part.state?.status === 'error' && { result: part.state.error, isError: true }),
    ...(child?.loadState.type === 'ready' && { messages: threadOf(child) }),
    ...(approval && { approval }),
    ...(mcp && { mcp }),
    ...(artifact && { artifact }),
    ...(parentId !== undefined && { parentId }),
  };
}
