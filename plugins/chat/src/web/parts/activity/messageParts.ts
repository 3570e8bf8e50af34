import type { AssistantState } from '@assistant-ui/react';
import type { ToolCallArtifact } from '../../runtime/messages/toolCalls';

/** A part of a message as the chat kit shows it. */
export type Part = AssistantState['message']['parts'][number];
export type ToolCallPart = Extract<Part, { type: 'tool-call' }>;
export type PartStatus = NonNullable<Part['status']>;

export const isToolCall = (part: Part | undefined): part is ToolCallPart => part?.type === 'tool-call';

/** Whether work goes on or waits for the person. */
export const isOpen = ({ type }: PartStatus): boolean => type === 'running' || type === 'requires-action';

export const isCancelledStatus = (status: { type: string; reason?: string } | undefined): boolean =>
  status?.type === 'incomplete' && status.reason === 'cancelled';

/** How a call ended. For the kit it is complete once it has answered, also with an error. */
export function callStatusOf({ status, isError, artifact }: ToolCallPart): PartStatus {
  if (!isError || status?.type !== 'complete') return status ?? { type: 'complete' };
  const { isStopped } = (artifact ?? {}) as ToolCallArtifact;
  return { type: 'incomplete', reason: isStopped ? 'cancelled' : 'error' };
}

/** How a call that belongs to a plan is drawn; undefined for all others. */
export const planRoleOf = (part: Part | undefined): ToolCallArtifact['plan'] =>
  isToolCall(part) ? ((part.artifact ?? {}) as ToolCallArtifact).plan : undefined;

export const toolCallIdOf = (part: Part | undefined): string | undefined =>
  isToolCall(part) && typeof part.toolCallId === 'string' ? part.toolCallId : undefined;

export type Arguments = Readonly<Record<string, unknown>>;

/** The arguments of a call. A model may send anything. */
export const argumentsOf = (part: Part | undefined): Arguments | undefined =>
  isToolCall(part) && typeof part.args === 'object' && part.args !== null ? (part.args as Arguments) : undefined;

export const isBlank = (text: unknown): boolean => typeof text !== 'string' || text.trim() === '';
