/*
 * Joins the catalogs with the models on this computer and runs the dialog for browsing them. What
 * the dialog shows comes either from a link's request or from the view chosen by hand, and the
 * request wins while it stands. Lists are fetched only for catalogs that a local model came from
 * or that the open dialog shows. Downloads that are started or cancelled go straight into the
 * query cache, from which the page draws its rows.
 */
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
import { catalogQueryOptions, pickCatalog, useCatalogs, useFreshCatalogLists } from '../catalog/browser/catalogAccess';
import { type ModelInstallRequest, useModelInstallRequest } from '../catalog/link/useModelInstallRequest';
import { localInferenceQuery, localInferenceQueryKey } from '../client/localInferenceQueries';
import { catalogArtifactKey, mergeDownload, modelCatalogSource } from '../client/modelRecords';
import { useLocalInferenceClient } from '../client/useLocalInferenceClient';
import { useFlagEnabled } from '../client/windowHooks';

interface CatalogSelection {
  model: CatalogModel;
  quantizationId?: string | undefined;
  /** The request of a link, which begins anew with the same model. */
  key?: number;
}

/** What the dialog shows; it still does while it closes. */
interface CatalogView {
  isOpen: boolean;
  source?: string | undefined;
  selection?: CatalogSelection | undefined;
}

/** What a link asks for, once its catalog is there, and what is wrong with it. */
function findRequested(request: ModelInstallRequest | undefined, models: readonly CatalogModel[] | undefined) {
  // Without a request or a list there is neither a selection nor a problem yet.
  if (!request || !models) return {};
  const model = models.find(({ id }) => id === request.model);
  if (!model) return { problem: 'This model was not found in the catalog.' };
  const quantization = model.quantizations.find(({ id }) => id === request.file);
  const selection: CatalogSelection = { model, quantizationId: quantization?.id, key: request.id };
  // A missing file still selects the model. If a link names "q8" and the model has only "q4", the
  // quantization is undefined and the problem is reported; a link that names no file has no
  // problem.
  const isFileMissing = request.file !== undefined && !quantization;
  return {
    selection,
    problem: isFileMissing ? 'The selected model file is not available for local download.' : undefined,
  };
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
  useFreshCatalogLists();

  const [chosenView, setView] = useState<CatalogView>({ isOpen: false });
  // A link opens the first catalog, and waits there for its list.
  const { isOpen, source: activeSource, ...chosen }: CatalogView = request ? { isOpen: true } : chosenView;
  const active = pickCatalog(catalogs, activeSource);

  const usedSources = new Set(
    models.flatMap((model) => (model.catalog ? modelCatalogSource(model, defaultSource) : [])),
  );
  const isNeeded = ({ source }: { source: string }) => usedSources.has(source) || (isOpen && source === active?.source);
  // There is one query for each catalog, in the same order, because listOf finds them by position.
  // Those not needed are disabled and not left out.
  const lists = useQueries({
    queries: catalogs.map((catalog) => {
      const options = catalogQueryOptions(client, catalog);
      return { ...options, enabled: options.enabled === true && isNeeded(catalog) };
    }),
  });
  // An unknown source gives index -1 and so undefined, which is why the callers use optional
  // chaining.
  const listOf = (source: string | undefined) => lists[catalogs.findIndex((catalog) => catalog.source === source)];
  const activeList = listOf(active?.source);

  // Asked when the dialog first opens. The answer never goes stale, so opening it again does not
  // repeat the question.
  const hardware = useQuery({
    ...localInferenceQuery(client, 'hardwareProfile'),
    enabled: isOpen,
    retry: false,
    staleTime: Infinity,
  });
  const downloads = useQuery(localInferenceQuery(client, 'listDownloads'));

  const requested = findRequested(request, activeList?.data?.models);
  // A request that finds nothing leaves the selection empty, so a model chosen earlier is not
  // taken for the one in the link.
  const selection = request ? requested.selection : chosen.selection;
  const { problem } = requested;
  // As an effect on these two values, the message is not repeated by renders that change neither.
  useEffect(() => {
    if (request && problem !== undefined) toast.error(problem);
  }, [request, problem]);
  // The request has to be cleared too, since while it stands the chosen view is ignored.
  const show = (next: CatalogView) => {
    clear();
    setView(next);
  };

  const keepDownload = (download: ModelDownload) => {
    queries.setQueryData<ModelDownload[]>(localInferenceQueryKey('listDownloads'), (list) =>
      mergeDownload(list, download, defaultSource),
    );
  };
  // Keyed by the id of the local model. Models without a catalog, and those whose list is not
  // loaded or does not contain them, are left out.
  const catalogModels = new Map(
    models.flatMap((model) => {
      if (!model.catalog) return [];
      const list = listOf(modelCatalogSource(model, defaultSource))?.data?.models;
      const catalogModel = list?.find(({ id }) => id === model.catalog?.modelId);
      return catalogModel ? [[model.id, catalogModel] as const] : [];
    }),
  );
  // Keyed by the catalog artifact, the other way round from the map above. Of two models with the
  // same key the later one is kept.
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
      if (hasCatalogs) show({ isOpen: true, source, selection: model && { model } });
    },
    dialog: {
      isOpen,
      active,
      defaultSource,
      selection,
      /** A link waits for the catalog. */
      isSelecting: activeList?.isPending === true && request !== undefined,
      hardware: hardware.data,
      isHardwarePending: hardware.isLoading,
      downloads: downloads.data ?? [],
      addedModels,
      select(model: CatalogModel | undefined) {
        // Choosing the same model again changes nothing, which keeps the file that a link has
        // picked.
        if (model && model.id === selection?.model.id) return;
        show({ isOpen: true, source: activeSource, selection: model && { model } });
      },
      close: () => show({ isOpen: false, source: activeSource, selection }),
      // The answer updates the cached list at once. If the call fails the cache is left alone and
      // the rejection goes to the caller.
      start: (download: DownloadRequest) => client.startDownload(download).then(keepDownload),
      cancel: (download: DownloadRequest) => client.cancelDownload(download).then(keepDownload),
    },
  };
}
