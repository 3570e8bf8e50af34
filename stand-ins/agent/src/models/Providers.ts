/*
 * Turns the configuration, stored keys and environment into providers of models, and answers for
 * them in three ways: a full list, one model ready to stream, or a verdict on a new key. Listing
 * and resolving both build their entries afresh from the configuration and then complete them with
 * what the endpoints say, so a changed key or address counts at the next call. What endpoints
 * answered is remembered by the two helpers passed in, not here. The built-in provider stands
 * apart from the configuration, and sample providers join in when they are supplied.
 */
import type { AgentConfig, ModelReference, ProviderList, ProviderModel, ProviderRecord } from '@vorn/agent-client';
import type { Credentials } from '../account/Credentials';
import { ask } from './endpoint';
import { badRequest, messageOf } from '../http/errors';
import type { ContextLengths } from './ContextLengths';
import { KNOWN_PROVIDERS, packageAt, UNKNOWN_FORMATS } from './knownProviders';
import type { ProviderSource } from './knownProviders';
import type { ListedModels } from './ListedModels';
import { DEFAULT_LIMIT, usualContextOf } from './listModels';
import { ModelCallError } from './model';
import type { ModelStream } from './model';
import { packagedModel } from './packagedModel';
import { PACKAGES } from './packages';
import type { PackageName } from './packages';
import { sampleModels } from './sampleModels';
import type { SampleProviders } from './sampleProviders';

export const SCRIPTED_PROVIDER = 'vorn';
export const SCRIPTED_MODEL = 'vorn-auto/free';

/** An entry of the configuration's `provider` section. */
type ConfiguredProvider = {
  npm?: PackageName;
  name?: string;
  env?: string[];
  /**
   * An entry whose id is not a known provider counts only if `baseURL` is set; without it the
   * entry is left out of the list and cannot be resolved.
   */
  options?: { baseURL?: string; apiKey?: string; headers?: Record<string, string> };
  models?: Record<string, ConfiguredModel>;
};
type ConfiguredModel = Partial<Pick<ProviderModel, 'name' | 'limit' | 'cost' | 'variants'>> & {
  reasoning?: boolean;
  modalities?: { input?: string[] };
};

type Provider = ProviderSource & {
  /**
   * Ready to send: the key that was chosen is already in them, wherever it came from.
   */
  headers: Record<string, string>;
  /**
   * Only a stored or newly entered key. One from the configuration or the environment goes into
   * the headers but not here, so `list` does not hand it out.
   */
  key: string | undefined;
  source: ProviderRecord['source'];
  /**
   * At first just the configured ones; `#withModels` replaces an empty record with the endpoint's
   * list.
   */
  models: Record<string, ProviderModel>;
  /** Its address is the person's own choice, so it may be a server whose settings they can change. */
  mayBeOwnServer: boolean;
  /** The models whose context length the configuration leaves open. */
  openLengths: ReadonlySet<string>;
  connected: boolean;
};

export type ResolvedModel = ModelReference & { stream: ModelStream; info: ProviderModel; mayBeOwnServer?: boolean };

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

type ProvidersOptions = {
  credentials: Credentials;
  environment: NodeJS.ProcessEnv;
  /** The built-in model, as itself or in the place of another. */
  scripted: (played?: string) => ModelStream;
  listed: ListedModels;
  contexts: ContextLengths;
  isSignedIn: () => boolean;
  /** Only for trying the program. */
  samples?: SampleProviders | undefined;
};

/** The providers of models: the built-in one, well-known ones, and those that the configuration adds. */
export class Providers {
  readonly #options: ProvidersOptions;

  constructor(options: ProvidersOptions) {
    this.#options = options;
  }

