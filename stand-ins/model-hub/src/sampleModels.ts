/** How a model's download misbehaves. */
export type Trouble = 'slow' | 'damaged' | 'long' | 'text';

export interface SampleModel {
  /**
   * Keys the hub's map of files and stands as one segment of its addresses, so it has to be unique
   * and hold no slash.
   */
  id: string;
  name: string;
  maker: string;
  summary: string;
  /** In tokens. */
  context: number;
  /**
   * Puts the model's Q4_K_M recipe into the recommended catalog, so that precision has to be in
   * its list.
   */
  isRecommended?: boolean;
  isVision?: boolean;
  parts?: number;
  trouble?: Trouble;
  /**
   * Each gives one recipe. The recipe's file is the first whose path contains this text, upper and
   * lower case included.
   */
  precisions: readonly string[];
}

const BOTH = ['Q4_K_M', 'Q8_0'];

type Row = readonly [name: string, maker: string, context: number, summary: string];

/** Well-known open models, by their makers. */
const KNOWN: readonly Row[] = [
  ['Qwen3-0.6B', 'Qwen', 40_960, 'Small enough for any computer.'],
  ['Qwen3-1.7B', 'Qwen', 40_960, 'Quick answers on a laptop.'],
  ['Qwen3-4B', 'Qwen', 262_144, 'A good start without a graphics card.'],
  ['Qwen3-8B', 'Qwen', 40_960, 'Thinks before it answers.'],
  ['Qwen3-14B', 'Qwen', 40_960, 'Writes and reasons in many languages.'],
  ['Qwen3-32B', 'Qwen', 40_960, 'Strong at code and mathematics.'],
  ['Qwen3-30B-A3B', 'Qwen', 262_144, 'Large, and yet quick: it uses a tenth of itself at a time.'],
  ['Qwen3-235B-A22B', 'Qwen', 262_144, 'For computers with a great deal of memory.'],
  ['Qwen2.5-Coder-7B', 'Qwen', 131_072, 'Completes and explains code.'],
  ['Llama-3.2-1B', 'Meta', 131_072, 'Short texts and summaries.'],
  ['Llama-3.2-3B', 'Meta', 131_072, 'Summaries and everyday questions.'],
  ['Llama-3.1-8B', 'Meta', 131_072, 'An all-rounder with a long memory.'],
  ['Llama-3.3-70B', 'Meta', 131_072, 'Careful answers, for large cards.'],
  ['Gemma-3-1B', 'Google', 32_768, 'Light and friendly.'],
  ['Gemma-3-4B', 'Google', 131_072, 'Understands pictures as well.'],
  ['Gemma-3-12B', 'Google', 131_072, 'Understands pictures, and explains them.'],
  ['Gemma-3-27B', 'Google', 131_072, 'Pictures and long documents.'],
  ['Mistral-7B', 'Mistral AI', 32_768, 'A classic that runs nearly everywhere.'],
  ['Mistral-Small-24B', 'Mistral AI', 32_768, 'Quick for its size.'],
  ['Phi-4-mini-3.8B', 'Microsoft', 131_072, 'Reasons well for its size.'],
  ['Phi-4-14B', 'Microsoft', 16_384, 'Good at science questions.'],
  ['DeepSeek-R1-Distill-7B', 'DeepSeek', 131_072, 'Shows how it thinks.'],
  ['Nemotron-Nano-9B', 'NVIDIA', 131_072, 'Made for agents.'],
  ['SmolLM3-3B', 'Hugging Face', 65_536, 'Open down to its training data.'],
  ['Granite-3.3-8B', 'IBM', 131_072, 'For work with documents.'],
];

/**
 * Compared with the names in KNOWN exactly; a name that has no row there is passed over silently.
 */
const RECOMMENDED = ['Qwen3-8B', 'Gemma-3-12B', 'Nemotron-Nano-9B'];

/**
 * Lowercases first, because the pattern would turn capitals into hyphens. A run of other
 * characters becomes one hyphen and dots stay: "Qwen2.5-Coder-7B" gives "qwen2.5-coder-7b".
 */
const idOf = (name: string) => name.toLowerCase().replace(/[^a-z0-9.]+/g, '-');

/**
 * The summary decides about vision: "icture" matches both "pictures" and "Pictures", so rewording
 * a summary can change the modalities in the catalog.
 */
const known = KNOWN.map(([name, maker, context, summary]): SampleModel => ({
  id: idOf(name),
  name,
  maker,
  summary,
  context,
  isRecommended: RECOMMENDED.includes(name),
  isVision: summary.includes('icture'),
  precisions: BOTH,
}));

/**
 * `more` is spread last and so overrides the defaults. The kind goes into the id without idOf, so
 * it should be a plain word: "Parts" gives "sample-parts-1b".
 */
const forTrying = (kind: string, summary: string, more: Partial<SampleModel>): SampleModel => ({
  id: `sample-${kind.toLowerCase()}-1b`,
  name: `Sample-${kind}-1B`,
  maker: 'Vorn',
  summary,
  context: 4096,
  precisions: ['Q4_K_M'],
  ...more,
});

/**
 * The catalog keeps this order. The 25 known models have two precisions and the five samples one,
 * which makes 55 recipes.
 */
export const sampleModels: readonly SampleModel[] = [
  ...known,
  forTrying('Parts', 'In three files.', { parts: 3 }),
  forTrying('Slow', 'Takes 15 seconds to download.', { trouble: 'slow' }),
  forTrying('Damaged', 'Is not what its digest says.', { trouble: 'damaged' }),
  forTrying('Long', 'Is a byte too long.', { trouble: 'long' }),
  forTrying('Text', 'Is a text and no model.', { trouble: 'text' }),
];
