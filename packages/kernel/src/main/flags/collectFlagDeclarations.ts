/*
 * Walks the contributions in the order of discovery and maps each accepted flag id to its metadata
 * and its plugin; a refused one costs a warning, not an error.
 */
import type { z } from 'zod';
import { kernelFlagPoint } from '../../builtin/flags';
import type { KernelCore } from '../../core/types';
import { isLocalName } from '../../ids';

type FlagDeclaration = z.output<typeof kernelFlagPoint.metadata> & { pluginId: string };

/** The flags that the installed plugins declare, also those that are turned off. Who declares an id first owns it. */
export function collectFlagDeclarations({
  discovery,
  kernelSdk: { logger },
}: Pick<KernelCore, 'discovery' | 'kernelSdk'>): ReadonlyMap<string, FlagDeclaration> {
  const declarations = new Map<string, FlagDeclaration>();
  for (const { pointId, pluginId, entry } of discovery.contributions) {
    if (pointId !== kernelFlagPoint.id) continue;
    const { id } = entry;
    // An invalid id never gets into the map, so a second plugin that uses it is warned about the
    // id and not about an owner.
    const earlier = declarations.get(id);
    if (earlier) {
      logger.warn(`Flag "${id}" from "${pluginId}" is ignored: "${earlier.pluginId}" declares it.`);
    } else if (!isLocalName(`flag:${id}`)) {
      logger.warn(`Flag "${id}" from "${pluginId}" has an invalid id.`);
    } else {
      // pluginId comes last so that metadata can't replace it.
      declarations.set(id, { ...(entry.metadata as z.output<typeof kernelFlagPoint.metadata>), pluginId });
    }
  }
  return declarations;
}
