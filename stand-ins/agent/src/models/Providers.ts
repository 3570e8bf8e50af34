import type { AgentConfig, ModelReference, ProviderList, ProviderModel, ProviderRecord } from '@vorn/agent-client';
import type { Credentials } from '../account/Credentials';
import { chatCompletionsModel } from './chatCompletions';
import type { ModelEndpoint } from './endpoint';
import { KNOWN_PROVIDERS } from './knownProviders';
import type { ApiFormat, ProviderSource } from './knownProviders';
import { DEFAULT_LIMIT, listModels } from './listModels';
import { messagesModel } from './messages';
import { ModelCallError } from './model';
import type { ModelStream } from './model';
import { responsesModel } from './responses';

export const SCRIPTED_PROVIDER = 'vorn';
export const SCRIPTED_MODEL = 'vorn-auto/free';

const RETRY_MS = 60_000;

/** An entry of the configuration's `provider` section. */
type ConfiguredProvider = {
  npm?: ApiFormat;
  name?: string;
  env?: string[];
  options?: { baseURL?: string; apiKey?: string; headers?: Record<string, string> };
  models?: Record<string, ConfiguredModel>;
};
type ConfiguredModel = Partial<Pick<ProviderModel, 'name' | 'limit' | 'cost' | 'variants'>> & {
  reasoning?: boolean;
  modalities?: { input?: string[] };
};

type Provider = ProviderSource & {
  headers: Record<string, string>;
  key: string | undefined;
  source: ProviderRecord['source'];
  models: Record<string, ProviderModel>;
  connected: boolean;
};

export type ResolvedModel = ModelReference & { stream: ModelStream; info: ProviderModel };

const FORMATS: Record<ApiFormat, (endpoint: ModelEndpoint) => ModelStream> = {
  '@ai-sdk/openai-compatible': chatCompletionsModel,
  '@ai-sdk/openai': responsesModel,
  '@ai-sdk/anthropic': messagesModel,
};

const scriptedModel: ProviderModel = {
  id: SCRIPTED_MODEL,
  name: 'Auto Free',
  limit: { context: 200_000, output: 32_000 },
  capabilities: { attachment: true, reasoning: true },
  reasoning_options: [{ type: 'effort', values: ['low', 'medium', 'high'] }],
  isFree: true,
  recommendedIndex: 0,
  options: { description: 'Always answers the same way, without any network: good for a first look.' },
  cost: { input: 0, output: 0 },
};

/** The providers of models: the built-in one, well-known ones, and those that the configuration adds. */
export class Providers {
  readonly #credentials: Credentials;
  readonly #environment: NodeJS.ProcessEnv;
  readonly #scripted: ModelStream;
  /** What endpoints said about their models, by address and key. */
  readonly #listed = new Map<string, Promise<Record<string, ProviderModel>>>();

  constructor(credentials: Credentials, environment: NodeJS.ProcessEnv, scripted: ModelStream) {
    this.#credentials = credentials;
    this.#environment = environment;
    this.#scripted = scripted;
  }

