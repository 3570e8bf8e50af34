/*
 * Joins the account's domain object, its state and the actions on it into one value for the views.
 * The state is spread into the result, with a few derived flags that spare the views from reading
 * connection and signedIn together. Actions return nothing: a view calls one and waits for the
 * state to change. If nobody provides the account, the state reads as unavailable and the account
 * calls do nothing.
 */
import { kernelClipboardObject, logFailure } from '@vorn/kernel';
import { useContextKey, useDomainObject, useDomainState, useSdk } from '@vorn/kernel/react';
import { openLink } from '@vorn/plugin-shell/contracts';
import { accountObject, type AccountState, initialAccountState } from '@vorn/plugin-core/contracts';
import { useMemo } from 'react';

/** While nobody provides the account. */
const unavailableAccountState: AccountState = { ...initialAccountState, connection: 'unavailable' };
const wholeState = (state: AccountState) => state;

/** The signed-in account as every view of it needs it. What fails shows in the account's state. */
export function useVornAccount() {
  const account = useDomainObject(accountObject);
  const state = useDomainState(accountObject, wholeState) ?? unavailableAccountState;
  const sdk = useSdk();
  const clipboard = useDomainObject(kernelClipboardObject);
  const isDesktop = useContextKey('kernel/zudovuz');
  return useMemo(() => {
    const { connection, signedIn, profileError } = state;
    // A profile left in the state is hidden unless signedIn is exactly true, so views can take a
    // profile as proof of being signed in.
    const profile = signedIn === true ? state.profile : null;
    // The account's state tells of a failure.
    const ignoring = (call: Promise<unknown> | undefined) => void call?.catch(() => {});
    // Loading covers three stretches: connecting, connected but not yet told whether signed in,
    // and signed in with neither profile nor error. An error ends the last one, or the skeleton
    // would stay.
    return {
      ...state,
      profile,
      isLoading:
        connection === 'pending' ||
        (connection === 'connected' && signedIn === null) ||
        (signedIn === true && !profile && !profileError),
      connectionUnavailable: connection === 'unavailable',
      unavailableMessage: isDesktop
        ? "Unavailable while the Vorn server isn't running."
        : 'Available in the desktop app.',
      signIn: () => ignoring(account?.methods.signIn()),
      cancelSignIn: () => ignoring(account?.methods.cancelSignIn()),
      signOut: () => ignoring(account?.methods.signOut()),
      refresh: () => ignoring(account?.methods.refresh()),
      setOrganization: (organizationId: string | null) =>
        ignoring(account?.methods.setOrganization({ organizationId })),
      openExternal: (url: string) => void openLink(sdk, url),
      // Unlike the account calls, a failed copy is logged, since the account's state would not
      // show it.
      copyText: (text: string) => void clipboard?.methods.writeText({ text }).catch(logFailure(sdk, 'Could not copy')),
    };
  }, [account, state, sdk, clipboard, isDesktop]);
}

export type VornAccount = ReturnType<typeof useVornAccount>;
