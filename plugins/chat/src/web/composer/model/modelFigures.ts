/*
 * Turns the numbers in a model's details into short text and chooses which of them to show. The
 * price and token formatters feed the list of facts, which leaves out what is unknown instead of
 * showing a blank. The headline figure and the risk colour stand on their own. Only the token
 * formatter keeps something between calls, its `Intl` formats.
 */
import type { GatewayModelDetail } from '@vorn/plugin-core/contracts';
import type { CatalogModel } from '../../selection/modelCatalog';
import { isFreeModel } from './modelList';

/**
 * Three decimals for a price above zero but under a cent, since 0.004 would read `$0.00` with two.
 * Zero itself stays `$0.00`.
 */
export const formatModelPrice = (dollars: number): string =>
  `$${dollars.toFixed(dollars > 0 && dollars < 0.01 ? 3 : 2)}`;

/**
 * Keyed by the number of decimals, so it holds two formats at most.
 */
const formats = new Map<number, Intl.NumberFormat>();

/** The size of a context: 200K, 1.05M. */
export function formatContextWindow(tokens: number): string {
  // With no decimals 1,048,576 would read `1M` instead of `1.05M`, while 200,000 needs none for
  // `200K`.
  const maximumFractionDigits = tokens >= 1_000_000 ? 2 : 0;
  // To make one takes as long as to draw a page, so none is made before it is needed.
  const format =
    formats.get(maximumFractionDigits) ??
    new Intl.NumberFormat('en-US', { notation: 'compact', maximumFractionDigits });
  formats.set(maximumFractionDigits, format);
  return format.format(tokens);
}

/** The one figure that tells most about how good a model is. */
export function headlineMetric(details: GatewayModelDetail): { label: string; value: string } | undefined {
  const { vornBenchScore, codingIndex, codeModeRank } = details;
  // The first figure that is known wins, in this order. The tests are against undefined, so a
  // score of 0 still counts. The score is a fraction: 0.4567 gives `45.7%`.
  if (vornBenchScore !== undefined)
    return { label: 'Vorn Bench completion', value: `${(vornBenchScore * 100).toFixed(1)}%` };
  if (codingIndex !== undefined) return { label: 'Coding index', value: codingIndex.toFixed(1) };
  return codeModeRank === undefined ? undefined : { label: 'Code mode rank', value: `#${codeModeRank}` };
}

export function modelFacts(model: CatalogModel): [label: string, value: string][] {
  const { details } = model;
  if (!details) return [];
  const price = (dollars: number) => `${formatModelPrice(dollars)}/1M`;
  const tokens = (count: number) => `${formatContextWindow(count)} tokens`;
  const training = details.mayTrainOnYourPrompts;
  // Undefined marks a fact that is not known. For billing, `hasByok` goes before free, so a model
  // that is both reads `BYOK`.
  const facts: [string, string | undefined][] = [
    ['Input', details.inputPricePerMillion === undefined ? undefined : price(details.inputPricePerMillion)],
    ['Output', details.outputPricePerMillion === undefined ? undefined : price(details.outputPricePerMillion)],
    [
      'Avg. attempt',
      details.averageAttemptCostUsd === undefined ? undefined : formatModelPrice(details.averageAttemptCostUsd),
    ],
    ['Context', details.contextWindow === undefined ? undefined : tokens(details.contextWindow)],
    ['Max output', details.maxOutputTokens === undefined ? undefined : tokens(details.maxOutputTokens)],
    ['Billing', model.hasByok ? 'BYOK' : isFreeModel({ details }) ? 'Free' : undefined],
    ['Prompt training', training === undefined ? undefined : training ? 'May' : 'No'],
  ];
  // Drops the unknown facts and narrows the values to strings in one pass; the order above is
  // kept.
  return facts.flatMap(([label, value]) => (value === undefined ? [] : [[label, value]]));
}

/** Lower is safer: each third of the scale has its colour. */
export function riskColor(score: number): string {
  // A score on a bound belongs to the band above it. 33.3 is still `bg-success`, 33.4 is
  // `bg-warning` and 66.7 is `bg-destructive`.
  if (score < 100 / 3) return 'bg-success';
  return score < 200 / 3 ? 'bg-warning' : 'bg-destructive';
}
