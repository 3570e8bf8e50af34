/*
 * Turns the preview of a transaction into what the list and the filter menu show. Excluded
 * packages are dropped first, and the counts and the total are taken from what remains. Filter and
 * search then apply to the listed changes alone, so the numbers hold still while the person
 * narrows the view.
 */
import type { PackageChange, TransactionPreview } from '../../contracts';

export const CHANGE_LABELS = {
  upgraded: 'Upgraded',
  downgraded: 'Downgraded',
  added: 'Added',
  removed: 'Removed',
  rebuilt: 'Rebuilt',
} as const;

export type ChangeCategory = keyof typeof CHANGE_LABELS;
export type ChangeFilter = 'all' | ChangeCategory;
/**
 * The order of the labels above is the order of the categories in the list and in the menu.
 */
export const CHANGE_CATEGORIES = Object.keys(CHANGE_LABELS) as ChangeCategory[];

export interface DependencyChanges {
  /** What the filter and the search leave. */
  changes: { category: ChangeCategory; change: PackageChange }[];
  /** Of all changes, whatever is shown. */
  counts: Record<ChangeCategory, number>;
  total: number;
}

interface ChangesView {
  /** Packages that were asked for: only the others are news. */
  excluded: ReadonlySet<string>;
  filter?: ChangeFilter;
  search?: string;
}

/** What else would change with a transaction. */
export function buildDependencyChanges(
  preview: TransactionPreview | undefined,
  { excluded, filter = 'all', search = '' }: ChangesView,
): DependencyChanges {
  // Without a search this is empty text, which each name includes, so nothing is dropped.
  const text = search.trim().toLowerCase();
  // No preview, or one with nothing to do, yields an empty list for each category. Exclusion
  // compares names exactly, unlike the search, which ignores case.
  const changesOf = (category: ChangeCategory) =>
    preview && !preview.nothingToDo ? preview[category].filter(({ name }) => !excluded.has(name)) : [];
  const counts = Object.fromEntries(
    CHANGE_CATEGORIES.map((category) => [category, changesOf(category).length]),
  ) as DependencyChanges['counts'];
  return {
    counts,
    total: Object.values(counts).reduce((sum, count) => sum + count, 0),
    changes: CHANGE_CATEGORIES.filter((category) => filter === 'all' || filter === category).flatMap((category) =>
      changesOf(category)
        .filter(({ name }) => name.toLowerCase().includes(text))
        .map((change) => ({ category, change })),
    ),
  };
}
