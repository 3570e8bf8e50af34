/*
 * Lets plugins see what the kernel is made of: installed plugins, defined domain objects with
 * their subscriptions, and extension points. Each object keeps records by id in its state, and its
 * `lookup` picks one entry from them. Events carry ids rather than whole records, so a listener
 * reads the details from the state. Only the plugins object has methods and asks for a permission;
 * the other two just report.
 */
import { z } from 'zod';
import { defineDomainObject, defineMethod } from '../definitions/domainObjects';
import { extensionPointKinds } from '../definitions/extensionPoints';
import { noValue } from '../definitions/schemas';

/**
 * Used by both the plugin records and the `state-changed` event, so a value added here reaches
 * followers of either.
 */
export const PluginState = z.enum([
  'resolved',
  'unresolved',
  'activating',
  'active',
  'deactivating',
  'failed',
  'disabled',
  'inactive',
]);
export type PluginState = z.infer<typeof PluginState>;

/** A problem with a plugin, found in its manifest or while it was activated. */
export const PluginIssue = z.object({
  severity: z.enum(['error', 'warning']),
  code: z.string(),
  message: z.string(),
  pluginId: z.string().optional(),
});
export type PluginIssue = z.infer<typeof PluginIssue>;

/**
 * `disabled` is the user's choice and a plugin's `state` is what holds now, so the two can differ:
 * a plugin just turned off may be listed in `disabled` and still be 'active' until the next start.
 * Issues form a flat list, since one without a `pluginId` could not be filed under a plugin.
 */
export const kernelPluginsObject = defineDomainObject({
  id: 'kernel/plugins',
  home: 'main',
  description: 'Every installed plugin, its state and whether it is enabled.',
  permission: 'plugins',
  state: z.object({
    plugins: z.record(z.string(), z.object({ displayName: z.string(), version: z.string(), state: PluginState })),
    issues: z.array(PluginIssue),
    /** What the user has turned off; applied at the next start. */
    disabled: z.array(z.string()),
  }),
  // An id that is not installed gives undefined.
  lookup: (state, pluginId) => state.plugins[pluginId],
  methods: {
    setEnabled: defineMethod(z.object({ pluginId: z.string(), enabled: z.boolean() }), noValue),
    setDisabled: defineMethod(z.object({ pluginIds: z.array(z.string()) }), noValue),
  },
  events: { 'state-changed': z.object({ pluginId: z.string(), state: PluginState }) },
});

/** Who follows a domain object: a plugin, one of its contributions, or a domain object it provides. */
export const SubscriberRef = z.discriminatedUnion('kind', [
  z.object({ kind: z.literal('domain-object'), id: z.string(), pluginId: z.string() }),
  z.object({ kind: z.literal('contribution'), id: z.string(), pointId: z.string(), pluginId: z.string() }),
  z.object({ kind: z.literal('plugin'), id: z.string(), pluginId: z.string() }),
]);
export type SubscriberRef = z.infer<typeof SubscriberRef>;

/**
 * Following the state and following events are independent: `state: false` with `events:
 * ['closed']` is a subscriber that hears of that event only.
 */
export const SubscriptionRecord = z.object({
  domainId: z.string(),
  subscriber: SubscriberRef,
  /** The subscriber follows the state. */
  state: z.boolean(),
  events: z.array(z.string()),
});
export type SubscriptionRecord = z.infer<typeof SubscriptionRecord>;

const DomainObjectId = z.object({ id: z.string() });

/**
 * `home` may be 'renderer' while `provided` speaks of the main process only, so false does not
 * prove that a renderer object is unavailable.
 */
const DomainObjectRecord = z.object({
  owner: z.string(),
  home: z.enum(['main', 'renderer']),
  description: z.string().optional(),
  objectType: z.string().optional(),
  /** Provided in the main process now. */
  provided: z.boolean(),
});

/**
 * An object is listed once it is defined, provided or not. Finding it by `lookup` is therefore not
 * enough to know that it can be used; `provided` tells that.
 */
export const kernelDomainObjectsObject = defineDomainObject({
  id: 'kernel/domain-objects',
  home: 'main',
  description: 'Every defined domain object, whether it is provided, and its main-process subscriptions.',
  state: z.object({
    domainObjects: z.record(z.string(), DomainObjectRecord),
    subscriptions: z.array(SubscriptionRecord),
  }),
  lookup: (state, id) => state.domainObjects[id],
  events: { provided: DomainObjectId, withdrawn: DomainObjectId },
});

/**
 * The kinds come from the definitions' own list, so a kind added there is accepted here too.
 */
const ExtensionPointRecord = z.object({
  owner: z.string(),
  kind: z.enum(extensionPointKinds),
  description: z.string().optional(),
});

/**
 * The state lists the points, not their contributions. `contributions-changed` names only the
 * point, so a listener has to fetch the contributions itself.
 */
export const kernelExtensionsObject = defineDomainObject({
  id: 'kernel/extensions',
  home: 'main',
  description: 'Every extension point and changes to its contributions.',
  state: z.object({
    extensionPoints: z.record(z.string(), ExtensionPointRecord),
  }),
  lookup: (state, id) => state.extensionPoints[id],
  events: { 'contributions-changed': z.object({ extensionPointId: z.string() }) },
});
