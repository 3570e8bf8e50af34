/*
 * Picks up to three chat models and up to three small models for given hardware. Each candidate
 * gets a fit estimate, those without one or with a slow one are dropped, and the rest are ordered
 * by a score made of preference, size, age, fit and speed. The chat list is chosen first, because
 * its models lose points in the small list.
 */
import type { CatalogModel, HardwareProfile } from '../../../contracts';
import { estimateModelFit, type ModelFitEstimate } from '../../../shared/modelFit';
import { publishedTime } from './sortCatalogModels';

export interface Recommendation {
  model: CatalogModel;
  compatibility: ModelFitEstimate;
}

/** Parts of names of models that have proved good, the best first. */
export const recommendationPreferences = {
  text: [
    'qwen3.6-35b-a3b',
    'qwen3.8-27b',
    'minimax-m3',
    'kimi-k3',
    'agents-a1',
    'longcat-2.0',
    'gemma4-26b-a4b-it',
    'gpt-oss-20b',
    'gemma4-31b-it',
    'mistral-small-4-119b',
    'hy3',
    'glm-4.5-air',
    'qwen3-32b',
    'devstral-small-2-24b',
    'glm-5.3',
    'glm-5.2',
    'qwen3-coder-480b',
    'deepseek-r1-14b',
    'phi-4-14b',
    'qwen3-14b',
    'qwen3-8b',
    'qwen3.5-9b',
    'qwen2.5-coder-7b',
    'deepseek-r1-32b',
  ],
  small: [
    'ministral-3-3b',
    'qwen3.5-4b',
    'gemma3-4b',
    'qwen3.5-2b',
    'smollm3-3b',
    'phi-4-mini-reasoning',
    'qwen3-1.7b',
    'llama3.2-3b',
    'gemma3-1b',
    'qwen3.5-0.8b',
    'qwen3-0.6b',
    'llama3.2-1b',
  ],
} as const;
type PreferenceList = keyof typeof recommendationPreferences;

const SMALL_PARAMETERS = 4e9;
const SHOWN = 3;

/**
 * Tags are lowered before they are compared, so the entries of both lists must be in lower case.
 */
const SPECIAL_TAGS = ['embedding', 'base-model', 'guardrail'];
const CHAT_TAGS = ['chat', 'code', 'code-generation', 'reasoning', 'instruction-following', 'text-generation'];
const hasTag = ({ tags }: CatalogModel, wanted: readonly string[]) =>
  tags.some((tag) => wanted.includes(tag.toLowerCase()));

/** A model that people can use as it is. */
export const isGeneralModel = (model: CatalogModel): boolean =>
  !model.capabilities.embedding &&
  model.modelType.toLowerCase() !== 'sentence similarity' &&
  !hasTag(model, SPECIAL_TAGS) &&
  !/(^|[\s._-])(base|guard)($|[\s._-])/i.test(model.name);

/**
 * The general check comes first, so an embedding model is refused even if it also claims chat.
 */
export const isChatModel = (model: CatalogModel): boolean =>
  isGeneralModel(model) &&
  (model.capabilities.chat || model.modelType.toLowerCase() === 'text generation' || hasTag(model, CHAT_TAGS));

/**
 * Makes spellings comparable: Qwen3-8B and qwen3 8b both become qwen38b.
 */
const reduced = (name: string) => name.toLowerCase().replace(/[^a-z0-9]/g, '');

function preferenceScore({ name }: CatalogModel, list: PreferenceList): number {
  const text = reduced(name);
  // The first part found decides, so the order within the list is the ranking.
  const position = recommendationPreferences[list].findIndex((part) => text.includes(reduced(part)));
  // Three points less for each place, but at least 6: the first gets 30, the eighth 9, the ninth
  // and all later ones 6. An unlisted model gets 0.
  return position < 0 ? 0 : Math.max(6, 30 - 3 * position);
}

function recencyScore(model: CatalogModel, now: number): number {
  const time = publishedTime(model);
  if (time === null) return 0;
  const [then, today] = [new Date(time), new Date(now)];
  // Whole calendar months in local time; the days do not count, so the last of May is one month
  // before the first of June.
  const months = (today.getFullYear() - then.getFullYear()) * 12 + today.getMonth() - then.getMonth();
  // 15 points for this month, 10.2 after a year, none from the 38th month on.
  return Math.max(0, 15 - 0.4 * months);
}

/**
 * The first bound reached wins, so the bounds must fall: 20 tokens per second give 0.9.
 */
const SPEED_FACTORS: readonly [from: number, factor: number][] = [
  [30, 1],
  [15, 0.9],
  [8, 0.78],
  [4, 0.6],
];

export function recommendationScore(
  { model, compatibility }: Recommendation,
  now: number,
  list: PreferenceList,
  timesShown: ReadonlyMap<string, number>,
): number {
  // Size grows by its logarithm: 7 billion parameters give 9.6 points, and the cap of 20 is
  // reached near 75 billion.
  const size = Math.min(20, 3.2 * Math.log2(model.numParameters / 1e9 + 1));
  const merit = preferenceScore(model, list) + size + recencyScore(model, now);
  const fit = compatibility.status === 'can-run' ? 1 : 0.6;
  // An unknown speed counts as 0 and gets the lowest factor, 0.45.
  const speed = compatibility.estimatedTokensPerSecondCenter ?? 0;
  const speedFactor = SPEED_FACTORS.find(([from]) => speed >= from)?.[1] ?? 0.45;
  // With a merit of 40, a tight fit and 20 tokens per second, 40 × 0.6 × 0.9 is 21.6; a fit score
  // of 80 adds 12, and one earlier showing takes 10, which leaves 23.6.
  return merit * fit * speedFactor + 0.15 * compatibility.score - 10 * (timesShown.get(model.id) ?? 0);
}

/** Models of the whole catalog that run well on this computer, the best first. */
export function recommendModels(
  models: readonly CatalogModel[],
  hardware: HardwareProfile,
  now = Date.now(),
): { coding: Recommendation[]; small: Recommendation[] } {
  const choose = (
    isWanted: (model: CatalogModel) => boolean,
    list: PreferenceList,
    shown = new Map<string, number>(),
  ) =>
    models
      .filter(isWanted)
      .flatMap((model) => {
        const compatibility = estimateModelFit(model, hardware);
        return compatibility && compatibility.status !== 'can-run-slow' ? [{ model, compatibility }] : [];
      })
      .map((recommendation) => ({ recommendation, score: recommendationScore(recommendation, now, list, shown) }))
      .toSorted((one, other) => other.score - one.score)
      .slice(0, SHOWN)
      .map(({ recommendation }) => recommendation);

  const coding = choose(isChatModel, 'text');
  // Shown models are marked down by 10 points, not barred, so a short catalog can show one in both
  // lists.
  const shown = new Map(coding.map(({ model }) => [model.id, 1]));
  const isSmall = (model: CatalogModel) => isGeneralModel(model) && model.numParameters <= SMALL_PARAMETERS;
  return { coding, small: choose(isSmall, 'small', shown) };
}
