/*
 * Builds the list of sample models from a small table, without any randomness, so that each start
 * gives the same ones. Every family is crossed with every version, and the three automatic models
 * go first. The positions in both tables decide the context size, abilities and flags, so moving
 * or inserting a row changes them for the rows after it.
 */
import type { ProviderModel } from '@vorn/agent-client';

/** Publisher, family, and the dollars for a million tokens of its answers. */
const FAMILIES: [publisher: string, family: string, price: number][] = [
  ['anthropic', 'Claude Sonnet', 15],
  ['anthropic', 'Claude Opus', 75],
  ['anthropic', 'Claude Haiku', 5],
  ['openai', 'GPT', 10],
  ['openai', 'GPT mini', 2],
  ['openai', 'GPT nano', 0.4],
  ['google', 'Gemini Pro', 10],
  ['google', 'Gemini Flash', 2.5],
  ['google', 'Gemma', 0.2],
  ['mistral', 'Mistral Large', 6],
  ['mistral', 'Mistral Small', 0.6],
  ['mistral', 'Codestral', 0.9],
  ['qwen', 'Qwen Max', 6.4],
  ['qwen', 'Qwen Plus', 1.2],
  ['qwen', 'Qwen Coder', 1],
  ['deepseek', 'DeepSeek Chat', 0.9],
  ['deepseek', 'DeepSeek Reasoner', 2.2],
  ['xai', 'Grok', 15],
  ['xai', 'Grok Fast', 0.5],
  ['moonshotai', 'Kimi', 2.5],
  ['z-ai', 'GLM', 2.2],
  ['z-ai', 'GLM Air', 1.1],
  ['minimax', 'MiniMax', 1.2],
  ['cohere', 'Command', 10],
  ['nvidia', 'Nemotron', 1],
  ['meta-llama', 'Llama', 0.8],
  ['meta-llama', 'Llama Small', 0.1],
  ['perplexity', 'Sonar', 15],
  ['amazon', 'Nova', 3.2],
  ['ai21', 'Jamba', 8],
];
/**
 * The empty version stands for the family's bare name, which also gives the ID that the tests use,
 * `anthropic/claude-sonnet`. It has to stay first, since position 0 is the one that can be
 * recommended.
 */
const VERSIONS = ['', '5', '4.5', '4', '3.7', '3.5', '3', '2.5', '2', '1'];
const CONTEXTS = [200_000, 1_050_000, 128_000, 262_144];

/**
 * The price is for output, as with the families, and input costs a fifth of it: 25 gives 5.
 */
const AUTO_MODELS: ProviderModel[] = (
  [
    ['vorn-auto/balanced', 'Auto Balanced', 5],
    ['vorn-auto/frontier', 'Auto Frontier', 25],
    ['auto-small', 'Auto Small', 0.5],
  ] as const
).map(([id, name, price], index) => ({
  id,
  name,
  limit: { context: 200_000, output: 64_000 },
  capabilities: { attachment: true, reasoning: true },
  reasoning_options: [{ type: 'effort', values: ['low', 'medium', 'high'] }],
  recommendedIndex: index + 1,
  options: { description: 'Chooses a model for each prompt.' },
  cost: { input: price / 5, output: price },
}));

/** Some 300 models, as the gateway offers them to whoever is signed in. Each of them is played by the scripted one. */
export const sampleModels: ProviderModel[] = [
  ...AUTO_MODELS,
  ...FAMILIES.flatMap(([publisher, family, price], line) =>
    VERSIONS.map((version, age): ProviderModel => {
      // `Claude Opus` with `4.5` gets the ID `anthropic/claude-opus-4.5`.
      const name = version ? `${family} ${version}` : family;
      // A running number over all families, used to spread the traits below. Family 1 at version
      // position 2 has number 12, and 12 % 4 picks the first context size.
      const number = line * VERSIONS.length + age;
      // Only the first four versions can reason, and none in every fourth family, of which GPT is
      // the first.
      const hasEfforts = age < 4 && line % 4 !== 3;
      return {
        id: `${publisher}/${name.toLowerCase().replaceAll(' ', '-')}`,
        name,
        limit: { context: CONTEXTS[number % CONTEXTS.length]!, output: 64_000 },
        capabilities: { attachment: line % 3 !== 2, reasoning: hasEfforts },
        ...(hasEfforts && { reasoning_options: [{ type: 'effort', values: ['low', 'medium', 'high'] }] }),
        ...(age === 0 && line % 3 === 0 && { recommendedIndex: line / 3 }),
        ...(number % 13 === 5 && { isFree: true }),
        ...(number % 11 === 4 && { hasUserByokAvailable: true }),
        options: { description: `${family} of ${publisher}, for work in large repositories.` },
        cost: { input: price / 5, output: price },
      };
    }),
  ),
];
