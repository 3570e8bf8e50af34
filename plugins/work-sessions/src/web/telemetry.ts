import { kernelTelemetryObject, type PluginSdk } from '@vorn/kernel';

/** Nobody waits for telemetry, and nothing fails with it. */
export function trackWindowEvent(
  { domainObjects }: Pick<PluginSdk, 'domainObjects'>,
  event: string,
  data: Record<string, unknown> = {},
): void {
  void domainObjects
    .get(kernelTelemetryObject)
    ?.methods.track({ event, data })
    .catch(() => {});
}
