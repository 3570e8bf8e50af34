/*
 * Decides which models the selector lists, in which groups and in what order. `listModels` takes
 * the first case that fits: a search, the favorites, the sections of the gateway, and else one
 * flat list. The small tests for auto models, free models and publishers serve the filters as well
 * as the sections, so a change to one moves models in several places. All of it is computed from
 * the arguments, and sorting is done on copies, so the catalog's arrays stay as they are.
 */
import { scoreCommand, type VirtualCommandGroup } from '@vorn/ui';
import { type CatalogModel, isGatewayModel, type ModelCatalog } from '../../selection/modelCatalog';
import type { ModelSourceInfo } from '../../selection/ModelSourceWatch';

/**
 * Stands where a provider's id may stand in `rail`, so a provider with this very id would be taken
 * for the favorites.
 */
export const FAVORITES = 'favorites';

/**
 * The keys are what `GatewayFilters.costs` holds. `free` and `auto` get their own treatment in
 * `passes`; the others are compared with a model's `costTier`.
 */
export const costFilterOptions = {
  free: 'Free',
  low: 'Low',
  medium: 'Medium',
  high: 'High',
  'very-high': 'Very high',
  auto: 'Auto',
} as const;

/** A model that chooses another one for each prompt. */
export const isAutoModel = (model: Pick<CatalogModel, 'providerID' | 'modelID' | 'name'>): boolean =>
  isGatewayModel(model) &&
  (model.modelID.startsWith('vorn-auto/') ||
    model.modelID === 'auto-small' ||
    model.name.startsWith('Auto ') ||
    model.name === 'Organization Auto');

/**
 * One flag is enough: a false in one place does not outweigh a true in the other.
 */
export const isFreeModel = ({ isFree, details }: Pick<CatalogModel, 'isFree' | 'details'>): boolean =>
  isFree === true || details?.isFree === true;

/**
 * An auto model counts as having no price, even when it carries a cost tier.
 */
export const hasPrice = (model: CatalogModel): boolean =>
  isGatewayModel(model) && model.costTier !== undefined && !isAutoModel(model);

/** Who makes a model of the gateway. */
export function gatewayPublisherOf(model: Pick<CatalogModel, 'providerID' | 'modelID' | 'name'>): string | undefined {
  if (!isGatewayModel(model) || isAutoModel(model)) return undefined;
  // The publisher is what stands before the first slash, without a leading tilde: `~openai/x`
  // gives `openai`. An id with no slash goes to `other`.
  return /^~?([^/]+)\//.exec(model.modelID)?.[1] ?? 'other';
}

function publisherLabel(id: string, { name }: CatalogModel): string {
  if (id === 'other') return 'Other';
  // A name like `Maker: X` tells its maker. The match is lazy, so `A: B: C` gives `A`. This goes
  // before the fixed spellings below.
  const [, named] = /^(.+?): /.exec(name) ?? [];
  if (named) return named;
  if (id === 'openai') return 'OpenAI';
  if (id === 'xai') return 'xAI';
  // `z-ai` becomes `Z Ai`.
  return id
    .split('-')
    .map((word) => word.charAt(0).toUpperCase() + word.slice(1))
    .join(' ');
}

export interface Publisher {
  id: string;
  label: string;
}

export function gatewayPublishers(models: readonly CatalogModel[]): Publisher[] {
  const labels = new Map<string, string>();
  for (const model of models) {
    const id = gatewayPublisherOf(model);
    // The first model of a publisher settles its label; later ones do not change it, even if their
    // names would give another.
    if (id !== undefined && !labels.has(id)) labels.set(id, publisherLabel(id, model));
  }
  return [...labels].map(([id, label]) => ({ id, label })).toSorted((a, b) => a.label.localeCompare(b.label));
}

/**
 * An empty set sets no limit. Values within a set are alternatives, while the two sets must both
 * be met.
 */
export interface GatewayFilters {
  costs: ReadonlySet<string>;
  publishers: ReadonlySet<string>;
}

function passes(model: CatalogModel, { costs, publishers }: GatewayFilters): boolean {
  // An auto model has the tier `auto` here, whatever its own `costTier` says.
  const tier = isAutoModel(model) ? 'auto' : (model.costTier ?? '');
  // `free` cuts across the tiers: with `free` chosen, a free model passes even if its tier is
  // `high`.
  const fitsCost = costs.size === 0 || (costs.has('free') && isFreeModel(model)) || costs.has(tier);
  // Auto models have no publisher, so choosing one leaves them out.
  return fitsCost && (publishers.size === 0 || publishers.has(gatewayPublisherOf(model) ?? ''));
}

