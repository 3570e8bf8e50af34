/*
 * Puts the whole model selector together: a rail of providers, a search, a filter menu, a virtual
 * list and the effort choice. Catalog, favourites, browsing state, local server and account each
 * come from a hook, and this component derives from them which of the possible views applies:
 * loading, searching, the gateway, the local server or an empty list. The entries are grouped in a
 * memo and handed to the list, which reports the chosen one back. Choosing closes the popup and
 * then either sets the model or starts signing in.
 */
import { useDomainObject, useDomainState } from '@vorn/kernel/react';
import { modelKey, modelsObject } from '@vorn/plugin-core/contracts';
import { SkeletonBlock, VirtualCommand, VirtualCommandInput, VirtualCommandList } from '@vorn/ui';
import { Settings2 } from 'lucide-react';
import { useEffect, useMemo, useRef, useState } from 'react';
import { TooltipIconButton } from '../../common/TooltipIconButton';
import { useConnectToVorn } from '../../parts/sign-in/useConnectToVorn';
import { type CatalogModel, chatModelKey, toModelRef } from '../../selection/modelCatalog';
import { useChatModelSelection } from '../../selection/modelSelection';
import { ChosenModel } from './ChosenModel';
import { NoFilteredModels, NoLocalModels } from './EmptyModelList';
import { ModelFilterMenu } from './ModelFilterMenu';
import { FAVORITES, isFreeModel, listModels, withLocalServer } from './modelList';
import { GatewaySignInRow, ModelRow, modelRowSize } from './ModelRow';
import { ModelSelectorEffort } from './ModelSelector';
import { ProviderRail, ProviderRailSkeleton } from './ProviderRail';
import { NO_FILTERS, useBrowsing } from './useBrowsing';
import { useLocalServer } from './useLocalServer';

/**
 * A row in the list that is no model. It shares the `Entry` type with models so that keyboard and
 * mouse reach it in the same way.
 */
const SIGN_IN = { id: 'vorn-sign-in' } as const;
type Entry = CatalogModel | typeof SIGN_IN;
/**
 * Tells the two kinds apart by a field that only models have, so `SIGN_IN` must never be given a
 * `modelID`.
 */
const isModel = (entry: Entry): entry is CatalogModel => 'modelID' in entry;

/** The catalog with the local server, also while that is off. Each opening asks for a newer one. */
function useCatalog(isOpen: boolean) {
  const { catalog, modelSource, refreshCatalog } = useChatModelSelection();
  // The ref always holds the latest function, so the effect can depend on `isOpen` alone. With the
  // function as a dependency, each new identity of it would ask for the catalog again while the
  // selector is open.
  const refresh = useRef(refreshCatalog);
  refresh.current = refreshCatalog;
  useEffect(() => {
    if (isOpen) refresh.current();
  }, [isOpen]);
  // The empty arrays are made inside the memo, so they stay the same from render to render while
  // there is no catalog, and the memos that build on them hold as well.
  return useMemo(
    () => ({
      models: catalog?.models ?? [],
      providers: withLocalServer(catalog?.providers ?? [], modelSource),
    }),
    [catalog, modelSource],
  );
}

function useFavorites() {
  const models = useDomainObject(modelsObject);
  const favorites = useDomainState(modelsObject, ({ preferences }) => preferences.favorites);
  // Keys made by `modelKey` are compared with `model.id` of the catalog, so both must have the
  // same form, or no star would light up.
  const ids = useMemo(() => new Set((favorites ?? []).map(modelKey)), [favorites]);
  // Sends the opposite of what is stored now. A call that fails is dropped quietly, and the star
  // then stays as it was because nothing was changed here beforehand.
  const toggle = (model: CatalogModel) =>
    // The star shows what is stored.
    void models?.methods.setFavorite({ ...toModelRef(model), favorite: !ids.has(model.id) }).catch(() => {});
  return { ids, toggle };
}

/**
 * The widths double as React keys, so no two may be equal.
 */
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

