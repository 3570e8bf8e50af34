/*
 * Builds the content of the card shown for a conda call that a policy or a channel refused. The
 * result's text is parsed into a failure, whose code picks one of three kinds of content;
 * undefined means that no card is due. Headlines are lists of parts, so that package and channel
 * names can be set apart from the words around them. For blocked packages, an organization or
 * policy that they share moves out of the rows to the card as a whole.
 */
import type { ToolCall } from '@vorn/plugin-chat/contracts';
import { PACKAGE_REPOSITORY_DOMAIN, toolOutputText } from '@vorn/plugin-core/contracts';
import type { BlockedPackage } from '../../contracts';
import { dedupeBlockedEntries } from '../errors/blockedPackages';
import { type CondaFailure, readCondaError } from '../errors/readCondaError';

/** Names of packages and channels are set in code. */
export type HeadlinePart = string | { code: string };

export interface BlockedRow {
  key: string;
  label: string;
  reason: string | null;
  /** Only where the rows differ in it. */
  org: string | null;
  policy: string | null;
}

export type PolicyCardContent = { headline: HeadlinePart[] } & (
  | {
      kind: 'blocked';
      /** What all rows have in common. */
      by?: { org: string | null; policy: string | null };
      rows: BlockedRow[];
      summary?: string;
      nextStep: string;
    }
  | { kind: 'policy-note'; subline: string; nextStep: string }
  | { kind: 'sign-in'; code: 'NOT_SIGNED_IN' | 'CHANNEL_ACCESS_DENIED'; subline: string }
);

export interface PolicyCard {
  failure: CondaFailure;
  content: PolicyCardContent;
}

/** The card for a call that a policy or a channel refused; undefined for every other call. */
export function policyCardFor({ isError, result }: Pick<ToolCall, 'isError' | 'result'>): PolicyCard | undefined {
  if (isError !== true) return undefined;
  // Error names may stand in front, as in 'Error: KernelError: …'. The repeated group strips them
  // all, so that the text starts with the failure itself.
  const text = toolOutputText(result)
    .trim()
    .replace(/^(?:\w*Error:\s*)+/, '');
  if (text === '') return undefined;
  const failure = readCondaError(text, '');
  const content = policyCardContent(failure);
  return content && { failure, content };
}

export function policyCardContent({ code, message, policy }: CondaFailure): PolicyCardContent | undefined {
  const channel = policy?.refused?.channel;
  const withChannel = (words: string, fallback: string): HeadlinePart[] =>
    channel ? [`${words} `, { code: channelLabel(channel) }] : [fallback];
  switch (code) {
    case 'POLICY_BLOCKED':
      return blockedCardContent(policy?.blocked ?? [], message);
    case 'SOLVE_FAILED':
      // An ordinary failure to resolve has no card; only one flagged with a policy note does.
      if (!policy?.policyNote) return undefined;
      return {
        kind: 'policy-note',
        headline: ["Couldn't resolve the packages"],
        subline: "Your organization's package policy may have removed a dependency.",
        nextStep: "Ask your organization's administrator, or try different versions.",
      };
    case 'NOT_SIGNED_IN':
      return {
        kind: 'sign-in',
        code,
        headline: withChannel('Sign in to Fernhold to use', 'Sign in to Fernhold to continue'),
        subline: "Fernhold didn't accept the request because you're not signed in.",
      };
    case 'CHANNEL_ACCESS_DENIED':
      return {
        kind: 'sign-in',
        code,
        headline: withChannel("Your Fernhold account can't use", "Your Fernhold account can't use this channel"),
        subline: "Ask your organization's administrator for access, or sign in with another account.",
      };
    default:
      return undefined;
  }
}

const exceptionOr = (versions: string) =>
  `Ask your organization's administrator for an exception, or use ${versions} the policy allows.`;

export function blockedCardContent(blocked: readonly BlockedPackage[], message: string): PolicyCardContent {
  const entries = dedupeBlockedEntries(blocked);
  const first = entries[0]?.entry;
  // Without a list of packages there is nothing to count or share, so the failure's message stands
  // in as the summary.
  if (!first) {
    const headline = ["Blocked by your organization's package policy"];
    return { kind: 'blocked', headline, rows: [], summary: message, nextStep: exceptionOr('a version') };
  }
  const shareOrg = entries.every(({ entry }) => entry.org === first.org);
  // A policy is shared only within one organization: Acme with A and Other with A share nothing,
  // so by holds two nulls and each row shows its own pair.
  const sharePolicy = shareOrg && entries.every(({ entry }) => entry.policy === first.policy);
  const labelOf = ({ package: name, version }: BlockedPackage) => (version ? `${name} ${version}` : name);
  const isOne = entries.length === 1;
  return {
    kind: 'blocked',
    headline: isOne ? [{ code: labelOf(first) }, ' is blocked'] : [`${entries.length} packages are blocked`],
    by: { org: shareOrg ? first.org : null, policy: sharePolicy ? first.policy : null },
    rows: entries.map(({ key, entry }) => ({
      key,
      label: labelOf(entry),
      reason: entry.reason,
      org: shareOrg ? null : entry.org,
      policy: sharePolicy ? null : entry.policy,
    })),
    nextStep: exceptionOr(isOne ? 'a version' : 'versions'),
  };
}

/** A channel of the package repository by its owner and name, any other as it is. */
export function channelLabel(channel: string): string {
  // A bare name such as secure is not a URL, and new URL would throw on it.
  if (!URL.canParse(channel)) return channel;
  const { protocol, host, pathname } = new URL(channel);
  // Needs exactly two segments after /repo/, with or without a closing slash: /repo/acme/main/
  // gives acme and main. Any other path leaves owner undefined, and the channel is shown as it
  // came.
  const [, owner, name] = /^\/repo\/([^/]+)\/([^/]+)\/?$/.exec(pathname) ?? [];
  return protocol === 'https:' && host === PACKAGE_REPOSITORY_DOMAIN && owner ? `${owner}/${name}` : channel;
}
