/*
 * Lays out the account of a signed-in person: a failed organization switch first, then balance and
 * organization side by side, links to the account's pages, and the plan. The profile supplies what
 * is shown, while the account object supplies the actions and their progress flags, so refreshing
 * or switching is only started here and its result arrives with new props. Amounts, dates and
 * organization values pass through the shared account rules. Links go through the account's own
 * opener.
 */
import {
  ACCOUNT_CREDITS_URL,
  ACCOUNT_PROFILE_URL,
  type AccountProfile,
  VORN_PASS_PRICING_URL,
} from '@vorn/plugin-core/contracts';
import {
  Button,
  type ButtonProps,
  ExternalLink,
  mergeClasses,
  Progress,
  Select,
  SelectContent,
  SelectItem,
  SelectTrigger,
  SelectValue,
} from '@vorn/ui';
import { ArrowUpRight, RefreshCw, Ticket } from 'lucide-react';
import { AccountErrorAlert } from './AccountErrorAlert';
import {
  formatRenewalDate,
  formatUsd,
  formatWholeUsd,
  isPersonalContext,
  organizationIdFromValue,
  type OrganizationOption,
  usagePercent,
} from './accountRules';
import { useDismissibleOrganizationError } from './useDismissibleOrganizationError';
import type { VornAccount } from './useVornAccount';

interface LinkButtonProps extends Pick<ButtonProps, 'variant' | 'children'> {
  href: string;
  qa: string;
  /**
   * Needed only for openExternal, which receives the opening of the link in place of ordinary
   * navigation.
   */
  auth: VornAccount;
}

/** Opens a page of the account in the person's browser. */
const LinkButton = ({ href, qa, auth, variant = 'outline', children }: LinkButtonProps) => (
  <Button
    size="sm"
    variant={variant}
    nativeButton={false}
    role="link"
    data-qa-id={qa}
    render={<ExternalLink href={href} onOpen={auth.openExternal} className="no-underline" />}
  >
    {children}
    <ArrowUpRight data-icon="inline-end" />
  </Button>
);

/** How much of the plan's credits the current period has used. */
function VornPassUsage({ pass }: { pass: NonNullable<AccountProfile['vornPass']> }) {
  // The three amounts are in US dollars and belong to the current period. The bonus is kept apart:
  // the percentage and the fraction compare usage with the base credits alone.
  const { currentPeriodUsageUsd: used, currentPeriodBaseCreditsUsd: base, currentPeriodBonusCreditsUsd: bonus } = pass;
  const percent = usagePercent(used, base);
  // An empty string stands for no date, and the renewal text is then left out rather than shown
  // without its day.
  const renewal = pass.nextBillingAt ? formatRenewalDate(pass.nextBillingAt) : '';
  // The bar gets the exact percentage and the text a rounded one: 41.6 fills the bar to 41.6 but
  // reads 42% used. A bonus of 0 adds nothing to the text, while one above 0 is appended after a
  // dot.
  return (
    <div className="grid gap-1.5 pt-0.5">
      <div className="flex items-center gap-1.5">
        <Ticket className="text-muted-foreground" />
        Vorn Pass
        <span data-qa-id="vorn-account-pass-usage" className="ml-auto text-muted-foreground tabular-nums">
          {`${formatWholeUsd(used)} / ${formatWholeUsd(base)}`}
        </span>
      </div>
      <Progress aria-label="Vorn Pass usage" data-qa-id="vorn-account-pass-bar" value={percent} />
      <div className="flex justify-between gap-4 text-xs text-muted-foreground">
        <span>{`${Math.round(percent)}% used${bonus > 0 ? ` · +${formatUsd(bonus)} bonus` : ''}`}</span>
        {renewal !== '' && <span>Renews {renewal}</span>}
      </div>
    </div>
  );
}

/**
 * Takes the place of the usage view when the profile has no plan.
 */
const VornPassOffer = ({ auth }: { auth: VornAccount }) => (
  <div className="flex items-center justify-between gap-4">
    <div>
      <div className="font-medium">Vorn Pass</div>
      <p className="text-muted-foreground">Monthly credits at a flat rate for heavy usage.</p>
    </div>
    <LinkButton href={VORN_PASS_PRICING_URL} qa="vorn-account-get-pass" auth={auth}>
      Get Vorn Pass
    </LinkButton>
  </div>
);

const captionClass = 'text-xs font-medium text-muted-foreground';

/**
 * The refresh button is disabled and its icon spins as long as the account reports a refresh, so
 * clicks cannot pile up. The old amount stays visible meanwhile.
 */
