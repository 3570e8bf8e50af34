import { defineDomainObject, defineMethod, emptyRecord, noValue } from '@vorn/kernel';
import { z } from 'zod';

/** The context key that is true while a Vorn account is signed in. */
export const SIGNED_IN_CONTEXT_KEY = 'vorn.core/signedIn';

export const AccountOrganization = z.object({ id: z.string(), name: z.string(), role: z.string() });
export type AccountOrganization = z.infer<typeof AccountOrganization>;

/** What the agent server reports of the signed-in account. */
export const AccountProfile = z.object({
  profile: z.object({
    email: z.string(),
    name: z.string().optional(),
    organizations: z.array(AccountOrganization).nullish(),
    selectedOrganizationId: z.string().nullish(),
    hasPersonalAccount: z.boolean().optional(),
  }),
  balance: z.object({ balance: z.number() }).nullable(),
  /** The plan of the current billing period. */
  vornPass: z
    .object({
      currentPeriodBaseCreditsUsd: z.number(),
      currentPeriodUsageUsd: z.number(),
      currentPeriodBonusCreditsUsd: z.number(),
      nextBillingAt: z.string().nullish(),
    })
    .nullable(),
  /** Null for the personal account. */
  currentOrgId: z.string().nullable(),
});
export type AccountProfile = z.infer<typeof AccountProfile>;

export const DeviceSignInState = z.object({
  status: z.enum(['idle', 'initiating', 'waiting', 'finishing', 'error']),
  /** What the user confirms, and where, and for how many seconds it holds: present while `waiting`. */
  code: z.string().optional(),
  verificationUrl: z.string().optional(),
  expiresIn: z.number().optional(),
  /** When `waiting` began, in milliseconds since 1970: the code may be shown again much later. */
  waitingSince: z.number().optional(),
  /** Why the attempt failed, with `error`. */
  error: z.string().optional(),
});
export type DeviceSignInState = z.infer<typeof DeviceSignInState>;

export const AccountState = z.object({
  connection: z.enum(['pending', 'connected', 'unavailable']),
  /** Null until the status was first read. */
  signedIn: z.boolean().nullable(),
  profile: AccountProfile.nullable(),
  /** Why the profile could not be read although an account is signed in. */
  profileError: z.string().nullable(),
  /** True when a sign-in ended because its credentials were refused. */
  signInExpired: z.boolean(),
  deviceSignIn: DeviceSignInState,
  /** The last failed switch, with the organisation asked for. */
  organizationError: z.object({ message: z.string(), organizationId: z.string().nullable() }).nullable(),
  refreshing: z.boolean(),
  switchingOrganization: z.boolean(),
  signOutError: z.string().nullable(),
});
export type AccountState = z.infer<typeof AccountState>;

export const initialAccountState: AccountState = {
  connection: 'pending',
  signedIn: null,
  profile: null,
  profileError: null,
  signInExpired: false,
  deviceSignIn: { status: 'idle' },
  organizationError: null,
  refreshing: false,
  switchingOrganization: false,
  signOutError: null,
};

export const accountObject = defineDomainObject({
  id: 'vorn.core/account',
  home: 'main',
  description: 'The signed-in Vorn account: profile, organisations, sign-in and sign-out.',
  state: AccountState,
  methods: {
    /** Runs one device sign-in and answers when it ends; calls during an attempt share it. */
    signIn: defineMethod(noValue, z.object({ signedIn: z.boolean() })),
    cancelSignIn: defineMethod(noValue, noValue),
    signOut: defineMethod(noValue, noValue),
    refresh: defineMethod(noValue, noValue),
    /** Null switches to the personal account. A failure lands in `organizationError`. */
    setOrganization: defineMethod(z.object({ organizationId: z.string().nullable() }), noValue),
  },
  events: {
    'signed-in': emptyRecord,
    'signed-out': emptyRecord,
  },
});
