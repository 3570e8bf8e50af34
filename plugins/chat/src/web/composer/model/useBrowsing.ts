/*
 * Joins what the person picked while browsing, held in a context, with what the catalog offers
 * now, and gives the rail, the publishers and the filters to show. A pick that no longer fits is
 * corrected on reading and not in the stored value, so it takes effect again when its provider or
 * publisher comes back. Each setter writes the whole value and carries the other field along.
 */
import { createContext, useContext, useMemo } from 'react';
import { isGatewayModel, type ModelCatalog } from '../../selection/modelCatalog';
import { useChatModelSelection } from '../../selection/modelSelection';
import { FAVORITES, type GatewayFilters, gatewayPublishers } from './modelList';

interface Browsing {
  /** A provider's id, or `favorites`. */
  rail?: string;
  filters: GatewayFilters;
}

export const NO_FILTERS: GatewayFilters = { costs: new Set(), publishers: new Set() };
export const NOTHING_BROWSED: Browsing = { filters: NO_FILTERS };

/** Where the person was in the list. Held by the trigger: the popover forgets all when it closes. */
export const BrowsingContext = createContext<[Browsing, (browsing: Browsing) => void]>([NOTHING_BROWSED, () => {}]);

interface BrowsedModels extends Pick<ModelCatalog, 'models' | 'providers'> {
  favorites: ReadonlySet<string>;
}

/** Which part of the models the person looks at. */
export function useBrowsing({ models, providers, favorites }: BrowsedModels) {
  const { model } = useChatModelSelection();
  const [browsing, setBrowsing] = useContext(BrowsingContext);

  const isListed = (id: string | undefined) => providers.some((provider) => provider.id === id);
  const usualRail = () => {
    // Favorites come first if there are any, then the provider of the selected model if it is
    // listed, then the first provider. With no providers the rail is undefined.
    if (favorites.size > 0) return FAVORITES;
    return isListed(model?.providerID) ? model?.providerID : providers[0]?.id;
  };
  // Before anything is picked the rail is undefined and not listed, so the usual one shows and
  // follows changes of the favorites and the selection.
  const isThere = browsing.rail === FAVORITES || isListed(browsing.rail);
  const rail = isThere ? browsing.rail : usualRail();

  const publishers = useMemo(() => gatewayPublishers(models), [models]);
  const filters = useMemo<GatewayFilters>(() => {
    // A chosen publisher that is no longer offered is left out, as it would still narrow the list
    // without being among the choices.
    const offered = publishers.filter(({ id }) => browsing.filters.publishers.has(id));
    return { costs: browsing.filters.costs, publishers: new Set(offered.map(({ id }) => id)) };
  }, [browsing.filters, publishers]);

  return {
    rail,
    isGateway: rail !== undefined && isGatewayModel({ providerID: rail, modelID: '' }),
    publishers,
    filters,
    setRail: (next: string) => setBrowsing({ ...browsing, rail: next }),
    setFilters: (next: GatewayFilters) => setBrowsing({ ...browsing, filters: next }),
  };
}
