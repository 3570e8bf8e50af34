/*
 * Gathers the context keys that the kernel and the plugins declare, and tells whether a given key
 * is among them.
 */
import { qualifyId } from '../ids';
import type { ContextKeyScope, PluginManifest } from './schema';

/** A context key, or with a final `*` all keys that begin with the text before it. */
export interface DeclaredContextKey {
  id: string;
  owner: string;
  scope: ContextKeyScope;
  description?: string;
}

/**
 * `a.*` covers `a.b` and also `a.` itself, but not `a`. An asterisk anywhere but at the end is
 * compared literally.
 */
export function coversContextKey(declaredId: string, key: string): boolean {
  return declaredId.endsWith('*') ? key.startsWith(declaredId.slice(0, -1)) : key === declaredId;
}

export function isDeclaredContextKey(key: string, declared: readonly { id: string }[]): boolean {
  return declared.some(({ id }) => coversContextKey(id, key));
}

export function collectContextKeys(
  manifests: readonly PluginManifest[],
  kernelKeys: readonly DeclaredContextKey[] = [],
): DeclaredContextKey[] {
  // Plugin keys are qualified with their plugin's id, while kernel keys are taken as they stand.
  const ofPlugin = ({ id: owner, contextKeys = [] }: PluginManifest) =>
    contextKeys.map((key) => ({ ...key, id: qualifyId(owner, key.id), owner }));
  return [...kernelKeys, ...manifests.flatMap(ofPlugin)];
}
