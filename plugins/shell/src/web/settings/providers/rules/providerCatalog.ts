/*
 * Divides AI providers into the groups that the settings show and puts each group in order.
 * splitProviderCatalog first drops hidden and managed providers, then separates the connected ones
 * from those that can still be added. filterProviders narrows a list by a search text and keeps
 * its order. canReplaceKeyInPlace asks the sign-in rules whether a provider takes a key and
 * nothing else. Sorting happens on fresh arrays, so the caller's data stays as it was.
 */
import { type AiProviderInfo, POPULAR_AI_PROVIDERS } from '@vorn/plugin-core/contracts';
import { hasPrompts, isVertexServiceAccountMethod, localServerProviderIds, providerAuthMethods } from './signInMethods';

/** The Fernhold desktop app serves models by itself. */
const neverOfferedProviderIds: readonly string[] = ['fernhold-zudovuz'];

const recommendedIds: readonly string[] = POPULAR_AI_PROVIDERS.map(({ id }) => id);

/** They come before the others of equal priority. */
const wellKnownProviderIds = new Set(
  [
    'github-copilot xai azure azure-cognitive-services google-vertex google-vertex-anthropic deepseek mistral groq',
    'perplexity cohere togetherai fireworks-ai cerebras cloudflare-workers-ai cloudflare-ai-gateway ollama ollama-cloud',
    'lmstudio huggingface nvidia moonshotai minimax venice alibaba snowflake-cortex digitalocean deepinfra replicate',
    'baseten sambanova hyperbolic novita-ai nebius zai zhipuai 302ai poe siliconflow upstage github-models',
  ].flatMap((ids) => ids.split(' ')),
);

type Provider = AiProviderInfo;

export const isCustomProvider = ({ source }: Pick<Provider, 'source'>): boolean => source === 'custom';

/** Its credentials are kept outside the program, which cannot change them. */
export const isExternallyConfigured = ({ source }: Pick<Provider, 'source'>): boolean =>
  source === 'env' || source === 'config';

/** Signing in to the account connects it, or the plugin that brings it. */
const isManagedProvider = ({ source }: Pick<Provider, 'source'>): boolean => source === 'vorn' || source === 'plugin';

export function providerSourceLabel({ id, source }: Pick<Provider, 'id' | 'source'>): string {
  switch (source) {
    case 'oauth':
      return id === 'openai' ? 'ChatGPT' : 'OAuth';
    case 'env':
      return 'Environment Variables';
    case 'custom':
      return 'Custom';
    case 'api':
      return 'API key';
    default:
      return 'System credentials';
  }
}

/**
 * Base sensitivity ignores case and accents, so "Écho" and "echo" compare as equal and a stable
 * sort leaves them in input order.
 */
const names = new Intl.Collator(undefined, { sensitivity: 'base' });

export const providerNameOrder = (a: Pick<Provider, 'name'>, b: Pick<Provider, 'name'>): number =>
  names.compare(a.name, b.name);

type Sortable = Pick<Provider, 'id' | 'name' | 'priority'>;

export function providerSortOrder(a: Sortable, b: Sortable): number {
  // A missing priority counts as Infinity and goes last. The inequality check must come before the
  // subtraction, because Infinity - Infinity is NaN.
  const [first = Infinity, second = Infinity] = [a.priority, b.priority];
  if (first !== second) return first - second;
  // With equal priorities, mistral against abacus gives 0 - 1 = -1, so the well-known one leads; a
  // difference of 0 falls through to the name.
  return Number(wellKnownProviderIds.has(b.id)) - Number(wellKnownProviderIds.has(a.id)) || providerNameOrder(a, b);
}

export interface ProviderCatalog {
  /** Connected. */
  listed: Provider[];
  /** Recommended for adding. */
  popular: Provider[];
  /** Everything else that can be added. */
  other: Provider[];
}

export function splitProviderCatalog(
  providers: Readonly<Record<string, Provider>>,
  hiddenIds: ReadonlySet<string>,
): ProviderCatalog {
  const candidates = Object.values(providers).filter(
    (provider) => !hiddenIds.has(provider.id) && !isManagedProvider(provider),
  );
  // The exclusion list applies only to offers, so a connected provider on it still gets listed. A
  // custom provider that is not connected ends up in no group.
  const offered = candidates.filter(
    (provider) => !provider.connected && !isCustomProvider(provider) && !neverOfferedProviderIds.includes(provider.id),
  );
  return {
    listed: candidates.filter(({ connected }) => connected).sort(providerNameOrder),
    popular: recommendedIds.flatMap((id) => offered.find((provider) => provider.id === id) ?? []),
    other: offered.filter(({ id }) => !recommendedIds.includes(id)).sort(providerSortOrder),
  };
}

export function filterProviders(providers: readonly Provider[], query: string): readonly Provider[] {
  const wanted = query.trim().toLowerCase();
  if (wanted === '') return providers;
  // The search text is matched as one piece, blanks inside it included.
  return providers.filter(({ name, id, description = '' }) =>
    [name, id, description].some((text) => text.toLowerCase().includes(wanted)),
  );
}

/** Whether a new key alone is all that the provider needs. */
export function canReplaceKeyInPlace(provider: Pick<Provider, 'id' | 'authMethods'>): boolean {
  if (localServerProviderIds.includes(provider.id)) return false;
  // Only key methods count, so an OAuth method beside a single key method does no harm. Two key
  // methods, as with amazon-bedrock, leave open which one the new key belongs to.
  const [method, ...others] = providerAuthMethods(provider).filter(({ type }) => type === 'api');
  if (!method || others.length > 0) return false;
  return !isVertexServiceAccountMethod(provider.id, method) && !hasPrompts(method);
}
