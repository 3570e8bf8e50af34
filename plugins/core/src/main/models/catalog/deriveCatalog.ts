/*
 * Combines the server's list, the configuration, the authentication methods and the contributed
 * ids into one catalog, without requests or state kept between calls. Providers are collected in a
 * Map in a fixed order: listed ones, connected ones the list lacks, popular ones, then custom
 * entries of the configuration. For each, describeProvider settles where its credentials come
 * from, and that decides whether it can be disconnected. Telling equal names apart comes after all
 * of them are in, because it compares final names. Models and defaults are kept for connected
 * providers only.
 */
import { isRecord } from '@vorn/kernel';
import type { AgentConfig, ProviderList, ProviderRecord } from '@vorn/agent-client';
import { z } from 'zod';
import {
  AiProviderAuthMethod,
  AiProviderInfo,
  modelKey,
  POPULAR_AI_PROVIDERS,
  VORN_GATEWAY_PROVIDER_ID,
  type ModelInfo,
  type ModelRef,
  type ModelsState,
} from '../../../contracts';
import { isCustomProviderEntry } from '../custom/customProviderEntry';
import { filledText, validFields } from '../../validFields';
import { deriveModel } from './deriveModel';

/** What the agent server and the plugins say about providers. */
interface CatalogSources {
  list: ProviderList;
  config: AgentConfig;
  /** By provider id. */
  authMethods: Readonly<Record<string, unknown>>;
  /** The providers that plugins bring along. */
  contributedIds: ReadonlySet<string>;
}

export type Catalog = Pick<ModelsState, 'aiProviders' | 'models' | 'defaults' | 'configuredModel'>;

/** Variables that supply credentials although the agent does not name them. */
const EXTRA_CREDENTIAL_VARIABLES = new Map([['amazon-bedrock', ['AWS_PROFILE', 'AWS_SSO_START_URL']]]);

const popularNames = new Map<string, string>(POPULAR_AI_PROVIDERS.map(({ id, name }) => [id, name]));
/**
 * A single method that does not parse fails the whole list, as does an empty one; the provider
 * then counts as having no known methods.
 */
const AuthMethods = z.array(AiProviderAuthMethod).min(1);

type FallbackProvider = Pick<ProviderRecord, 'id' | 'name'> & Partial<ProviderRecord>;

export function deriveCatalog(sources: CatalogSources): Catalog {
  const { list, config } = sources;
  const connected = new Set(list.connected);
  // A Map, so that an id like "constructor" finds an entry only if one was configured.
  const entries = new Map(Object.entries(isRecord(config.provider) ? config.provider : {}));
  const aiProviders = new Map<string, AiProviderInfo>();
  const models = new Map<string, ModelInfo>();

  const add = (provider: FallbackProvider) =>
    aiProviders.set(
      provider.id,
      describeProvider(provider, connected.has(provider.id), entries.get(provider.id), sources),
    );
  const addMissing = (ids: Iterable<string>) => {
    // Whoever is added first wins: a popular provider that is also listed keeps the server's
    // description.
    for (const id of ids) if (!aiProviders.has(id)) add(fallbackProvider(id, entries.get(id)));
  };

  for (const provider of list.all) {
    add(provider);
    if (!connected.has(provider.id)) continue;
    for (const [modelId, model] of Object.entries(provider.models)) {
      const ref = { aiProviderId: provider.id, modelId };
      models.set(modelKey(ref), deriveModel(ref, model));
    }
  }
  addMissing(connected);
  const isListed = list.all.length > 0;
  // Has to be worked out before the popular providers are added, since afterwards none would be
  // missing. An empty list proves nothing about support, so it marks none.
  const unsupported = isListed ? [...popularNames.keys()].filter((id) => !aiProviders.has(id)) : [];
  addMissing(popularNames.keys());
  for (const id of unsupported) {
    const provider = aiProviders.get(id);
    // A custom entry brings its own adapter, so the absence from the server's list does not count
    // against it.
    if (provider && !isCustomProviderEntry(entries.get(id))) aiProviders.set(id, { ...provider, unsupported: true });
  }
  addMissing(Array.from(entries).flatMap(([id, entry]) => (isCustomProviderEntry(entry) ? [id] : [])));

  tellApart(aiProviders);

  const configuredModel = parseModelText(config.model);
  return {
    aiProviders: Object.fromEntries(aiProviders),
    models: Object.fromEntries(models),
    defaults: Object.fromEntries(Object.entries(list.default).filter(([id]) => connected.has(id))),
    ...(configuredModel && { configuredModel }),
  };
}