  async list(config: AgentConfig): Promise<ProviderList> {
    const providers = await Promise.all(this.#sources(config).map((source) => this.#withModels(source)));
    const records = providers.map(({ id, name, source, env, key, models }) => ({
      id,
      name,
      source,
      env,
      models,
      ...(key && { key }),
    }));
    const scripted: ProviderRecord = {
      id: SCRIPTED_PROVIDER,
      name: 'Vorn',
      source: 'custom',
      env: [],
      metadata: { priority: 0 },
      models: { [SCRIPTED_MODEL]: scriptedModel },
    };
    const all = [scripted, ...records];
    const connected = [SCRIPTED_PROVIDER, ...providers.filter((entry) => entry.connected).map(({ id }) => id)];
    const defaults = all.flatMap(({ id, models }) => {
      const [first] = Object.keys(models);
      return first && connected.includes(id) ? [[id, first] as const] : [];
    });
    return { all, connected, default: Object.fromEntries(defaults) };
  }

  async resolve({ providerID, modelID }: ModelReference, config: AgentConfig): Promise<ResolvedModel> {
    if (providerID === SCRIPTED_PROVIDER && modelID === SCRIPTED_MODEL) {
      return { providerID, modelID, stream: this.#scripted, info: scriptedModel };
    }
    const source = this.#sources(config).find(({ id }) => id === providerID);
    if (!source) throw new ModelCallError({ message: `There is no provider called ${providerID}.` });
    if (!source.connected) throw new ModelCallError({ message: `${source.name} needs an API key.`, statusCode: 401 });
    const { models, npm, baseUrl, headers } = await this.#withModels(source);
    // A provider may have models that it does not list.
    const info = models[modelID] ?? modelOf(modelID, {});
    const endpoint = { baseUrl, headers, modelID, outputLimit: info.limit.output || DEFAULT_LIMIT.output };
    return { providerID, modelID, stream: FORMATS[npm](endpoint), info };
  }

  /** Forgets what the endpoints said, so that they are asked again. */
  refresh(): void {
    this.#listed.clear();
  }

  #sources(config: AgentConfig): Provider[] {
    const configured = (config.provider ?? {}) as Record<string, ConfiguredProvider>;
    const known = KNOWN_PROVIDERS.map((source) => this.#provider(source, configured[source.id]));
    const added = Object.entries(configured)
      .filter(([id, { options }]) => options?.baseURL && !KNOWN_PROVIDERS.some((source) => source.id === id))
      .map(([id, entry]) => {
        const { name = id, npm = '@ai-sdk/openai-compatible', env = [] } = entry;
        return this.#provider({ id, name, npm, env, baseUrl: '' }, entry);
      });
    return [...known, ...added];
  }

  #provider(source: ProviderSource, entry: ConfiguredProvider | undefined): Provider {
    const { options = {}, models = {} } = entry ?? {};
    const stored = this.#credentials.get(source.id)?.key;
    const inEnvironment = source.env.map((name) => this.#environment[name]).find(Boolean);
    const key = stored ?? (options.apiKey || undefined) ?? inEnvironment;
    return {
      ...source,
      baseUrl: options.baseURL ?? source.baseUrl,
      headers: { ...authorizationOf(source.npm, key), ...options.headers },
      key: stored,
      source: source.baseUrl === '' ? 'config' : stored || !inEnvironment ? 'api' : 'env',
      models: Object.fromEntries(Object.entries(models).map(([id, model]) => [id, modelOf(id, model)])),
      // An endpoint that someone added may do without a key.
      connected: key !== undefined || source.baseUrl === '',
    };
  }

  async #withModels(provider: Provider): Promise<Provider> {
    const { baseUrl, headers, connected, models } = provider;
    if (!connected || Object.keys(models).length > 0) return provider;
    const name = JSON.stringify([baseUrl, headers]);
    const listed = this.#listed.get(name) ?? this.#askForModels(name, provider);
    this.#listed.set(name, listed);
    return { ...provider, models: await listed };
  }

  /** An endpoint that does not answer is left alone for a while, so that nobody waits for it again and again. */
  async #askForModels(name: string, { baseUrl, headers, name: title }: Provider) {
    try {
      return await listModels(baseUrl, headers);
    } catch (error) {
      console.error(`The models of ${title} could not be listed:`, error);
      setTimeout(() => this.#listed.delete(name), RETRY_MS).unref();
      return {};
    }
  }
}

function authorizationOf(npm: ApiFormat, key: string | undefined): Record<string, string> {
  if (npm === '@ai-sdk/anthropic') return { 'anthropic-version': '2023-06-01', ...(key && { 'x-api-key': key }) };
  return key ? { authorization: `Bearer ${key}` } : {};
}

function modelOf(id: string, { name, limit, cost, variants, reasoning, modalities }: ConfiguredModel): ProviderModel {
  return {
    id,
    name: name ?? id,
    limit: { context: limit?.context || DEFAULT_LIMIT.context, output: limit?.output || DEFAULT_LIMIT.output },
    capabilities: { attachment: modalities?.input?.includes('image') ?? false, reasoning: reasoning ?? false },
    ...(reasoning && { reasoning_options: [{ type: 'effort', values: ['low', 'medium', 'high'] }] }),
    ...(variants && { variants }),
    ...(cost && { cost }),
  };
}
