/*
 * Defines two one-shot calls whose results come back only as the method's answer, since the
 * object's state is an empty record.
 */
import { defineDomainObject, defineMethod, emptyRecord } from '@vorn/kernel';
import { z } from 'zod';
import { ModelChoice, ModelRef } from './models';

/**
 * The title is trimmed before its length is checked, so a title of blanks alone is refused.
 * `schema` need only be an object here; whether it is a valid JSON Schema is not checked.
 */
export const GenerateRequest = z.object({
  directory: z.string().min(1),
  title: z.string().trim().min(1).max(256),
  system: z.string().max(20_000),
  prompt: z.string().min(1).max(4_000_000),
  /** A JSON Schema of the answer. */
  schema: z.record(z.string(), z.unknown()),
  model: ModelChoice.optional(),
});
export type GenerateRequest = z.infer<typeof GenerateRequest>;

/**
 * Unlike `GenerateRequest`, this accepts an empty prompt.
 */
export const BranchNameRequest = z.object({
  chatId: z.string().min(1),
  prompt: z.string().max(100_000),
  model: ModelRef.optional(),
});
export type BranchNameRequest = z.infer<typeof BranchNameRequest>;

/**
 * `generateBranchName` may answer a null branch, which callers must handle.
 */
export const generationObject = defineDomainObject({
  id: 'vorn.core/generation',
  home: 'main',
  description: 'One-shot structured calls: commit messages, PR text, branch names.',
  state: emptyRecord,
  methods: {
    generate: defineMethod(GenerateRequest, z.record(z.string(), z.unknown())),
    generateBranchName: defineMethod(BranchNameRequest, z.object({ branch: z.string().nullable() })),
  },
});
