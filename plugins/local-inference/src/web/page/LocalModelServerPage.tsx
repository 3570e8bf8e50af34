/*
 * Draws the settings page of the local model server, from the on/off switch and usage readings
 * down to the model list, the runtime settings and two dialogs. Server data comes from queries,
 * and changes go back through mutations or the hooks beside this component. Search, filter,
 * expanded rows and the model up for deletion are local state. The list and both dialogs share one
 * removal mutation, so its error has to be shown in the right place. The usage and runtime parts
 * hold their own queries.
 */
import { kernelClipboardObject, kernelOsObject } from '@vorn/kernel';
import { useDomainObject, useSdk } from '@vorn/kernel/react';
import { useQuery, useQueryClient } from '@tanstack/react-query';
import { runAction } from '@vorn/plugin-shell/contracts';
import {
  Alert,
  AlertAction,
  AlertTitle,
  Button,
  FieldError,
  mergeClasses,
  SettingsSectionHeading,
  useSettingTarget,
} from '@vorn/ui';
import { CircleAlert, ListFilter, RotateCw } from 'lucide-react';
import { useMemo, useState } from 'react';
import { type LocalModel, type ModelServerStatus, type ServerSettings } from '../../contracts';
import {
  localInferenceQuery,
  localInferenceQueryKey,
  useLocalInferenceMutation,
  useLocalInferenceQuery,
} from '../client/localInferenceQueries';
import { useLocalInferenceClient } from '../client/useLocalInferenceClient';
import { useLocalInferenceSync } from '../client/useLocalInferenceSync';
import { ServerConnectPanel } from '../connect/ServerConnectPanel';
import { DownloadRows } from '../downloads/DownloadRows';
import { LocalModelSettings } from '../model-settings/LocalModelSettings';
import { filterLocalModels, type ModelSourceFilter, modelSourceFilters } from '../models/filterLocalModels';
import {
  LocalModelFilterEmpty,
  LocalModelList,
  LocalModelListEmpty,
  LocalModelListSkeleton,
} from '../models/LocalModelList';
import { SystemMonitor } from '../monitor/SystemMonitor';
import { ModelServerSettings, ServerSettingsSkeleton } from '../server-settings/ModelServerSettings';
import { SearchControls } from '../SearchControls';
import { ServerStatusToggle } from '../status/ServerStatusToggle';
import { AddModelMenu } from './AddModelMenu';
import { CatalogDialog } from './CatalogDialog';
import { DeleteModelDialog } from './DeleteModelDialog';
import { useCatalogDialog } from './useCatalogDialog';
import { useModelImport } from './useModelImport';
import { useModelSettingsSaves } from './useModelSettingsSaves';
import { useServerSwitch } from './useServerSwitch';

/**
 * Milliseconds between two readings of the usage.
 */
const USAGE_INTERVAL_MS = 1000;
/**
 * One shared array, so the default keeps its identity between renders and the memo over the list
 * is not computed anew while there is no data.
 */
const noModels: readonly LocalModel[] = [];

/**
 * A ready server names its models in two fields, which are joined: a list of "a" with the single
 * id "b" gives both, and with "a" again the set holds it once. While a model is loading, the list
 * alone counts. Another status, or none yet, gives an empty set.
 */
function loadedIdsOf(status: ModelServerStatus | undefined): ReadonlySet<string> {
  if (status?.status === 'loading-model') return new Set(status.loadedModelIds);
  if (status?.status !== 'ready') return new Set();
  return new Set([...status.loadedModelIds, ...(status.loadedModelId ? [status.loadedModelId] : [])]);
}

/**
 * The query is subscribed here, so a new reading every second renders this component again and not
 * the page around it.
 */
function UsageMonitor() {
  const client = useLocalInferenceClient();
  // Nobody is asked while the window is hidden.
  const { data, isPending } = useQuery({
    ...localInferenceQuery(client, 'usage'),
    refetchInterval: USAGE_INTERVAL_MS,
  });
  return <SystemMonitor usage={data} isLoading={isPending} />;
}

