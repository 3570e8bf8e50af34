/*
 * Reduces the account's state to the few flags that the sign-in cards need, and tells when the
 * agent can carry on. The readiness check builds on those flags and adds the state of the model
 * selection.
 */
import { useDomainState, useSdk } from '@vorn/kernel/react';
import { accountObject } from '@vorn/plugin-core/contracts';
import { startSignIn } from '@vorn/plugin-shell/contracts';
import { useOptionalChatModelSelection } from '../../selection/modelSelection';

const SIGNING_IN = ['initiating', 'waiting', 'finishing'];

export function useConnectToVorn() {
  const sdk = useSdk();
  const state = useDomainState(
    accountObject,
    ({ connection, signedIn, deviceSignIn: { status } }) => ({
      connection,
      signedIn,
      status,
    }),
    (one, other) =>
      one.connection === other.connection && one.signedIn === other.signedIn && one.status === other.status,
  );
  // While no state is there, signedIn is null, so isSignedIn and isSignedOut are both false.
  const { connection = 'unavailable', signedIn = null, status = 'idle' } = state ?? {};
  return {
    connection,
    isSignedIn: signedIn === true,
    isSignedOut: signedIn === false,
    isSigningIn: SIGNING_IN.includes(status),
    signIn: () => startSignIn(sdk),
  };
}

/** Whether the agent could go on with the account now: signed in, and with a model to use. */
export function useAccountReadyToContinue(): boolean {
  const { isSignedIn, isSigningIn } = useConnectToVorn();
  const selection = useOptionalChatModelSelection();
  // Where there is no model selection at all, this condition counts as met.
  const hasModel =
    !selection ||
    (!selection.isCatalogError && !selection.isCatalogPending && !selection.isCatalogFetching && !!selection.model);
  return isSignedIn && !isSigningIn && hasModel;
}
