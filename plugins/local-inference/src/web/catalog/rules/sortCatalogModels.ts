/*
 * Pairs each model with its fit estimate and orders the pairs by a chosen key. Each key stands for
 * a chain of comparisons, and a later one counts just where the earlier ones tie. All chains but
 * the one for newest start with the fit, so a large model that cannot run does not lead the list
 * of the largest.
 */
import type { CatalogModel, HardwareProfile } from '../../../contracts';
import { estimateModelFit, type ModelFitEstimate } from '../../../shared/modelFit';

export interface CatalogRow {
  model: CatalogModel;
  /** How the model runs here; null where it cannot, or where nothing is known of the computer. */
  compatibility: ModelFitEstimate | null;
}

export type CatalogSortKey = 'newest' | 'best-fit' | 'fastest' | 'parameters-desc' | 'parameters-asc';

export const catalogSortOptions: readonly { label: string; value: CatalogSortKey }[] = [
  { label: 'Newest', value: 'newest' },
  { label: 'Estimated performance', value: 'best-fit' },
  { label: 'Fastest', value: 'fastest' },
  { label: 'Largest', value: 'parameters-desc' },
  { label: 'Smallest', value: 'parameters-asc' },
];

/** What runs well comes first, what cannot run last. */
export function fitRank(compatibility: ModelFitEstimate | null): number {
  // A missing estimate ranks behind each status, whether the model has no fit or the hardware is
  // unknown.
  if (!compatibility) return 3;
  return { 'can-run': 0, tight: 1, 'can-run-slow': 2, 'cannot-run': 2 }[compatibility.status];
}

/** In milliseconds since the epoch; null where the catalog tells no date. */
export function publishedTime({ publishedAt }: CatalogModel): number | null {
  // A missing, empty or unreadable date ends up as NaN and so as null.
  const time = publishedAt ? Date.parse(publishedAt) : Number.NaN;
  return Number.isNaN(time) ? null : time;
}

type Comparison = (one: CatalogRow, other: CatalogRow) => number;

/**
 * A negative result puts the first row ahead, so lower ranks lead; score and speed are subtracted
 * the other way round to put high values first.
 */
const byFit: Comparison = (one, other) => fitRank(one.compatibility) - fitRank(other.compatibility);
const bySize: Comparison = (one, other) => one.model.numParameters - other.model.numParameters;
const byScore: Comparison = (one, other) => (other.compatibility?.score ?? 0) - (one.compatibility?.score ?? 0);
const bySpeed: Comparison = (one, other) =>
  (other.compatibility?.estimatedTokensPerSecondCenter ?? 0) - (one.compatibility?.estimatedTokensPerSecondCenter ?? 0);
const byDate: Comparison = (one, other) => {
  // Undated models count as oldest. Two of them are compared for equality, since -Infinity minus
  // -Infinity is NaN and would break the order.
  const [time, otherTime] = [publishedTime(one.model) ?? -Infinity, publishedTime(other.model) ?? -Infinity];
  return time === otherTime ? 0 : otherTime > time ? 1 : -1;
};

/** What is compared, one after the other. */
const COMPARISONS: Record<CatalogSortKey, readonly Comparison[]> = {
  newest: [byDate],
  'best-fit': [byFit, byScore, bySize],
  fastest: [byFit, bySpeed],
  'parameters-desc': [byFit, (one, other) => bySize(other, one)],
  'parameters-asc': [byFit, bySize],
};

export function sortCatalogModels(
  models: readonly CatalogModel[],
  hardware: HardwareProfile | null | undefined,
  sortKey: CatalogSortKey = 'newest',
): CatalogRow[] {
  // The compare function is bound to its collator, so it can be taken out and called alone.
  const { compare } = new Intl.Collator();
  const comparisons = [
    ...COMPARISONS[sortKey],
    (one: CatalogRow, other: CatalogRow) => compare(one.model.name, other.model.name),
  ];
  // The estimate is made once per model, before the sort, and the given array keeps its order.
  return models
    .map((model) => ({ model, compatibility: hardware ? estimateModelFit(model, hardware) : null }))
    .toSorted((one, other) => {
      for (const comparison of comparisons) {
        const difference = comparison(one, other);
        if (difference !== 0) return difference;
      }
      // Full ties stay in the catalog's order, because the sort is stable.
      return 0;
    });
}