/** The models of all connected providers, to search, filter and choose from. */
export function ModelSelectorPopover({ open, close }: { open: boolean; close: () => void }) {
  const { model, setModel, modelSource, catalogProblem, ...selection } = useChatModelSelection();
  const { models, providers } = useCatalog(open);
  const favorites = useFavorites();
  const { rail, isGateway, filters, publishers, setRail, setFilters } = useBrowsing({
    models,
    providers,
    favorites: favorites.ids,
  });
  const local = useLocalServer(rail);
  const account = useConnectToVorn();
  const [search, setSearch] = useState('');
  // A star leaves its model where the person is about to click. The next opening has it in front.
  const [inFront] = useState(favorites.ids);

  // Blanks alone do not count as a search, so the rail and the buttons beside the input stay.
  const isSearching = search.trim() !== '';
  // A problem with the catalog ends the waiting, so that its message can appear where the skeleton
  // would otherwise stay.
  const isCatalogPending = selection.isCatalogPending && catalogProblem === undefined;
  const isLoading = isCatalogPending || local.isLoading;
  const isBrowsingGateway = isGateway && !isCatalogPending && !isSearching;
  const isBrowsingLocal = local.isShown && !isLoading && !isSearching;
  // Signing in is offered only when the account state is known to be signed out and no attempt is
  // under way, and only on the gateway's own page, not among search results.
  const offersSignIn =
    isBrowsingGateway && account.connection === 'connected' && account.isSignedOut && !account.isSigningIn;

  // The favourites page follows the stars as they are now. Elsewhere the set from the first render
  // is used, so a model starred a moment ago keeps its place.
  const listedFavorites = rail === FAVORITES ? favorites.ids : inFront;
  // The sign-in row gets a group of its own before the others, so it comes first whatever the
  // filters leave.
  const groups = useMemo(() => {
    const listed = listModels(models, { search, rail, isGateway, favorites: listedFavorites, filters });
    return offersSignIn ? [{ entries: [SIGN_IN] }, ...listed] : listed;
  }, [models, search, rail, isGateway, listedFavorites, filters, offersSignIn]);

  // Turning to the local server's page also starts that server. Other providers only change the
  // page.
  const selectRail = (id: string) => {
    setRail(id);
    if (id === modelSource?.providerId) local.start();
  };
  // Closes before anything else, so the popup is gone whether a model is set or signing in begins.
  // The rail moves to the provider of the model, also when it was found by search or among the
  // favourites.
  const choose = (entry: Entry) => {
    close();
    if (!isModel(entry)) return account.signIn();
    setRail(entry.providerID);
    return setModel({ providerID: entry.providerID, modelID: entry.modelID });
  };
  const toggleFavorite = (entry: CatalogModel) => {
    // Without a rail of one's own the first favourite would turn the page to the favourites.
    if (rail !== undefined) setRail(rail);
    favorites.toggle(entry);
  };
  const clearFilters = () => setFilters(NO_FILTERS);

  // The first reason that fits wins, so the order matters: a catalog problem hides all others, and
  // a favourites page without entries is named as such only while nobody is searching. Filters are
  // blamed only on the gateway's page, where their menu is shown and can undo them.
  const emptyList = () => {
    if (catalogProblem !== undefined) return <span role="alert">{catalogProblem}</span>;
    if (isBrowsingLocal) return <NoLocalModels onAddModel={local.openSettings} />;
    if (rail === FAVORITES && !isSearching) return 'No favorite models yet.';
    const hasFilters = filters.costs.size + filters.publishers.size > 0;
    return isBrowsingGateway && hasFilters ? <NoFilteredModels onClear={clearFilters} /> : 'No models found.';
  };

  const currentId = model && chatModelKey(model);
  // On these pages models of several providers can stand together, so each row names its own. On a
  // single provider's page that would only repeat the rail.
  const showsProviders = isSearching || rail === FAVORITES || rail === undefined;
  // While loading, the input is disabled and the skeleton takes the place of the list; the rail
  // also makes way during a search. The list's key holds the rail and the filters but not the
  // search, so typing does not mount it anew.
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
            ? {
                'data-qa-id': `vorn-model-option-${entry.id}`,
                'data-current': entry.id === currentId || undefined,
                'data-auto-free': isFreeModel(entry) ? '1' : undefined,
              }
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
              {isBrowsingLocal && (
                <TooltipIconButton
                  tooltip="Server settings"
                  data-qa-id="vorn-local-model-settings"
                  onClick={local.openSettings}
                >
                  <Settings2 />
                </TooltipIconButton>
              )}
              {isBrowsingGateway && (
                <ModelFilterMenu {...{ filters, publishers }} onChange={setFilters} onClear={clearFilters} />
              )}
            </VirtualCommandInput>
            {isLoading ? (
              <ListSkeleton />
            ) : (
              <VirtualCommandList
                // Another list begins at its top.
                key={[rail, ...filters.costs, ...filters.publishers].join(' ')}
                data-qa-id="vorn-model-selector-list"
                listboxAttributes={{ 'data-qa-id': 'vorn-model-selector-virtual-list' }}
                overscan={3}
                empty={emptyList()}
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
