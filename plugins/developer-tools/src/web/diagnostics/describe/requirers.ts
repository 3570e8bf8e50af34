/*
 * Answers both directions of a plugin's requirements: which plugins name a given id, and which
 * kind of thing an id stands for, so that it can be linked.
 */
import type { RendererKernel } from '@vorn/kernel/window';
import type { EntityRef } from './types';

export interface Requirer {
  pluginId: string;
  need: 'required' | 'optional';
}

/** The plugins that name the extension point, domain object or object type among what they need. */
export function requirersOf({ discovery }: RendererKernel, id: string): Requirer[] {
  return discovery.plugins.flatMap(({ manifest }) => {
    // A plugin that does not name the id adds an empty list, which `flatMap` drops.
    const need = manifest.requires?.[id];
    return need ? [{ pluginId: manifest.id, need }] : [];
  });
}

/**
 * The first match decides the kind. Context keys come last and are compared by declared id, so a
 * key covered just by a pattern gives undefined.
 */
export function entityForId({ discovery }: RendererKernel, id: string): EntityRef | undefined {
  if (discovery.extensionPoints.has(id)) return { kind: 'point', id };
  if (discovery.domainObjects.has(id)) return { kind: 'domain', id };
  if (discovery.objectTypes.has(id)) return { kind: 'objectType', id };
  return discovery.contextKeys.some((key) => key.id === id) ? { kind: 'contextKey', id } : undefined;
}
