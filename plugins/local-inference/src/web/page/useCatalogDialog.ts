import { useQueries, useQuery, useQueryClient } from '@tanstack/react-query';
import { toast } from '@vorn/ui';
import { useEffect, useMemo, useState } from 'react';
import {
  type CatalogModel,
  type DownloadRequest,
  type LocalModel,
  MODEL_CATALOG_FLAG,
  type ModelDownload,
} from '../../contracts';
import { catalogQueryOptions, pickCatalog, useCatalogs } from '../catalog/browser/catalogAccess';
import { useModelInstallRequest } from '../catalog/link/useModelInstallRequest';
import { localInferenceQuery, localInferenceQueryKey } from '../client/localInferenceQueries';
import { catalogArtifactKey, mergeDownload, modelCatalogSource } from '../client/modelRecords';
import { useLocalInferenceClient } from '../client/useLocalInferenceClient';
import { useFlagEnabled } from '../client/windowHooks';

export interface CatalogSelection {
  model: CatalogModel;
  quantizationId?: string | undefined;
  /** The request of a link, which begins anew with the same model. */
  key?: number;
}

/** The catalogs as the page needs them: a dialog to browse one, and what they know of the models that are there. */
export function useCatalogDialog(models: readonly LocalModel[]) {
  const client = useLocalInferenceClient();
  const queries = useQueryClient();
  const hasCatalogs = useFlagEnabled(MODEL_CATALOG_FLAG);
  const all = useCatalogs();
  const catalogs = useMemo(() => (hasCatalogs ? all : []), [hasCatalogs, all]);
  const defaultSource = all[0]?.source;
  const { request, clear } = useModelInstallRequest();

  const [isOpen, setOpen] = useState(false);
  const [chosenSource, setChosenSource] = useState<string>();
  const [selection, setSelection] = useState<CatalogSelection>();
  const active = pickCatalog(catalogs, chosenSource);

  const usedSources = new Set(
    models.flatMap((model) => (model.catalog ? modelCatalogSource(model, defaultSource) : [])),
  );
  const isNeeded = ({ source }: { source: string }) => usedSources.has(source) || (isOpen && source === active?.source);
  const lists = useQueries({
    queries: catalogs.map((catalog) => {
      const options = catalogQueryOptions(client, catalog);
      return { ...options, enabled: options.enabled === true && isNeeded(catalog) };
    }),
  });
  const listOf = (source: string | undefined) => lists[catalogs.findIndex((catalog) => catalog.source === source)];
  const activeList = listOf(active?.source);

  const hardware = useQuery({
    ...localInferenceQuery(client, 'hardwareProfile'),
    enabled: isOpen,
    retry: false,
    staleTime: Infinity,
  });
  const downloads = useQuery(localInferenceQuery(client, 'listDownloads'));

  // A link opens the first catalog, and waits there for its list.
  const requestId = request?.id;
  useEffect(() => {
    if (requestId === undefined) return;
    setChosenSource(undefined);
    setSelection(undefined);
    setOpen(true);
  }, [requestId]);
  const loaded = chosenSource === undefined ? activeList?.data?.models : undefined;
  useEffect(() => {
    if (!request || !loaded || !isOpen) return;
    const model = loaded.find(({ id }) => id === request.model);
    const quantization = model?.quantizations.find(({ id }) => id === request.file);
    setSelection(model && { model, quantizationId: quantization?.id, key: request.id });
    if (!model) toast.error('This model was not found in the catalog.');
    else if (request.file !== undefined && !quantization) {
      toast.error('The selected model file is not available for local download.');
    }
    clear();
  }, [request, loaded, isOpen, clear]);

  const keepDownload = (download: ModelDownload) => {
    queries.setQueryData<ModelDownload[]>(localInferenceQueryKey('listDownloads'), (list) =>
      mergeDownload(list, download, defaultSource),
    );
  };
  const catalogModels = new Map(
    models.flatMap((model) => {
      if (!model.catalog) return [];
      const list = listOf(modelCatalogSource(model, defaultSource))?.data?.models;
      const catalogModel = list?.find(({ id }) => id === model.catalog?.modelId);
      return catalogModel ? [[model.id, catalogModel] as const] : [];
    }),
  );
  const addedModels = new Map(
    models.flatMap((model) =>
      model.catalog ? [[catalogArtifactKey(model.catalog, defaultSource), model] as const] : [],
    ),
  );

  return {
    catalogs,
    catalogModels,
    /** Some models are shown with what their catalog knows of them. */
    isPending: catalogs.some(({ source }, index) => usedSources.has(source) && lists[index]?.isLoading === true),
    open(source: string | undefined, model?: CatalogModel) {
      if (!hasCatalogs) return;
      clear();
      setChosenSource(source);
      setSelection(model && { model });
      setOpen(true);
    },
    dialog: {
      isOpen,
      active,
      defaultSource,
      selection,
      /** A link waits for the catalog. */
      isSelecting: request !== undefined && activeList?.isError !== true,
      hardware: hardware.data,
      isHardwarePending: hardware.isLoading,
      downloads: downloads.data ?? [],
      addedModels,
      select(model: CatalogModel | undefined) {
        clear();
        if (model === undefined || model.id !== selection?.model.id) setSelection(model && { model });
      },
      close() {
        clear();
        setOpen(false);
        setSelection(undefined);
        setChosenSource(undefined);
      },
      start: (download: DownloadRequest) => client.startDownload(download).then(keepDownload),
      cancel: (download: DownloadRequest) => client.cancelDownload(download).then(keepDownload),
    },
  };
}
