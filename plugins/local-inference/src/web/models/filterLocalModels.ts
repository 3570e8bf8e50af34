/*
 * Narrows the local models by source and by a search that ignores case and surrounding spaces.
 */
import type { LocalModel } from '../../contracts';

export type ModelSourceFilter = 'all' | 'catalog' | 'imported';

export const modelSourceFilters: readonly { label: string; value: ModelSourceFilter }[] = [
  { label: 'All models', value: 'all' },
  { label: 'Catalog models', value: 'catalog' },
  { label: 'Imported models', value: 'imported' },
];

/** The models in whose name, path or publisher the search stands. */
export function filterLocalModels(
  models: readonly LocalModel[],
  search: string,
  filter: ModelSourceFilter,
): readonly LocalModel[] {
  const text = search.trim().toLocaleLowerCase();
  return models.filter(({ name, path, catalog }) => {
    // Compares two booleans: 'catalog' keeps models with a catalog record, 'imported' those
    // without one.
    if (filter !== 'all' && (filter === 'catalog') !== (catalog !== undefined)) return false;
    // A blank search is contained in every text, so it keeps all models of the source.
    return [name, path, catalog?.publisher].some((one) => one?.toLocaleLowerCase().includes(text));
  });
}
