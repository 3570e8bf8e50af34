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
  {
    id: 'sample/large',
    description: 'A model with everything that can be said about one.',
    pricing: { prompt: '0.000003', completion: '0.000015' },
    terminalBench: { overallScore: 0.62, avgAttemptCostUsd: 0.41 },
    enkrypt: { risk_score: 18 },
    context_length: 1_000_000,
    top_provider: { max_completion_tokens: 64_000 },
    isFree: false,
    mayTrainOnYourPrompts: false,
    hasUserByokAvailable: true,
  },
];

export const modelStatistics = [
  { openrouterId: 'sample/large', slug: 'sample-large', codingIndex: 71.5, chartData: { modeRankings: { code: 2 } } },
];
