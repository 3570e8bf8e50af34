import { useDomainObject, useDomainState } from '@vorn/kernel/react';
import { accountObject } from '@vorn/plugin-core/contracts';
import { navigationObject } from '@vorn/plugin-shell/contracts';
import { Button } from '@vorn/ui';
import type { ReactNode } from 'react';

interface NotebookSignInGateProps {
  /** Names what needs the account. */
  feature: string;
  /** Shown until it is known whether somebody is signed in. */
  pending?: ReactNode;
  children: ReactNode;
}

/** Shows its children to who is signed in, and the way to an account to everybody else. */
export function NotebookSignInGate({ feature, pending, children }: NotebookSignInGateProps) {
  const account = useDomainObject(accountObject);
  const navigation = useDomainObject(navigationObject);
  const connection = useDomainState(accountObject, (state) => state.connection);
  const signedIn = useDomainState(accountObject, (state) => state.signedIn);
  if (!account || signedIn) return children;
  /** Starts the sign-in and shows where it goes on. */
  const signIn = () => {
    const steps = [account.methods.signIn(), navigation?.methods.openSettings({ section: 'vorn.shell/account' })];
    for (const step of steps) step?.catch(() => {});
  };
  if (signedIn === null && connection !== 'unavailable') {
    return (
      <div data-qa-id="vorn-auth-gate-pending" aria-busy="true" className="contents">
        {pending}
      </div>
    );
  }
  return (
    <div
      data-qa-id="vorn-auth-gate-signin"
      className="flex size-full flex-col items-center justify-center gap-3 p-6 text-center"
    >
      <div className="grid gap-1">
        <h2 className="text-sm font-medium">Sign in to Vorn</h2>
        <p className="max-w-80 text-sm text-balance text-muted-foreground">
          {feature} requires a Vorn account. Sign in to continue.
        </p>
      </div>
      <Button data-qa-id="vorn-auth-gate-sign-in-button" disabled={connection !== 'connected'} onClick={signIn}>
        Sign in
      </Button>
    </div>
  );
}
