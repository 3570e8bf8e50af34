/*
 * Lists flags and describes one with its context key and whatever that key gates, found by the
 * same reader search as for other context keys.
 */
import { flagContextKey, type FlagRecord } from '@vorn/kernel';
import type { RendererKernel } from '@vorn/kernel/window';
import { findKeyReaders } from './contextKeys';
import { byId } from './lists';

export type Flags = Readonly<Record<string, FlagRecord>> | undefined;

export const listFlags = (flags: Flags = {}) => byId(Object.entries(flags).map(([id, flag]) => ({ ...flag, id })));

export function describeFlag(kernel: RendererKernel, id: string, flags: Flags = {}) {
  // A plain index would also find inherited members, for example for the id `constructor`.
  const flag = Object.hasOwn(flags, id) ? flags[id] : undefined;
  const contextKey = flagContextKey(id);
  return flag && { ...flag, id, contextKey, gates: findKeyReaders(kernel, contextKey) };
}
