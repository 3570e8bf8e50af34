/*
 * Picks one of three views from the live account state: the children, a busy placeholder, or a
 * prompt with a sign-in button. Once the state reports a sign-in, the next render shows the
 * children without further action here.
 */
import { useDomainObject, useDomainState } from '@vorn/kernel/react';
import { accountObject } from '@vorn/plugin-core/contracts';
import { Button, SettingsSectionHeading } from '@vorn/ui';
import type { ReactNode } from 'react';

interface VornAccountGateProps {
  featureName: string;
  /** Shows until it is known whether somebody is signed in. */
  pendingFallback?: ReactNode;
  children: ReactNode;
}

/** Asks for a Vorn account before it shows a page of the settings. */
export function VornAccountGate({ featureName, pendingFallback, children }: VornAccountGateProps) {
  const account = useDomainObject(accountObject);
  // The selector builds a new object on each run, so the fields are compared instead of the
  // identity.
  const state = useDomainState(accountObject, ({ signedIn, connection }) => ({ signedIn, connection }), isSameState);
  // The children also show while there is no account state at all.
  if (!state || state.signedIn) return children;
  // A null signedIn means not known yet. With the connection unavailable, waiting would not settle
  // it, so the prompt shows instead, with its button disabled.
  if (state.signedIn === null && state.connection !== 'unavailable') {
    return (
      <div aria-busy data-qa-id="vorn-auth-gate-pending" className="contents">
        {pendingFallback}
      </div>
    );
  }
  return (
    <div
      data-qa-id="vorn-auth-gate-signin"
      className="mx-auto grid max-w-80 justify-items-center gap-4 py-16 text-center"
    >
      <SettingsSectionHeading />
      <div className="grid gap-1">
        <h2 className="text-base font-medium">Sign in to Vorn</h2>
        <p className="text-muted-foreground">{featureName} requires a Vorn account. Sign in to continue.</p>
      </div>
      <Button
        disabled={state.connection !== 'connected'}
        onClick={() => void account?.methods.signIn().catch(() => {})}
        data-qa-id="vorn-auth-gate-sign-in-button"
      >
        Sign in
      </Button>
    </div>
  );
}

type GateState = { signedIn: boolean | null; connection: string };
const isSameState = (a: GateState, b: GateState) => a.signedIn === b.signedIn && a.connection === b.connection;
