import type { Refusal } from '../Refusal';
import type { Provider } from '../providers';

export interface Call {
  name: string;
  /** A text is sent as it is, to play a model that writes its arguments badly. */
  input: unknown;
}

/** What the model says. */
export interface Answer {
  reasoning: string;
  text?: string;
  calls: readonly Call[];
  /** Why it ended, in the provider's own word, where that is neither a whole answer nor its calls. */
  ending?: string;
}

export interface Tool {
  name: string;
  parameters?: {
    properties?: Record<string, { type?: string | string[]; enum?: unknown[] }>;
    required?: string[];
  };
}

export interface Message {
  role: string;
  text: string;
  /** The names of the tools that it calls. */
  calls: readonly string[];
}

/** What a request asks, whatever its format. */
export interface Question {
  system: string;
  conversation: readonly Message[];
  tools: readonly Tool[];
  streams: boolean;
}

/** In tokens. */
export interface Usage {
  input: number;
  output: number;
  reasoning: number;
  /** Read from the provider's cache, and written into it. */
  cached: number;
  written: number;
}

/** What requests of all formats may hold. */
export interface RequestBody {
  model?: string;
  tools?: readonly unknown[];
  system?: unknown;
  instructions?: unknown;
  systemInstruction?: unknown;
  messages?: readonly unknown[];
  input?: unknown;
  contents?: readonly unknown[];
  cache_control?: unknown;
}

export interface Context<Body> {
  provider: Provider;
  model: string;
  body: Body;
  usage: Usage;
}

export interface Format<Body extends RequestBody = RequestBody> {
  /** Throws what the provider refuses. */
  check(body: Body, model: string): void;
  read(body: Body, path: string): Question;
  /** The events of the answer's stream, as they are sent. */
  write(answer: Answer, context: Context<Body>): string[];
  /** The answer in one piece, for those who do not want a stream. */
  writeWhole?(answer: Answer, context: Context<Body>): object;
  /** How it tells of an error once the answer has begun. */
  lateError(refusal: Refusal, provider: Provider): string;
}

export type Rule<Body> = (body: Body, model: string) => void;
