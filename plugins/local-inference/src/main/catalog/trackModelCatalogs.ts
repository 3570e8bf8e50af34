/*
 * Reads the contributed catalogs from the extension registry at each call, so it keeps no copy
 * that could grow stale. `followSources` reports changes until `dispose` is called.
 */
import { type Disposer, messageOf, type PluginSdk } from '@vorn/kernel';
import {
  type CatalogAccess,
  type CatalogDescriptor,
  type ModelCatalogSource,
  modelCatalogPoint,
} from '../../contracts';
import { followSources } from '../inference/followSources';
import type { ResolvedCatalog } from './ModelCatalogService';

function accessOf(source: ModelCatalogSource): CatalogAccess {
  try {
    // A plugin's `access` may throw. That becomes the state of its own catalog, so the others are
    // still listed.
    return source.access();
  } catch (error) {
    return { status: 'error', reason: messageOf(error) };
  }
}

/** The catalogs that plugins contribute. Tells which one has news, or that some have come or gone. */
export function trackModelCatalogs(
  sdk: Pick<PluginSdk, 'extensions' | 'logger'>,
  onChange: (key?: string) => void,
): {
  resolve: (key?: string) => ResolvedCatalog | undefined;
  state: () => CatalogDescriptor[];
  dispose: Disposer;
} {
  const catalogs = () =>
    sdk.extensions.list(modelCatalogPoint).flatMap(({ key, metadata, implementation }) => {
      return implementation ? [{ key, metadata, source: implementation }] : [];
    });
  return {
    // Without a key the first entry matches. A key that is not found gives undefined, never
    // another catalog.
    resolve: (key) => catalogs().find((catalog) => key === undefined || catalog.key === key),
    state: () =>
      catalogs().map(({ key, metadata: { title, icon }, source }) => ({
        source: key,
        title,
        ...(icon !== undefined && { icon }),
        access: accessOf(source),
      })),
    dispose: followSources(sdk, modelCatalogPoint, onChange),
  };
}
