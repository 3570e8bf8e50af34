// A model behind its provider's package. What the package leaves open is decided here: when an answer is whole.
import type {
  LanguageModelV3FinishReason,
  LanguageModelV3StreamPart,
  LanguageModelV3ToolCall,
  LanguageModelV3Usage,
} from '@ai-sdk/provider';
import type { ModelReference } from '@vorn/agent-client';
import { isRecord } from '../config/configFile';
import { messageOf } from '../http/errors';
import { argumentNamesFor, fromModel, withNames } from './argumentNames';
import type { ArgumentNames } from './argumentNames';
import { connect } from './endpoint';
import type { KeyHeaders } from './endpoint';
import type {
  FinishReason,
  ModelChunk,
  ModelRequest,
  ModelStream,
  ProviderMetadata,
  ToolCall,
  ToolDescription,
} from './model';
import { PACKAGES } from './packages';
import type { ModelPackage, PackageName } from './packages';
import { plainSchema } from './plainSchema';
import { promptFor } from './prompt';
import type { Target } from './prompt';
import { refusalsIn, refusedBy, tellRefused, withoutRefused, withoutRefusedTools } from './refused';
import type { Refused } from './refused';
import { untagThoughts } from './taggedThoughts';

export type ModelEndpoint = ModelReference & {
  npm: PackageName;
  baseUrl: string;
  headers: KeyHeaders;
  outputLimit: number;
};

/**
 * Each round of the loop opens a new connection and sends the request. It ends with the answer,
 * with an error for the caller, or with another round that no longer forces a tool call, repeats
 * the request as it was, or leaves more out. What was learnt in one round lives outside the loop
 * and holds for those after it.
 */
export const packagedModel = (endpoint: ModelEndpoint): ModelStream =>
  async function* (request) {
    const tools = request.tools.map(toolFor);
    // The same names serve in both directions: for the prompt that is sent, and for turning the
    // arguments of the answer's calls back.
    const argumentNames = new Map(tools.map(({ name, names }) => [name, names]));
    const refused: Refused = new Map();
    let { mustCallTool } = request;
    let isSentAgain = false;
    for (;;) {
      const connection = connect(endpoint.headers);
      let hasBegun = false;
      try {
        const attempt = { ...request, mustCallTool, tools, argumentNames, refused };
        const { stream } = await ask(endpoint, attempt, connection.fetch);
        // From here on the caller may already have chunks of this answer. A failure is therefore
        // thrown and not tried again, which would give out the beginning twice.
        hasBegun = true;
        // Told only after a request without these things was accepted, and before the first chunk
        // of the answer.
        if (refused.size > 0) {
          const text = tellRefused(refused, request.conversation(), endpoint);
          yield { type: 'refused', what: [...refused.keys()], text };
        }
        const chunks = chunksOf(stream, endpoint, argumentNames, connection);
        // Delegating with yield* keeps errors that occur in the middle of the stream inside this
        // try, so that they too pass through connection.failure.
        return yield* endpoint.npm === '@ai-sdk/openai-compatible' ? untagThoughts(chunks) : chunks;
      } catch (error) {
        // An abort comes from the caller, so it must neither be read as a refusal nor lead to
        // another round.
        if (request.signal.aborted) throw error;
        const failure = connection.failure(error);
        if (hasBegun) throw failure;
        // Many models that think cannot be made to call a tool. Asked for it they do, or answer in words.
        if (mustCallTool && /tool.?choice/i.test(failure.message)) {
          // This can happen only once per request, as the condition above needs the flag to be
          // true.
          mustCallTool = false;
          continue;
        }
        const conversation = request.conversation();
        const refusals = refusalsIn(conversation, refused, endpoint);
        // Looks only at what was really sent, without what earlier rounds left out. Something that
        // the failure names is left out at once. A mere guess first costs one unchanged repeat,
        // and there is only one such repeat per request: the next unnamed failure goes straight
        // into the map.
        const { what, isNamed } = refusedBy(failure, {
          conversation: withoutRefused(conversation, refusals),
          tools: withoutRefusedTools(tools, refusals),
        });
        if (what.length === 0) throw failure;
        // That may have been a passing failure, and what is left out stays so.
        if (!isNamed && !isSentAgain) isSentAgain = true;
        else for (const one of what) refused.set(one, failure);
      }
    }
  };

