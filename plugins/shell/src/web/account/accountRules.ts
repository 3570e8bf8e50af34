/*
 * Holds the rules for the organization picker and the texts around plan and usage, as pure
 * functions without React. The account knows the personal context as a null organization id, while
 * a picker needs a string, so 'personal' stands for it among the option values and is turned back
 * into null on the way out. A missing hasPersonalAccount counts as having one; only an explicit
 * false removes it.
 */
import type { AccountOrganization, AccountProfile } from '@vorn/plugin-core/contracts';

type Profile = Pick<AccountProfile, 'currentOrgId'> & {
  profile: Pick<AccountProfile['profile'], 'hasPersonalAccount'>;
};

export interface OrganizationOption {
  value: string;
  label: string;
  description?: string;
}

const PERSONAL = 'personal';

/** billing_admin: Billing Admin. */
export const titleCaseRole = (role: string): string =>
  role
    .split(/[\s_-]+/)
    .filter((word) => word !== '')
    .map((word) => word.charAt(0).toUpperCase() + word.slice(1).toLowerCase())
    .join(' ');

/** Where the account can work; nothing to choose without an organization. */
export function organizationOptions({
  organizations,
  hasPersonalAccount,
}: {
  organizations?: readonly AccountOrganization[] | null | undefined;
  hasPersonalAccount?: boolean | undefined;
}): OrganizationOption[] {
  if (!organizations?.length) return [];
  return [
    ...(hasPersonalAccount === false ? [] : [{ value: PERSONAL, label: 'Personal' }]),
    ...organizations.map(({ id, name, role }) => ({ value: id, label: name, description: titleCaseRole(role) })),
  ];
}

/**
 * A chosen organization wins. Otherwise it is 'personal', or the first option without a personal
 * account, which is undefined for an empty list.
 */
export function currentOrganizationValue(
  { currentOrgId, profile }: Profile,
  options: readonly OrganizationOption[],
): string | undefined {
  return currentOrgId || (profile.hasPersonalAccount === false ? options[0]?.value : PERSONAL);
}

/**
 * The way back from a picker's value: 'personal' and no value both become null, and 'org' stays
 * 'org'.
 */
export const organizationIdFromValue = (value: string | undefined): string | null =>
  value === undefined || value === PERSONAL ? null : value;

/** The plan belongs to the personal account alone. */
export const isPersonalContext = ({ currentOrgId, profile }: Profile): boolean =>
  currentOrgId == null && profile.hasPersonalAccount !== false;

export const formatUsd = (amount: number): string => `$${amount.toFixed(2)}`;
export const formatWholeUsd = (amount: number): string => `$${Math.round(amount)}`;

/**
 * Raising the limit to at least 1 avoids a division by zero: 0 of 0 gives 0, and 5 of 0 gives 500,
 * cut to 100.
 */
export const usagePercent = (used: number, limit: number): number => Math.min(100, (used / Math.max(limit, 1)) * 100);

/** Mar 6. Empty for a text that is no date. */
export function formatRenewalDate(text: string): string {
  const date = new Date(text);
  if (Number.isNaN(date.getTime())) return '';
  return date.toLocaleDateString(undefined, { month: 'short', day: 'numeric', timeZone: 'UTC' });
}
