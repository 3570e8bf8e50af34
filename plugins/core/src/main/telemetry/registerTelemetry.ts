/*
 * Builds the analytics sink, implements the core plugin's telemetry extension with it, and tracks
 * one event when the program has started. The app version is read once and serves both the sink
 * and that event.
 */
import { randomUUID } from 'node:crypto';
import { hostServicesOf, kernelAppObject, onceInPhase, type PluginSdk, trackEvent } from '@vorn/kernel';
import { ANALYTICS_PROJECT_KEY, ANALYTICS_URL, termsObject, corePlugin } from '../../contracts';
import { ProductAnalyticsSink, type ProductAnalyticsOptions } from './ProductAnalyticsSink';

/** Where the events about the use of the program go, and the first of them. */
export function registerTelemetry(sdk: PluginSdk, options: Partial<ProductAnalyticsOptions> = {}): void {
  const { domainObjects, extensions, logger } = sdk;
  const appVersion = domainObjects.get(kernelAppObject)?.getState().version ?? '0.0.0';
  const sink = new ProductAnalyticsSink({
    projectKey: ANALYTICS_PROJECT_KEY,
    serviceUrl: ANALYTICS_URL,
    appVersion,
    appRunId: randomUUID(),
    logger,
    fetch: hostServicesOf(sdk).net.fetch,
    ...options,
  });
  extensions.implement(corePlugin.telemetrySinks['product-analytics'], {
    // Nobody has agreed to anything before.
    deliver: async (record) => {
      // Acceptance is looked up for each record, so it takes effect from the next one on. Records
      // that come earlier are dropped, not kept for later.
      if (domainObjects.get(termsObject)?.getState().accepted) await sink.deliver(record);
    },
    flush: () => sink.flush(),
  });
  onceInPhase(sdk, 'started', () => {
    const data = { timestamp: Date.now(), version: appVersion, platform: process.platform };
    trackEvent(sdk, 'zudovuz-initialized', data);
  });
}
