// What the turns know of a model, whatever format its endpoint speaks.
import type { AgentError } from '@vorn/agent-client';

type ToolDescription = { name: string; description: string; parameters: Record<string, unknown> };

export type MediaContent = { type: 'media'; mime: string; data: string; filename?: string };
export type TextContent = {
  type: 'text';
  text: string;
  /** Came along with the prompt and is nothing that the person wrote. */
  isAttached?: true;
};

export type ToolCall = {
  callID: string;
  tool: string;
  input: Record<string, unknown>;
  /** What the model gave in place of arguments. The tool does not run. */
  unreadable?: string;
  /** Asks the person before the call, whatever the rules say. Only the scripted model does that. */
  asks?: { always?: string[]; metadata?: Record<string, unknown> };
  /** Scripted: what the call answers. No tool runs, and there may be none of that name. */
  answer?: string;
};

export type ConversationEntry =
  | { role: 'user'; content: (TextContent | MediaContent)[] }
  | {
      role: 'assistant';
      text: string;
      /** What the endpoint wants to see again of the model's thoughts. */
      reasoning?: { text: string; signature: string };
      calls: ToolCall[];
    }
  | { role: 'tool'; callID: string; output: string; failed: boolean; media: MediaContent[] };

export type ModelRequest = {
  system: string;
  /** Asked for when it is sent: while the model answers, nobody needs what was said before. */
  conversation: () => ConversationEntry[];
  tools: ToolDescription[];
  /** The model has to call one of the tools. */
  mustCallTool: boolean;
  /** How hard the model thinks, in the endpoint's own words. */
  effort?: string;
  /** Counts from 1; the same request is sent again when the endpoint was busy. */
  attempt: number;
  signal: AbortSignal;
};

export type TokenCounts = { input: number; output: number; reasoning: number; cacheRead: number; cacheWrite: number };
export type FinishReason = 'stop' | 'tool-calls' | 'length' | 'refused';

export type ModelChunk =
  | { type: 'reasoning'; text: string }
  /** Proves to the endpoint that the thoughts are its own. */
  | { type: 'signature'; signature: string }
  | { type: 'text'; text: string }
  /** Something that the model made itself, such as a picture. */
  | { type: 'file'; mime: string; url: string; filename: string }
  | ({ type: 'call' } & ToolCall)
  | { type: 'usage'; tokens: TokenCounts }
  | { type: 'finish'; reason: FinishReason };

/** Sends a conversation to a model and passes on what it says, as it says it. */
export type ModelStream = (request: ModelRequest) => AsyncIterable<ModelChunk>;

/** The model's endpoint did not answer as it should. */
export class ModelCallError extends Error {
  override readonly name = 'APIError';

  constructor(
    readonly data: AgentError['data'],
    /** Set when the same request may succeed later: after so many milliseconds, if the endpoint says it. */
    readonly retry?: { after?: number },
  ) {
    super(data.message);
  }
}

/** The conversation is longer than the model can keep in mind. */
export class ContextFullError extends ModelCallError {}
