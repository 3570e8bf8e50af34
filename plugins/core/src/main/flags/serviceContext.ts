import type { LDContext } from 'launchdarkly-node-client-sdk';
import type { FlagContext } from './FlagContext';

/** The context in the words of the flag service: one kind for the user alone, several with what belongs to the user. */
export function serviceContextOf(context: FlagContext, appVersion: string): LDContext {
  const { userId, isEmployee, email, organization, linkedAccounts = [] } = context;
  const user = {
    key: userId ?? 'anonymous',
    anonymous: userId === undefined,
    ...(email && { email }),
    is_fernhold_employee: isEmployee,
    app_version: appVersion,
    ...(linkedAccounts.length > 0 && { linked_accounts: linkedAccounts.map(({ kind }) => kind) }),
  };
  if (!organization && linkedAccounts.length === 0) return { kind: 'user', ...user };
  const linked = linkedAccounts.map(({ kind, attributes, ...account }) => [kind, { ...attributes, ...account }]);
  return {
    ...Object.fromEntries(linked),
    kind: 'multi',
    user,
    ...(organization && {
      organization: { key: organization.id, ...(organization.name && { name: organization.name }) },
    }),
  };
}