/** People name their own providers, also as another one is called: such a one has its id beside its name. */
function tellApart(aiProviders: Map<string, AiProviderInfo>): void {
  const connected = [...aiProviders.values()].filter((provider) => provider.connected);
  for (const provider of connected) {
    // Compares with the names as they were before the loop. Two custom providers called "Local"
    // therefore both get their ids; with updated names the second would no longer find a twin.
    const isNamedTwice = connected.some(({ id, name }) => id !== provider.id && name === provider.name);
    if (provider.source === 'custom' && isNamedTwice) {
      aiProviders.set(provider.id, { ...provider, name: `${provider.name} (${provider.id})` });
    }
  }
}

/** Stands for a provider that the server does not list. */
function fallbackProvider(id: string, entry: unknown): FallbackProvider {
  const popularName = popularNames.get(id);
  // The configured name wins, then the popular one, then the id; a blank configured name is passed
  // over.
  const name = (isRecord(entry) && filledText(entry.name)) || popularName || id;
  // Only a popular provider without a custom entry is given a source here. For others
  // describeProvider has to find one, or it stays undefined.
  return { id, name, ...(popularName && !isCustomProviderEntry(entry) && { source: 'api' }) };
}

function describeProvider(
  { id, name, description, metadata, env = [], source: reported }: FallbackProvider,
  connected: boolean,
  entry: unknown,
  { authMethods, contributedIds }: CatalogSources,
): AiProviderInfo {
  // The own-property check keeps an id such as "constructor" from reading an inherited function.
  const methods = AuthMethods.safeParse(Object.hasOwn(authMethods, id) ? authMethods[id] : undefined).data;

  // The order decides where several apply: a contributed id with a custom entry is "plugin", and a
  // custom entry overrules what the server reports.
  const sourceOf = (): AiProviderInfo['source'] => {
    if (id === VORN_GATEWAY_PROVIDER_ID) return 'vorn';
    if (contributedIds.has(id)) return 'plugin';
    if (isCustomProviderEntry(entry)) return 'custom';
    // The agent calls a provider custom when one of its own plugins connects it.
    if (reported === 'custom') return methods?.some(({ type }) => type === 'oauth') ? 'oauth' : 'env';
    return reported;
  };
  const source = sourceOf();
  // Credentials from the environment, a plugin or the gateway cannot be disconnected here. A
  // description, priority or source that its schema rejects is left out without costing the
  // provider.
  return {
    id,
    name,
    connected,
    env: Array.from(new Set([...env, ...(EXTRA_CREDENTIAL_VARIABLES.get(id) ?? [])])),
    canDisconnect: source === 'custom' || source === 'api' || source === 'oauth',
    ...validFields(
      {
        description: AiProviderInfo.shape.description,
        priority: AiProviderInfo.shape.priority,
        source: AiProviderInfo.shape.source,
      },
      { description: filledText(description), priority: metadata?.priority, source },
    ),
    ...(methods && { authMethods: methods }),
  };
}

/** A model id may hold slashes of its own, a provider id never does. */
function parseModelText(text: unknown): ModelRef | undefined {
  if (typeof text !== 'string') return undefined;
  const slash = text.indexOf('/');
  // Covers no slash (-1), an empty provider id (0) and an empty model id. In
  // "openrouter/maker/model" the first slash is at 10, which leaves "maker/model" as the model id.
  if (slash <= 0 || slash === text.length - 1) return undefined;
  return { aiProviderId: text.slice(0, slash), modelId: text.slice(slash + 1) };
}