function Balance({ auth, balance }: { auth: VornAccount; balance: number }) {
  return (
    <div data-qa-id="vorn-account-balance" className="grid content-start gap-1">
      <span className={captionClass}>Available balance</span>
      <span className="flex items-center gap-1">
        <span data-qa-id="vorn-account-balance-value" className="text-xl font-semibold tabular-nums">
          {formatUsd(balance)}
        </span>
        <Button
          variant="ghost"
          size="icon-sm"
          aria-label="Refresh balance"
          data-qa-id="vorn-account-refresh"
          disabled={auth.refreshing}
          onClick={auth.refresh}
          className="text-muted-foreground hover:text-foreground"
        >
          <RefreshCw className={mergeClasses(auth.refreshing && 'animate-spin')} />
        </Button>
      </span>
    </div>
  );
}

interface OrganizationSelectProps {
  auth: VornAccount;
  options: readonly OrganizationOption[];
  value: string | undefined;
}

/** Shows where the account works now; a choice shows once the switch has been made. */
function OrganizationSelect({ auth, options, value }: OrganizationSelectProps) {
  // The select may report null when nothing is chosen, which is no request to switch. Both the
  // chosen and the current value are turned into organization ids before they are compared, so
  // picking the present one again starts no call.
  const choose = (chosen: string | null) => {
    if (chosen === null) return;
    const organizationId = organizationIdFromValue(chosen);
    if (organizationId !== organizationIdFromValue(value)) auth.setOrganization(organizationId);
  };
  // The select is controlled: an undefined value becomes null, which keeps it controlled from the
  // first render. A value that matches none of the options is labelled Personal. The whole control
  // is disabled during a switch, so a second one cannot overtake the first.
  return (
    <div className="grid min-w-0 content-start gap-1">
      <span className={captionClass}>Organization</span>
      <Select value={value ?? null} onValueChange={choose} disabled={auth.switchingOrganization}>
        <SelectTrigger aria-label="Organization" data-qa-id="vorn-account-org" className="w-full">
          <SelectValue>
            {(current: string | null) => options.find((option) => option.value === current)?.label ?? 'Personal'}
          </SelectValue>
        </SelectTrigger>
        <SelectContent>
          {options.map(({ value: id, label, description }) => (
            <SelectItem key={id} value={id}>
              <span className="grid min-w-0">
                <span className="truncate">{label}</span>
                {description && <span className="truncate text-xs text-muted-foreground">{description}</span>}
              </span>
            </SelectItem>
          ))}
        </SelectContent>
      </Select>
    </div>
  );
}

interface VornAccountDetailsProps {
  auth: VornAccount;
  profile: AccountProfile;
  /**
   * An empty list hides the organization select altogether.
   */
  orgOptions: readonly OrganizationOption[];
  /**
   * Has to be in the same form as the option values, since the label is found by strict equality.
   */
  currentOrgValue: string | undefined;
}

/** Balance, organization and plan of whoever is signed in. What the account lacks is left out. */
export function VornAccountDetails({ auth, profile, orgOptions, currentOrgValue }: VornAccountDetailsProps) {
  // The balance is an object that holds the number, so testing it asks whether a balance is known
  // at all. An amount of 0 still shows, together with its links.
  const { balance, vornPass } = profile;
  // Called before any condition, as hooks must be. What it returns carries the message, the
  // organization that was asked for and a way to dismiss it, so a retry repeats the same switch
  // even though the select still shows the old choice.
  const organizationError = useDismissibleOrganizationError(auth.organizationError, auth.switchingOrganization);
  // The columns share the width equally from the sm breakpoint on, and a lone one takes all of it.
  // The plan appears only in a personal context: usage if there is a pass, the offer if not. In
  // any other context neither is shown, whatever the profile says about a pass.
  return (
    <div className="grid gap-3">
      {organizationError && (
        <AccountErrorAlert
          qa="vorn-account-org-error"
          title="Could not switch organization"
          message={organizationError.message}
          retrying={auth.switchingOrganization}
          onRetry={() => auth.setOrganization(organizationError.organizationId)}
          retryQa="vorn-account-org-retry"
          onDismiss={organizationError.dismiss}
          dismissQa="vorn-account-org-dismiss"
        />
      )}
      {(balance || orgOptions.length > 0) && (
        <div className="grid gap-4 sm:auto-cols-fr sm:grid-flow-col">
          {balance && <Balance auth={auth} balance={balance.balance} />}
          {orgOptions.length > 0 && <OrganizationSelect auth={auth} options={orgOptions} value={currentOrgValue} />}
        </div>
      )}
      {balance && (
        <div data-qa-id="vorn-account-actions" className="flex flex-wrap gap-1">
          <LinkButton href={ACCOUNT_CREDITS_URL} qa="vorn-account-top-up" auth={auth}>
            Top up
          </LinkButton>
          <LinkButton href={ACCOUNT_PROFILE_URL} qa="vorn-account-dashboard" auth={auth} variant="ghost">
            Vorn Dashboard
          </LinkButton>
        </div>
      )}
      {isPersonalContext(profile) && (vornPass ? <VornPassUsage pass={vornPass} /> : <VornPassOffer auth={auth} />)}
    </div>
  );
}
