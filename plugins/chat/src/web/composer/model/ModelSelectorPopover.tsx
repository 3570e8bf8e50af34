import { logFailure } from '@vorn/kernel';
import { useDomainObject, useDomainState, useSdk } from '@vorn/kernel/react';
import type { ComposerPopoverTrigger } from '@vorn/plugin-chat/contracts';
import { modelKey, modelsObject } from '@vorn/plugin-core/contracts';
import { navigationObject } from '@vorn/plugin-shell/contracts';
import { Button, ProviderLogo, SkeletonBlock, VirtualCommand, VirtualCommandInput, VirtualCommandList } from '@vorn/ui';
import { MonitorSmartphone, Settings2, TriangleAlert } from 'lucide-react';
import { createContext, type ReactNode, useContext, useEffect, useMemo, useRef, useState } from 'react';
import { useConnectToVorn } from '../../parts/sign-in/useConnectToVorn';
import { effortLabel } from '../../selection/efforts';
import {
  type CatalogModel,
  chatModelKey,
  findCatalogModel,
  isGatewayModel,
  isLocalModel,
  toModelRef,
} from '../../selection/modelCatalog';
import { useChatModelSelection } from '../../selection/modelSelection';
import { TooltipIconButton } from '../../common/TooltipIconButton';
import { ModelFilterMenu } from './ModelFilterMenu';
import { FAVORITES, type GatewayFilters, gatewayPublishers, listModels } from './modelList';
import { GatewaySignInRow, ModelRow, modelRowSize } from './ModelRow';
import { ModelSelectorEffort, type ModelSelectorEntry, ModelSelectorRoot, ModelSelectorValue } from './ModelSelector';
import { ProviderRail, ProviderRailSkeleton } from './ProviderRail';

interface Browsing {
  rail?: string;
  filters: GatewayFilters;
}

const NO_FILTERS: GatewayFilters = { costs: new Set(), publishers: new Set() };

/** Where the person was in the list. Held by the trigger: the popover forgets all when it closes. */
const BrowsingContext = createContext<[Browsing, (browsing: Browsing) => void]>([{ filters: NO_FILTERS }, () => {}]);

/** The chosen model and its efforts. */
function ChosenModel({ children, onOpenChange }: { children: ReactNode; onOpenChange?: (isOpen: boolean) => void }) {
  const { model, name, effort, efforts, setEffort, catalog, isCatalogPending, modelSource } = useChatModelSelection();
  const localNames = modelSource?.modelNames;
  const entry = useMemo((): ModelSelectorEntry | undefined => {
    if (!model) return undefined;
    const known = findCatalogModel(catalog, model);
    // The catalog comes late, has no gateway models while the sign-in is over, and no local ones while their server is
    // off. The choice stays in sight.
    const isLocal = isLocalModel(model);
    if (!known && !isLocal && !isCatalogPending && !catalog?.vornSignInExpired) return undefined;
    const ownEfforts = efforts?.length ? efforts : effort ? [{ id: effort, name: effortLabel(effort) }] : undefined;
    const offered = known ? known.efforts : ownEfforts;
    const label = known?.providerName ?? model.providerID;
    return {
      id: chatModelKey(model),
      name: known?.name ?? name ?? (isLocal ? localNames?.[model.modelID] : undefined) ?? model.modelID,
      icon: <ProviderLogo provider={model.providerID} variant="color" size={14} fallbackLabel={label} />,
      ...(offered && { efforts: offered }),
    };
  }, [model, name, effort, efforts, catalog, isCatalogPending, localNames]);
  return (
    <ModelSelectorRoot
      embedded
      models={entry ? [entry] : []}
      value={entry?.id ?? ''}
      effort={effort ?? ''}
      onEffortChange={setEffort}
      {...(onOpenChange && { onOpenChange })}
    >
      {children}
    </ModelSelectorRoot>
  );
}

