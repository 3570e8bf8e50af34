/*
 * Offers a sign-in and tells how it went. The hook runs it through the account object and keeps
 * the outcome; the small components draw the button and the error from what the hook returns, so a
 * view can place them apart, and the last component joins them with a message of success.
 */
import { messageOf } from '@vorn/kernel';
import { useDomainObject, useDomainState } from '@vorn/kernel/react';
import { accountObject } from '@vorn/plugin-fernhold/contracts';
import { Button, Spinner } from '@vorn/ui';
import { LogIn } from 'lucide-react';
import { type ComponentProps, useState } from 'react';

type Outcome = { status: 'signed-in' } | { status: 'failed'; reason: string };

/** A sign-in to Fernhold from any place. Every place shows that one is under way, and each its own outcome. */
export function useFernholdSignIn(onSignedIn?: () => void) {
  const account = useDomainObject(accountObject);
  // Counts as not signing in while the account object is not provided.
  const signingIn = useDomainState(accountObject, (state) => state.signingIn) ?? false;
  const [outcome, setOutcome] = useState<Outcome>();

  async function signIn(): Promise<void> {
    if (!account) return;
    // Takes away the message of the last try, which would otherwise stand beside the running one.
    setOutcome(undefined);
    // A thrown error is given the shape of a result that failed, so the branches below handle
    // both. cancelled is false so that its reason is shown.
    const result = await account.methods
      .signIn()
      .catch((error: unknown) => ({ ok: false as const, cancelled: false, reason: messageOf(error) }));
    if (result.ok) {
      setOutcome({ status: 'signed-in' });
      onSignedIn?.();
    } else if (!result.cancelled) {
      // Reached only when the person did not cancel; a cancelled sign-in leaves the outcome
      // undefined and shows no message.
      setOutcome({ status: 'failed', reason: result.reason });
    }
  }
  return { available: account !== undefined, signingIn, outcome, signIn };
}

type FernholdSignIn = ReturnType<typeof useFernholdSignIn>;

type SignInActionProps = Pick<FernholdSignIn, 'signingIn' | 'signIn'> &
  Pick<ComponentProps<typeof Button>, 'variant' | 'size'>;

export const SignInAction = ({ signingIn, signIn, ...look }: SignInActionProps) => (
  <Button {...look} disabled={signingIn} onClick={() => void signIn()} data-qa-id="environments-fernhold-sign-in">
    {signingIn ? <Spinner data-icon="inline-start" /> : <LogIn data-icon="inline-start" />}
    Sign in to Fernhold
  </Button>
);

export const SignInFailure = ({ outcome }: Pick<FernholdSignIn, 'outcome'>) =>
  outcome?.status === 'failed' && (
    <p role="alert" data-qa-id="environments-fernhold-sign-in-error" className="text-destructive">
      Could not sign in to Fernhold: {outcome.reason}
    </p>
  );

interface FernholdSignInButtonProps {
  /** Goes on with what needed the sign-in. Without it the person is told to. */
  onSignedIn?: (() => void) | undefined;
}

export function FernholdSignInButton({ onSignedIn }: FernholdSignInButtonProps) {
  const { available, signingIn, outcome, signIn } = useFernholdSignIn(onSignedIn);
  // Without the account object signIn returns at once, so a button would do nothing.
  if (!available) return null;
  return (
    <div className="grid justify-items-start gap-1.5">
      <SignInAction variant="outline" size="xs" {...{ signingIn, signIn }} />
      {outcome?.status === 'signed-in' && (
        <p role="status" data-qa-id="environments-fernhold-signed-in">
          Signed in to Fernhold.{!onSignedIn && ' Try again.'}
        </p>
      )}
      <SignInFailure outcome={outcome} />
    </div>
  );
}
