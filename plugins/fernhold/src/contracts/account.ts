import { defineDomainObject, defineMethod, emptyRecord, noValue } from '@vorn/kernel';
import { SignInResult } from '@vorn/plugin-local-inference/contracts';
import { z } from 'zod';

/** The context key that is true while a Fernhold account is signed in. */
export const FERNHOLD_SIGNED_IN_CONTEXT_KEY = 'vorn.fernhold/fernholdSignedIn';

/** The only plugins that may read the API key, and these only in the main process. */
export const apiKeyReaders: readonly string[] = ['vorn.fernhold'];

export const FernholdUser = z.object({
  userId: z.string().optional(),
  username: z.string().optional(),
  email: z.string().optional(),
  firstName: z.string().optional(),
  lastName: z.string().optional(),
});
export type FernholdUser = z.infer<typeof FernholdUser>;

export const FernholdSession = z.discriminatedUnion('status', [
  z.object({ status: z.literal('anonymous') }),
  z.object({ status: z.literal('authenticated'), user: FernholdUser }),
  z.object({ status: z.literal('error'), reason: z.string() }),
]);
export type FernholdSession = z.infer<typeof FernholdSession>;

export const FernholdAccountState = z.object({
  session: FernholdSession,
  /** The browser is open for a sign-in. */
  signingIn: z.boolean(),
});
export type FernholdAccountState = z.infer<typeof FernholdAccountState>;

/** What is known before the session was looked up. */
export const initialFernholdAccountState: FernholdAccountState = {
  session: { status: 'anonymous' },
  signingIn: false,
};

export const accountObject = defineDomainObject({
  id: 'vorn.fernhold/account',
  home: 'main',
  description: 'The Fernhold account: its session, the browser sign-in and the stored API key.',
  state: FernholdAccountState,
  methods: {
    session: defineMethod(noValue, FernholdSession),
    /** Looks the session up again. */
    refresh: defineMethod(noValue, FernholdSession),
    /** Joins a sign-in that is under way. */
    signIn: defineMethod(noValue, SignInResult),
    cancelSignIn: defineMethod(noValue, noValue),
    signOut: defineMethod(noValue, SignInResult),
    apiKey: defineMethod(noValue, z.string().nullable()),
    siteDomain: defineMethod(noValue, z.string()),
  },
  events: {
    /** The session or the stored key changed. */
    changed: emptyRecord,
  },
});