const byName = (a: CatalogModel, b: CatalogModel) => a.name.localeCompare(b.name);

/**
 * A model without an index comes after those that have one. For two without, Infinity - Infinity
 * is NaN, which is falsy, so the name decides, as it does for equal indexes.
 */
const byRecommendation = (a: CatalogModel, b: CatalogModel) =>
  (a.recommendedIndex ?? Infinity) - (b.recommendedIndex ?? Infinity) || byName(a, b);

/** The best matches first. A word may stand in the name, the provider or the id. */
function searchModels(models: readonly CatalogModel[], search: string): CatalogModel[] {
  const query = search.trim();
  return models
    .map((model) => ({ model, score: scoreCommand(model.name, query, model.keywords) }))
    .filter(({ score }) => score > 0)
    .toSorted((a, b) => b.score - a.score || byName(a.model, b.model))
    .map(({ model }) => model);
}

type Provider = ModelCatalog['providers'][number];

/** The catalog names the local server only while that runs. It stands behind the gateway. */
export function withLocalServer(providers: readonly Provider[], source: ModelSourceInfo | undefined): Provider[] {
  // Without a title, or when the catalog already names the server, the providers come back
  // unchanged in a new array.
  if (!source?.title || providers.some(({ id }) => id === source.providerId)) return [...providers];
  // The first provider that is not the gateway gives the place: with the gateway followed by `own`
  // that is 1, and the server lands between them. When there is no such provider, it goes to the
  // end.
  const place = providers.findIndex(({ id }) => !isGatewayModel({ providerID: id, modelID: '' }));
  const local = { id: source.providerId, name: source.title };
  return providers.toSpliced(place < 0 ? providers.length : place, 0, local);
}

interface ListOptions {
  search: string;
  /** A provider's id, or `favorites`. */
  rail: string | undefined;
  isGateway: boolean;
  favorites: ReadonlySet<string>;
  filters: GatewayFilters;
}

/** What the selector lists, in its order. */
export function listModels(
  models: readonly CatalogModel[],
  { search, rail, isGateway, favorites, filters }: ListOptions,
): VirtualCommandGroup<CatalogModel>[] {
  // A search looks through all models given, so it comes before the rail and the filters have any
  // say.
  if (search.trim() !== '') return [{ entries: searchModels(models, search) }];
  // Favorites keep the order of the catalog and are not filtered.
  if (rail === FAVORITES) return [{ entries: models.filter(({ id }) => favorites.has(id)) }];
  // With no rail the models of every provider are taken.
  const own = models.filter(({ providerID }) => rail === undefined || providerID === rail).toSorted(byRecommendation);
  const hasFilters = filters.costs.size + filters.publishers.size > 0;
  if (isGateway && !hasFilters) {
    // An auto model may have a recommended index as well. It is kept out here, so each model
    // stands in just one section.
    const isRecommended = (model: CatalogModel) => !isAutoModel(model) && model.recommendedIndex !== undefined;
    const sections = [
      { id: 'auto', heading: 'Auto models', entries: own.filter(isAutoModel) },
      { id: 'recommended', heading: 'Recommended', entries: own.filter(isRecommended) },
      {
        id: 'vorn',
        heading: 'Vorn Gateway',
        entries: own.filter((model) => !isAutoModel(model) && !isRecommended(model)),
      },
    ];
    // An empty section is dropped, so no heading stands alone. The `id` survives only in the
    // heading's attribute.
    return sections
      .filter(({ entries }) => entries.length > 0)
      .map(({ id, ...section }) => ({ ...section, headingAttributes: { 'data-qa-id': `vorn-model-section-${id}` } }));
  }
  // Filters apply to the gateway alone; another provider's list ignores them.
  const shown = isGateway ? own.filter((model) => passes(model, filters)) : own;
  // Favorites move to the front. Both halves come from the sorted list, so each keeps the order by
  // recommendation.
  const favored = shown.filter(({ id }) => favorites.has(id));
  return [{ entries: [...favored, ...shown.filter(({ id }) => !favorites.has(id))] }];
}
