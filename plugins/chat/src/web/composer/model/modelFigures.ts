import type { GatewayModelDetail } from '@vorn/plugin-core/contracts';
import type { CatalogModel } from '../../selection/modelCatalog';
import { isFreeModel } from './modelList';

export const formatModelPrice = (dollars: number): string =>
  `$${dollars.toFixed(dollars > 0 && dollars < 0.01 ? 3 : 2)}`;

const compact = (maximumFractionDigits: number) =>
  new Intl.NumberFormat('en-US', { notation: 'compact', maximumFractionDigits });
const [wholeNumber, withFraction] = [compact(0), compact(2)];

/** The size of a context: 200K, 1.05M. */
export const formatContextWindow = (tokens: number): string =>
  (tokens >= 1_000_000 ? withFraction : wholeNumber).format(tokens);

/** The one figure that tells most about how good a model is. */
export function headlineMetric(details: GatewayModelDetail): { label: string; value: string } | undefined {
  const { vornBenchScore, codingIndex, codeModeRank } = details;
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
  return facts.flatMap(([label, value]) => (value === undefined ? [] : [[label, value]]));
}

/** Lower is safer: each third of the scale has its colour. */
export function riskColor(score: number): string {
  if (score < 100 / 3) return 'bg-success';
  return score < 200 / 3 ? 'bg-warning' : 'bg-destructive';
}
