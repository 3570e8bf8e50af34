/*
 * Finds the bridge payload on the first call of the returned function and keeps the answer for
 * later calls, a failed search included, so the warning is logged once per finder.
 */
import { hostServicesOf, type PluginSdk } from '@vorn/kernel';
import { type BridgePayload, resolveBridgePath } from './bridge/resolveBridgePath';

/** Looks for the bridge when it is first wanted, and keeps to what it found. */
export function createBridgeFinder(sdk: PluginSdk): () => BridgePayload | undefined {
  let resolution: ReturnType<typeof resolveBridgePath> | undefined;
  return () => {
    if (!resolution) {
      resolution = resolveBridgePath({ bridgeDir: packagedBridge(sdk) });
      if (resolution.status === 'not-found') sdk.logger.warn('The conda bridge payload was not found.');
    }
    return resolution.status === 'found' ? resolution.payload : undefined;
  };
}

function packagedBridge(sdk: PluginSdk): string | undefined {
  try {
    // If the assets cannot be resolved here, the search goes on without a packaged folder.
    return hostServicesOf(sdk).assets.resolve('resources/bridge');
  } catch {
    return undefined;
  }
}
