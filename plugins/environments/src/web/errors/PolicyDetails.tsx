/*
 * Draws the blocked packages, a note on the policy and a sign-in button, each under its own
 * condition, so one failure may show several of them. The code decides about the button and the
 * policy about the rest.
 */
import { mergeClasses } from '@vorn/ui';
import { blockedByText, dedupeBlockedEntries } from './blockedPackages';
import { FernholdSignInButton } from './FernholdSignInButton';
import { type CondaFailure, hasPolicyContent } from './readCondaError';

interface PolicyDetailsProps extends Pick<CondaFailure, 'code' | 'policy'> {
  onSignedIn?: (() => void) | undefined;
  className?: string;
}

/** What an organization's policy or a channel had to do with a failure, and the way out where there is one. */
export function PolicyDetails({ code, policy, onSignedIn, className }: PolicyDetailsProps) {
  // Returns nothing instead of an empty grid, which could still take up a gap in the layout around
  // it.
  if (!hasPolicyContent({ code, policy })) return null;
  // The policy may be missing: with the code NOT_SIGNED_IN alone the list is empty and just the
  // button is drawn. The keys for the list come with the entries.
  const blocked = dedupeBlockedEntries(policy?.blocked ?? []);
  return (
    <div data-qa-id="environments-policy-details" className={mergeClasses('grid gap-2', className)}>
      {blocked.length > 0 && (
        <ul data-qa-id="environments-policy-blocked" className="grid gap-2">
          {blocked.map(({ key, entry }) => (
            <li key={key} data-qa-id="environments-policy-blocked-package">
              <p className="font-medium text-foreground">
                {entry.package}
                {entry.version && ` ${entry.version}`}
              </p>
              <p>{blockedByText(entry)}</p>
              {entry.reason && <p>Reason: {entry.reason}</p>}
            </li>
          ))}
        </ul>
      )}
      {policy?.policyNote && (
        <p data-qa-id="environments-policy-note">
          Your organization&apos;s package policy may have removed a package this change depends on.
        </p>
      )}
      {(code === 'NOT_SIGNED_IN' || code === 'CHANNEL_ACCESS_DENIED') && (
        <FernholdSignInButton onSignedIn={onSignedIn} />
      )}
    </div>
  );
}
