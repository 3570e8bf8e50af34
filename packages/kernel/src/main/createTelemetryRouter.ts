/*
 * Routes telemetry events from plugins to the sinks that other plugins contribute. A tracked event
 * passes the consent check, then the lookup among declared names, and is completed to a record
 * that goes to the sinks side by side. `flush` uses the same fan-out, so a failing sink is logged
 * in both cases and holds up no other.
 */
import { kernelDataCollectionObject, kernelIdentityObject } from '../builtin/identity';
import {
  kernelTelemetryEventPoint,
  kernelTelemetryObject,
  kernelTelemetrySinkPoint,
  type TelemetryRecord,
  type TelemetrySink,
} from '../builtin/telemetry';
import type { KernelCore } from '../core/types';
import { qualifyId } from '../ids';

interface TelemetryRouter {
  /** Has the sinks hand on what they still hold. Never fails. */
  flush(): Promise<void>;
}

/** Provides `kernel/telemetry`: takes only events that the calling plugin declared, and only while the user allows it. */
export function createTelemetryRouter({
  discovery,
  extensions,
  kernelSdk: { domainObjects, logger },
}: Pick<KernelCore, 'discovery' | 'extensions' | 'kernelSdk'>): TelemetryRouter {
  // Read once at creation. An entry "opened" of "a.board" is found under "a.board/opened".
  const names = new Map(
    discovery.contributions
      .filter(({ pointId }) => pointId === kernelTelemetryEventPoint.id)
      .map(({ pluginId, entry }) => [qualifyId(pluginId, entry.id), (entry.metadata as { name: string }).name]),
  );

  const toEverySink = async (send: (sink: TelemetrySink) => void | Promise<void>, failure: string) => {
    // The `await` inside `try` catches a throw as well as a rejected promise, which keeps
    // `Promise.all` from failing early.
    const sendTo = async ({ key, implementation }: { key: string; implementation?: TelemetrySink }) => {
      try {
        if (implementation) await send(implementation);
      } catch (error) {
        logger.error(`Telemetry sink "${key}" ${failure}`, error);
      }
    };
    await Promise.all(extensions.list(kernelTelemetrySinkPoint).map(sendTo));
  };

  domainObjects.provide(kernelTelemetryObject, () => ({
    initialState: {},
    methods: {
      async track({ event, data }, { pluginId }) {
        // Asked anew for each event, so a withdrawn consent counts from the next one; a missing
        // object counts as no.
        const consent = domainObjects.get(kernelDataCollectionObject)?.getState();
        if (!consent?.allowed) return;
        const key = qualifyId(pluginId, event);
        const name = names.get(key);
        if (name === undefined) {
          logger.warn(`Telemetry event "${key}" is not declared; dropped.`);
          return;
        }
        const { installationId, environment } = consent;
        const identity = domainObjects.get(kernelIdentityObject)?.getState() ?? { primary: null, linked: [] };
        const record: TelemetryRecord = {
          name,
          key,
          pluginId,
          data,
          identity,
          installationId,
          environment,
          timestamp: Date.now(),
        };
        await toEverySink((sink) => sink.deliver(record), 'failed');
      },
    },
  }));

  // Shutdown calls this before `core.deactivate()`. A sink without `flush` is passed over.
  return { flush: () => toEverySink((sink) => sink.flush?.(), 'failed to flush') };
}
