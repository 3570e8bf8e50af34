import { CircleUser } from 'lucide-react';
import type { ReactNode } from 'react';
import { Button } from '../button/Button';
import { Empty, EmptyDescription, EmptyHeader, EmptyIcon } from './Empty';

interface AccountGateProps {
  /** Undefined where there are no accounts: nobody is asked for one. */
  account: { signedIn: boolean | null; connection: 'pending' | 'connected' | 'unavailable' } | undefined;
  onSignIn: () => void;
  /** Names what needs the account. */
  feature: string;
  /** Stays above the question. */
  heading?: ReactNode;
  /** Shown until it is known whether somebody is signed in. */
  pending?: ReactNode;
  children: ReactNode;
}

/** Shows its children to who is signed in, and the way to an account to everybody else. */
export function AccountGate({ account, onSignIn, feature, heading, pending = heading, children }: AccountGateProps) {
  if (!account || account.signedIn) return children;
  if (account.signedIn === null && account.connection !== 'unavailable') {
    return (
      <div data-qa-id="vorn-auth-gate-pending" aria-busy className="contents">
        {pending}
      </div>
    );
  }
  return (
    <>
      {heading}
      <Empty data-qa-id="vorn-auth-gate-signin">
        <EmptyHeader>
          <EmptyIcon variant="icon">
            <CircleUser />
          </EmptyIcon>
          <h2 className="font-medium">Sign in to Vorn</h2>
          <EmptyDescription>{feature} requires a Vorn account. Sign in to continue.</EmptyDescription>
        </EmptyHeader>
        <Button
          data-qa-id="vorn-auth-gate-sign-in-button"
          disabled={account.connection !== 'connected'}
          onClick={onSignIn}
        >
          Sign in
        </Button>
      </Empty>
    </>
  );
}
