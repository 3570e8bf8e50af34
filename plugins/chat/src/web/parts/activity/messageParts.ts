import type { AssistantState } from '@assistant-ui/react';

/** A part of a message as the chat kit shows it. */
export type Part = AssistantState['message']['parts'][number];
export type ToolCallPart = Extract<Part, { type: 'tool-call' }>;
export type PartStatus = NonNullable<Part['status']>;

export const isToolCall = (part: Part | undefined): part is ToolCallPart => part?.type === 'tool-call';

/** Whether work goes on or waits for the person. */
export const isOpen = ({ type }: PartStatus): boolean => type === 'running' || type === 'requires-action';

export const isCancelledStatus = (status: { type: string; reason?: string } | undefined): boolean =>
  status?.type === 'incomplete' && status.reason === 'cancelled';

export const toolCallIdOf = (part: Part | undefined): string | undefined =>
  isToolCall(part) && typeof part.toolCallId === 'string' ? part.toolCallId : undefined;

export type Arguments = Readonly<Record<string, unknown>>;

/** The arguments of a call. A model may send anything. */
export const argumentsOf = (part: Part | undefined): Arguments | undefined =>
  isToolCall(part) && typeof part.args === 'object' && part.args !== null ? (part.args as Arguments) : undefined;

export const isBlank = (text: unknown): boolean => typeof text !== 'string' || text.trim() === '';
