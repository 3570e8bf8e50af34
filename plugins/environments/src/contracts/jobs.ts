/*
 * Describes the progress of a conda job as zod schemas, from which the static types are inferred.
 * The status decides which variant a report must match, and the fields that name the job are
 * spread into all of them.
 */
import { z } from 'zod';
import { CondaErrorCode, CondaPolicy } from './errors';

export const CondaProvider = z.enum(['conda']);
export type CondaProvider = z.infer<typeof CondaProvider>;

export const CondaJobKind = z.enum([
  'envs.create',
  'envs.clone',
  'envs.createFromFile',
  'envs.delete',
  'packages.install',
  'packages.remove',
  'packages.update',
  'channels.add',
  'channels.remove',
]);
export type CondaJobKind = z.infer<typeof CondaJobKind>;

const Text = z.string().min(1);

export const CondaJobError = z.object({ code: CondaErrorCode, message: Text, policy: CondaPolicy.optional() });
export type CondaJobError = z.infer<typeof CondaJobError>;

const job = { jobId: Text, provider: CondaProvider, kind: CondaJobKind };

/**
 * Only a failed job carries an error, and must; only a running one may carry a message, which
 * cannot be empty.
 */
export const CondaJobProgress = z.discriminatedUnion('status', [
  z.object({ status: z.enum(['queued', 'succeeded', 'cancelled']), ...job }),
  z.object({ status: z.literal('running'), ...job, message: Text.optional() }),
  z.object({ status: z.literal('failed'), ...job, error: CondaJobError }),
]);
export type CondaJobProgress = z.infer<typeof CondaJobProgress>;
