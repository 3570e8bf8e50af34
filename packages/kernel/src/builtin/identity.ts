import { z } from 'zod';
import { defineDomainObject, defineMethod } from '../definitions/domainObjects';
import { defineExtensionPoint, implementedIn } from '../definitions/extensionPoints';
import { noValue } from '../definitions/schemas';

const Text = z.string().min(1);

/** An account as its source knows it. */
export const Account = z.object({
  id: Text,
  email: z.string().optional(),
  name: z.string().optional(),
  organization: z.object({ id: Text, name: z.string().optional() }).optional(),
  attributes: z.record(z.string(), z.union([z.string(), z.number(), z.boolean()])).default(() => ({})),
});
export type Account = z.input<typeof Account>;

/** An account with the key of the contribution that it came from. */
export const IdentityRecord = Account.extend({ source: z.string() });
export type IdentityRecord = z.infer<typeof IdentityRecord>;

export const IdentityState = z.object({
  /** The account that the user signed in with. */
  primary: IdentityRecord.nullable(),
  linked: z.array(IdentityRecord),
});
export type IdentityState = z.infer<typeof IdentityState>;

export const kernelIdentityObject = defineDomainObject({
  id: 'kernel/identity',
  home: 'main',
  description: 'Who the user is: the primary account and linked accounts.',
  state: IdentityState,
  events: { changed: z.object({}) },
});

export interface AccountSource {
  /** The account that is signed in, or null. */
  current(): Account | null;
  /** Calls the listener whenever the account changes; answers what ends that. */
  subscribe(listener: () => void): () => void;
}

export const kernelIdentityProviderPoint = defineExtensionPoint({
  id: 'kernel/identity-provider',
  kind: 'exclusive',
  description: 'The primary identity: the account the user signs in with.',
  implementation: implementedIn<AccountSource>('main'),
});

export const kernelLinkedAccountPoint = defineExtensionPoint({
  id: 'kernel/linked-account',
  kind: 'additive',
  description: 'Another signed-in account, added to the identity flags and telemetry see.',
  implementation: implementedIn<AccountSource>('main'),
});

export const kernelDataCollectionObject = defineDomainObject({
  id: 'kernel/data-collection',
  home: 'main',
  description: "The user's consent to collect data.",
  permission: 'data-collection',
  state: z.object({
    /** What the user chose. */
    choice: z.boolean(),
    /** Whether data may be collected now. */
    allowed: z.boolean(),
    installationId: z.string(),
    environment: z.string(),
  }),
  methods: { setChoice: defineMethod(z.object({ allowed: z.boolean() }), noValue) },
});
