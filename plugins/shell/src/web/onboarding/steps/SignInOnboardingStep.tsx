/*
 * Offers the Vorn sign-in as a step of the first run. The account hook holds all state; the step
 * derives its title, buttons and body from it, and the body picks one view for the present stage
 * of the sign-in. Starting, cancelling and retrying go back through the same hook, whose next
 * state then changes the view. A person who is not signed in can skip the step.
 */
import type { OnboardingStepImplementation } from '@vorn/plugin-shell/contracts';
import { Button, Spinner, VornGlyph } from '@vorn/ui';
import { Check, Coins, Copy, ExternalLink, type LucideIcon, Sparkles, Users } from 'lucide-react';
import type { ComponentProps } from 'react';
import {
  CancelSignIn,
  DeviceCode,
  DeviceSignInCard,
  type DeviceSignInProps,
  VerificationActions,
  WaitingForApproval,
} from '../../account/DeviceSignInCard';
import { useVornAccount, type VornAccount } from '../../account/useVornAccount';
import { ModelShowcase } from './ModelShowcase';

interface OnboardingFeature {
  icon: LucideIcon;
  title: string;
  description: string;
}

/**
 * The titles serve as React keys in the list, so they must differ.
 */
const signInFeatures: readonly OnboardingFeature[] = [
  { icon: Sparkles, title: '500+ models', description: 'Frontier and open models from every major lab.' },
  { icon: Coins, title: 'Credits & Vorn Pass', description: 'One balance across every provider.' },
  { icon: Users, title: 'Team workspaces', description: 'Organization settings and billing, shared.' },
];

/**
 * The icon is renamed with a capital because JSX takes a lowercase tag for a plain HTML element.
 */
const OnboardingFeatureItem = ({ icon: Icon, title, description }: OnboardingFeature) => (
  <li className="flex gap-3">
    <span className="on-tint grid size-8 flex-none place-items-center rounded-md bg-state-selected text-muted-foreground">
      <Icon />
    </span>
    <span className="grid leading-snug">
      <span className="font-medium">{title}</span>
      <span className="text-muted-foreground">{description}</span>
    </span>
  </li>
);

/** The code that the person compares with the one in the browser. */
function DeviceCodePanel(props: DeviceSignInProps) {
  const { deviceAuth, onCancel, onCopy } = props;
  // The code can be empty. The copy button is then disabled, and its handler checks again before
  // it passes the code on.
  const { code } = deviceAuth;
  return (
    <div data-qa-id="vorn-account-device-auth" data-state="waiting" className="grid gap-4">
      <div>
        <p className="font-medium">Approve the sign-in in your browser</p>
        <p className="text-muted-foreground">Check that this code matches the one shown there.</p>
      </div>
      <div className="on-tint flex items-center justify-between gap-2 rounded-lg bg-state-selected py-3 pr-2 pl-4">
        <DeviceCode code={code} className="tracking-[0.2em]" />
        <Button
          variant="ghost"
          size="icon-sm"
          aria-label="Copy code"
          data-qa-id="vorn-account-copy-code"
          disabled={!code}
          onClick={() => code && onCopy(code)}
        >
          <Copy />
        </Button>
      </div>
      <WaitingForApproval deviceAuth={deviceAuth} />
      <div className="-ml-2.5 flex flex-wrap gap-2">
        <CancelSignIn onCancel={onCancel} />
        <span className="flex-1" />
        <VerificationActions {...props} />
      </div>
    </div>
  );
}

function SignedIn({ profile }: Pick<VornAccount, 'profile'>) {
  // The profile may be missing although the person is signed in; the heading then ends in 'Vorn'.
  // With a name, the email goes on the second line. With only an email, that moves into the
  // heading and the second line tells how to go on.
  const { name, email } = profile?.profile ?? {};
  return (
    <div data-qa-id="onboarding-signed-in" className="flex items-center gap-3">
      <span className="grid size-8 place-items-center rounded-full bg-success-surface text-success">
        <Check />
      </span>
      <div className="grid min-w-0">
        <span className="truncate font-medium">Signed in as {name ?? email ?? 'Vorn'}</span>
        <span className="truncate text-muted-foreground">
          {name ? email : 'Continue to create your first workspace.'}
        </span>
      </div>
    </div>
  );
}

/**
 * The order of the checks matters: a device sign-in under way wins over the signed-in state, so
 * its code or its outcome stays in view until the status is idle again.
 */
function OnboardingSignIn({ auth }: { auth: VornAccount }) {
  const { deviceSignIn, signedIn, signIn, cancelSignIn, openExternal, copyText } = auth;
  const device = { deviceAuth: deviceSignIn, onCancel: cancelSignIn, onOpenBrowser: openExternal, onCopy: copyText };
  if (deviceSignIn.status === 'waiting') return <DeviceCodePanel {...device} />;
  // Every status other than 'waiting' and 'idle' ends up here, with a retry that starts the
  // sign-in anew.
  if (deviceSignIn.status !== 'idle') return <DeviceSignInCard {...device} onRetry={signIn} />;
  // Null means that the answer is not known yet, unlike false. Treating both alike would flash the
  // sign-in button at a person who is already signed in.
  if (signedIn === null) {
    return (
      <div data-qa-id="onboarding-connecting" className="flex items-center gap-2 text-muted-foreground">
        <Spinner />
        Connecting to Vorn…
      </div>
    );
  }
  if (signedIn) return <SignedIn profile={auth.profile} />;
  return (
    <>
      <Button
        data-qa-id="vorn-account-login"
        className="h-10 rounded-lg px-4.5 text-[calc(var(--text-sm)+1px)]"
        onClick={signIn}
      >
        <VornGlyph />
        Sign in with Vorn
        <ExternalLink />
      </Button>
      <p className="mt-2 mb-7 text-xs text-muted-foreground">Opens your browser to finish signing in.</p>
      <ul className="grid gap-4">
        {signInFeatures.map((feature) => (
          <OnboardingFeatureItem key={feature.title} {...feature} />
        ))}
      </ul>
    </>
  );
}

/**
 * The no-break spaces keep 'Settings' with its arrow and 'AI' with 'Providers' when the line
 * wraps.
 */
const INVITATION =
  "One account for frontier models, credits, and your team's settings. You can skip this and connect later from Settings\u00A0→ AI\u00A0Providers.";

export function SignInOnboardingStep({ next, children: render }: ComponentProps<OnboardingStepImplementation['Step']>) {
  const account = useVornAccount();
  // Null counts as not signed in, so the step can also be skipped while the connection is still
  // being made.
  const isSignedIn = account.signedIn === true;
  // A primary of null leaves the frame without a button, while undefined would bring up the
  // frame's own continue button. Here the button appears only after the sign-in; until then the
  // body has its own.
  return render({
    title: isSignedIn ? 'Signed in to Vorn' : 'Sign in to Vorn',
    subtitle: isSignedIn ? "Frontier models, credits, and your team's settings are ready to use." : INVITATION,
    body: <OnboardingSignIn auth={account} />,
    aside: <ModelShowcase />,
    primary: isSignedIn ? { label: 'Continue', onClick: next } : null,
    skippable: !isSignedIn,
  });
}
