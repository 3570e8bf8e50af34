/*
 * Shows the account as one settings row that folds out into its details. The panel takes its whole
 * state from useVornAccount, picks a skeleton, a summary or the expanded form from it, and turns
 * it into one status sentence beside the title. The buttons call back into the same hook, whose
 * state then brings the next form. The fold gets no props: VornAccountSettings calls the hook
 * itself, so what counts as expanded here has to match what it can show.
 */
import { Button, ProviderLogo, SettingsFold, SettingsRow, Skeleton, SkeletonText, useSettingTarget } from '@vorn/ui';
import { LogIn, LogOut } from 'lucide-react';
import type { ReactNode } from 'react';
import { useVornAccount, type VornAccount } from './useVornAccount';
import { VornAccountSettings, VornAccountSettingsSkeleton } from './VornAccountSettings';

interface RowProps {
  status: ReactNode;
  children: ReactNode;
}

/**
 * Shared by the loading and the loaded panel, so the logo, title and description stay the same
 * when the state arrives. Only the status beside the title and the actions at the end differ.
 */
const Row = ({ status, children }: RowProps) => (
  <SettingsRow.Row>
    <ProviderLogo provider="vorn" variant="color" size={18} fallbackLabel="Vorn" />
    <SettingsRow.Content>
      <SettingsRow.Title>
        <span data-qa-id="account-vorn-title" className="flex-none">
          Vorn
        </span>
        <span aria-hidden className="font-normal text-muted-foreground">
          ·
        </span>
        {status}
      </SettingsRow.Title>
      <SettingsRow.Description className="line-clamp-none">
        One account for frontier models, credits, and your team's settings.
      </SettingsRow.Description>
    </SettingsRow.Content>
    <SettingsRow.Actions data-qa-id="account-vorn-actions">{children}</SettingsRow.Actions>
  </SettingsRow.Row>
);

/**
 * With connected true it stands for a signed-in account, with a sign-out placeholder and a
 * skeleton in the fold. Otherwise it shows a sign-in placeholder and no fold.
 */
function VornAccountPanelLoading({ connected }: { connected: boolean }) {
  return (
    <div data-qa-id="account-vorn-row" data-state="loading" aria-busy className="rounded-[inherit]">
      <Row status={<SkeletonText className="w-40" />}>
        <Skeleton>
          {connected ? <LogOut data-icon="inline-start" /> : <LogIn data-icon="inline-start" />}
          {connected ? 'Sign out' : 'Sign in'}
        </Skeleton>
      </Row>
      {connected && (
        <SettingsFold>
          <VornAccountSettingsSkeleton />
        </SettingsFold>
      )}
    </div>
  );
}

/**
 * The first match wins, so the order is the rule. A missing connection outranks a profile that is
 * still held, and a running sign-in outranks the profile too. The last line tells a lapsed sign-in
 * from none at all.
 */
function vornAccountStatusText(account: VornAccount): string {
  const { profile, signedIn, profileError } = account;
  if (account.connectionUnavailable) return account.unavailableMessage;
  if (account.deviceSignIn.status !== 'idle') return 'Finish connecting your Vorn account.';
  if (profile) return `Signed in as ${profile.profile.email || 'your Vorn account'}`;
  if (signedIn && profileError) return 'Your account is connected, but its profile could not be loaded.';
  return account.signInExpired ? 'Your sign-in has expired or was revoked. Sign in again.' : 'Not signed in.';
}

/** The product account on the page of all accounts. */
export function VornAccountPanel() {
  const account = useVornAccount();
  const target = useSettingTarget('vorn.shell/vorn-account');
  const { profile, signedIn, signOutError } = account;
  const isSigningIn = account.deviceSignIn.status !== 'idle';
  // A running sign-in or a profile that is already there keeps the real panel on screen while
  // loading goes on. signedIn can still be null here, and the comparison makes that count as not
  // connected.
  if (account.isLoading && !isSigningIn && !profile) return <VornAccountPanelLoading connected={signedIn === true} />;
  // Signed in without a profile expands only if there is an error to show. The sign-in button
  // needs the summary form and no sign-out error, so a failed sign-out offers Retry in its place.
  const isExpanded = Boolean(profile || isSigningIn || (signedIn && account.profileError));
  return (
    <div
      {...target}
      data-qa-id="account-vorn-row"
      data-state={isExpanded ? 'expanded' : 'summary'}
      className="rounded-[inherit]"
    >
      <Row
        status={
          <span
            data-qa-id={profile?.profile.email ? 'account-vorn-email' : 'account-vorn-status'}
            className="truncate font-normal text-muted-foreground"
          >
            {vornAccountStatusText(account)}
          </span>
        }
      >
        {signedIn && (
          <Button size="sm" variant="outline" data-qa-id="account-vorn-sign-out" onClick={account.signOut}>
            <LogOut data-icon="inline-start" />
            Sign out
          </Button>
        )}
        {!isExpanded && !signOutError && (
          <Button
            size="sm"
            variant="outline"
            data-qa-id="account-vorn-sign-in"
            disabled={account.connectionUnavailable}
            onClick={account.signIn}
          >
            <LogIn data-icon="inline-start" />
            Sign in
          </Button>
        )}
      </Row>
      {signOutError && (
        <div
          role="alert"
          data-qa-id="account-vorn-signout-error"
          className="flex items-center justify-between gap-4 border-t border-border-subtle px-4 py-2.5 text-destructive"
        >
          <span data-qa-id="account-vorn-signout-message">{signOutError}</span>
          <Button size="sm" variant="outline" data-qa-id="account-vorn-signout-retry" onClick={account.signOut}>
            Retry
          </Button>
        </div>
      )}
      {isExpanded && (
        <SettingsFold>
          <VornAccountSettings />
        </SettingsFold>
      )}
    </div>
  );
}
