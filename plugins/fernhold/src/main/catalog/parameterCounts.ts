const FACTORS: Readonly<Record<string, number>> = { k: 1e3, m: 1e6, b: 1e9, t: 1e12 };
const COUNT = String.raw`(\d+(?:\.\d+)?)\s*([kmbt])`;
const alone = (pattern: string, flags = 'iu') =>
  new RegExp(String.raw`(?<![\p{L}\p{N}])${pattern}(?![\p{L}\p{N}])`, flags);
const COUNTS = alone(COUNT, 'giu');
const ACTIVE_COUNT = alone(`a${COUNT}`);
const EXPERT_COUNT = alone(String.raw`\d+(?:\.\d+)?\s*e`);

/** Small models that are known by the memory they need. */
const NAMED_COUNTS: readonly (readonly [RegExp, number])[] = [
  [/gemma[\s._-]*(?:3n|4)[\s._-]*e2b/i, 5e9],
  [/gemma[\s._-]*(?:3n|4)[\s._-]*e4b/i, 8e9],
];

const valueOf = ([, digits = '', unit = '']: readonly string[]) =>
  Math.round(Number(digits) * FACTORS[unit.toLowerCase()]!);

/** The count of all parameters that a model's name tells. */
export function parameterCountFromName(name: string): number | undefined {
  const named = NAMED_COUNTS.find(([pattern]) => pattern.test(name));
  if (named) return named[1];
  // With a number of experts the count beside it is that of one expert or of the active ones.
  if (EXPERT_COUNT.test(name)) return undefined;
  return Array.from(name.matchAll(COUNTS), valueOf).find((count) => count !== 0);
}

interface DescribedModel {
  name: string;
  description: string;
  modelType: string;
  tags: readonly string[];
}

const EXPERTS = /moe|mixture[\s-]+of[\s-]+experts?/i;
const ACTIVE = new RegExp(String.raw`${COUNT}\s+activ(?:e|ated)(?!\p{L})`, 'iu');
const USUAL_ACTIVE_SHARE = 0.12;

/** How many parameters take part in each token: as the model says, else as is usual. */
export function estimateActiveParameters(
  { name, description, modelType, tags }: DescribedModel,
  total: number,
): { count: number; estimated: boolean } {
  if (total <= 0) return { count: 0, estimated: false };
  const inName = ACTIVE_COUNT.exec(name);
  const isMixture = inName !== null || EXPERTS.test([name, modelType, ...tags].join(' '));
  const told = (isMixture && ACTIVE.exec(description)) || inName;
  const count = told ? valueOf(told) : undefined;
  if (count !== undefined && count <= total) return { count, estimated: false };
  return isMixture
    ? { count: Math.max(1, Math.round(total * USUAL_ACTIVE_SHARE)), estimated: true }
    : { count: total, estimated: false };
}