const LoadingTrigger = () => (
  <span data-awaited className="flex items-center gap-1.5">
    <SkeletonBlock className="size-3.5" />
    <SkeletonBlock className="h-3 w-16" />
    <span className="sr-only">Loading models…</span>
  </span>
);

const ProblemTrigger = () => (
  <span className="flex items-center gap-1.5">
    <TriangleAlert className="text-warning" /> Models unavailable
  </span>
);

export function ModelSelectorTrigger({ children }: { children: (trigger: ComposerPopoverTrigger) => ReactNode }) {
  const browsing = useState<Browsing>({ filters: NO_FILTERS });
  const { model, catalog, isCatalogPending, catalogProblem, isSelectionPending, isCatalogError, modelSource } =
    useChatModelSelection();
  const hasNoModel = (isCatalogPending || isSelectionPending) && !model;
  const hasProblem = hasNoModel && catalogProblem !== undefined;
  const isLoading = hasNoModel && !hasProblem;
  const isEmpty = !isCatalogPending && !catalog?.models.length && !catalog?.providers.length && !modelSource;
  const value = hasProblem ? <ProblemTrigger /> : <ModelSelectorValue />;
  const label = <ChosenModel>{isLoading ? <LoadingTrigger /> : value}</ChosenModel>;
  return (
    <BrowsingContext value={browsing}>
      {children({
        label,
        ariaLabel: isLoading ? 'Loading models' : hasProblem ? 'Models unavailable' : 'Select model',
        busy: isCatalogPending && catalogProblem === undefined,
        disabled: isCatalogError || isEmpty,
      })}
    </BrowsingContext>
  );
}

const SIGN_IN = { id: 'vorn-sign-in' } as const;
type Entry = CatalogModel | typeof SIGN_IN;
const isModel = (entry: Entry): entry is CatalogModel => 'modelID' in entry;

function useFavorites() {
  const models = useDomainObject(modelsObject);
  const favorites = useDomainState(modelsObject, ({ preferences }) => preferences.favorites);
  const ids = useMemo(() => new Set((favorites ?? []).map(modelKey)), [favorites]);
  const toggle = (model: CatalogModel) =>
    // The star shows what is stored.
    void models?.methods.setFavorite({ ...toModelRef(model), favorite: !ids.has(model.id) }).catch(() => {});
  return { ids, toggle };
}

/** Choosing the rail of a local server starts it. */
function useLocalServer() {
  const { modelSource: source } = useChatModelSelection();
  const navigation = useDomainObject(navigationObject);
  const sdk = useSdk();
  const starting = useRef(false);
  const [isStarting, setStarting] = useState(false);
  const isRunning = ['ready', 'loading-model'].includes(source?.status ?? '');
  const isComing = ['preparing-runtime', 'starting'].includes(source?.status ?? '');
  return {
    source,
    isStarting,
    isComing,
    start() {
      if (!source || isRunning || isComing || starting.current) return;
      starting.current = true;
      setStarting(true);
      source
        .start()
        // Its state tells why it could not start.
        .catch(() => {})
        .finally(() => {
          starting.current = false;
          setStarting(false);
        });
    },
    openSettings() {
      const section = source?.settingsSection;
      navigation?.methods
        .openSettings(section === undefined ? {} : { section })
        .catch(logFailure(sdk, 'Could not open the settings'));
    },
  };
}

const ListSkeleton = () => (
  <div className="flex-1 p-1">
    <span className="sr-only">Loading models…</span>
    <div aria-hidden className="grid gap-3 p-2 shows-late">
      {[7.5, 9, 6.5, 8.25, 7].map((width) => (
        <SkeletonBlock key={width} className="h-3.5" style={{ width: `${width}rem` }} />
      ))}
    </div>
  </div>
);

const LocalModelEmptyState = ({ onAddModel }: { onAddModel: () => void }) => (
  <div className="grid justify-items-center gap-1.5 px-6">
    <MonitorSmartphone className="size-5 text-muted-foreground" />
    <span className="font-medium text-foreground">Run AI on your device</span>
    <span className="text-xs text-muted-foreground">
      Private local inference that keeps your prompts, outputs, and data under your control.
    </span>
    <Button size="sm" variant="outline" className="mt-1.5" onClick={onAddModel}>
      Add a local model
    </Button>
  </div>
);