type SentTool = { name: string; description: string; inputSchema: Record<string, unknown>; names: ArgumentNames };

/**
 * The names are derived from the simplified schema and then applied to that same schema, so the
 * order of these steps matters.
 */
function toolFor({ name, description, parameters }: ToolDescription): SentTool {
  const schema = plainSchema(parameters);
  const names = argumentNamesFor(schema);
  return { name, description, inputSchema: withNames(schema, names), names };
}

type Attempt = Omit<ModelRequest, 'tools'> & Pick<Target, 'argumentNames'> & { tools: SentTool[]; refused: Refused };

/**
 * Builds everything anew in each round, because the conversation and what is refused may have
 * changed since the last one.
 */
async function ask(endpoint: ModelEndpoint, request: Attempt, fetch: typeof globalThis.fetch) {
  const { npm, baseUrl, modelID, outputLimit } = endpoint;
  const { system, argumentNames, refused, mustCallTool, effort, signal } = request;
  const habits: ModelPackage = PACKAGES[npm];
  // Undefined leaves the field out of the request. With the Anthropic package, a claude model at
  // the default limit of 8192 gets none and the package chooses, while a limit of 20,000 is sent
  // as it is.
  const maxOutputTokens = habits.limitOf?.(modelID, outputLimit);
  const model = await habits.load({ apiKey: '', baseURL: baseUrl.replace(/\/+$/, ''), fetch }, modelID);
  const conversation = request.conversation();
  const refusals = refusalsIn(conversation, refused, endpoint);
  const tools = withoutRefusedTools(request.tools, refusals);
  // Has to be ready before the provider options, since some of them depend on it: older claude
  // models get a thinking budget only if the current turn began with thoughts.
  const prompt = promptFor(system, withoutRefused(conversation, refusals), { ...endpoint, habits, argumentNames });
  return model.doStream({
    prompt,
    ...(tools.length > 0 && {
      tools: tools.map(({ names: _names, ...tool }) => ({
        type: 'function' as const,
        ...tool,
        // Else all that is optional becomes required there.
        ...(npm === '@ai-sdk/openai' && { strict: false }),
      })),
      toolChoice: { type: mustCallTool ? ('required' as const) : ('auto' as const) },
    }),
    ...(maxOutputTokens !== undefined && { maxOutputTokens }),
    ...(habits.options && { providerOptions: habits.options(modelID, effort, prompt) }),
    abortSignal: signal,
  });
}

/** Calls count from the end of the answer on: before, each may be half a one. */
async function* chunksOf(
  stream: ReadableStream<LanguageModelV3StreamPart>,
  { npm }: ModelEndpoint,
  argumentNames: Target['argumentNames'],
  { isDone, brokenOff }: Pick<ReturnType<typeof connect>, 'isDone' | 'brokenOff'>,
): AsyncGenerator<ModelChunk> {
  const calls: LanguageModelV3ToolCall[] = [];
  /** Of the text or the thoughts that are coming in. */
  let metadata: ProviderMetadata | undefined;
  for await (const part of stream as ReadableStream<LanguageModelV3StreamPart> &
    AsyncIterable<LanguageModelV3StreamPart>) {
    switch (part.type) {
      case 'text-start':
      case 'reasoning-start':
        metadata = part.providerMetadata;
        break;
      case 'text-delta':
      case 'reasoning-delta':
        // Metadata such as a signature may come with the start, a delta or the end. The newest is
        // kept until the end chunk and then cleared, so that it does not stick to the next part.
        metadata = part.providerMetadata ?? metadata;
        if (part.delta !== '') yield { type: kindOf(part.type), text: part.delta };
        break;
      case 'text-end':
      case 'reasoning-end':
        yield { type: 'end', of: kindOf(part.type), metadata: part.providerMetadata ?? metadata };
        metadata = undefined;
        break;
      case 'file':
        yield { type: 'file', mime: part.mediaType, url: urlOf(part), filename: 'picture' };
        break;
      case 'tool-call':
        calls.push(part);
        break;
      case 'error':
        // The end tells whether that matters.
        if (messageOf(part.error).includes('without a finish reason')) break;
        throw part.error;
      case 'finish': {
        const { unified, raw } = part.finishReason;
        // This format gives a reason only for what ends early.
        const isNamed = raw !== undefined || (npm === '@ai-sdk/openai' && unified !== 'other');
        // Without a reason from the provider, the answer is whole only if the connection saw its
        // end. Throwing here comes before the calls below, so none of a broken answer runs.
        if (!isNamed && !isDone()) throw brokenOff();
        const reason = reasonOf(unified, raw);
        const usage = usageOf(part.usage);
        if (usage) yield usage;
        // Calls of a refused or oddly ended answer are dropped, though its tokens still count.
        // After "length" they are given out, and one that was cut off carries its unreadable text.
        if (reason !== 'other' && reason !== 'refused') {
          for (const call of calls) {
            const { input, ...rest } = callOf(call, reason === 'length');
            yield { type: 'call', ...rest, input: fromModel(input, argumentNames.get(call.toolName)) };
          }
        }
        yield { type: 'finish', reason, word: raw };
        return;
      }
    }
  }
  // Reached only when the stream closes without a finish part, since that case returns.
  throw brokenOff();
}

