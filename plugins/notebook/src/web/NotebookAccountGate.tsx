/*
 * Wraps notebook content in the shared account gate, giving it the account state and a sign-in
 * that runs with this plugin's SDK.
 */
import { useDomainState, useSdk } from '@vorn/kernel/react';
import { accountObject } from '@vorn/plugin-core/contracts';
import { startSignIn } from '@vorn/plugin-shell/contracts';
import { AccountGate } from '@vorn/ui';
import type { ReactNode } from 'react';

/** Notebooks are for people with an account. */
export function NotebookAccountGate(props: { heading?: ReactNode; pending?: ReactNode; children: ReactNode }) {
  const sdk = useSdk();
  const account = useDomainState(accountObject, (state) => state);
  // The caller's props are spread last and reach the gate as they are.
  return <AccountGate feature="Notebooks" account={account} onSignIn={() => startSignIn(sdk)} {...props} />;
}
