/*
 * Answers a model request from a script instead of a network. The steps are worked out anew from
 * the conversation for each request, so nothing is remembered between two of them. Their thoughts,
 * texts and pictures are streamed in order, then the tool calls of all steps together, then the
 * reason for the end. A request for a summary or for structured output takes precedence over what
 * the prompt spells out.
 */
import { startOf } from '../../cutText';
import { STRUCTURED_OUTPUT } from '../../tools/structuredOutput';
import { wait } from '../../wait';
import { ModelCallError } from '../model';
import type { ConversationEntry, ModelChunk, ModelRequest, ModelStream } from '../model';
import { gitTextFor } from './gitTexts';
import { sampleOf } from './sampleOf';
import { answerTo } from './plainAnswer';
import { CARRY_OUT, scriptOf, SUM_UP, withCallID } from './script';
import type { ScriptStep } from './script';

const LONGEST_LINE = 120;

/**
 * A model that needs no network: it does what the prompt spells out, and answers everything else the same way. It can
 * play another model, which it then names.
 */
export const scriptedModel = (pace: number, played?: string): ModelStream =>
  async function* (request) {
    const steps = stepsFor(request, played);
    // Thrown before the first chunk, so a new attempt repeats nothing. With `busy` 2 the attempts
    // up to 2 fail and attempt 3 is answered.
    if (steps.some(({ busy = 0 }) => request.attempt <= busy)) {
      throw new ModelCallError({ message: 'The model is busy.', statusCode: 429 }, {});
    }
    // A pace set by one step holds for the later ones too, until another step sets its own.
    let delay = pace;
    let hasSpoken = false;
    const calls = steps.flatMap((step) => (step.calls ?? []).map(withCallID));
    // An empty text counts as an answer, so it is compared with undefined. Steps that just wait,
    // set the pace or report tokens are silent.
    const isSilent = !steps.some(
      ({ thought, text, picture, fail }) => thought || text !== undefined || picture || fail,
    );
    // A silent message without calls still has to say something. The extra step comes last, so
    // `!sleep 500` waits first and then says "Done."
    for (const { text, ...step } of isSilent && calls.length === 0 ? [...steps, { text: 'Done.' }] : steps) {
      delay = step.pace ?? delay;
      if (step.wait) await wait(step.wait, request.signal);
      if (step.thought) yield* speak('reasoning', step.thought, delay, request.signal);
      // Texts of two steps are set apart by an empty line: "A" and "B" arrive as "A", then a blank
      // line, then "B".
      if (text) yield* speak('text', hasSpoken ? `\n\n${text}` : text, delay, request.signal);
      hasSpoken ||= Boolean(text);
      if (step.picture) yield { type: 'file', mime: 'image/png', url: step.picture, filename: 'chart.png' };
      // What was said before has already gone out, but the calls have not: a failure in one step
      // drops those of the whole message.
      if (step.fail) throw new ModelCallError(step.fail);
      if (step.tokens) yield { type: 'usage', tokens: step.tokens };
    }
    for (const call of calls) yield { type: 'call', ...call };
    yield { type: 'finish', reason: calls.length > 0 ? 'tool-calls' : 'stop' };
  };

function stepsFor({ tools, mustCallTool, ...request }: ModelRequest, played: string | undefined): ScriptStep[] {
  const conversation = request.conversation();
  // Whatever follows the last user entry belongs to the current turn.
  const position = conversation.findLastIndex(({ role }) => role === 'user');
  const prompt = textOf(conversation[position]);
  if (prompt === SUM_UP) return [{ text: summaryOf(conversation.slice(0, position)) }];
  const schema = tools.find(({ name }) => name === STRUCTURED_OUTPUT)?.parameters;
  if (mustCallTool && schema) {
    const [line = ''] = prompt.trim().split('\n');
    const input = gitTextFor(prompt) ?? (sampleOf(schema, line) as Record<string, unknown>);
    return [{ calls: [{ tool: STRUCTURED_OUTPUT, input }] }];
  }
  // The number of answers since the prompt is the index into the script: 0 plays the first
  // message, 1 the one after the first round of tools. Past the end the model says "Done."
  const answered = conversation.slice(position).filter(({ role }) => role === 'assistant').length;
  const isFirst = !conversation.slice(0, position).some(({ role }) => role === 'assistant');
  const script = scriptOf(prompt) ?? [{ text: answerTo(prompt, isFirst, played) }];
  const message = script[answered] ?? { text: 'Done.' };
  const toolNames = tools.map(({ name }) => name);
  // A message may be one step or an array of them; wrapping and flattening makes a list of both.
  return [typeof message === 'function' ? message(conversation, toolNames) : message].flat();
}

function summaryOf(conversation: ConversationEntry[]): string {
  const asked = conversation.flatMap((entry) => {
    // Entries that are not the user's give an empty text, and so drop out here along with blank
    // prompts.
    const [line] = textOf(entry).trim().split('\n');
    return line ? `- ${startOf(line, LONGEST_LINE)}` : [];
  });
  const said = conversation.flatMap((entry) => (entry.role === 'assistant' ? entry.content : []));
  const tools = [...new Set(said.flatMap((part) => (part.type === 'call' ? part.tool : [])))].join(', ');
  return `You asked:\n\n${asked.join('\n')}\n\n${tools ? `I used ${tools}.` : 'I answered.'} Nothing is open.`;
}

/** The person's own words, or the word to carry out a plan. Nothing else that comes along gives orders. */
function textOf(entry: ConversationEntry | undefined): string {
  if (entry?.role !== 'user') return '';
  // Looked for before attached parts are dropped, so it counts in an attached part as well.
  if (entry.content.some((content) => content.type === 'text' && content.text === CARRY_OUT)) return CARRY_OUT;
  const own = entry.content.flatMap((content) => (content.type === 'text' && !content.isAttached ? content.text : []));
  return own.join('\n\n');
}

async function* speak(
  type: 'text' | 'reasoning',
  text: string,
  pace: number,
  signal: AbortSignal,
): AsyncGenerator<ModelChunk> {
  // Blanks go with the word after them, and those at the very end with the last word, so the
  // pieces joined give the text unchanged. A text of nothing but blanks yields nothing.
  for (const [word] of text.matchAll(/\s*\S+\s*$|\s*\S+/g)) {
    if (pace > 0) await wait(pace, signal);
    yield { type, text: word };
  }
}
