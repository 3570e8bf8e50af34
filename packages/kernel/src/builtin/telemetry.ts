/*
 * Defines the way of an analytics event from a plugin to the sinks. A plugin declares the event as
 * a contribution, then calls `track` with its id and data. Sinks take a fuller record, which adds
 * the declared name, the plugin, the identity and the installation to that data.
 */
import { z } from 'zod';
import { defineDomainObject, defineMethod } from '../definitions/domainObjects';
import { defineExtensionPoint, implementedIn } from '../definitions/extensionPoints';
import { emptyRecord, noValue } from '../definitions/schemas';
import type { IdentityState } from './identity';

/**
 * Data left out parses to a new empty object each time, so no two events share one.
 */
export const TelemetryEvent = z.object({
  /** The id of the calling plugin's contribution to `kernel/telemetry-event`. */
  event: z.string().min(1),
  data: z.record(z.string(), z.unknown()).default(() => ({})),
});
export type TelemetryEvent = z.infer<typeof TelemetryEvent>;

/**
 * `track` answers no value, so the caller does not learn whether a sink delivered the event.
 */
export const kernelTelemetryObject = defineDomainObject({
  id: 'kernel/telemetry',
  home: 'main',
  description: 'Sends the analytics events plugins declared.',
  state: emptyRecord,
  methods: { track: defineMethod(TelemetryEvent, noValue) },
});

export const kernelTelemetryEventPoint = defineExtensionPoint({
  id: 'kernel/telemetry-event',
  kind: 'additive',
  description: 'An analytics event the contributing plugin may send.',
  /** The name under which sinks receive the event. */
  metadata: z.object({ name: z.string().min(1) }),
});

/**
 * For the event 'opened' of plugin 'vorn.a' the key is 'vorn.a/opened', while the name is whatever
 * its declaration says. Names need only be non-empty, so the key is what tells apart two plugins'
 * events of the same name.
 */
export interface TelemetryRecord {
  name: string;
  /** `<pluginId>/<event>` */
  key: string;
  pluginId: string;
  data: Record<string, unknown>;
  identity: IdentityState;
  installationId: string;
  environment: string;
  /** Milliseconds since the epoch. */
  timestamp: number;
}

/**
 * `deliver` may finish at once or later, and `flush` is optional, so whoever calls it must check
 * that it is there.
 */
export interface TelemetrySink {
  deliver(record: TelemetryRecord): void | Promise<void>;
  /** Hands on whatever the sink still holds. */
  flush?(): void | Promise<void>;
}

export const kernelTelemetrySinkPoint = defineExtensionPoint({
  id: 'kernel/telemetry-sink',
  kind: 'additive',
  description: 'Delivers telemetry events.',
  implementation: implementedIn<TelemetrySink>('main'),
});
