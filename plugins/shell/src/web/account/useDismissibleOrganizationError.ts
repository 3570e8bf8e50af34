import type { AccountState } from '@vorn/plugin-core/contracts';
import { useState } from 'react';

type OrganizationError = NonNullable<AccountState['organizationError']>;

const isSame = (one: OrganizationError, other: OrganizationError | undefined) =>
  one.message === other?.message && one.organizationId === other.organizationId;

/** The last failed switch until the person dismisses it. The next switch may fail with the same words and is told again. */
export function useDismissibleOrganizationError(error: AccountState['organizationError'], isSwitching: boolean) {
  const [dismissed, setDismissed] = useState<OrganizationError>();
  const [wasSwitching, setWasSwitching] = useState(isSwitching);
  if (isSwitching !== wasSwitching) {
    setWasSwitching(isSwitching);
    if (isSwitching) setDismissed(undefined);
  }
  if (!error || isSame(error, dismissed)) return null;
  return { ...error, dismiss: () => setDismissed(error) };
}
