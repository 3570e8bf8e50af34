import { z } from 'zod';
import { defineDomainObject, defineMethod } from '../definitions/domainObjects';
import { defineExtensionPoint, implementedIn } from '../definitions/extensionPoints';
import { noValue } from '../definitions/schemas';

/** A daemon runs until it is stopped, a task until its work is done. */
const ServiceKind = z.enum(['daemon', 'task']);
type ServiceKind = z.infer<typeof ServiceKind>;

export const ServiceStatus = z.enum([
  'idle',
  'starting',
  'ready',
  'completed',
  'restarting',
  'stopping',
  'stopped',
  'failed',
]);
export type ServiceStatus = z.infer<typeof ServiceStatus>;

export const ServiceRecord = z.object({
  pluginId: z.string(),
  title: z.string(),
  kind: ServiceKind,
  status: ServiceStatus,
  progress: z.string().optional(),
  error: z.string().optional(),
  detail: z.string().optional(),
  restarts: z.int().min(0),
});
export type ServiceRecord = z.infer<typeof ServiceRecord>;

const ServiceKey = z.object({ key: z.string() });

export const kernelServicesObject = defineDomainObject({
  id: 'kernel/services',
  home: 'main',
  description: 'Supervised services: status, progress, start and restart.',
  state: z.object({ services: z.record(z.string(), ServiceRecord) }),
  lookup: (state, key) => state.services[key],
  methods: {
    /** Starts the service if it may start, and waits for it. */
    ensureStarted: defineMethod(ServiceKey, noValue),
    restart: defineMethod(ServiceKey, noValue),
  },
  events: { 'status-changed': ServiceKey.extend({ status: ServiceStatus }) },
});

export const SERVICE_DEFAULTS = {
  startOn: 'window-shown',
  restart: { policy: 'on-failure', maxRetries: 3, initialDelayMs: 1000, maxDelayMs: 60_000 },
  stopTimeoutMs: 5000,
} as const;

const Count = z.int().min(0);

export const ServiceMetadata = z.object({
  title: z.string(),
  kind: ServiceKind,
  startOn: z.enum(['activation', 'window-shown', 'first-use']).default(SERVICE_DEFAULTS.startOn),
  restart: z
    .object({
      policy: z.enum(['never', 'on-failure']).default(SERVICE_DEFAULTS.restart.policy),
      maxRetries: Count.default(SERVICE_DEFAULTS.restart.maxRetries),
      initialDelayMs: Count.default(SERVICE_DEFAULTS.restart.initialDelayMs),
      maxDelayMs: Count.default(SERVICE_DEFAULTS.restart.maxDelayMs),
    })
    .prefault({}),
  stopTimeoutMs: z.int().positive().default(SERVICE_DEFAULTS.stopTimeoutMs),
});
export type ServiceMetadata = z.infer<typeof ServiceMetadata>;

export interface ServiceContext {
  /** Aborted when this attempt is given up. */
  signal: AbortSignal;
  /** Publishes a line on how far the start is. */
  progress(text: string): void;
  /** Reports that a daemon broke after it was ready. */
  fail(error: unknown): void;
}

export interface Service {
  /** Settles when a daemon is up, or when a task is done. */
  start(context: ServiceContext): void | Promise<void>;
  stop?(): void | Promise<void>;
}

export const kernelServicePoint = defineExtensionPoint({
  id: 'kernel/service',
  kind: 'additive',
  description: 'A supervised daemon or background task.',
  metadata: ServiceMetadata,
  implementation: implementedIn<Service>('main'),
});