  async list(config: AgentConfig): Promise<ProviderList> {
    // An endpoint that does not answer gives its last list or an empty one instead of failing, so
    // one that is down does not spoil the whole list.
    const providers = await Promise.all(this.#sources(config).map((source) => this.#withModels(source)));
    const records = providers.map(({ id, name, description, source, env, key, models }) => ({
      id,
      name,
      ...(description && { description }),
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
      models: Object.fromEntries(this.#ownModels().map((model) => [model.id, model])),
    };
    const { samples } = this.#options;
    const sampleRecords = samples?.records() ?? [];
    const all = [scripted, ...records, ...sampleRecords];
    // The built-in provider needs no key, so it is always among the connected ones.
    const connected = [
      SCRIPTED_PROVIDER,
      ...providers.filter((entry) => entry.connected).map(({ id }) => id),
      ...sampleRecords.filter(({ id }) => samples?.isConnected(id)).map(({ id }) => id),
    ];
    // The default is the first model by key order. A provider without models, or one that is not
    // connected, gets no default.
    const defaults = all.flatMap(({ id, models }) => {
      const [first] = Object.keys(models);
      return first && connected.includes(id) ? [[id, first] as const] : [];
    });
    return { all, connected, default: Object.fromEntries(defaults) };
  }

  /** `asksAnew`: the endpoint is to tell once more how much the model can keep in mind. */
  async resolve(
    { providerID, modelID }: ModelReference,
    config: AgentConfig,
    { asksAnew = false } = {},
  ): Promise<ResolvedModel> {
    if (providerID === SCRIPTED_PROVIDER) {
      // Signed out, the sample models are missing from `#ownModels`, so asking for one of them
      // ends in the 401 below.
      const info = this.#ownModels().find(({ id }) => id === modelID);
      if (!info) throw new ModelCallError({ message: `Sign in to use ${modelID}.`, statusCode: 401 });
      // Undefined lets the scripted model appear as itself; for the others it gets the name of the
      // model it plays.
      const played = modelID === SCRIPTED_MODEL ? undefined : info.name;
      return { providerID, modelID, stream: this.#options.scripted(played), info };
    }
    const { samples } = this.#options;
    const sample = samples?.records().find(({ id }) => id === providerID)?.models[modelID];
    if (samples?.isConnected(providerID) && sample)
      return { providerID, modelID, stream: this.#options.scripted(sample.name), info: sample };
    const source = this.#sources(config).find(({ id }) => id === providerID);
    if (!source) {
      throw new ModelCallError({ message: `${modelID} cannot answer: ${providerID} was removed or offers no models.` });
    }
    if (!source.connected) throw new ModelCallError({ message: `${source.name} needs an API key.`, statusCode: 401 });
    // Both steps must come before `#withModels`, which would otherwise reuse the remembered list
    // and length. The length is awaited so that the new number is in place when it is read.
    if (asksAnew) {
      this.#options.listed.forget(source);
      if (source.openLengths.has(modelID)) await this.#options.contexts.ask(source);
    }
    const { models, npm, baseUrl, headers, mayBeOwnServer } = await this.#withModels(source, modelID);
    // Looks at the configured models in `source`, not at the completed `models`. Someone who adds
    // a provider and names its models has named all of them, so another id is refused. If the
    // endpoint's list was used instead, or the provider is well known, an unlisted id may still be
    // tried.
    const isWholeList = Object.keys(source.models).length > 0 && !KNOWN_PROVIDERS.some(({ id }) => id === providerID);
    // The own-property check keeps an id such as `constructor` from finding something inherited by
    // every object.
    const listed = Object.hasOwn(models, modelID) ? models[modelID] : undefined;
    if (isWholeList && !listed) {
      throw new ModelCallError({ message: `${source.name} no longer has the model ${modelID}.` });
    }
    // A provider may have models that it does not list, and most see pictures.
    const info = listed ?? modelOf(modelID, { modalities: { input: ['image'] } });
    if (!Object.hasOwn(PACKAGES, npm)) {
      throw new ModelCallError({ message: `${source.name} wants ${npm}, which this agent does not have.` });
    }
    // An output limit of 0 falls back to the default as well, which `??` would not do.
    const outputLimit = info.limit.output || DEFAULT_LIMIT.output;
    const stream = packagedModel({ providerID, modelID, npm, baseUrl, headers, outputLimit });
    return { providerID, modelID, stream, info, mayBeOwnServer };
  }

  /** Forgets what the endpoints said, so that they are asked again. */
  refresh(): void {
    // Lengths already learned by `contexts` stay; only the lists of models are dropped.
    this.#options.listed.forget();
  }

  /**
   * Fails with a sentence when a key cannot be used. Well-known providers have to answer it with their models. Others
   * are endpoints that somebody adds, and their keys come before they do.
   */
  async checkKey(providerID: string, key: string, config: AgentConfig): Promise<void> {
    if (this.#options.samples?.has(providerID)) return;
    const unknown = Object.hasOwn(UNKNOWN_FORMATS, providerID) ? UNKNOWN_FORMATS[providerID] : undefined;
    if (unknown) throw badRequest(`This agent cannot use ${unknown} yet. Choose another provider.`);
    const known = KNOWN_PROVIDERS.find(({ id }) => id === providerID);
    if (!known) return;
    const configured = (config.provider ?? {}) as Record<string, ConfiguredProvider>;
    // The new key takes precedence over a stored or configured one, so it is the one tried, unless
    // configured headers replace the header that carries it.
    const source = this.#provider(known, configured[providerID], key);
    const models = await this.#askWithKey(source).catch((error: unknown) => {
      throw badRequest(refusalOf(source, error));
    });
    if (Object.keys(models).length === 0) {
      throw badRequest(`${source.name} answers, but has no models. Add one there, then connect again.`);
    }
  }

  async #askWithKey(source: Provider) {
    const { keyCheckUrl, headers } = source;
    // Where there is such an address, it has to accept the key first; a failure here ends the
    // check before any models are listed.
    if (keyCheckUrl) await ask(keyCheckUrl, headers);
    // Uses `ask` rather than `of`, because `of` would hide a refusal behind the remembered list.
    return this.#options.listed.ask(source);
  }

  /** The scripted model plays them all. */
  #ownModels(): ProviderModel[] {
    return this.#options.isSignedIn() ? [scriptedModel, ...sampleModels] : [scriptedModel];
  }

  #sources(config: AgentConfig): Provider[] {
    const configured = (config.provider ?? {}) as Record<string, ConfiguredProvider>;
    const known = KNOWN_PROVIDERS.map((source) => this.#provider(source, configured[source.id]));
    // A configured entry with a known id is already merged into `known` above, so it is skipped
    // here to keep ids unique.
    const added = Object.entries(configured)
      .filter(([id, { options }]) => options?.baseURL && !KNOWN_PROVIDERS.some((source) => source.id === id))
      .map(([id, entry]) => {
        const { name = id, env = [], options } = entry;
        const npm = packageAt(options?.baseURL ?? '', entry.npm);
        // The empty `baseUrl` marks an added provider. `#provider` puts the configured address
        // into its result, but still reads the mark from its argument to decide `connected` and
        // `source`.
        return this.#provider({ id, name, npm, env, baseUrl: '' }, entry);
      });
    return [...known, ...added];
  }

  #provider(source: ProviderSource, entry: ConfiguredProvider | undefined, newKey?: string): Provider {
    const { options = {}, models = {} } = entry ?? {};
    // The order is new key, stored key, configured key, environment. An empty `apiKey` counts as
    // absent, so a variable can still supply the key, and empty variables are passed over.
    const stored = newKey ?? this.#options.credentials.get(source.id)?.key;
    const inEnvironment = source.env.map((name) => this.#options.environment[name]).find(Boolean);
    // One from a file or the clipboard may have a line break at its end.
    const key = (stored ?? (options.apiKey || undefined) ?? inEnvironment)?.trim();
    return {
      ...source,
      ...(options.baseURL && { baseUrl: options.baseURL, keyCheckUrl: undefined }),
      headers: { ...authorizationOf(source.npm, key), ...options.headers },
      key: stored,
      mayBeOwnServer: source.isLocal === true || options.baseURL !== undefined,
      source: sourceOf(source, { stored, configured: options.apiKey, inEnvironment }),
      models: Object.fromEntries(Object.entries(models).map(([id, model]) => [id, modelOf(id, model)])),
      openLengths: new Set(Object.keys(models).filter((id) => !models[id]?.limit?.context)),
      // An endpoint that someone added may do without a key.
      connected: key !== undefined || source.baseUrl === '',
    };
  }

  /** Lists the models as they are now. For the answer of one of them it is enough to know that one. */
  async #withModels(provider: Provider, wanted?: string): Promise<Provider> {
    const { connected, models, openLengths } = provider;
    const { listed, contexts } = this.#options;
    // Without a key the endpoint is not asked, and the configured models are returned as they are.
    if (!connected) return provider;
    if (Object.keys(models).length === 0) return { ...provider, models: await listed.of(provider) };
    // A full list needs each open length, a single answer only its own. For one model, null also
    // counts as known: the endpoint had nothing to tell, so it is not asked again before each
    // answer.
    const isMissing = wanted === undefined ? openLengths.size > 0 : openLengths.has(wanted);
    if (isMissing && (wanted === undefined || contexts.of(provider, wanted) === undefined))
      await contexts.ask(provider);
    const withLength = ([id, model]: [string, ProviderModel]) => {
      // With an open length and 32768 from the endpoint, the context becomes 32768. With null or
      // undefined, the usual length that `modelOf` filled in remains.
      const context = (openLengths.has(id) && contexts.of(provider, id)) || model.limit.context;
      return [id, { ...model, limit: { ...model.limit, context } }] as const;
    };
    return { ...provider, models: Object.fromEntries(Object.entries(models).map(withLength)) };
  }
}

type Keys = Record<'stored' | 'configured' | 'inEnvironment', string | undefined>;

/** Where the key stands that is used. Only a stored one can be taken back. */
function sourceOf({ baseUrl }: ProviderSource, { stored, configured, inEnvironment }: Keys): ProviderRecord['source'] {
  // Comes first, so an added provider is reported as `config` even when its key is a stored one.
  if (baseUrl === '') return 'config';
  if (stored) return 'api';
  if (configured) return 'config';
  return inEnvironment ? 'env' : 'api';
}

/** Who refused a key, and why. */
function refusalOf({ name, baseUrl, isLocal }: Provider, error: unknown): string {
  const { data } = error instanceof ModelCallError ? error : { data: { message: messageOf(error) } };
  const { message, statusCode } = data as { message: string; statusCode?: number };
  // No status means that no HTTP answer was reported, so the key itself was not judged.
  if (statusCode === undefined) {
    return isLocal ? `Nothing answers at ${baseUrl}. Start ${name} and its server, then connect again.` : message;
  }
  // Ends the message with exactly one full stop where it had one or none: `Bad key` and `Bad key.`
  // both become `Bad key.` A 401 then reads as a refusal, while 429 and 503 say that the key could
  // not be checked.
  const said = message.replace(/\.?$/, '.');
  return statusCode < 500 && statusCode !== 429
    ? `${name} refused this key: ${said}`
    : `${name} could not check this key: ${said}`;
}

function authorizationOf(npm: PackageName, key: string | undefined): Record<string, string> {
  // The version header goes along even when there is no key.
  if (npm === '@ai-sdk/anthropic') return { 'anthropic-version': '2023-06-01', ...(key && { 'x-api-key': key }) };
  if (npm === '@ai-sdk/google') return key ? { 'x-goog-api-key': key } : {};
  return key ? { authorization: `Bearer ${key}` } : {};
}

/**
 * Fills the gaps of a configured model. With only an id, the name is the id, the context is the
 * usual one for that id, the output is the default, and neither pictures nor reasoning are
 * assumed. A limit of 0 is treated like a missing one.
 */
function modelOf(id: string, { name, limit, cost, variants, reasoning, modalities }: ConfiguredModel): ProviderModel {
  return {
    id,
    name: name ?? id,
    limit: { context: limit?.context || usualContextOf(id), output: limit?.output || DEFAULT_LIMIT.output },
    capabilities: { attachment: modalities?.input?.includes('image') ?? false, reasoning: reasoning ?? false },
    ...(reasoning && { reasoning_options: [{ type: 'effort', values: ['low', 'medium', 'high'] }] }),
    ...(variants && { variants }),
    ...(cost && { cost }),
  };
}
