/*
 * Derives two lists from the same sample models: what a gateway tells about each, and statistics
 * to go with them. A model's place in the samples decides which optional fields it has, so
 * reordering the samples changes which gaps the readers of these lists meet.
 */
import { sampleModels } from '../../agent/src/models/sampleModels';

/**
 * From a price per million tokens: 3 becomes '0.000003000000', and a missing price counts as 0.
 * Fixed digits avoid the form '1e-7', which small numbers would otherwise take.
 */
const perToken = (price = 0) => (price / 1_000_000).toFixed(12);

/** What the gateway publishes about its models. Prices are texts, for a single token. */
export const gatewayModels = [
  {
    id: 'vorn-auto/free',
    description: 'The built-in model: it needs no account and no network, and does what the prompt spells out.',
    pricing: { prompt: '0', completion: '0' },
    context_length: 200_000,
    top_provider: { max_completion_tokens: 32_000 },
    isFree: true,
    mayTrainOnYourPrompts: false,
    hasUserByokAvailable: false,
  },
  // Every fifth model has nothing but a name, as new ones do.
  ...sampleModels.flatMap(({ id, options, cost, limit, isFree = false, hasUserByokAvailable = false }, index) =>
    index % 5 === 4
      ? []
      : {
          id,
          description: options?.description,
          pricing: { prompt: perToken(cost?.input), completion: perToken(cost?.output) },
          ...(index % 3 === 0 && {
            terminalBench: { overallScore: 0.714 - index / 1000, avgAttemptCostUsd: index % 2 ? 0.004 : 0.21 },
          }),
          ...(index % 7 !== 1 && { enkrypt: { risk_score: [18.2, 33.3, 33.4, 66.7][index % 4] } }),
          context_length: limit.context,
          top_provider: { max_completion_tokens: limit.output },
          isFree,
          mayTrainOnYourPrompts: isFree,
          hasUserByokAvailable,
        },
  ),
];

/**
 * Covers the models that `gatewayModels` leaves out, too: the one at index 4 is missing there, but
 * has a coding index of 71.1 and rank 5 here.
 */
export const modelStatistics = sampleModels.map(({ id }, index) => ({
  openrouterId: id,
  slug: id.replace('/', '-'),
  ...(index % 2 === 0 && { codingIndex: 71.5 - index / 10 }),
  chartData: { modeRankings: { code: index + 1 } },
}));
