// What the turns know of a model, whatever format its endpoint speaks.
import type { AgentError, ModelReference } from '@vorn/agent-client';

export type ToolDescription = { name: string; description: string; parameters: Record<string, unknown> };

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
  metadata?: ProviderMetadata | undefined;
};

/** What a provider says of a part beside its words, such as a signature. It gets that back unchanged. */
export type ProviderMetadata = Record<string, unknown>;

/** What a provider may refuse, and with it the whole conversation. */
export type Refusable =
  | 'pictures'
  | 'older pictures'
  | 'files'
  | 'thoughts'
  | `tool ${string}`
  | `tools beyond ${number}`;

export type SaidContent = { metadata?: ProviderMetadata | undefined } & (
  | { type: 'text' | 'reasoning'; text: string }
  | ({ type: 'call' } & Pick<ToolCall, 'callID' | 'tool' | 'input'>)
  /** The provider did not take these. */
  | { type: 'refused'; what: readonly Refusable[] }
);

export type ConversationEntry =
  | { role: 'user'; content: (TextContent | MediaContent)[] }
  /** In the order in which the model said it. */
  | { role: 'assistant'; model: ModelReference; content: SaidContent[] }
  | { role: 'tool'; callID: string; tool: string; output: string; failed: boolean; media: MediaContent[] };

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
/** "other": for a reason of the provider's own. */
export type FinishReason = 'stop' | 'tool-calls' | 'length' | 'refused' | 'other';

export type ModelChunk =
  | { type: 'reasoning'; text: string }
  | { type: 'text'; text: string }
  /** The text or the thoughts are whole, also those without a word. */
  | {
      type: 'end';
      of: 'text' | 'reasoning';
      metadata?: ProviderMetadata | undefined;
      /** What has come as text turns out to be these. */
      thoughts?: string;
    }
  /** The provider refused these, so they were left out. The person reads why, unless the text is empty. */
  | { type: 'refused'; what: readonly Refusable[]; text: string }
  /** Something that the model made itself, such as a picture. */
  | { type: 'file'; mime: string; url: string; filename: string }
  | ({ type: 'call' } & ToolCall)
  | { type: 'usage'; tokens: TokenCounts }
  /** With the provider's own word for the reason. */
  | { type: 'finish'; reason: FinishReason; word?: string | undefined };

/** Sends a conversation to a model and passes on what it says, as it says it. */
export type ModelStream = (request: ModelRequest) => AsyncIterable<ModelChunk>;

/** The model's endpoint did not answer as it should. */
export class ModelCallError extends Error {
  override readonly name = 'APIError';

  constructor(
    readonly data: AgentError['data'],
    /** Set when the same request may succeed later: after so many milliseconds, if the endpoint says it. */
    readonly retry?: {
      after?: number;
      /** Nobody could be reached. */
      isAway?: true;
      /** Nothing there answers as a model does. Only one that has just done so can be expected back. */
      isOff?: true;
    },
  ) {
    super(data.message);
  }
}

/** The conversation is longer than the model can keep in mind. */
export class ContextFullError extends ModelCallError {
  constructor(
    data: AgentError['data'],
    /** So many tokens it has at least, however short what was said before becomes. */
    readonly least = 0,
  ) {
    super(data);
  }
}
