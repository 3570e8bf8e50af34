import { z } from 'zod';
import { defineDomainObject } from '../definitions/domainObjects';
import { defineExtensionPoint, implementedIn } from '../definitions/extensionPoints';
import type { IdentityState } from './identity';

export const FlagValue = z.union([z.boolean(), z.string(), z.number()]);
export type FlagValue = z.infer<typeof FlagValue>;

/** The context key that is true while the flag's value is exactly true. */
export function flagContextKey(flagId: string): string {
  return `kernel/flag:${flagId}`;
}

export const FlagRecord = z.object({
  value: FlagValue,
  default: FlagValue,
  description: z.string(),
  /** The plugin that declares the flag. */
  pluginId: z.string(),
  origin: z.enum(['default', 'source', 'override']),
});
export type FlagRecord = z.infer<typeof FlagRecord>;

export const kernelFlagsObject = defineDomainObject({
  id: 'kernel/flags',
  home: 'main',
  description: 'Every declared feature flag and its value for the identity.',
  state: z.object({
    /** False while a flag source is present but has no values yet. */
    ready: z.boolean(),
    flags: z.record(z.string(), FlagRecord),
  }),
  lookup: (state, flagId) => state.flags[flagId],
  events: { changed: z.object({ ids: z.array(z.string()) }) },
});

/** A contribution's id is the flag's, shared by all plugins. */
export const kernelFlagPoint = defineExtensionPoint({
  id: 'kernel/flag',
  kind: 'additive',
  description: 'A declared feature flag: its id, description and default.',
  metadata: z.object({ description: z.string().min(1), default: FlagValue.default(false) }),
});

export interface FlagSource {
  /** Null while there are none yet. */
  values(): Readonly<Record<string, FlagValue>> | null;
  subscribe(listener: () => void): () => void;
  identify(identity: IdentityState): void | Promise<void>;
  dispose?(): void | Promise<void>;
}

export const kernelFlagSourcePoint = defineExtensionPoint({
  id: 'kernel/flag-source',
  kind: 'exclusive',
  description: 'Evaluates feature flags for the identity.',
  implementation: implementedIn<FlagSource>('main'),
});
