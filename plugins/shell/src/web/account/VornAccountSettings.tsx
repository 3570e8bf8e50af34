/*
 * Renders what lies in the fold below the account row, for both the account panel and the gateway
 * panel. It reads useVornAccount itself and settles the cases from the outside in: no connection,
 * still loading, then a grid with the device sign-in, a profile error, an invitation to connect,
 * or the account's details. The cards get their actions from the hook, and their results come back
 * through its state.
 */
import { Skeleton, SkeletonText } from '@vorn/ui';
import { ArrowUpRight, RefreshCw } from 'lucide-react';
import { AccountErrorAlert } from './AccountErrorAlert';
import { currentOrganizationValue, organizationOptions } from './accountRules';
import { ConnectVornAccountCard } from './ConnectVornAccountCard';
import { DeviceSignInCard } from './DeviceSignInCard';
import { useVornAccount } from './useVornAccount';
import { VornAccountDetails } from './VornAccountDetails';

/**
 * Exported because the panels also show it in their own loading form, before VornAccountSettings
 * is mounted.
 */
export const VornAccountSettingsSkeleton = () => (
  <div
    role="status"
    aria-label="Loading your Vorn account"
    data-qa-id="vorn-account-settings"
    data-state="loading"
    className="grid animate-late gap-3"
  >
    <div className="grid gap-1">
      <SkeletonText className="w-24 text-xs" />
      <span className="flex items-center gap-1 text-xl">
        <SkeletonText className="w-20" />
        <Skeleton size="icon-sm">
          <RefreshCw />
        </Skeleton>
      </span>
    </div>
    <div className="flex gap-1">
      {['Top up', 'Vorn Dashboard'].map((label) => (
        <Skeleton key={label}>
          {label}
          <ArrowUpRight data-icon="inline-end" />
        </Skeleton>
      ))}
    </div>
  </div>
);

/** The product account below its row: a sign-in on its way, what went wrong, or what the account has. */
export function VornAccountSettings() {
  const auth = useVornAccount();
  const { signedIn, profile, profileError, deviceSignIn } = auth;
  if (auth.connectionUnavailable) {
    return (
      <div data-qa-id="vorn-account-settings" data-state="unavailable">
        <p data-qa-id="vorn-account-unavailable" className="text-muted-foreground">
          {auth.unavailableMessage}
        </p>
      </div>
    );
  }
  const isSigningIn = deviceSignIn.status !== 'idle';
  // Unlike the panels, this does not look at the profile. If the connection is pending while a
  // profile is held, the row stays expanded and the fold shows the skeleton.
  if (auth.isLoading && !isSigningIn) return <VornAccountSettingsSkeleton />;
  // An error beside a profile that is still held does not replace the details. Without a profile
  // it becomes the alert, whose retry calls refresh and not signIn.
  const failure = signedIn && !profile ? profileError : null;
  // This is also 'signed-out' while a first sign-in runs, which is why the connect card below
  // checks isSigningIn as well. The details have no such check and can stand under the sign-in
  // card.
  const state = profile ? 'signed-in' : failure ? 'profile-error' : 'signed-out';
  const orgOptions = profile ? organizationOptions(profile.profile) : [];
  return (
    <div data-qa-id="vorn-account-settings" data-state={state} className="grid gap-4">
      {isSigningIn && (
        <DeviceSignInCard
          embedded
          deviceAuth={deviceSignIn}
          onCancel={auth.cancelSignIn}
          onRetry={auth.signIn}
          onOpenBrowser={auth.openExternal}
          onCopy={auth.copyText}
        />
      )}
      {!isSigningIn && failure && (
        <AccountErrorAlert
          qa="vorn-account-profile-error"
          title="Could not load your Vorn account"
          message={failure}
          retrying={auth.refreshing}
          onRetry={auth.refresh}
          retryQa="vorn-account-profile-retry"
        />
      )}
      {!isSigningIn && state === 'signed-out' && (
        <ConnectVornAccountCard expired={auth.signInExpired} onLogin={auth.signIn} />
      )}
      {profile && (
        <VornAccountDetails
          auth={auth}
          profile={profile}
          orgOptions={orgOptions}
          currentOrgValue={currentOrganizationValue(profile, orgOptions)}
        />
      )}
    </div>
  );
}
