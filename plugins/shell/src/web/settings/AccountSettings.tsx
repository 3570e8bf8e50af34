/*
 * Shows the account as one row with a sign-in or sign-out button, and below it the card for
 * signing in by device. Both take their state and their actions from the same `useVornAccount`
 * result, so they agree with each other.
 */
import { Button, SettingRow, SettingsList, SettingsSectionHeading } from '@vorn/ui';
import { DeviceSignInCard } from '../account/DeviceSignInCard';
import { useVornAccount } from '../account/useVornAccount';

/** Who is signed in, and the way in and out. */
export function AccountSettings() {
  const account = useVornAccount();
  const { profile, signedIn, deviceSignIn, signOutError, profileError, signInExpired } = account;
  const isSigningIn = deviceSignIn.status !== 'idle';
  const { email, name } = profile?.profile ?? {};
  // The first text that exists wins: an unavailable connection, a sign-out error, a profile error,
  // an expired sign-in, then the email. With a profile error and an email, the error is shown;
  // with none of them, the row says "Not signed in."
  const explanation = account.connectionUnavailable
    ? account.unavailableMessage
    : (signOutError ?? profileError ?? (signInExpired ? 'Your sign-in has expired. Sign in again.' : email));
  return (
    <>
      <SettingsSectionHeading />
      <SettingsList>
        <SettingRow title={name?.trim() || 'Vorn account'} description={explanation ?? 'Not signed in.'}>
          {signedIn ? (
            <Button variant="outline" onClick={() => account.signOut()}>
              Sign out
            </Button>
          ) : (
            <Button
              disabled={account.connectionUnavailable || account.isLoading || isSigningIn}
              onClick={() => account.signIn()}
            >
              Sign in
            </Button>
          )}
        </SettingRow>
      </SettingsList>
      <DeviceSignInCard
        deviceAuth={deviceSignIn}
        onCancel={account.cancelSignIn}
        onRetry={account.signIn}
        onOpenBrowser={account.openExternal}
        onCopy={account.copyText}
      />
    </>
  );
}
