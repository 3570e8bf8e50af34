import type { UseQueryResult } from '@tanstack/react-query';
import type { CatalogDescriptor, CatalogList, CatalogModel } from '../../../contracts';
import type { ModelInstallRequest } from './useModelInstallRequest';

/**
 * What a link asks for, and what is wrong with it. The first catalog that lists the model is meant; the default one is
 * shown until that is known, and where none lists it.
 */
export function findRequested(
  { id: key, model: modelId, file }: ModelInstallRequest,
  catalogs: readonly CatalogDescriptor[],
  lists: readonly Pick<UseQueryResult<CatalogList>, 'data' | 'isPending' | 'isLoading'>[],
): {
  isWaiting?: boolean;
  source?: string;
  selection?: { model: CatalogModel; quantizationId: string | undefined; key: number };
  problem?: string;
} {
  const find = (list: CatalogList | undefined) => list?.models.find(({ id }) => id === modelId);
  // Only the catalog that is shown finds out who is signed in: no other is waited for meanwhile.
  const isAwaited = ({ isPending, isLoading }: (typeof lists)[number], index: number) =>
    index === 0 ? isPending : isLoading;
  const index = lists.findIndex((list, place) => isAwaited(list, place) || find(list.data));
  const model = find(lists[index]?.data);
  if (!model) {
    if (index >= 0) return { isWaiting: true };
    // A list that could not be read says so itself.
    return lists[0]?.data ? { problem: 'This model was not found in the catalog.' } : {};
  }
  const quantization = model.quantizations.find(({ id }) => id === file);
  return {
    source: catalogs[index]!.source,
    selection: { model, quantizationId: quantization?.id, key },
    ...(file !== undefined &&
      !quantization && { problem: 'The selected model file is not available for local download.' }),
  };
}
