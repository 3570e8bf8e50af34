// The generateContent format. The first call of each answer carries the signature of the thoughts.
import { sign } from '../signatures';
import type { Answer, Context, Format, RequestBody, Rule, Tool } from './Format';
import { dataFrame, pieces, uniqueLetters } from './frames';

export interface ContentPart {
  text?: string;
  thought?: boolean;
  thoughtSignature?: string;
  functionCall?: { id?: string; name: string; args?: unknown };
  functionResponse?: { name: string; response: unknown; parts?: readonly ContentPart[] };
  inlineData?: { mimeType: string; data: string };
}

export interface Schema {
  type?: string;
  enum?: readonly unknown[];
  properties?: Record<string, Schema>;
  anyOf?: readonly Schema[];
  items?: Schema;
}

/**
 * The schema comes in one of two fields; `read` prefers parametersJsonSchema where both are there.
 */
interface Declaration {
  name: string;
  parameters?: Schema;
  parametersJsonSchema?: Schema;
}

export interface ContentBody extends RequestBody {
  contents: readonly { role: string; parts: readonly ContentPart[] }[];
  systemInstruction?: { parts?: readonly ContentPart[] };
  tools?: readonly { functionDeclarations?: readonly Declaration[] }[];
  generationConfig?: { thinkingConfig?: { includeThoughts?: boolean } };
}

export const generateContent = (rules: readonly Rule<ContentBody>[]): Format<ContentBody> => ({
  check(body, model) {
    for (const rule of rules) rule(body, model);
  },
  // Whether to stream is told by the end of the path and not by the body, so the path has to come
  // without its query. Declarations from all tool groups become one flat list.
  read: ({ contents, systemInstruction, tools = [] }, path) => ({
    system: textIn(systemInstruction?.parts),
    conversation: contents.flatMap(readContent),
    tools: tools
      .flatMap(({ functionDeclarations = [] }) => functionDeclarations)
      .map(({ name, parameters, parametersJsonSchema }) => ({
        name,
        parameters: (parametersJsonSchema ?? parameters) as Tool['parameters'],
      })),
    streams: path.endsWith(':streamGenerateContent'),
  }),
  // One event for each list of parts. partsOf closes with an empty text, so even an answer without
  // text or calls has a last event to carry the finish reason.
  write: (answer, context) =>
    partsOf(answer, context).map((parts, index, all) =>
      dataFrame(responseOf(parts, context, index === all.length - 1 ? (answer.ending ?? 'STOP') : undefined)),
    ),
  // The same parts as in the stream, flattened into one candidate, so the text stays in pieces of
  // up to 30 characters.
  writeWhole: (answer, context) => responseOf(partsOf(answer, context).flat(), context, answer.ending ?? 'STOP'),
  lateError: ({ message }) => dataFrame({ error: { code: 503, message, status: 'UNAVAILABLE' } }),
});

/**
 * Thoughts that a client sends back are left out, so they never count as something said.
 */
const textIn = (parts: readonly ContentPart[] = []) =>
  parts
    .filter(({ thought, text }) => text && !thought)
    .map(({ text }) => text)
    .join('\n');

/**
 * One content can become several messages: each function response turns into a tool message of its
 * own, ahead of the text and calls. Two responses without text give two tool messages and no user
 * message; a content with none of these gives nothing.
 */
function readContent({ role, parts }: ContentBody['contents'][number]) {
  const results = parts.flatMap(({ functionResponse }) => functionResponse ?? []);
  const calls = parts.flatMap(({ functionCall }) => functionCall?.name ?? []);
  const text = textIn(parts);
  return [
    ...results.map(({ response }) => ({ role: 'tool', text: JSON.stringify(response), calls: [] })),
    ...(text || calls.length > 0 ? [{ role: role === 'model' ? 'assistant' : 'user', text, calls }] : []),
  ];
}

/** What each event of the stream holds. */
function partsOf({ reasoning, text, calls }: Answer, { provider, body, model }: Context<ContentBody>): ContentPart[][] {
  // Without this wish the thoughts are not sent, but responseOf still counts their tokens.
  const { includeThoughts } = body.generationConfig?.thinkingConfig ?? {};
  // True for names with "gemini-3" up to "gemini-9"; "gemini-2.5" does not match.
  const isSigned = /gemini-[3-9]/.test(model);
  // The closing empty part carries the signature only where there is no call; otherwise the first
  // call does, and the calls after it go unsigned.
  const end = isSigned && calls.length === 0 ? { thoughtSignature: sign('google', 'text') } : {};
  // Each inner list is one event. A text of 70 characters takes three, of 30, 30 and 10, while a
  // call is never divided.
  return [
    ...(includeThoughts ? pieces(reasoning, 30).map((piece) => [{ text: piece, thought: true }]) : []),
    ...pieces(text, 30).map((piece) => [{ text: piece }]),
    ...calls.map(({ name, input }, index) => [
      {
        functionCall: { id: provider.callID(name, index), name, args: input },
        ...(isSigned && index === 0 && { thoughtSignature: sign('google', name) }),
      },
    ]),
    [{ text: '', ...end }],
  ];
}

/**
 * Thoughts are counted beside the output here: input 100, output 20 and reasoning 30 total 150.
 * Cached tokens are already in the input. The finish reason is left out entirely until the last
 * event.
 */
const responseOf = (parts: ContentPart[], { model, usage }: Context<ContentBody>, finishReason?: string) => ({
  candidates: [{ content: { parts, role: 'model' }, index: 0, ...(finishReason && { finishReason }) }],
  usageMetadata: {
    promptTokenCount: usage.input,
    cachedContentTokenCount: usage.cached,
    candidatesTokenCount: usage.output,
    thoughtsTokenCount: usage.reasoning,
    totalTokenCount: usage.input + usage.output + usage.reasoning,
  },
  modelVersion: model,
  responseId: uniqueLetters(20),
});
