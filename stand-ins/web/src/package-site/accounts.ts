import { createHmac, timingSafeEqual } from 'node:crypto';

export interface SiteAccount {
  id: string;
  /** How the sign-in page offers it. */
  title: string;
  note: string;
  profile: { username?: string; email?: string };
  /** May see the catalog of models, and use the channel for members. */
  isMember: boolean;
  /** The site refuses the keys that it gives to this one. */
  isLocked?: true;
}

export const siteAccounts: readonly SiteAccount[] = [
  {
    id: 'sample',
    title: 'Sample',
    note: 'Everything works',
    profile: { username: 'sample', email: 'sample@fernhold.example' },
    isMember: true,
  },
  {
    id: 'guest',
    title: 'Guest',
    note: 'No right to the catalog, nor to the channel fernhold-secure',
    profile: { username: 'guest', email: 'guest@fernhold.example' },
    isMember: false,
  },
  { id: 'nameless', title: 'Nameless', note: 'Neither e-mail address nor user name', profile: {}, isMember: true },
  {
    id: 'locked',
    title: 'Locked',
    note: 'The site refuses the key that it has just given',
    profile: { username: 'locked' },
    isMember: true,
    isLocked: true,
  },
];

const signatureOf = (text: string) => createHmac('sha256', 'the sample package site').update(text).digest('hex');

/** A text that only this site gives, and knows again after a restart: the account stands in it. */
export function signFor(kind: 'code' | 'token' | 'key', accountId: string, detail = ''): string {
  const text = [kind, accountId, detail].join('.');
  return `${text}.${signatureOf(text)}`;
}

export function readSigned(
  kind: 'code' | 'token' | 'key',
  signed = '',
): { account: SiteAccount; detail: string } | null {
  const end = signed.lastIndexOf('.');
  const given = Buffer.from(signed.slice(end + 1));
  const wanted = Buffer.from(signatureOf(signed.slice(0, Math.max(end, 0))));
  if (given.length !== wanted.length || !timingSafeEqual(given, wanted)) return null;
  const [signedKind, id, detail = ''] = signed.slice(0, end).split('.');
  const account = siteAccounts.find((one) => one.id === id);
  return account && signedKind === kind ? { account, detail } : null;
}

/** Whose key it is; null for one that the site does not accept. */
export function accountOfKey(key: string | undefined): SiteAccount | null {
  const account = readSigned('key', key)?.account;
  return account && !account.isLocked ? account : null;
}
