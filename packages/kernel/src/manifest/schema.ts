import { z } from 'zod';
import { hostPermissions } from '../builtin/hostPermissions';
import { extensionPointKinds } from '../definitions/extensionPoints';
import { WhenClause } from '../definitions/when';
import { ContextKeyName, LocalName, PluginId, QualifiedId } from '../ids';

const SEMVER = /^\d+\.\d+\.\d+(?:-[0-9A-Za-z.-]+)?(?:\+[0-9A-Za-z.-]+)?$/;
const URL_SCHEME = /^[a-z][a-z0-9+.-]*$/;

const NonEmpty = z.string().min(1);

const contextKeyScopes = ['global', 'window'] as const;
export type ContextKeyScope = (typeof contextKeyScopes)[number];

/** What a plugin is, what it needs and what it offers, as `declarePlugin` writes it. Messages call it `plugin.json`. */
export const PluginManifest = z.strictObject({
  manifestVersion: z.literal(1),
  id: PluginId,
  displayName: NonEmpty,
  version: z.string().regex(SEMVER, 'Expected a semver version'),
  description: z.string().optional(),
  engines: z.strictObject({ 'vorn-zudovuz': NonEmpty }).optional(),
  /** Which parts the plugin has. Their code comes from whoever makes the kernel, not from these paths. */
  main: z.string().optional(),
  web: z.string().optional(),
  /** The plugin is active only while this holds. */
  when: WhenClause.optional(),
  requires: z.record(QualifiedId, z.enum(['required', 'optional'])).optional(),
  permissions: z
    .strictObject({
      host: z.array(z.enum(hostPermissions)).optional(),
      protocols: z.array(z.string().regex(URL_SCHEME, 'Invalid URL scheme')).optional(),
      embeddedHosts: z.array(LocalName).optional(),
    })
    .optional(),
  contextKeys: z
    .array(
      z.strictObject({
        id: ContextKeyName,
        scope: z.enum(contextKeyScopes).default('global'),
        description: z.string().optional(),
      }),
    )
    .optional(),
  extensionPoints: z
    .array(z.strictObject({ id: LocalName, kind: z.enum(extensionPointKinds), description: z.string().optional() }))
    .optional(),
  domainObjects: z
    .array(
      z.strictObject({
        id: LocalName,
        home: z.enum(['main', 'renderer']),
        description: z.string().optional(),
        objectType: QualifiedId.optional(),
      }),
    )
    .optional(),
  objectTypes: z.array(z.strictObject({ id: LocalName, description: z.string().optional() })).optional(),
  contributes: z
    .strictObject({
      extensions: z.record(QualifiedId, z.array(z.record(z.string(), z.unknown()))).optional(),
    })
    .optional(),
});
export type PluginManifest = z.infer<typeof PluginManifest>;

/** A manifest as it is written. */
export type PluginManifestInput = z.input<typeof PluginManifest>;
