/*
 * Fills the account row of the sidebar, choosing one view from the state that the account hook
 * reports. The checks run from the least known to the most: no connection, not yet known, signing
 * in, signed out, signed in without a profile, and at last the full menu. Their order matters,
 * since each one relies on those before it having been ruled out. Anything that needs more room
 * leads to the settings through the navigation object.
 */
import { logFailure } from '@vorn/kernel';
import { useDomainObject, useSdk } from '@vorn/kernel/react';
import { navigationObject } from '@vorn/plugin-shell/contracts';
import {
  Avatar,
  AvatarFallback,
  Button,
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuGroup,
  DropdownMenuItem,
  DropdownMenuSeparator,
  DropdownMenuTrigger,
  Skeleton,
  Spinner,
} from '@vorn/ui';
import { LogIn, LogOut, Settings, TriangleAlert, User } from 'lucide-react';
import { accountSettingsSectionKey, accountInitials } from './accountLabels';
import { useVornAccount } from './useVornAccount';

/** Icons and words stand where they stand in the rows above. */
const rowClass = 'min-w-0 flex-1 justify-start gap-1.75 pr-2 pl-2.5 font-normal';

/**
 * The attribute is present only when true, because false becomes undefined and React then leaves
 * it out. A selector for its mere presence therefore works.
 */
const SidebarAccountLoading = ({ isAwaited = false }) => (
  <div
    data-awaited={isAwaited || undefined}
    role="status"
    aria-label="Loading account"
    aria-busy
    className="flex flex-1 items-center gap-2 px-1.5"
  >
    <Skeleton className="size-5.5 rounded-full" />
    <Skeleton className="h-3 w-24" />
  </div>
);

/**
 * Empty initials fall back to a person icon, so the circle is never blank.
 */
const AccountAvatar = ({ initials }: { initials: string }) => (
  <Avatar size="sm">
    <AvatarFallback>{initials || <User />}</AvatarFallback>
  </Avatar>
);

/** Who is signed in, with the way in and out. What needs more room stands in the settings. */
export function SidebarAccountMenu() {
  const account = useVornAccount();
  const sdk = useSdk();
  const navigation = useDomainObject(navigationObject);
  const { signedIn, profile, profileError, deviceSignIn } = account;
  // While the navigation object is not there yet, the optional chain ends early, the catch
  // included, and the click does nothing. A rejected call is logged instead of going unhandled.
  const openSettings = (section?: string) =>
    void navigation?.methods
      .openSettings(section === undefined ? {} : { section })
      .catch(logFailure(sdk, 'Could not open the settings'));
  const openAccountSettings = () => openSettings(accountSettingsSectionKey);

  if (account.connectionUnavailable) return null;
  // The window's first picture stays until this is known, but never waits for the network, from which the profile comes.
  if (account.isLoading || signedIn === null) return <SidebarAccountLoading isAwaited={signedIn === null} />;
  // Comes before the signed-out check, as a sign-in under way would otherwise still show the Sign
  // in button. The idle and error states fall through to the checks below.
  if (['initiating', 'waiting', 'finishing'].includes(deviceSignIn.status)) {
    return (
      <Button variant="ghost" size="sm" onClick={openAccountSettings} className={rowClass}>
        <Spinner className="size-3.5" /> Signing in…
      </Button>
    );
  }
  if (!signedIn) {
    return (
      <Button
        variant="ghost"
        size="sm"
        onClick={() => {
          // Starts the sign-in and opens the account section at once, where the row alone has no
          // space for a code or an error.
          account.signIn();
          openAccountSettings();
        }}
        className={rowClass}
      >
        <LogIn className="text-muted-foreground" /> Sign in
      </Button>
    );
  }
  if (!profile) {
    // No profile and no error means that it is still on its way. This placeholder is not marked as
    // awaited, since the sign-in itself is already known.
    if (!profileError) return <SidebarAccountLoading />;
    return (
      <Button variant="outline" size="sm" onClick={openAccountSettings} className={rowClass}>
        <TriangleAlert className="text-warning" /> Account unavailable
      </Button>
    );
  }

  const { email, name } = profile.profile;
  // A name of only spaces is trimmed to an empty string and gives way to the email; a missing name
  // does the same.
  const displayName = name?.trim() || email;
  const initials = accountInitials(name, email);
  return (
    <DropdownMenu>
      <DropdownMenuTrigger
        render={
          <Button
            variant="ghost"
            size="sm"
            aria-label={`Account menu for ${displayName}`}
            className="min-w-0 flex-1 justify-start gap-2 px-1.5 font-normal"
          />
        }
      >
        <AccountAvatar initials={initials} />
        <span className="truncate">{displayName}</span>
      </DropdownMenuTrigger>
      <DropdownMenuContent side="top" align="start" className="w-60">
        <div className="flex items-center gap-2 px-2 py-1.5">
          <AccountAvatar initials={initials} />
          <span className="grid min-w-0">
            <span className="truncate font-medium">{displayName}</span>
            <span className="truncate text-xs text-muted-foreground">{email}</span>
          </span>
        </div>
        <DropdownMenuSeparator />
        <DropdownMenuGroup>
          <DropdownMenuItem onClick={() => openSettings()}>
            <Settings /> Settings
          </DropdownMenuItem>
          <DropdownMenuItem onClick={() => account.signOut()}>
            <LogOut /> Sign out
          </DropdownMenuItem>
        </DropdownMenuGroup>
      </DropdownMenuContent>
    </DropdownMenu>
  );
}
