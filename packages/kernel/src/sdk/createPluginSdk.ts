/*
 * Puts together the SDK that a plugin works with, and derives from it one for a single
 * contribution. Both build on the scoped parts and differ in the subscriber they name and in the
 * store that takes up what they open.
 */
import type { DisposableStore } from '../disposables';
import type { DomainObjectRegistry } from '../domain-objects/DomainObjectRegistry';
import { createDomainObjectsPart, createProvide, createScopedParts, type PluginSdkOptions } from './scopedParts';
import type { PluginSdk } from './types';

export function createPluginSdk(options: PluginSdkOptions): PluginSdk {
  const { pluginId, manifest, domainObjects, scope: store } = options;
  const parts = createScopedParts({ options, store, subscriber: { kind: 'plugin', id: pluginId, pluginId } });
  return {
    ...parts,
    ...(manifest && { manifest }),
    domainObjects: {
      ...parts.domainObjects,
      provide: createProvide({ options, store }),
      // Put into the plugin's scope, so that the listening ends when that is disposed.
      onCall: (definition, listener) => store.add(domainObjects.onCall(pluginId, definition, listener)),
    },
  };
}

/** The plugin's SDK for the code of one of its contributions, which then shows as the one that follows an object. */
export function bindSdkToContribution(
  sdk: PluginSdk,
  contribution: { key: string; pointId: string },
  domainObjects: DomainObjectRegistry,
  store: DisposableStore,
): PluginSdk {
  const { key: id, pointId } = contribution;
  const subscriber = { kind: 'contribution', id, pointId, pluginId: sdk.pluginId } as const;
  const part = createDomainObjectsPart({ domainObjects, store, subscriber });
  // The later spread wins: what the new part brings is bound to the contribution and its store,
  // and everything else, such as the manifest, stays the plugin's. The given SDK itself is not
  // changed.
  return { ...sdk, domainObjects: { ...sdk.domainObjects, ...part } };
}
