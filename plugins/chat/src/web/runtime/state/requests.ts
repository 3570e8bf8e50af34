/*
 * Turns records of unknown shape into permission and question requests, and gives undefined for
 * one without a string id and sessionID. A permission is built field by field, with its tool name,
 * input and title sought in the metadata under several keys. A question keeps its fields as they
 * came. Both are stamped with the local time.
 */
import { isRecord } from '@vorn/kernel';
import type { PermissionReply, Question, ToolCallReference } from '@vorn/agent-client';

/** The agent asks whether it may use a tool. */
export interface PermissionRequest {
  id: string;
  sessionId: string;
  permission: string;
  patterns: string[];
  metadata: Record<string, unknown>;
  /** What the reply "always" would allow from then on. */
  always: string[];
  /** The tool call that asks. */
  tool?: ToolCallReference;
  toolName: string;
  toolInput?: unknown;
  title?: string;
  askedAt: number;
}

export interface ResolvedPermission {
  request: PermissionRequest;
  reply: PermissionReply;
}

/** The agent asks the person something. */
export interface QuestionRequest {
  id: string;
  sessionID: string;
  questions: Question[];
  tool?: ToolCallReference;
  askedAt: number;
}

/** The first of the keys that the record has. */
const firstOf = (record: Record<string, unknown>, ...keys: string[]): unknown =>
  record[keys.find((key) => record[key] !== undefined) ?? ''];

/**
 * Anything but an array gives an empty list, so patterns and always can be read without a check.
 */
const textsOf = (value: unknown) =>
  Array.isArray(value) ? value.filter((item): item is string => typeof item === 'string') : [];

const hasIds = (record: unknown): record is Record<string, unknown> & { id: string; sessionID: string } =>
  isRecord(record) && typeof record.id === 'string' && typeof record.sessionID === 'string';

export function toPermissionRequest(record: unknown): PermissionRequest | undefined {
  if (!hasIds(record)) return undefined;
  const metadata = isRecord(record.metadata) ? record.metadata : {};
  const permission = typeof record.permission === 'string' ? record.permission : '';
  // Only undefined is passed over: a title of null is found first and then left out, even if there
  // is a message.
  const title = firstOf(metadata, 'title', 'message', 'prompt');
  // The first key present decides. With toolName 5 and tool "bash" the result is the permission,
  // as 5 is no string.
  const toolName = firstOf(metadata, 'toolName', 'tool', 'name', 'permission');
  const toolInput = firstOf(metadata, 'toolInput', 'input', 'args', 'arguments');
  return {
    id: record.id,
    sessionId: record.sessionID,
    permission,
    patterns: textsOf(record.patterns),
    metadata,
    always: textsOf(record.always),
    ...(isRecord(record.tool) && { tool: record.tool as ToolCallReference }),
    toolName: typeof toolName === 'string' ? toolName : permission,
    ...(toolInput !== undefined && { toolInput }),
    ...(typeof title === 'string' && { title }),
    askedAt: Date.now(),
  };
}

export function toQuestionRequest(record: unknown): QuestionRequest | undefined {
  // askedAt follows the spread, so the local time replaces a field of that name.
  return hasIds(record) ? ({ ...record, askedAt: Date.now() } as unknown as QuestionRequest) : undefined;
}
