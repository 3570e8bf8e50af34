/*
 * Turns the server's answer and the chat's own messages into the figures and texts of the usage
 * display. Values of unknown shape pass through `amountOf` first, so the sums never meet NaN or a
 * negative amount. `figuresOfMessages` walks the messages in order, and `createFiguresReader`
 * spares that walk while nothing relevant changed. `buildUsageView` joins both sides: the server's
 * totals win where they exist, the context size comes from the messages, and the lines per model
 * come from the server alone.
 */
import type { SessionModelUsage, TokenUsage } from '@vorn/agent-client';
import { isRecord } from '@vorn/kernel';
import type { AgentSessionState } from '../../runtime/state/AgentSessionState';
import { outlineOf } from '../../runtime/state/growth';
import { isSameList } from '../../runtime/state/isSameList';
import { type ChatModelRef, findCatalogModel, type ModelCatalog } from '../../selection/modelCatalog';

/**
 * Numeric strings, negative numbers, NaN and Infinity all count as 0.
 */
const amountOf = (value: unknown): number =>
  typeof value === 'number' && Number.isFinite(value) && value > 0 ? value : 0;

/** Without `Intl`: its first format takes 10 ms, and the first chat of a window would wait for it. */
export const formatCostUsd = (cost: number): string =>
  `$${amountOf(cost)
    .toFixed(2)
    .replace(/\d(?=(?:\d{3})+\.)/g, '$&,')}`;

/** How many tokens were used: 999, 1.0K, 1.0M. */
export function formatTokensUsed(tokens: number): string {
  const count = amountOf(tokens);
  // From here on one decimal of K would round up to 1000.0K.
  if (count >= 999_950) return `${(count / 1_000_000).toFixed(1)}M`;
  return count >= 1000 ? `${(count / 1000).toFixed(1)}K` : String(count);
}

/**
 * The result has its full shape whatever comes in, so callers read `cache.read` without a check.
 */
const tokensOf = (value: unknown): TokenUsage => {
  const { input, output, reasoning, cache } = isRecord(value) ? value : {};
  const { read, write } = isRecord(cache) ? cache : {};
  return {
    input: amountOf(input),
    output: amountOf(output),
    reasoning: amountOf(reasoning),
    cache: { read: amountOf(read), write: amountOf(write) },
  };
};

/**
 * Cached tokens are added on top of `input`, which is taken not to contain them.
 */
const totalOf = ({ input, output, reasoning, cache }: TokenUsage) =>
  input + output + reasoning + cache.read + cache.write;

/**
 * Shared as the starting value of sums; `add` builds a new record each time, so this one stays at
 * zero.
 */
const NO_TOKENS = tokensOf(undefined);

const add = (one: TokenUsage, other: TokenUsage): TokenUsage => ({
  input: one.input + other.input,
  output: one.output + other.output,
  reasoning: one.reasoning + other.reasoning,
  cache: { read: one.cache.read + other.cache.read, write: one.cache.write + other.cache.write },
});

/** What the messages of a chat say themselves. */
export interface MessageFigures {
  tokens: TokenUsage;
  cost: number;
  /** What the next answer begins with. */
  context: number;
  lastTurnCost: number;
  /**
   * The last assistant message in order, empty while there is none. The usage query has it in its
   * key, so a new reply leads to a new request.
   */
  newestId: string;
}

type Messages = Pick<AgentSessionState, 'messageOrder' | 'messagesById' | 'session'>;

/**
 * One pass in message order, which matters: the last fitting reply sets the context, and each
 * prompt starts a new turn. Ids without a loaded message are skipped.
 */
export function figuresOfMessages({ messageOrder, messagesById, session }: Messages): MessageFigures {
  const revertPoint = session?.revert?.messageID;
  const figures: MessageFigures = { tokens: NO_TOKENS, cost: 0, context: 0, lastTurnCost: 0, newestId: '' };
  let turnCost = 0;
  for (const id of messageOrder) {
    const info = messagesById.get(id)?.info;
    if (info?.role === 'user') turnCost = 0;
    if (info?.role !== 'assistant') continue;
    const tokens = tokensOf(info.tokens);
    // A reply may report only a total. It is used when the single counts add up to 0: `{ input: 0,
    // total: 1200 }` gives 1200.
    const total = totalOf(tokens) || amountOf((info.tokens as { total?: unknown } | undefined)?.total);
    // A bare total says nothing about its kinds, so it goes to `input` and the sum over all kinds
    // stays right.
    figures.tokens = add(figures.tokens, totalOf(tokens) > 0 ? tokens : { ...NO_TOKENS, input: total });
    // Ids are compared as strings, so they have to sort in message order. The message at the
    // revert point counts as reverted itself. This affects the context only: tokens and cost of
    // reverted replies were spent and stay in the sums.
    const isReverted = revertPoint !== undefined && id >= revertPoint;
    // A summary takes the place of all that was sent for it.
    if (total > 0 && !isReverted) figures.context = info.summary ? tokens.output : total;
    figures.cost += amountOf(info.cost);
    turnCost += amountOf(info.cost);
    // A prompt sets `turnCost` to 0 but leaves this alone, so the previous turn's cost stays in
    // view until the new turn has one.
    if (turnCost > 0) figures.lastTurnCost = turnCost;
    figures.newestId = id;
  }
  return figures;
}

