// What the plugin and the conda bridge say to each other: JSON-RPC 2.0 over the bridge's standard streams, each message
// behind a `Content-Length` header. The names are the bridge's.

/** An environment by its folder or by its name. */
export type BridgeTarget = { prefix: string } | { name: string };

/** Some lists come bare, some as a field of a record. */
export type BridgeList<Field extends string, Item> = Item[] | { [Name in Field]: Item[] };

interface Specs {
  packages: readonly string[];
  /** Absent: those that are configured. */
  channels?: readonly string[];
}

/** `skip_preview`: the person has agreed already, so nothing is asked. */
type Change = { skip_preview: true } | { dry_run: true };

/** A package in what a transaction does: `channel::name==version=build`. */
type Dist = string;

/** Why a change was not made. Nothing has changed then. */
export interface FailedTransaction {
  success: false;
  reason?: string;
  message?: string;
  details?: FailureDetails;
}

export interface FailureDetails {
  traceback?: string;
  /** With the reason `blocked_by_policy`. */
  blocked?: BlockedByPolicy[];
  /** An organization's policy may have taken away something that is needed. */
  policy_note?: boolean;
  /** Who refused access. */
  org?: string | null;
  channel?: string | null;
}

interface BlockedByPolicy {
  package: string;
  version: string | null;
  channel: string | null;
  org: string | null;
  policy: string | null;
  policy_id: string | null;
  reason: string | null;
}

export interface TransactionActions {
  LINK?: Dist[];
  UNLINK?: Dist[];
}

export type Transaction = { success?: true; prefix?: string; actions?: TransactionActions } | FailedTransaction;

export interface BridgePackage {
  name: string;
  version: string;
  build_string: string;
  /** "pypi" for what pip installed. */
  channel: string;
}

/** All builds of one package, from the first channel that has it. */
export interface RepodataEntry {
  /** The newest. */
  version?: string | null;
  build?: number;
  channel?: string;
  summary?: string;
  home?: string;
  versions?: Record<string, { size?: number }>;
}

type ChannelEdit = { channel: string; location: 'user' };

/** Each method with what it is given and what it answers. */
export interface BridgeMethods {
  'bridge.ping': [Record<string, never>, unknown];
  'conda.info': [Record<string, never>, { envs?: string[]; envs_dirs?: string[]; channels?: string[] }];
  'conda_tools.describe_environments': [
    Record<string, never>,
    BridgeList<'environments', { name?: string; prefix: string }>,
  ];
  'conda_tools.find_distributions': [
    Record<string, never>,
    BridgeList<'distributions', { prefix?: string; details?: { priority?: number } }>,
  ];
  'conda.create': [BridgeTarget & Specs & { skip_preview: true }, Transaction];
  'conda.create_from_file': [{ file: string; name?: string }, Transaction];
  'conda.clone': [
    BridgeTarget & ({ destinationPrefix: string } | { destinationName: string }),
    { success: boolean; message?: string; dstPrefix?: string },
  ];
  /** Packages of an environment, or with `all` the environment itself. */
  'conda.remove': [
    BridgeTarget & { skip_preview: true } & ({ packages: readonly string[] } | { all: true }),
    Transaction,
  ];
  'conda.list': [BridgeTarget, { packages: BridgePackage[] }];
  'conda.install': [BridgeTarget & Specs & Change, Transaction];
  'conda.update': [BridgeTarget & Partial<Specs> & { update_all?: boolean } & Change, Transaction];
  'conda_tools.list_channels': [Record<string, never>, BridgeList<'channels', { name?: string; url?: string }>];
  /** Position 1 is the first. A channel that is configured already moves there. */
  'conda_tools.add_channel': [ChannelEdit & { position?: number }, unknown];
  'conda_tools.remove_channel': [ChannelEdit, unknown];
  'conda_tools.resolve_channel': [
    { channel: string },
    {
      channel: string;
      name: string;
      is_multichannel?: boolean;
      base_urls?: string[];
      configured?: boolean;
      configured_by?: string[];
    },
  ];
  'repodata.find': [
    {
      names?: readonly string[];
      query?: string;
      channels?: readonly string[];
      subdirs?: readonly string[];
      limit: number;
    },
    Record<string, RepodataEntry>,
  ];
}

export type BridgeMethod = keyof BridgeMethods;
export type BridgeParams<Method extends BridgeMethod> = BridgeMethods[Method][0];
export type BridgeResult<Method extends BridgeMethod> = BridgeMethods[Method][1];

/** What stands in the `data` of a JSON-RPC error. */
export interface BridgeErrorData {
  /** For example `conda:environment:not-found`. */
  code?: string;
  message?: string;
  details?: FailureDetails;
}
