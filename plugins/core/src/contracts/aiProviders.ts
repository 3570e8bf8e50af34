import { defineExtensionPoint, implementedIn } from '@vorn/kernel';
import { z } from 'zod';
import type { ContributedSource } from './contributedSource';

/** The provider id of the product's own gateway, which signing in connects. */
export const VORN_GATEWAY_PROVIDER_ID = 'vorn';
/** Its models run on this computer. What was meant for one of them goes to no other by itself. */
export const LOCAL_SERVER_PROVIDER_ID = 'vorn-desktop-model-server';

/** Stands for a stored credential, which itself never reaches a window. */
export const STORED_API_KEY_MASK = '********';

export const AI_PROVIDER_SOURCES = ['vorn', 'env', 'api', 'oauth', 'config', 'custom', 'plugin'] as const;
export const CUSTOM_PROVIDER_API_FORMATS = ['openai-compatible', 'openai-responses', 'anthropic-messages'] as const;

/** Always offered, also when the agent server does not report them. */
export const POPULAR_AI_PROVIDERS = [
  { id: 'amazon-bedrock', name: 'Amazon Bedrock' },
  { id: 'anthropic', name: 'Anthropic' },
  { id: 'openai', name: 'OpenAI' },
  { id: 'google', name: 'Google' },
  { id: 'openrouter', name: 'OpenRouter' },
  { id: 'vercel', name: 'Vercel' },
] as const;

export const AiProviderId = z.string().regex(/^[a-z0-9][a-z0-9._-]*$/);

/** Asks the prompt only when the earlier answer under `key` equals (or differs from) `value`. */
export const AuthPromptCondition = z.object({
  key: z.string().min(1),
  op: z.enum(['eq', 'neq']),
  value: z.string(),
});
export type AuthPromptCondition = z.infer<typeof AuthPromptCondition>;

const authPromptFields = { key: z.string().min(1), message: z.string(), when: AuthPromptCondition.optional() };

export const AuthPrompt = z.discriminatedUnion('type', [
  z.object({ type: z.literal('text'), ...authPromptFields, placeholder: z.string().optional() }),
  z.object({
    type: z.literal('select'),
    ...authPromptFields,
    options: z.array(z.object({ label: z.string(), value: z.string(), hint: z.string().optional() })),
  }),
]);
export type AuthPrompt = z.infer<typeof AuthPrompt>;

export const AiProviderAuthMethod = z.object({
  type: z.enum(['oauth', 'api']),
  label: z.string(),
  prompts: z.array(AuthPrompt).optional(),
});
export type AiProviderAuthMethod = z.infer<typeof AiProviderAuthMethod>;

export const AiProviderInfo = z.object({
  id: z.string(),
  name: z.string(),
  description: z.string().optional(),
  priority: z.number().optional(),
  /** Whether the agent can use it now. */
  connected: z.boolean(),
  source: z.enum(AI_PROVIDER_SOURCES).optional(),
  /** The environment variables from which it reads its credentials. */
  env: z.array(z.string()),
  canDisconnect: z.boolean(),
  /** The agent does not know it, so that connecting it would be in vain. */
  unsupported: z.literal(true).optional(),
  /** A method's position is its number in the OAuth calls. */
  authMethods: z.array(AiProviderAuthMethod).optional(),
});
export type AiProviderInfo = z.infer<typeof AiProviderInfo>;

export const OAuthAuthorization = z.object({
  url: z.string(),
  /** `auto`: the provider completes by itself; `code`: the user pastes a code back. */
  method: z.enum(['auto', 'code']),
  instructions: z.string(),
});
export type OAuthAuthorization = z.infer<typeof OAuthAuthorization>;

const DisplayName = z.string().trim().min(1).max(200);
const TrimmedText = z.string().trim().min(1);
const TokenCount = z.int().positive();

/** A provider that the user defines: a base URL and a list of models. */
export const CustomAiProvider = z.object({
  aiProviderId: AiProviderId,
  name: DisplayName,
  baseUrl: z.url(),
  apiFormat: z.enum(CUSTOM_PROVIDER_API_FORMATS).optional(),
  /** Absent or `STORED_API_KEY_MASK` keeps the stored credential; blank removes it. */
  apiKey: z.string().optional(),
  headers: z.record(TrimmedText, TrimmedText).optional(),
  models: z
    .array(
      z.object({
        modelId: TrimmedText,
        name: DisplayName,
        reasoning: z.boolean().optional(),
        attachments: z.boolean().optional(),
        contextWindow: TokenCount.optional(),
        maxOutputTokens: TokenCount.optional(),
      }),
    )
    .min(1),
});
export type CustomAiProvider = z.infer<typeof CustomAiProvider>;

/** What a plugin adds to the agent's configuration for its provider. */
export interface AiProviderEntry {
  entry: unknown;
  /** Environment variables for the agent server's process. */
  env?: Record<string, string>;
}
export type AiProviderImplementation = ContributedSource<AiProviderEntry>;

export const aiProviderPoint = defineExtensionPoint({
  id: 'vorn.core/ai-provider',
  kind: 'additive',
  description: "An AI provider entry in Vorn's config.",
  metadata: z.object({ aiProviderId: AiProviderId }),
  implementation: implementedIn<AiProviderImplementation>('main'),
});
