/*
 * Reduces the signed-in identities to the context that flags are evaluated for, and describes that
 * context for logs. The primary identity supplies the user's fields, and the linked ones become
 * accounts with distinct kinds.
 */
import type { IdentityRecord, IdentityState } from '@vorn/kernel';

type Organization = IdentityRecord['organization'];

interface LinkedAccount {
  kind: string;
  key: string;
  email?: string;
  organization?: Organization;
  attributes: IdentityRecord['attributes'];
}

/** For whom flags are evaluated. */
export interface FlagContext {
  userId?: string;
  isEmployee: boolean;
  email?: string;
  organization?: Organization;
  linkedAccounts?: LinkedAccount[];
}

/**
 * The JSON text of the result serves to compare contexts and to find stored values, so a new or
 * reordered field changes both.
 */
export function flagContextOf({ primary, linked }: IdentityState): FlagContext {
  const linkedAccounts = linkedAccountsOf(linked);
  return {
    ...(primary && { userId: primary.id }),
    isEmployee: primary?.attributes.isEmployee === true,
    ...(primary?.email && { email: primary.email }),
    ...(primary?.organization && { organization: primary.organization }),
    ...(linkedAccounts.length > 0 && { linkedAccounts }),
  };
}

/** An account's kind is the plugin that it came from, or for a plugin's second account the whole source. */
function linkedAccountsOf(identities: readonly IdentityRecord[]): LinkedAccount[] {
  const taken = new Set<string>();
  return identities.map(({ source, id, email, organization, attributes }) => {
    const plugin = source.split('/', 1)[0] ?? source;
    // With 'vorn.fernhold/a' and then 'vorn.fernhold/b', the first gets the kind 'vorn.fernhold'.
    // The second finds that taken and gets 'vorn.fernhold.b'.
    const kind = taken.has(plugin) ? source.replace('/', '.') : plugin;
    taken.add(kind);
    return { kind, key: id, ...(email && { email }), ...(organization && { organization }), attributes };
  });
}

/** Says in a log what a context holds, without saying who it is. */
export function describeFlagContext({ userId, isEmployee, email, organization, linkedAccounts }: FlagContext): string {
  // The user id appears just as set or anonymous, since it can be an e-mail address itself.
  const items = [`userId=${userId ? 'set' : 'anonymous'}`, `employee=${isEmployee}`];
  if (email) items.push(`email=${maskEmail(email)}`);
  if (organization) items.push(`org=${organization.id}`);
  if (linkedAccounts) items.push(`linked=${linkedAccounts.map(({ kind }) => kind).join(',')}`);
  return items.join(' ');
}

/** "a***@example.com" */
export function maskEmail(email: string): string {
  const [name, domain] = email.split('@');
  // Text without an @, or with nothing on one side of it, is masked whole.
  return name && domain ? `${name.charAt(0)}***@${domain}` : '***';
}
