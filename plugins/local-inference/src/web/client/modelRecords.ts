import type { DownloadRequest, LocalModel, ModelDownload } from '../../contracts';

/** The model's own name: a catalog adds in parentheses in which form it comes. */
export function localModelDisplayName({ name, catalog }: Pick<LocalModel, 'name' | 'catalog'>): string {
  return (catalog && /^(.*\S)\s*\([^()]*\)$/.exec(name)?.[1]) || name;
}

export const modelCatalogSource = ({ catalog }: LocalModel, defaultSource?: string): string | undefined =>
  catalog?.source ?? defaultSource;

/** Tells downloads apart. The first catalog may be named or left out. */
export const catalogArtifactKey = (
  { source, modelId, quantizationId }: DownloadRequest,
  defaultSource?: string,
): string => [source === defaultSource ? '' : (source ?? ''), modelId, quantizationId].join('\0');

/** The list with this record in place of what was known of the same download. */
export function mergeDownload(
  list: readonly ModelDownload[] | undefined,
  download: ModelDownload,
  defaultSource?: string,
): ModelDownload[] {
  const key = catalogArtifactKey(download, defaultSource);
  return [...(list ?? []).filter((known) => catalogArtifactKey(known, defaultSource) !== key), download];
}
