/*
 * Turns the search part of an address into an install request, a refusal with a reason, or
 * undefined when none of its fields is present. The checks run in a fixed order (action, package,
 * version, channel) and the first failure decides the reason. Local patterns narrow the input and
 * the contract schemas must accept it as well, so a value has to pass both.
 */
import { CondaChannel, MatchSpec, PackageName } from '../../contracts';

export interface PackageInstallRequest {
  package: string;
  version?: string;
  /** The package with its version, as people read it. */
  spec: string;
  channel?: string;
  source?: string;
}

export type InvalidReason =
  | 'unsupported-action'
  | 'missing-package'
  | 'invalid-package'
  | 'invalid-version'
  | 'invalid-channel';

export type PackageInstallLink =
  | { kind: 'install'; request: PackageInstallRequest }
  | { kind: 'invalid'; reason: InvalidReason; source?: string };

/**
 * One of these keys is enough to claim the search, even with a blank value; a blank package then
 * ends as 'missing-package' if the action is right.
 */
const FIELDS = ['packageAction', 'package', 'version', 'channel', 'source'] as const;

const isArchive = (text: string) => /\.(?:conda|tar\.bz2)$/i.test(text);
const isName = (text: string) => /^\w[\w.-]*$/.test(text);
/**
 * 'acme/label/dev' splits into three names and passes; an empty part, as in 'a//b', fails.
 */
const isChannelPath = (text: string) => text.split('/').every(isName);
/**
 * The two ranges cover printable ASCII except the space and the backslash, which lie just outside
 * them.
 */
const isWebAddress = (text: string) => /^https?:\/\/[!-[\]-~]+$/i.test(text);

/** Reads the address that a link has opened. Undefined when it has nothing to do with packages. */
export function parsePackageInstallLink(search: Readonly<Record<string, string>>): PackageInstallLink | undefined {
  if (!FIELDS.some((field) => search[field] !== undefined)) return undefined;
  // Trims, and treats a blank value like an absent one, so later checks need to test for undefined
  // alone.
  const valueOf = (field: (typeof FIELDS)[number]) => search[field]?.trim() || undefined;
  const source = valueOf('source');
  const withSource = source === undefined ? {} : { source };
  const invalid = (reason: InvalidReason): PackageInstallLink => ({ kind: 'invalid', reason, ...withSource });

  // Compared as it stands, without trimming or a change of case.
  if (search.packageAction !== 'install') return invalid('unsupported-action');
  const name = valueOf('package');
  if (name === undefined) return invalid('missing-package');
  const isPackage =
    isName(name) && !isArchive(name) && [PackageName, MatchSpec].every((rule) => rule.safeParse(name).success);
  if (!isPackage) return invalid('invalid-package');

  // One exact version: a link decides nothing that the person cannot see.
  const version = valueOf('version');
  const spec = version === undefined ? name : `${name}=${version}`;
  // Must begin with a letter or digit, so '>=1.0' fails at once, and '1.*' fails at the star.
  // '1!2.0' and '1.0+cpu' pass.
  const isVersion = version === undefined || (/^[A-Za-z\d][\w.+!]*$/.test(version) && !isArchive(version));
  if (!isVersion || !MatchSpec.safeParse(spec).success) return invalid('invalid-version');

  const named = valueOf('channel');
  // The name that the package site has for this channel.
  const channel = named === 'main' ? 'defaults' : named;
  // Checked after the renaming, so 'main' is judged as 'defaults'.
  const isChannel =
    channel === undefined ||
    (CondaChannel.safeParse(channel).success && (isChannelPath(channel) || isWebAddress(channel)));
  if (!isChannel) return invalid('invalid-channel');
  return {
    kind: 'install',
    request: {
      package: name,
      spec,
      ...(version !== undefined && { version }),
      ...(channel !== undefined && { channel }),
      ...withSource,
    },
  };
}
