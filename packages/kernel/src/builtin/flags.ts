import { z } from 'zod';

export const FlagValue = z.union([z.boolean(), z.string(), z.number()]);
export type FlagValue = z.infer<typeof FlagValue>;

/** The context key that is true while the flag's value is exactly true. */
export function flagContextKey(flagId: string): string {
  return `kernel/flag:${flagId}`;
}
