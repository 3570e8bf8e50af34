import { kernelTelemetryObject, type PluginSdk } from '@vorn/kernel';

export type TrackEvent = (event: string, data?: Record<string, unknown>) => void;

/** Sends the shell's events. Nobody waits for them, and nobody misses one that is lost. */
export const shellTelemetry =
  ({ domainObjects }: Pick<PluginSdk, 'domainObjects'>): TrackEvent =>
  (event, data) =>
    void domainObjects
      .get(kernelTelemetryObject)
      ?.methods.track({ event, ...(data && { data }) })
      .catch(() => {});
