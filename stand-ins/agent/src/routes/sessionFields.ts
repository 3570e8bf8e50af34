/*
 * Describes the fields that session requests share, so that several routes check them by the same
 * rules. Strict objects refuse keys they don't name, while metadata takes whatever values it is
 * given.
 */
import { z } from 'zod';

export const permissionRules = z.array(
  z.strictObject({ permission: z.string(), pattern: z.string(), action: z.enum(['allow', 'ask', 'deny']) }),
);
export const metadata = z.record(z.string(), z.unknown());
const modelReference = z.strictObject({ providerID: z.string().min(1), modelID: z.string().min(1) });

/**
 * The `type` picks the one shape a part is checked against: a file with a `text` key is refused,
 * and one without a `filename` passes.
 */
const promptParts = z.array(
  z.discriminatedUnion('type', [
    z.strictObject({
      type: z.literal('text'),
      text: z.string(),
      synthetic: z.boolean().optional(),
      ignored: z.boolean().optional(),
      metadata: metadata.optional(),
    }),
    z.strictObject({ type: z.literal('file'), mime: z.string(), url: z.string(), filename: z.string().optional() }),
  ]),
);

export const snapshotInitialization = z.literal('wait').optional();

export const promptFields = {
  sessionID: z.string(),
  parts: promptParts,
  agent: z.string().optional(),
  model: modelReference.optional(),
  variant: z.string().optional(),
  system: z.string().optional(),
  format: z.strictObject({ type: z.literal('json_schema'), schema: metadata }).optional(),
  snapshotInitialization,
};
