// How much of what a model can keep in mind a conversation takes.
import type { AgentMessage, AssistantMessageInfo } from '@vorn/agent-client';
import { ContextFullError, ModelCallError } from '../models/model';
import type { ResolvedModel } from '../models/Providers';
import type { ReadableMessages } from '../sessions/Sessions';
import { isSummary } from './conversation';

/** How much of its context a model keeps free for its next answer. */
const ROOM = 0.1;
/** Where tools and prompt alone take more than this, a conversation would be summed up after each step. */
const LARGEST_LEAST = 0.85;
/** From here on a refusal without a known reason may be about the length. */
const NEARLY_FULL = 0.7;
const REFUSALS = new Set<number | undefined>([400, 413, 422]);
/** How many tokens a summary may take. */
export const SUMMARY_TOKENS = 4000;

/** The tokens that tools and prompt take without anything that was said before. */
type Least = { all: number; ofTools: number; ofPrompt: number };

const tokensOf = ({ tokens: { input, output, reasoning, cache } }: AssistantMessageInfo) =>
  input + output + reasoning + cache.read + cache.write;

/** How much of the model's context the conversation takes since its last summary, as far as a model has counted it. */
export function tokensIn(messages: ReadableMessages): number {
  const isCounted = (message: AgentMessage) =>
    message.info.role === 'assistant' && (isSummary(message) || tokensOf(message.info) > 0);
  const newest = messages.findLast(isCounted)?.info;
  return newest?.role !== 'assistant' || newest.summary ? 0 : tokensOf(newest);
}

export const needsSummary = (messages: ReadableMessages, { info }: ResolvedModel): boolean =>
  tokensIn(messages) > info.limit.context * (1 - ROOM);

export const canSummaryHelp = ({ all }: Least, { info }: ResolvedModel): boolean =>
  all < info.limit.context * LARGEST_LEAST;

/** Not every model says in words that are known here that a conversation is too long for it. */
export const isTooLong = (failure: unknown, messages: ReadableMessages, { info }: ResolvedModel): boolean =>
  failure instanceof ContextFullError ||
  (failure instanceof ModelCallError &&
    REFUSALS.has(failure.data.statusCode) &&
    tokensIn(messages) > info.limit.context * NEARLY_FULL);

export function tellRoom({ data, message }: ContextFullError, least: Least, model: ResolvedModel): ContextFullError {
  const wanted = Math.ceil((least.all + SUMMARY_TOKENS) / 1000) * 1000;
  const said = message.replace(/\.?$/, '.');
  let reason = '';
  if (least.ofTools > wanted / 2) reason = ', most of them for its tools';
  if (least.ofPrompt > wanted / 2) {
    reason = ', most of them for your prompt. Send less, or name long files by their paths in place of attaching them';
  }
  const need = `The agent needs a context of at least ${wanted.toLocaleString('en')} tokens here${reason}.`;
  const help = model.mayBeOwnServer
    ? 'If this is your own server, load the model with a longer context there, or choose another.'
    : 'Choose another model.';
  return new ContextFullError({ ...data, message: `${said} ${need} ${help}` }, least.all);
}