/** The models of all connected providers, to search, filter and choose from. */
export function ModelSelectorPopover({ open, close }: { open: boolean; close: () => void }) {
  const selection = useChatModelSelection();
  const { model, setModel, catalog, catalogProblem, isCatalogFetching, refreshCatalog } = selection;
  const isCatalogPending = selection.isCatalogPending && catalogProblem === undefined;
  const [browsing, setBrowsing] = useContext(BrowsingContext);
  const [search, setSearch] = useState('');
  const favorites = useFavorites();
  const local = useLocalServer();
  const { connection, isSignedOut, isSigningIn, signIn } = useConnectToVorn();

  const refresh = useRef(refreshCatalog);
  refresh.current = refreshCatalog;
  useEffect(() => {
    if (open) refresh.current();
  }, [open]);

  const { source } = local;
  const models = useMemo(() => catalog?.models ?? [], [catalog]);
  const providers = useMemo(() => {
    const known = catalog?.providers ?? [];
    if (!source?.title || known.some(({ id }) => id === source.providerId)) return known;
    const isGateway = ({ id }: { id: string }) => isGatewayModel({ providerID: id, modelID: '' });
    const place = known.findIndex((provider) => !isGateway(provider));
    return known.toSpliced(place < 0 ? known.length : place, 0, { id: source.providerId, name: source.title });
  }, [catalog, source]);

  const isListed = (id: string | undefined) => providers.some((provider) => provider.id === id);
  const { rail: chosenRail } = browsing;
  const ownRail = isListed(model?.providerID) ? model?.providerID : providers[0]?.id;
  const isChosenRail = chosenRail === FAVORITES || isListed(chosenRail);
  const rail = isChosenRail ? chosenRail : favorites.ids.size > 0 ? FAVORITES : ownRail;
  const isGateway = rail !== undefined && isGatewayModel({ providerID: rail, modelID: '' });
  const isSearching = search.trim() !== '';

  const publishers = useMemo(() => gatewayPublishers(models), [models]);
  const filters = useMemo<GatewayFilters>(() => {
    const offered = new Set(publishers.map(({ id }) => id));
    return {
      costs: browsing.filters.costs,
      publishers: new Set([...browsing.filters.publishers].filter((id) => offered.has(id))),
    };
  }, [browsing.filters, publishers]);
  const hasFilters = filters.costs.size + filters.publishers.size > 0;
  const offersSignIn =
    connection === 'connected' && isSignedOut && !isSigningIn && !isCatalogPending && !isSearching && isGateway;
  const groups = useMemo(() => {
    const listed = listModels(models, { search, rail, isGateway, favorites: favorites.ids, filters });
    return offersSignIn ? [{ entries: [SIGN_IN] }, ...listed] : listed;
  }, [models, search, rail, isGateway, favorites.ids, filters, offersSignIn]);

  const isLocal = source !== undefined && rail === source.providerId;
  const hasLocalModels = models.some(({ providerID }) => providerID === source?.providerId);
  const isLocalLoading =
    !hasLocalModels &&
    (local.isStarting || (isLocal && (local.isComing || source.pending || (source.hasModels && isCatalogFetching))));
  const showsLocalActions = isLocal && !isCatalogPending && !isLocalLoading && !isSearching;
  const isLoading = isCatalogPending || isLocalLoading;

  /** Without a rail of one's own the first favourite would turn the page to the favourites. */
  const toggleFavorite = (entry: CatalogModel) => {
    if (rail !== undefined) setBrowsing({ ...browsing, rail });
    favorites.toggle(entry);
  };
  const clearFilters = () => setBrowsing({ ...browsing, filters: NO_FILTERS });
  const selectRail = (id: string) => {
    setBrowsing({ ...browsing, rail: id });
    if (id === source?.providerId) local.start();
  };
  const choose = (entry: Entry) => {
    close();
    if (!isModel(entry)) return signIn();
    setBrowsing({ ...browsing, rail: entry.providerID });
    return setModel({ providerID: entry.providerID, modelID: entry.modelID });
  };

  const emptyText = () => {
    if (catalogProblem !== undefined) return <span role="alert">{catalogProblem}</span>;
    if (showsLocalActions) return <LocalModelEmptyState onAddModel={local.openSettings} />;
    if (rail === FAVORITES && !isSearching) return 'No favorite models yet.';
    if (!isGateway || isSearching || !hasFilters) return 'No models found.';
    return (
      <div className="grid justify-items-center gap-2">
        No models match these filters.
        <Button size="sm" variant="outline" data-qa-id="vorn-model-filter-clear-empty" onClick={clearFilters}>
          Clear filters
        </Button>
      </div>
    );
  };

  const currentId = model && chatModelKey(model);
  const showsProviders = isSearching || rail === FAVORITES || rail === undefined;
  return (
    <ChosenModel>
      <VirtualCommand<Entry>
        label="Search models"
        groups={groups}
        search={search}
        current={currentId}
        onSelect={choose}
        estimateSize={(entry) => (isModel(entry) ? modelRowSize(entry) : 46)}
        entryAttributes={(entry) =>
          isModel(entry)
            ? { 'data-qa-id': `vorn-model-option-${entry.id}`, 'data-current': entry.id === currentId || undefined }
            : { 'data-qa-id': 'vorn-model-selector-signin' }
        }
        renderEntry={(entry) =>
          isModel(entry) ? (
            <ModelRow
              model={entry}
              isCurrent={entry.id === currentId}
              isFavorite={favorites.ids.has(entry.id)}
              showsProvider={showsProviders}
              onToggleFavorite={() => toggleFavorite(entry)}
            />
          ) : (
            <GatewaySignInRow />
          )
        }
        className="w-104 max-w-full p-0"
      >
        <div
          className="flex h-72 max-h-[calc(var(--available-height)-2.5rem)] min-h-0"
          {...(isLoading && {
            'aria-busy': true,
            'aria-label': 'Loading models',
            'data-qa-id': 'vorn-model-selector-loading',
          })}
        >
          {isCatalogPending && <ProviderRailSkeleton />}
          {!isCatalogPending && !isSearching && providers.length > 0 && (
            <ProviderRail providers={providers} selected={rail} onSelect={selectRail} />
          )}
          <div className="flex min-w-0 flex-1 flex-col px-1 pt-1">
            <VirtualCommandInput
              value={search}
              onValueChange={setSearch}
              placeholder="Search models"
              disabled={isLoading}
            >
              {showsLocalActions && (
                <TooltipIconButton
                  tooltip="Server settings"
                  data-qa-id="vorn-local-model-settings"
                  onClick={local.openSettings}
                >
                  <Settings2 />
                </TooltipIconButton>
              )}
              {isGateway && !isCatalogPending && !isSearching && (
                <ModelFilterMenu
                  {...{ filters, publishers }}
                  onChange={(next) => setBrowsing({ ...browsing, filters: next })}
                  onClear={clearFilters}
                />
              )}
            </VirtualCommandInput>
            {isLoading ? (
              <ListSkeleton />
            ) : (
              <VirtualCommandList
                // Another list begins at its top.
                key={[rail, ...filters.costs, ...filters.publishers].join(' ')}
                data-qa-id="vorn-model-selector-list"
                overscan={3}
                empty={emptyText()}
                className="-mx-1 max-h-none min-h-0 flex-1 scroll-py-1 p-1"
              />
            )}
          </div>
        </div>
        {!isLoading && <ModelSelectorEffort data-qa-id="vorn-model-selector-effort" />}
      </VirtualCommand>
    </ChosenModel>
  );
}
