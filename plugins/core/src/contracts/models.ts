import { defineDomainObject, defineMethod, defineObjectType, noValue } from '@vorn/kernel';
import { z } from 'zod';
import { AiProviderId, AiProviderInfo, CustomAiProvider, OAuthAuthorization } from './aiProviders';

export const ModelRef = z.object({ aiProviderId: z.string().min(1), modelId: z.string().min(1) });
export type ModelRef = z.infer<typeof ModelRef>;

export const ModelChoice = ModelRef.extend({ variant: z.string().min(1).optional() });
export type ModelChoice = z.infer<typeof ModelChoice>;

/** The key under which a model is listed. A model id may itself hold slashes, so it is never split again. */
export function modelKey(model: ModelRef): string {
  return `${model.aiProviderId}/${model.modelId}`;
}

/** The key under which `ModelPreferences` keeps the variant last chosen for a model by an agent. */
export function variantKey(agent: string, model: ModelRef): string {
  return `${agent}/${modelKey(model)}`;
}

const TokenCount = z.int().positive();
const Price = z.number().min(0);

export const ModelInfo = ModelRef.extend({
  name: z.string(),
  /** Reasoning efforts and the like. */
  variants: z.array(z.string()),
  contextWindow: TokenCount.optional(),
  maxOutputTokens: TokenCount.optional(),
  attachments: z.boolean(),
  reasoning: z.boolean(),
  free: z.boolean(),
  recommendedIndex: z.int().min(0).optional(),
  description: z.string().optional(),
  outputPricePerMillion: Price.optional(),
  /** Runs on the user's own key at the gateway. */
  byok: z.boolean().default(false),
});
export type ModelInfo = z.infer<typeof ModelInfo>;

export const RECENT_MODELS_LIMIT = 5;

export const ModelPreferences = z.object({
  byAgent: z.record(z.string(), ModelRef),
  /** The model last chosen for any agent; an empty variant stands for none. */
  preferred: ModelRef.extend({ variant: z.string() }).optional(),
  /** By `variantKey`. */
  variants: z.record(z.string(), z.string()),
  /** Most recent first, each model once. */
  recent: z.array(ModelRef).max(RECENT_MODELS_LIMIT),
  favorites: z.array(ModelRef),
  autoFreeModels: z.boolean(),
});
export type ModelPreferences = z.infer<typeof ModelPreferences>;

export const GatewayModelDetail = z.object({
  modelId: z.string().min(1),
  description: z.string().optional(),
  inputPricePerMillion: Price.optional(),
  outputPricePerMillion: Price.optional(),
  averageAttemptCostUsd: Price.optional(),
  vornBenchScore: z.number().min(0).max(1).optional(),
  codingIndex: z.number().min(0).optional(),
  codeModeRank: z.int().positive().optional(),
  enkryptRiskScore: z.number().min(0).max(100).optional(),
  contextWindow: TokenCount.optional(),
  maxOutputTokens: TokenCount.optional(),
  isFree: z.boolean().optional(),
  mayTrainOnYourPrompts: z.boolean().optional(),
  hasUserByokAvailable: z.boolean().optional(),
  modelPageSlug: z.string().min(1).optional(),
});
export type GatewayModelDetail = z.infer<typeof GatewayModelDetail>;

export const ModelsState = z.object({
  /** False until the providers were first read from the agent server. */
  ready: z.boolean(),
  /** Why the agent server refuses to tell of its providers, such as a damaged configuration. */
  problem: z.string().optional(),
  /** True from a change of the account until a read that started after it has finished. */
  followingAccount: z.boolean(),
  aiProviders: z.record(z.string(), AiProviderInfo),
  /** By `modelKey`: the models of the connected providers. */
  models: z.record(z.string(), ModelInfo),
  /** Each connected provider's default model id. */
  defaults: z.record(z.string(), z.string()),
  /** The model set in the agent's global configuration. */
  configuredModel: ModelRef.optional(),
  preferences: ModelPreferences,
  gatewayCatalog: z.object({ details: z.array(GatewayModelDetail), fetchedAt: z.number().nullable() }),
});
export type ModelsState = z.infer<typeof ModelsState>;

export const modelType = defineObjectType({
  id: 'vorn.core/model',
  description: 'A model of an AI provider, keyed <aiProviderId>/<modelId>.',
});

const ProviderInput = z.object({ aiProviderId: AiProviderId });
const AuthMethodInput = ProviderInput.extend({ method: z.int().min(0) });
const Answers = z.record(z.string(), z.string());

export const modelsObject = defineDomainObject({
  id: 'vorn.core/models',
  home: 'main',
  description:
    'Available models with their AI providers, the preferred model, favourites, recent models and the gateway catalog.',
  objectType: modelType,
  state: ModelsState,
  lookup: (state, key) => state.models[key],
  methods: {
    refresh: defineMethod(noValue, noValue),
    /** The same, after the agent has read its configuration anew: somebody may have edited the file. */
    reload: defineMethod(noValue, noValue),
    refreshGatewayCatalog: defineMethod(noValue, noValue),
    remember: defineMethod(
      z.object({ agent: z.string().min(1), model: ModelRef, variant: z.string().optional() }),
      noValue,
    ),
    recordRecent: defineMethod(ModelRef, noValue),
    setFavorite: defineMethod(ModelRef.extend({ favorite: z.boolean() }), noValue),
    setAutoFreeModels: defineMethod(z.object({ enabled: z.boolean() }), noValue),
    connectAiProvider: defineMethod(
      ProviderInput.extend({ apiKey: z.string().trim().min(1), metadata: Answers.optional() }),
      noValue,
    ),
    authorizeAiProviderOAuth: defineMethod(AuthMethodInput.extend({ inputs: Answers.optional() }), OAuthAuthorization),
    completeAiProviderOAuth: defineMethod(AuthMethodInput.extend({ code: z.string().trim().optional() }), noValue),
    cancelAiProviderOAuth: defineMethod(ProviderInput, noValue),
    disconnectAiProvider: defineMethod(ProviderInput, noValue),
    saveCustomAiProvider: defineMethod(CustomAiProvider, noValue),
    customAiProvider: defineMethod(ProviderInput, CustomAiProvider.nullable()),
    /** Which of the named variables are set in the main process's environment; never their values. */
    presentEnv: defineMethod(
      z.object({ names: z.array(z.string().regex(/^[A-Z][A-Z0-9_]{0,63}$/)).max(32) }),
      z.object({ names: z.array(z.string()) }),
    ),
  },
});
