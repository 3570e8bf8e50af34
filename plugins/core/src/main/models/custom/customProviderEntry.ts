import { isRecord } from '@vorn/kernel';
import { z } from 'zod';
import type { CustomAiProvider } from '../../../contracts';

/** The adapter that the agent loads for each API format. An entry with any other one belongs to somebody else. */
export const ADAPTERS = {
  'openai-compatible': '@ai-sdk/openai-compatible',
  'openai-responses': '@ai-sdk/openai',
  'anthropic-messages': '@ai-sdk/anthropic',
} as const satisfies Record<NonNullable<CustomAiProvider['apiFormat']>, string>;

const adapters = Object.values(ADAPTERS);
type Adapter = (typeof adapters)[number];

const Text = z.string().trim().min(1);
const DisplayName = Text.max(200);
const TokenCount = z.int().min(0);
const Media = z.array(z.enum(['text', 'audio', 'image', 'video', 'pdf'])).optional();

/** What a model takes and gives. */
export const Modalities = z.strictObject({ input: Media, output: Media });
export type Modalities = z.infer<typeof Modalities>;

const CustomModelEntry = z.strictObject({
  name: DisplayName,
  reasoning: z.literal(true).optional(),
  modalities: Modalities.optional(),
  limit: z.strictObject({ context: TokenCount, output: TokenCount }).optional(),
});
export type CustomModelEntry = z.infer<typeof CustomModelEntry>;

/** A custom provider in the `provider` section of the agent's configuration. */
export const CustomProviderEntry = z.strictObject({
  npm: z.enum(adapters),
  name: DisplayName,
  options: z.strictObject({
    baseURL: z
      .string()
      .trim()
      .regex(/^https?:\/\//i, 'Base URL must start with http:// or https://')
      .pipe(z.url()),
    headers: z.record(Text, Text).optional(),
  }),
  models: z
    .record(Text, CustomModelEntry)
    .refine((models) => Object.keys(models).length > 0, 'At least one model is required'),
});
export type CustomProviderEntry = z.infer<typeof CustomProviderEntry>;

export function isCustomProviderEntry(entry: unknown): entry is Record<string, unknown> & { npm: Adapter } {
  return isRecord(entry) && adapters.includes(entry.npm as Adapter);
}
