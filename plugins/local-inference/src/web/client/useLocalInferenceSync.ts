/*
 * Writes state pushed by the domain objects into the query cache, under the keys that the queries
 * use. Models and status each replace their cached answer, while downloads are merged record by
 * record through a memory of the last list.
 */
import { useQueryClient } from '@tanstack/react-query';
import { useDomainState } from '@vorn/kernel/react';
import { useEffect, useRef } from 'react';
import { localModelsObject, type ModelDownload, modelServerObject } from '../../contracts';
import { localInferenceQueryKey } from './localInferenceQueries';
import { mergeDownload } from './modelRecords';

/** Keeps the answers that views hold in step with the main process. */
export function useLocalInferenceSync(): void {
  const queries = useQueryClient();
  const models = useDomainState(localModelsObject, (state) => state.models);
  const status = useDomainState(modelServerObject, (state) => state.status);
  const downloads = useDomainState(modelServerObject, (state) => state.downloads);
  const defaultSource = useDomainState(modelServerObject, (state) => state.catalogs[0]?.source);
  // Records are compared by identity, so an updated download counts as news when it arrives as a
  // new object.
  const known = useRef<readonly ModelDownload[]>([]);

  useEffect(() => {
    if (models) queries.setQueryData(localInferenceQueryKey('listModels'), models);
  }, [queries, models]);

  useEffect(() => {
    if (status) queries.setQueryData(localInferenceQueryKey('status'), status);
  }, [queries, status]);

  useEffect(() => {
    const news = (downloads ?? []).filter((download) => !known.current.includes(download));
    // Stored before the early return, so that a record counts as news once, even when
    // defaultSource alone reruns the effect.
    known.current = downloads ?? [];
    if (news.length === 0) return;
    queries.setQueryData<ModelDownload[]>(localInferenceQueryKey('listDownloads'), (list) =>
      news.reduce<ModelDownload[]>((merged, download) => mergeDownload(merged, download, defaultSource), list ?? []),
    );
    // Progress alone asks nothing anew.
    if (!news.some((download) => download.status === 'completed')) return;
    for (const method of ['listModels', 'status'] as const) {
      void queries.invalidateQueries({ queryKey: localInferenceQueryKey(method) });
    }
  }, [queries, downloads, defaultSource]);
}
