import type { PluginSdk } from '../sdk/types';
import { kernelTelemetryObject } from './telemetry';

/** Sends an event. Nobody waits for it, and nothing fails with it. */
export function trackEvent(
  { domainObjects }: Pick<PluginSdk, 'domainObjects'>,
  event: string,
  data: Record<string, unknown> = {},
): void {
  void domainObjects
    .get(kernelTelemetryObject)
    ?.methods.track({ event, data })
    .catch(() => {});
}
