import { defineDomainObject, defineMethod, noValue } from '@vorn/kernel';
import { z } from 'zod';

/** The flag that governs the endpoint for outside AI apps. */
export const EXTERNAL_APPS_FLAG = 'external-api-apps-settings';

/** An outside AI app that may use the desktop's tools. Times are ISO 8601. */
export const PairedApp = z.object({
  id: z.string().min(1),
  name: z.string().min(1),
  createdAt: z.string().min(1),
  lastUsedAt: z.string().min(1).optional(),
});
export type PairedApp = z.infer<typeof PairedApp>;

export const ExternalAppsListener = z.discriminatedUnion('status', [
  z.object({ status: z.literal('stopped') }),
  z.object({ status: z.literal('running'), url: z.url() }),
  z.object({ status: z.literal('error'), message: z.string().min(1) }),
]);
export type ExternalAppsListener = z.infer<typeof ExternalAppsListener>;

export const ExternalAppsPort = z.int().min(1024).max(65_535);

export const ExternalAppsState = z.object({
  enabled: z.boolean(),
  port: z.int(),
  /** The release channel's own port. */
  defaultPort: z.int(),
  listener: ExternalAppsListener,
  apps: z.array(PairedApp),
});
export type ExternalAppsState = z.infer<typeof ExternalAppsState>;

export const externalAppsObject = defineDomainObject({
  id: 'vorn.core/external-apps',
  home: 'main',
  description: "Paired external AI apps, plus the listener's settings and status.",
  state: ExternalAppsState,
  lookup: (state, id) => state.apps.find((app) => app.id === id),
  methods: {
    setEnabled: defineMethod(z.object({ enabled: z.boolean() }), noValue),
    /** Null goes back to the default port. */
    setPort: defineMethod(z.object({ port: ExternalAppsPort.nullable() }), noValue),
    /** The app's token is answered here, once, and kept nowhere. */
    pair: defineMethod(
      z.object({ name: z.string().trim().min(1).max(64) }),
      z.object({ app: PairedApp, token: z.string().min(1) }),
    ),
    revoke: defineMethod(z.object({ id: z.string().min(1) }), noValue),
  },
});
