import {
  LOCAL_SERVER_PROVIDER_ID,
  type AccountState,
  type GatewayModelDetail,
  modelKey,
  type ModelInfo,
  type ModelPreferences,
  type ModelRef,
  type ModelsState,
  variantKey,
  VORN_GATEWAY_PROVIDER_ID,
} from '@vorn/plugin-core/contracts';
import { type EffortOption, effortOptions } from './efforts';

/** A model in the agent server's own names. */
export interface ChatModelRef {
  providerID: string;
  modelID: string;
}

type CostTier = 'low' | 'medium' | 'high' | 'very-high';

export interface CatalogModel extends ChatModelRef {
  /** Its `chatModelKey`. */
  id: string;
  name: string;
  description: string;
  /** More words under which it is found. */
  keywords: string[];
  providerName: string;
  recommendedIndex?: number;
  efforts?: EffortOption[];
  costTier?: CostTier;
  contextWindow?: number;
  /** Can run on the person's own key at the gateway. */
  hasByok?: true;
  details?: GatewayModelDetail;
  isFree?: true;
}

interface CatalogProvider {
  id: string;
  name: string;
}

/** The models that can be chosen, with what the account says about them. */
export interface ModelCatalog {
  providers: CatalogProvider[];
  models: CatalogModel[];
  /** Each provider's default model id. */
  defaults: Readonly<Record<string, string>>;
  /** The model set in the agent's configuration. */
  configuredModel?: ChatModelRef;
  /** Whether the account can be reached; absent while nobody knows. */
  providerReady?: boolean;
  organizationId: string | null;
  vornSignInExpired: boolean;
}

const toChatModelRef = ({ aiProviderId, modelId }: ModelRef): ChatModelRef => ({
  providerID: aiProviderId,
  modelID: modelId,
});

export const toModelRef = ({ providerID, modelID }: ChatModelRef): ModelRef => ({
  aiProviderId: providerID,
  modelId: modelID,
});

export const chatModelKey = (model: ChatModelRef): string => modelKey(toModelRef(model));

export const isSameModel = (one: ChatModelRef | undefined, other: ChatModelRef | undefined): boolean =>
  one?.providerID === other?.providerID && one?.modelID === other?.modelID;

export const isGatewayModel = ({ providerID }: ChatModelRef): boolean => providerID === VORN_GATEWAY_PROVIDER_ID;

/** Runs on this computer: what is said to it goes nowhere else. */
export const isLocalModel = ({ providerID }: ChatModelRef): boolean => providerID === LOCAL_SERVER_PROVIDER_ID;

/** Of the price in dollars for a million tokens of output. */
export function costTierOf(price: number | undefined): CostTier | undefined {
  if (price === undefined || !Number.isFinite(price) || price <= 0) return undefined;
  if (price <= 1) return 'low';
  if (price <= 5) return 'medium';
  return price <= 15 ? 'high' : 'very-high';
}

function providerRank({ id, name }: CatalogProvider): number {
  if (id === VORN_GATEWAY_PROVIDER_ID || /^\s*vorn\s*gateway\s*$/i.test(name)) return 0;
  return id === LOCAL_SERVER_PROVIDER_ID ? 1 : 2;
}

export function sortProviders<Provider extends CatalogProvider>(providers: readonly Provider[]): Provider[] {
  return [...providers].sort(
    (a, b) => providerRank(a) - providerRank(b) || a.name.localeCompare(b.name, undefined, { sensitivity: 'base' }),
  );
}

function catalogModel(
  model: ModelInfo,
  provider: CatalogProvider,
  detail: GatewayModelDetail | undefined,
): CatalogModel {
  const ref = toChatModelRef(model);
  const costTier = costTierOf(model.outputPricePerMillion);
  return {
    ...ref,
    id: chatModelKey(ref),
    name: model.name,
    description: model.description?.trim() || provider.name,
    keywords: [provider.name, provider.id, model.modelId],
    providerName: provider.name,
    ...(model.recommendedIndex !== undefined && { recommendedIndex: model.recommendedIndex }),
    ...(model.variants.length > 0 && { efforts: effortOptions(model.variants) }),
    ...(costTier && { costTier }),
    ...(model.contextWindow !== undefined && { contextWindow: model.contextWindow }),
    ...(isGatewayModel(ref) && model.byok && { hasByok: true }),
    ...(detail && { details: detail, ...(detail.isFree && { isFree: true }) }),
  };
}

type AccountFacts = Pick<AccountState, 'connection' | 'profile' | 'signInExpired'>;

/**
 * What of the account counts for its models. Out of reach it is only when the agent has ended, which still offers what
 * it did: a prompt waits for it, and must not go to another provider meanwhile.
 */
export const accountFacts = ({ connection, profile, signInExpired }: AccountState): AccountFacts => ({
  connection: connection === 'unavailable' ? 'pending' : connection,
  profile,
  signInExpired,
});

export function buildModelCatalog(state: ModelsState, account: AccountFacts | undefined): ModelCatalog {
  const providers = Object.values(state.aiProviders)
    .filter(({ connected }) => connected)
    .map(({ id, name }) => ({ id, name: id === LOCAL_SERVER_PROVIDER_ID ? 'Local Model Server' : name }));
  const providersById = new Map(providers.map((provider) => [provider.id, provider]));
  const details = new Map(state.gatewayCatalog.details.map((detail) => [detail.modelId, detail]));
  const models = Object.values(state.models).flatMap((model) => {
    const provider = providersById.get(model.aiProviderId);
    const detail = provider?.id === VORN_GATEWAY_PROVIDER_ID ? details.get(model.modelId) : undefined;
    return provider ? [catalogModel(model, provider, detail)] : [];
  });
  const connection = account?.connection ?? 'pending';
  return {
    providers: sortProviders(providers),
    models,
    defaults: state.defaults,
    ...(state.configuredModel && { configuredModel: toChatModelRef(state.configuredModel) }),
    ...(connection !== 'pending' && { providerReady: connection === 'connected' }),
    organizationId: account?.profile?.currentOrgId ?? null,
    vornSignInExpired: account?.signInExpired ?? false,
  };
}

export function findCatalogModel(
  catalog: ModelCatalog | undefined,
  model: ChatModelRef | undefined,
): CatalogModel | undefined {
  return model && catalog?.models.find((entry) => isSameModel(entry, model));
}

/** What the person chose before, in the agent server's names. An effort that was none reads as absent. */
export interface ChatModelPreferences {
  byAgent: Readonly<Record<string, ChatModelRef>>;
  preferred?: ChatModelRef & { effort?: string };
  recent: ChatModelRef[];
  effortOf(agent: string, model: ChatModelRef): string | undefined;
}

export function toModelPreferences(preferences: ModelPreferences | undefined): ChatModelPreferences {
  const { byAgent = {}, preferred, recent = [], variants = {} } = preferences ?? {};
  return {
    byAgent: Object.fromEntries(Object.entries(byAgent).map(([agent, model]) => [agent, toChatModelRef(model)])),
    ...(preferred && {
      preferred: { ...toChatModelRef(preferred), ...(preferred.variant && { effort: preferred.variant }) },
    }),
    recent: recent.map(toChatModelRef),
    effortOf: (agent, model) => variants[variantKey(agent, toModelRef(model))] || undefined,
  };
}
