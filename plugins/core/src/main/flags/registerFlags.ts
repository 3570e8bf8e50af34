import { hostServicesOf, kernelAppObject, onceInPhase, type PluginSdk } from '@vorn/kernel';
import { FLAG_ENVIRONMENT_ID, FLAG_SERVICE_URL, corePlugin } from '../../contracts';
import { FeatureFlagSource, type FeatureFlagSourceOptions } from './FeatureFlagSource';
import { openFlagServiceClient } from './FlagServiceClient';
import { KnownFlagValues } from './KnownFlagValues';

/** The source of the feature flags: the flag service, and what it said last. */
export function registerFlags(sdk: PluginSdk, options: Partial<FeatureFlagSourceOptions> = {}): void {
  const { logger, domainObjects, extensions } = sdk;
  logger.info(`Flag environment ${FLAG_ENVIRONMENT_ID.slice(0, 4)}…${FLAG_ENVIRONMENT_ID.slice(-4)} is configured`);
  const whenShown = new Promise<void>((resolve) => onceInPhase(sdk, 'ready', resolve));
  const source = new FeatureFlagSource({
    serviceUrl: process.env.VORN_FLAG_SERVICE_URL || FLAG_SERVICE_URL,
    environmentId: FLAG_ENVIRONMENT_ID,
    appVersion: domainObjects.get(kernelAppObject)?.getState().version ?? '0.0.0',
    logger,
    known: new KnownFlagValues(hostServicesOf(sdk).storage),
    // Its code and its encryption take the processor for as long as the first window needs to be drawn.
    openClient: async (client) => {
      await whenShown;
      return openFlagServiceClient(client);
    },
    ...options,
  });
  extensions.implement(corePlugin.flagSource['feature-flag-service'], source);
}