/** What some servers say for "stop", if anything. */
const ORDINARY_ENDS = /^(eos(_token)?|end_turn|stop_sequence|done|complete|)$/i;

/**
 * "pause_turn" becomes "other" even where the package says "stop". The other way round, "eos" or
 * no word at all turns "other" into "stop". An unfamiliar word leaves "other" as it is.
 */
function reasonOf(unified: LanguageModelV3FinishReason['unified'], word = ''): FinishReason {
  // Packages take these for an end like any other, at least where the answer has calls.
  const reason = /^(error|pause_turn)$/.test(word) ? 'other' : FINISH_REASONS[unified];
  return reason === 'other' && ORDINARY_ENDS.test(word) ? 'stop' : reason;
}

const FINISH_REASONS: Record<LanguageModelV3FinishReason['unified'], FinishReason> = {
  stop: 'stop',
  'tool-calls': 'tool-calls',
  length: 'length',
  'content-filter': 'refused',
  error: 'other',
  other: 'other',
};

const kindOf = (type: `${'text' | 'reasoning'}-${string}`) => (type.startsWith('text') ? 'text' : 'reasoning');

/**
 * Data that is already a string is taken to be base64, and only bytes are encoded.
 */
const urlOf = ({ mediaType, data }: { mediaType: string; data: string | Uint8Array }) =>
  `data:${mediaType};base64,${typeof data === 'string' ? data : Buffer.from(data).toString('base64')}`;

/** What is no record is kept as the model wrote it: the call fails with it. */
function callOf(call: LanguageModelV3ToolCall, isCutOff: boolean): ToolCall {
  const { toolCallId: callID, toolName: tool, input: text, providerMetadata: metadata } = call;
  // Models leave out the arguments of a tool that needs none.
  if (text.trim() === '' && !isCutOff) return { callID, tool, input: {}, metadata };
  // Valid JSON that is no record, such as null or a list, falls through to the same result as
  // broken JSON. So does the empty text of an answer that was cut off.
  try {
    const input: unknown = JSON.parse(text);
    if (isRecord(input)) return { callID, tool, input, metadata };
  } catch {
    // Told below.
  }
  return { callID, tool, input: {}, unreadable: text, metadata };
}

/** Nothing where the endpoint does not count. */
function usageOf({ inputTokens, outputTokens }: LanguageModelV3Usage): ModelChunk | undefined {
  if (inputTokens.total === undefined && outputTokens.total === undefined) return undefined;
  // The package's totals include their parts, whereas the counts given out must not overlap. Of
  // 1000 sent with 700 read from the cache and 100 written to it, 200 remain as input; of 300
  // written with 120 for reasoning, 180 remain as output.
  const { total: sent = 0, cacheRead = 0, cacheWrite = 0 } = inputTokens;
  const { total: written = 0, reasoning = 0 } = outputTokens;
  const tokens = {
    input: sent - cacheRead - cacheWrite,
    output: written - reasoning,
    reasoning,
    cacheRead,
    cacheWrite,
  };
  return { type: 'usage', tokens };
}
