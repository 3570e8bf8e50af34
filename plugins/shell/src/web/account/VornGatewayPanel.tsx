/*
 * Shows the same account as a row among the model providers, with its own texts and test ids.
 * State and actions come from useVornAccount, and the fold reuses VornAccountSettings. The row has
 * one frame for loading, summary and expanded, and swaps the parts inside it, where the account
 * panel returns a separate loading component.
 */
import { Button, ProviderLogo, SettingsFold, SettingsRow, Skeleton, SkeletonText } from '@vorn/ui';
import { LogIn, LogOut } from 'lucide-react';
import { useVornAccount, type VornAccount } from './useVornAccount';
import { VornAccountSettings, VornAccountSettingsSkeleton } from './VornAccountSettings';

/**
 * Checked from top to bottom, so a missing connection or a running sign-in hides the profile's
 * email. An expired sign-in gets no words of its own here and ends at the general line.
 */
function vornGatewayDescription(account: VornAccount): string {
  const { profile, signedIn, profileError } = account;
  if (account.connectionUnavailable) return account.unavailableMessage;
  if (account.deviceSignIn.status !== 'idle') return 'Finish connecting your Vorn account.';
  if (profile) return profile.profile.email || 'Your Vorn account is connected.';
  if (signedIn && profileError) return 'Your account is connected, but its profile could not be loaded.';
  return 'One gateway to every model and provider';
}

/** The product account as a source of models, above the providers that people connect themselves. */
export function VornGatewayPanel() {
  const account = useVornAccount();
  const { profile, signedIn } = account;
  const isSigningIn = account.deviceSignIn.status !== 'idle';
  // A running sign-in or a held profile counts as loaded enough, so a reload does not turn the row
  // back into placeholders.
  const isLoading = account.isLoading && !isSigningIn && !profile;
  // This can be true together with isLoading, when the connection is pending and a signed-in
  // account has a profile error. The fold then mounts VornAccountSettings, which shows its
  // skeleton by itself, while the header keeps its placeholder button.
  const isExpanded = Boolean(profile || isSigningIn || (signedIn && account.profileError));
  // Both labels are built once, because the skeleton and the real button wrap the same content.
  const signOutLabel = (
    <>
      <LogOut data-icon="inline-start" />
      Sign out
    </>
  );
  const signInLabel = (
    <>
      <LogIn data-icon="inline-start" />
      Sign in
    </>
  );
  return (
    <div
      data-qa-id="vorn-providers-row-vorn"
      data-state={isLoading ? 'loading' : isExpanded ? 'expanded' : 'summary'}
      aria-busy={isLoading}
      className="rounded-[inherit]"
    >
      <SettingsRow.Row>
        <ProviderLogo provider="vorn" variant="color" size={18} fallbackLabel="Vorn Gateway" />
        <SettingsRow.Content>
          <SettingsRow.Title>Vorn Gateway</SettingsRow.Title>
          <SettingsRow.Description data-qa-id={profile?.profile.email ? 'vorn-account-email' : undefined}>
            {isLoading ? <SkeletonText className="w-40" /> : vornGatewayDescription(account)}
          </SettingsRow.Description>
        </SettingsRow.Content>
        <SettingsRow.Actions data-qa-id="vorn-provider-header-actions">
          {isLoading && <Skeleton size="sm">{signedIn ? signOutLabel : signInLabel}</Skeleton>}
          {!isLoading && signedIn && (
            <Button size="sm" variant="outline" data-qa-id="vorn-account-logout" onClick={account.signOut}>
              {signOutLabel}
            </Button>
          )}
          {!isLoading && !isExpanded && (
            <Button
              size="sm"
              variant="outline"
              data-qa-id="vorn-account-login"
              disabled={account.connectionUnavailable}
              onClick={account.signIn}
            >
              {signInLabel}
            </Button>
          )}
        </SettingsRow.Actions>
      </SettingsRow.Row>
      {(isExpanded || (isLoading && signedIn)) && (
        <SettingsFold>{isExpanded ? <VornAccountSettings /> : <VornAccountSettingsSkeleton />}</SettingsFold>
      )}
    </div>
  );
}
