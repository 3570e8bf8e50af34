/*
 * Turns channel names into lists of package records, taken from the sample tables, the Pythons
 * found on this computer and, where the plan says so, a program built here. `openChannels` looks
 * each name up in `plans`, checks membership if the plan asks for it, and starts `openChannel`
 * unless `opened` already holds its promise. `openChannel` builds the records and then parts those
 * that a policy matches from the rest, so a withheld package can be told from an unknown one.
 */
import type { FailureDetails } from '@vorn/plugin-environments/bridge';
import { Refusal } from '../failures';
import { findPythons } from '../pythons';
import type { GivenRecord, PackageRecord } from '../records';
import { loadRattler } from '../solver/askSolver';
import { signedInAccount } from './fernholdAccount';
import { findLlamaServer } from './llamaServer';
import {
  communityPackages,
  memberPackages,
  numberedPackages,
  type SamplePackage,
  samplePackages,
} from './samplePackages';

interface Policy {
  id: string;
  name: string;
  reason: string | null;
  package: string;
  versions: string;
}

export interface BlockedRecord {
  record: PackageRecord;
  block: NonNullable<FailureDetails['blocked']>[number];
}

export interface Channel {
  name: string;
  records: readonly PackageRecord[];
  /** What an organization's policy keeps back. */
  blocked: readonly BlockedRecord[];
}

interface ChannelPlan {
  packages: Record<string, SamplePackage>;
  /** Without it the channel has only what stands in its table. */
  hasPython?: true;
  /** Programs that were built on this computer. */
  hasPrograms?: true;
  membersOnly?: true;
  organization?: string;
  policies?: Policy[];
}

const defaults = { packages: { ...samplePackages, ...numberedPackages }, hasPython: true } as const;

const plans: Record<string, ChannelPlan> = {
  defaults,
  'conda-forge': { packages: { ...samplePackages, ...communityPackages }, hasPython: true },
  acme: {
    ...defaults,
    organization: 'Acme',
    policies: [
      {
        id: '5f0c1c9e-6f0b-4d83-9a51-3f4f6f0f5a01',
        name: 'Reviewed releases',
        reason: 'Not reviewed yet.',
        package: 'numpy',
        versions: '>=2',
      },
      {
        id: '5f0c1c9e-6f0b-4d83-9a51-3f4f6f0f5a02',
        name: 'Maintained packages',
        reason: null,
        package: 'six',
        versions: '*',
      },
    ],
  },
  fernhold: { packages: {}, hasPrograms: true },
  'fernhold-secure': { packages: memberPackages, hasPython: true, membersOnly: true },
};

/**
 * Holds promises, not results, so calls that overlap share one opening. An opened channel keeps
 * its records until the process ends: a Python installed later does not show up in it.
 */
const opened = new Map<string, Promise<Channel>>();

/** The channels of these names, in this order. */
export async function openChannels(names: readonly string[]): Promise<Channel[]> {
  if (names.length === 0) throw new Refusal('no_channels_configured', 'No channels are configured.');
  for (const name of names) {
    // `hasOwn` keeps names such as `constructor`, which plain objects inherit, from passing as a
    // plan.
    const plan = Object.hasOwn(plans, name) ? plans[name] : undefined;
    if (!plan) throw new Refusal('channel_not_found', `The channel ${name} was not found.`);
    // Asked on each call, before the look at `opened`, because somebody else may be signed in by
    // now.
    if (plan.membersOnly) await requireMember(name);
    if (opened.has(name)) continue;
    const opening = openChannel(name, plan);
    opened.set(name, opening);
    // A failed opening is forgotten, so that a later call tries again instead of getting the old
    // failure.
    opening.catch(() => opened.delete(name));
  }
  return Promise.all(names.map((name) => opened.get(name)!));
}

async function requireMember(channel: string): Promise<void> {
  const account = await signedInAccount();
  if (account?.isMember) return;
  const details = { org: null, channel };
  if (account) throw new Refusal('access_denied', `This account may not use the channel ${channel}.`, details);
  throw new Refusal(
    'not_signed_in',
    `The channel ${channel} is only for those who are signed in to Fernhold.`,
    details,
  );
}

async function openChannel(name: string, plan: ChannelPlan): Promise<Channel> {
  // One record for each version: pandas 1.5.3 and 2.2.3 become two, each with `python` ahead of
  // its own needs.
  const records = Object.entries(plan.packages).flatMap(([packageName, { versions, ...about }]) =>
    Object.entries(versions).map(([version, needs]) =>
      recordOf(name, { name: packageName, version, depends: ['python', ...needs], ...about }),
    ),
  );
  if (plan.hasPython) {
    const pythons = await findPythons();
    const about = { name: 'python', summary: 'The Python of this computer', home: 'https://www.python.org' };
    records.unshift(...pythons.map(({ version }) => recordOf(name, { version, depends: [], ...about })));
  }
  if (plan.hasPrograms) records.push(...(await findLlamaServer()).map((given) => recordOf(name, given)));
  if (!plan.policies) return { name, records, blocked: [] };

  const { Version, VersionSpec } = await loadRattler();
  // With `>=2` for numpy, 2.0.2 and 2.1.3 match while 1.26.4 does not; `*` takes both versions of
  // six.
  const isBlocked = ({ name: packageName, version }: PackageRecord, policy: Policy) =>
    packageName === policy.package && new VersionSpec(policy.versions).matches(new Version(version));
  const blocked = records.flatMap((record) => {
    // The first policy that matches is the one reported, so their order in the plan counts.
    const policy = plan.policies?.find((candidate) => isBlocked(record, candidate));
    if (!policy) return [];
    const block = {
      package: record.name,
      version: record.version,
      channel: name,
      org: plan.organization ?? null,
      policy: policy.name,
      policy_id: policy.id,
      reason: policy.reason,
    };
    return [{ record, block }];
  });
  // Compares by identity, which works because `blocked` holds the very objects that are in
  // `records`.
  const kept = new Set(blocked.map(({ record }) => record));
  return { name, records: records.filter((record) => !kept.has(record)), blocked };
}

/**
 * `given` comes last and replaces the defaults: llama.cpp keeps the size of its file, while six
 * 1.16.0 gets 20,000 * (3 + 6) = 180,000.
 */
const recordOf = (channel: string, given: GivenRecord): PackageRecord => ({
  build: '0',
  build_number: 0,
  subdir: 'noarch',
  size: 20_000 * (given.name.length + given.version.length),
  channel,
  ...given,
});
