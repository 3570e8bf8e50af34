/*
 * Pairs the context keys that plugins declare with their values in this window, and finds the
 * plugins and contributions whose when clauses name them. An id that ends in `*` is a prefix
 * pattern: the description expands it against a snapshot of the window's keys, while the reader
 * search matches it against the keys in conditions.
 */
import type { RendererKernel } from '@vorn/kernel/window';
import { conditionsOf, type Condition } from './conditions';
import { byId } from './lists';

type DeclaredKey = RendererKernel['discovery']['contextKeys'][number];

function describe({ contextKeys }: RendererKernel, { id, owner, scope, description }: DeclaredKey) {
  const isPattern = id.endsWith('*');
  const values = contextKeys.snapshot();
  // The pattern `a.host/mode:*` gives the snapshot's keys that start with `a.host/mode:`, sorted.
  // A plain id is listed even when the snapshot lacks it, and then reads false.
  const keys = isPattern
    ? Object.keys(values)
        .filter((key) => key.startsWith(id.slice(0, -1)))
        .sort()
    : [id];
  return {
    id,
    owner,
    scope,
    description,
    /** Stands for every key that begins like it. */
    pattern: isPattern,
    values: keys.map((key) => ({ key, value: values[key] ?? false })),
  };
}

export const listContextKeys = (kernel: RendererKernel) =>
  byId(kernel.discovery.contextKeys.map((key) => describe(kernel, key)));

export function describeContextKey(kernel: RendererKernel, id: string) {
  // Compares with the declared id itself, so `a.host/mode:a` finds nothing where just
  // `a.host/mode:*` is declared.
  const declared = kernel.discovery.contextKeys.find((key) => key.id === id);
  return declared && describe(kernel, declared);
}

/** Who asks for a key: a plugin that runs only while it holds, or one of its contributions. */
export interface KeyReader extends Condition {
  pluginId: string;
  contribution?: { key: string; pointId: string };
}

export function findKeyReaders({ discovery }: RendererKernel, keyOrPattern: string): KeyReader[] {
  const isMeant = ({ key }: Condition) =>
    keyOrPattern.endsWith('*') ? key.startsWith(keyOrPattern.slice(0, -1)) : key === keyOrPattern;
  // One entry per matching condition, so a plugin whose clause names two keys of a pattern appears
  // twice.
  return [
    ...discovery.plugins.flatMap(({ manifest }) =>
      conditionsOf(manifest.when)
        .filter(isMeant)
        .map((condition) => ({ ...condition, pluginId: manifest.id })),
    ),
    ...discovery.contributions.flatMap(({ pluginId, pointId, entry }) =>
      conditionsOf(entry.when)
        .filter(isMeant)
        .map((condition) => ({ ...condition, pluginId, contribution: { key: `${pluginId}/${entry.id}`, pointId } })),
    ),
  ];
}