function RuntimeSection() {
  const queries = useQueryClient();
  const { data, isPending, isError } = useLocalInferenceQuery('settings');
  const update = useLocalInferenceMutation('updateSettings', ['settings', 'status']);
  const save = (settings: ServerSettings) => {
    // The last change is saved when the page goes away. Opened again, it begins with these values.
    queries.setQueryData(localInferenceQueryKey('settings'), settings);
    // The cache already holds the new values when this is sent. A failure comes back as the error
    // that is handed to the form.
    update.mutate(settings);
  };
  return (
    <section aria-labelledby="runtime" className="grid gap-3">
      <div>
        <h2 id="runtime" className="font-medium">
          Runtime
        </h2>
        <p className="text-muted-foreground">Configure how the server runs, loads models, and accepts connections.</p>
      </div>
      {isPending ? (
        <ServerSettingsSkeleton />
      ) : (
        <ModelServerSettings settings={data ?? {}} disabled={isError} error={update.error?.message} onSave={save} />
      )}
    </section>
  );
}

/** The one place for models that run on this computer. */
export function LocalModelServerPage() {
  useLocalInferenceSync();
  const sdk = useSdk();
  const server = useServerSwitch();
  const { status } = server;
  const clipboard = useDomainObject(kernelClipboardObject);
  const system = useDomainObject(kernelOsObject);
  const { data: models = noModels, isPending, isError } = useLocalInferenceQuery('listModels');
  // Taking a model off the list and deleting its file both go through this mutation and differ
  // only in the mode. Its pending state and error therefore belong to whichever was asked last.
  const remove = useLocalInferenceMutation('removeModel', ['listModels', 'status']);
  const saveSettings = useModelSettingsSaves();
  const modelImport = useModelImport();
  // The flag is renamed because isPending already stands for the model list. What is left in
  // catalog is the function that opens the dialog and the props for it.
  const { catalogs, catalogModels, isPending: areCatalogsPending, ...catalog } = useCatalogDialog(models);

  const [search, setSearch] = useState('');
  const [filter, setFilter] = useState<ModelSourceFilter>('all');
  const [expandedIds, setExpandedIds] = useState<ReadonlySet<string>>(new Set());
  const [focusedId, setFocusedId] = useState<string>();
  // While this is set the delete dialog is mounted. It is cleared when the dialog reports that it
  // has closed, not when the deletion succeeds.
  const [deleted, setDeleted] = useState<LocalModel>();

  const shown = useMemo(() => filterLocalModels(models, search, filter), [models, search, filter]);
  // The connect panel uses this model. If "b" was opened last and the filter leaves "a" and "c",
  // it falls back to "a"; with nothing shown it is undefined.
  const focused = shown.find(({ id }) => id === focusedId) ?? shown[0];
  const expand = (id: string, isOpen: boolean) => {
    // React skips the render when state keeps its identity, so a new set is built each time.
    // Closing "a" out of "a" and "b" leaves "b". The focus moves when a row opens and stays when
    // one closes.
    setExpandedIds(new Set(isOpen ? [...expandedIds, id] : [...expandedIds].filter((other) => other !== id)));
    if (isOpen) setFocusedId(id);
  };
  // Without a clipboard object the callback returns undefined and nothing is written.
  const copy = (text: string) => void runAction(sdk, 'Could not copy', () => clipboard?.methods.writeText({ text }));
  // The open dialog shows the error of the mutation itself, so the page shows it only when no
  // deletion is being asked about.
  const removalProblem = deleted ? undefined : remove.error?.message;

  const askToDelete = (model: LocalModel) => {
    // An error left from an earlier removal would otherwise stand in the dialog as soon as it
    // opens.
    remove.reset();
    setDeleted(model);
  };
  // Later readings change the list in its place.
  const [hasSettled, setSettled] = useState(false);
  // React allows a component to set its own state while it renders, and then renders it again at
  // once. The check of hasSettled keeps this from looping. The flag does not go back while the
  // page is mounted, so a list that loads later does not bring the skeleton back.
  if (!hasSettled && !isPending && !areCatalogsPending) setSettled(true);

  // Downloads in any other status drop out of the rows, and no longer hold back the empty state.
  const running = catalog.dialog.downloads.filter(({ status }) => status === 'downloading' || status === 'cancelling');
  // The order of the checks matters. Before the first settling an empty list says nothing yet, and
  // with a download running its row stands in for the empty state. Only after that does an empty
  // list count as having no models.
  const list = () => {
    if (!hasSettled) return <LocalModelListSkeleton />;
    if (models.length === 0 && running.length > 0) return undefined;
    if (models.length === 0) return <LocalModelListEmpty hasFailed={isError} hasCatalog={catalogs.length > 0} />;
    return (
      <div className="grid gap-2">
        <SearchControls
          label="Search models"
          search={search}
          onSearchChange={setSearch}
          action="Filter models"
          icon={ListFilter}
          title="Model source"
          options={modelSourceFilters}
          choice={filter}
          onChoose={setFilter}
        />
        {shown.length === 0 ? (
          <LocalModelFilterEmpty
            onClear={() => {
              // Both are reset, since either one alone can still hide every model.
              setSearch('');
              setFilter('all');
            }}
          />
        ) : (
          <LocalModelList
            models={shown}
            catalogModels={catalogModels}
            loadedIds={loadedIdsOf(status)}
            expandedIds={expandedIds}
            onExpandedChange={expand}
            renderSettings={(model) => (
              <LocalModelSettings model={model} onSave={(change) => saveSettings(model.id, change)} />
            )}
            isRemoving={remove.isPending}
            onRemove={({ id }) => remove.mutate({ id, mode: 'registry-only' })}
            onReveal={({ path }) =>
              void runAction(sdk, 'Could not show the file', () => system?.methods.showItemInFolder({ path }))
            }
            onDelete={askToDelete}
            onOpenCatalog={(catalogModel, model) => catalog.open(model.catalog?.source, catalogModel)}
          />
        )}
      </div>
    );
  };

  return (
    <>
      <SettingsSectionHeading
        actions={
          <ServerStatusToggle
            presentation={server.presentation}
            labelPending={server.isPending}
            disabled={server.isDisabled}
            onCheckedChange={server.switchTo}
          />
        }
      />
      {server.problem && (
        <Alert variant="destructive">
          <CircleAlert />
          <AlertTitle>{server.problem}</AlertTitle>
          <AlertAction>
            <Button variant="outline" size="xs" disabled={!server.canRetry} onClick={server.tryAgain}>
              <RotateCw data-icon="inline-start" className={mergeClasses(server.isRetrying && 'animate-spin')} />
              Try again
            </Button>
          </AlertAction>
        </Alert>
      )}
      <UsageMonitor />
      <ServerConnectPanel
        connection={status && 'connection' in status ? status.connection : undefined}
        modelId={focused?.id}
        onCopy={copy}
      />
      <section {...useSettingTarget('vorn.local-inference/models')} aria-labelledby="models" className="grid gap-3">
        <div className="flex items-center justify-between gap-4">
          <div>
            <h2 id="models" className="font-medium">
              Models
            </h2>
            <p className="text-muted-foreground">Manage local models and configure how each one runs.</p>
            <FieldError>{modelImport.problem ?? removalProblem}</FieldError>
          </div>
          <AddModelMenu
            catalogs={catalogs}
            disabled={modelImport.isImporting}
            onOpenCatalog={catalog.open}
            onImport={modelImport.choose}
          />
          <input
            ref={modelImport.picker}
            type="file"
            accept=".gguf"
            hidden
            onChange={({ target }) => {
              // The file has to be read first, because clearing the value also empties the file
              // list of the input. Without a choice undefined is passed on.
              modelImport.importFile(target.files?.[0]);
              // The same file can be chosen again.
              target.value = '';
            }}
          />
        </div>
        {running.length > 0 && <DownloadRows downloads={running} onCancel={catalog.dialog.cancel} />}
        {list()}
      </section>
      <RuntimeSection />
      <CatalogDialog {...catalog.dialog} onDelete={askToDelete} />
      {deleted && (
        <DeleteModelDialog
          model={deleted}
          isDeleting={remove.isPending}
          error={remove.error?.message}
          onDelete={() =>
            remove.mutateAsync({ id: deleted.id, mode: 'delete-managed-file' }).then(
              () => true,
              () => false,
            )
          }
          onClosed={() => setDeleted(undefined)}
        />
      )}
    </>
  );
}
