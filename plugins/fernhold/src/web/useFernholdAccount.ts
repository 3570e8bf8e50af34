/*
 * Joins the shared account state with local state into what a row shows and can do. `resolving`
 * lasts until the first refresh settles, and `pending` puts a running sign-in before a sign-out.
 * Failed sign-ins and sign-outs resolve to a result with `ok: false` instead of rejecting.
 */
import { type DomainObjectHandle, messageOf } from '@vorn/kernel';
import { useDomainState } from '@vorn/kernel/react';
import type { SignInResult } from '@vorn/plugin-local-inference/contracts';
import { useEffect, useState } from 'react';
import { accountObject, initialFernholdAccountState } from '../contracts';

export type FernholdAccount = DomainObjectHandle<typeof accountObject>;

export const signInFailureOf = (failure: unknown): SignInResult => ({
  ok: false,
  reason: failure instanceof Error ? messageOf(failure) : String(failure),
});

/** Who is signed in, and what a row offers to do about it. */
export function useFernholdAccount({ methods }: FernholdAccount) {
  const state = useDomainState(accountObject, (current) => current) ?? initialFernholdAccountState;
  // Once set it is never cleared, so a change of `methods` refreshes again without going back to
  // `resolving`.
  const [resolved, setResolved] = useState<typeof methods>();
  const [isSigningOut, setSigningOut] = useState(false);
  useEffect(() => {
    let isShown = true;
    const done = () => isShown && setResolved(methods);
    // A failed refresh counts as done, too; otherwise `resolving` would stay true for good.
    methods.refresh().then(done, done);
    return () => void (isShown = false);
  }, [methods]);
  return {
    session: state.session,
    resolving: resolved === undefined,
    pending: state.signingIn ? ('sign-in' as const) : isSigningOut ? ('sign-out' as const) : undefined,
    signIn: () => methods.signIn().catch(signInFailureOf),
    // The state tells whether it still goes on.
    cancelSignIn: () => methods.cancelSignIn().catch(() => {}),
    async signOut(): Promise<SignInResult> {
      setSigningOut(true);
      try {
        return await methods.signOut().catch(signInFailureOf);
      } finally {
        setSigningOut(false);
      }
    },
  };
}