export const NO_FIGURES = figuresOfMessages({ messageOrder: [], messagesById: new Map(), session: null });

/** Until a figure changes, the reader answers the same record. It is asked with every word that streams in. */
export function createFiguresReader(): (state: AgentSessionState) => MessageFigures {
  let outline: readonly unknown[] = [];
  let known: readonly unknown[] = [];
  let figures = NO_FIGURES;
  return (state) => {
    const revertPoint = state.session?.revert?.messageID;
    // The revert point stands in both lists, as it changes the context without touching a message.
    const current = [outlineOf(state), revertPoint];
    if (isSameList(current, outline)) return figures;
    outline = current;
    // The second, finer check compares what each message says of itself. Growing text leaves
    // `info` as it is, so the old figures stand. This relies on `info` being replaced, not changed
    // in place, when its cost or tokens change.
    const sources = [revertPoint, ...state.messageOrder.map((id) => state.messagesById.get(id)?.info)];
    if (!isSameList(sources, known)) figures = figuresOfMessages(state);
    known = sources;
    return figures;
  };
}

/** The server's answer with nothing in it that is no figure; undefined when it is none. */
export function normalizeSessionModelUsage(answer: unknown): SessionModelUsage | undefined {
  // Totals are required because `buildUsageView` prefers them to the messages' sums; a missing
  // list of models only means no lines.
  if (!isRecord(answer) || !isRecord(answer.totals)) return undefined;
  const figuresOf = (value: Record<string, unknown>) => ({
    steps: amountOf(value.steps),
    cost: amountOf(value.cost),
    tokens: tokensOf(value.tokens),
  });
  const models = Array.isArray(answer.models) ? answer.models : [];
  return {
    sessionIDs: (Array.isArray(answer.sessionIDs) ? answer.sessionIDs : []).filter(
      (id): id is string => typeof id === 'string' && id !== '',
    ),
    totals: figuresOf(answer.totals),
    models: models.flatMap((model: unknown) => {
      // In `flatMap` an empty list drops the entry. Without both ids a model could have neither a
      // key nor a name.
      if (!isRecord(model)) return [];
      const { providerID, modelID } = model;
      if (typeof providerID !== 'string' || typeof modelID !== 'string') return [];
      return { providerID, modelID, ...figuresOf(model) };
    }),
  };
}

/**
 * Matches only at the end of an id, in the forms -20250514 and -2025-05-14, each with an optional
 * version such as -v1:0.
 */
const DATE = /-(?:20\d{6}|20\d\d-\d\d-\d\d)(?:-v\d+)?(?::\d+)?$/i;

/** What people call the model: without its provider, its date and its discount. */
export function modelDisplayName(model: ChatModelRef, catalog: ModelCatalog | undefined): string {
  const short = model.modelID.replace(DATE, '');
  // The full id goes first, so a catalog entry for the dated model wins over the one without a
  // date.
  const known = findCatalogModel(catalog, model) ?? findCatalogModel(catalog, { ...model, modelID: short });
  // The order counts: a "Maker: " prefix goes first, then all up to the first slash, then the
  // discount. "maker/name (50% off)" becomes "name (50% off)", then "name".
  return (known?.name ?? short)
    .replace(/^[^:]+:\s+/, '')
    .replace(/^[^/]+\//, '')
    .replace(/\s*\([^()]*%\s*off[^()]*\)$/i, '')
    .replace(/^qwen(?=\d)/i, 'Qwen ');
}

export interface UsageLine {
  key: string;
  model: string;
  inputTokens: number;
  outputTokens: number;
  cost: string;
  /** Of the session's cost, from 0 to 1. */
  share: number;
}

export interface UsageView {
  tokens: TokenUsage;
  /**
   * `total` is 0 when the catalog does not know the chosen model's window.
   */
  context: { used: number; total: number };
  sessionCost: string;
  lastTurnCost: string;
  lines: UsageLine[];
}

interface UsageSources {
  usage: SessionModelUsage | undefined;
  messages: MessageFigures;
  model: ChatModelRef | undefined;
  catalog: ModelCatalog | undefined;
}

/**
 * Without a last turn cost the whole cost is shown in its place. Shares are taken of the session's
 * cost: a line of 0.25 in 1.00 gives 0.25, and a session without cost gives 0 instead of a
 * division by zero.
 */
export function buildUsageView({ usage, messages, model, catalog }: UsageSources): UsageView {
  // Both are taken from the same source, so tokens and cost cannot come from different counts.
  const { tokens, cost } = usage?.totals ?? messages;
  return {
    tokens,
    context: { used: messages.context, total: findCatalogModel(catalog, model)?.contextWindow ?? 0 },
    sessionCost: formatCostUsd(cost),
    lastTurnCost: formatCostUsd(messages.lastTurnCost || cost),
    lines: (usage?.models ?? []).map((line) => ({
      key: `${line.providerID}/${line.modelID}`,
      model: modelDisplayName(line, catalog),
      inputTokens: line.tokens.input,
      outputTokens: line.tokens.output,
      cost: formatCostUsd(line.cost),
      share: cost > 0 ? line.cost / cost : 0,
    })),
  };
}
