/*
 * Translates what the plugin asks into bridge methods, and the answers into the plugin's own
 * types. A transaction can be refused in an ordinary answer, so such answers are checked before
 * their content is used. Install and update then list the environment to tell what changed, and
 * changes to channels answer with the list read afresh. Lists are read leniently, and environments
 * and channels have a second way for bridges that answer less.
 */
import type { Logger } from '@vorn/kernel';
import type {
  CondaDistribution,
  CondaEnvironment,
  CondaPackage,
  RepodataPackage,
  ResolvedChannel,
  TransactionPreview,
} from '../../contracts';
import { condaError } from '../condaError';
import { cloneDestination } from '../creation/cloneDestination';
import { compareCondaVersions } from '../creation/compareCondaVersions';
import { rankRepodata } from '../creation/rankRepodata';
import { summarizeTransaction } from '../creation/summarizeTransaction';
import { explainFailedTransaction, isFailedTransaction, LOG_PREFIX } from './bridgeFailures';
import type {
  BridgeList,
  BridgeTarget,
  FailedTransaction,
  RepodataEntry,
  Transaction,
} from '../../contracts/bridgeMethods';
import type { CallOptions, SidecarCondaBackend } from './SidecarCondaBackend';

/** One more than a page holds at most, so that a cut shows. */
const REPODATA_LIMIT = 501;

/** An environment by its name or its folder. With both, the folder counts. */
export interface EnvTarget {
  name?: string | undefined;
  prefix?: string | undefined;
}

interface Specs {
  packages: readonly string[];
  channels?: readonly string[] | undefined;
}

type Options = Pick<CallOptions, 'signal'>;

/**
 * Prefers the name, the reverse of wireTarget: for "ml" in /envs/ml the folder is sent and "ml" is
 * reported.
 */
const envNameOf = ({ name, prefix = '' }: EnvTarget) => name ?? prefix;

/**
 * Sends one of the two, never both. Tests for undefined, so an empty string counts as given.
 */
function wireTarget({ name, prefix }: EnvTarget): BridgeTarget {
  if (prefix !== undefined) return { prefix };
  if (name !== undefined) return { name };
  throw new Error('EnvTarget must have a name or prefix');
}

/**
 * Absent channels are left out of the request, but an empty list is still sent.
 */
const wireSpecs = ({ packages, channels }: Specs) => ({
  packages,
  ...(channels && { channels }),
});

/** The package of `channel::name>=1.2`. */
const packageNameOf = (spec: string) => /^(?:.*::)?([^>=<!\s]*)/.exec(spec)?.[1] ?? spec;

/**
 * Splits at both kinds of slash and skips empty parts: "/opt/conda/envs/ml/" gives "ml".
 */
const lastSegmentOf = (path: string) => path.split(/[\\/]/).findLast((segment) => segment !== '') ?? '';

/**
 * The answer may be the bare list or an object that holds it under `field`. Anything else, null
 * included, counts as an empty list.
 */
function listOf<Field extends string, Item>(answer: BridgeList<Field, Item>, field: Field): Item[] {
  const list: unknown = Array.isArray(answer) ? answer : answer?.[field];
  return Array.isArray(list) ? list : [];
}

const textsOf = (list: unknown): string[] =>
  Array.isArray(list) ? list.filter((text): text is string => typeof text === 'string' && text !== '') : [];

/**
 * The one place where a refused transaction becomes a thrown error. The cast is needed because the
 * check does not narrow the generic type. Without a fallback, explainFailedTransaction uses its
 * own.
 */
function requireSuccess<Answer extends Transaction>(
  answer: Answer,
  fallback?: string,
): Exclude<Answer, FailedTransaction> {
  if (isFailedTransaction(answer)) throw explainFailedTransaction(answer, fallback);
  return answer as Exclude<Answer, FailedTransaction>;
}

/** What the plugin can ask of conda, in its own words. `call` sends a request to the bridge. */
export function createCondaOperations(call: SidecarCondaBackend['call'], logger: Pick<Logger, 'info' | 'warn'>) {
  async function listPackages(target: EnvTarget, options?: Options): Promise<CondaPackage[]> {
    const { packages } = await call('conda.list', wireTarget(target), options);
    return packages.map(({ name, version, build_string: build, channel }) => ({ name, version, build, channel }));
  }

  /** The change is made already: when the list fails, that is no reason to report a failure. */
  async function listChanged(
    target: EnvTarget,
    names: ReadonlySet<string>,
    options?: Options,
  ): Promise<CondaPackage[]> {
    // Catches an abort during the listing too: the change is then still reported, with an empty
    // list.
    try {
      return (await listPackages(target, options)).filter(({ name }) => names.has(name));
    } catch (error) {
      logger.warn(`${LOG_PREFIX}The packages could not be listed after the change: ${String(error)}`);
      return [];
    }
  }

  async function listChannels(options?: Options): Promise<string[]> {
    const answer = await call('conda_tools.list_channels', {}, options);
    // A channel without a name goes by its URL, and resolveByName compares with exactly these
    // texts.
    return listOf(answer, 'channels').map(({ name, url }) => name ?? url ?? '');
  }

  async function preview(
    method: 'conda.install' | 'conda.update',
    target: EnvTarget & Specs,
    options?: Options,
  ): Promise<TransactionPreview> {
    // `dry_run` is what separates this from install and update, which use the same methods.
    const answer = await call(method, { ...wireTarget(target), ...wireSpecs(target), dry_run: true }, options);
    return summarizeTransaction(requireSuccess(answer, 'solver preview failed').actions);
  }

  return {
    async list(options?: Options): Promise<CondaEnvironment[]> {
      const found = listOf(await call('conda_tools.describe_environments', {}, options), 'environments');
      // An empty list is not taken as final: `conda.info` is asked as well, which gives only
      // folders, so the names come from their last parts.
      if (found.length > 0) return found.map(({ name = '', prefix }) => ({ name, prefix }));
      const { envs } = await call('conda.info', {}, options);
      return textsOf(envs).map((prefix) => ({ name: lastSegmentOf(prefix), prefix }));
    },

    async findDistributions(options?: Options): Promise<CondaDistribution[]> {
      const found = listOf(await call('conda_tools.find_distributions', {}, options), 'distributions');
      // An entry without a folder is dropped, and one without a priority gets 0.
      return found.flatMap(({ prefix, details }) => (prefix ? [{ prefix, priority: details?.priority ?? 0 }] : []));
    },

    async prefixOptions(options?: Options): Promise<{ envsDirs: string[]; channels: string[] }> {
      const { envs_dirs: envsDirs, channels } = await call('conda.info', {}, options);
      return { envsDirs: textsOf(envsDirs), channels: textsOf(channels) };
    },

    async create(
      { name, packages = [], channels, prefix }: Partial<Specs> & { name: string; prefix?: string | undefined },
      options?: Options,
    ): Promise<CondaEnvironment> {
      const params = {
        ...wireTarget({ name, prefix }),
        ...wireSpecs({ packages, channels }),
        skip_preview: true,
      } as const;
      const created = requireSuccess(await call('conda.create', params, options));
      // The folder that the bridge reports wins over the one asked for. When a prefix was given,
      // the name was not sent and is only passed back.
      return { name, prefix: created.prefix ?? prefix ?? '' };
    },

    async clone(
      { sourceName, sourcePrefix, name }: { sourceName: string; sourcePrefix?: string | undefined; name: string },
      options?: Options,
    ): Promise<CondaEnvironment> {
      const source = wireTarget({ name: sourceName, prefix: sourcePrefix });
      const { success, message, dstPrefix } = await call(
        'conda.clone',
        { ...source, ...cloneDestination(sourcePrefix, name) },
        options,
      );
      // Checked here and not by requireSuccess, so each failed clone is SOLVE_FAILED, whatever its
      // cause. A missing `success` counts as done.
      if (success === false) throw condaError('SOLVE_FAILED', message ?? 'clone failed');
      return { name, prefix: dstPrefix ?? '' };
    },

    async createFromFile(
      { file, name }: { file: string; name?: string | undefined },
      options?: Options,
    ): Promise<CondaEnvironment> {
      const answer = await call('conda.create_from_file', { file, ...(name !== undefined && { name }) }, options);
      const { prefix = '' } = requireSuccess(answer);
      // Without a name, that of the folder serves: /envs/ml gives "ml".
      return { name: name ?? lastSegmentOf(prefix), prefix };
    },

    /** Deletes an environment. */
    async remove(target: EnvTarget, options?: Options): Promise<void> {
      // `all` makes this the whole environment. Uninstall uses the same method with `packages` in
      // its place, so the two must not be mixed up.
      requireSuccess(await call('conda.remove', { ...wireTarget(target), all: true, skip_preview: true }, options));
    },

    listPackages,

    async install(target: EnvTarget & Specs, options?: Options) {
      const params = { ...wireTarget(target), ...wireSpecs(target), skip_preview: true } as const;
      requireSuccess(await call('conda.install', params, options));
      // "conda-forge::numpy>=2" becomes "numpy", the form in which the list names it. Dependencies
      // that came along are not reported.
      const names = new Set(target.packages.map(packageNameOf));
      return { envName: envNameOf(target), installed: await listChanged(target, names, options) };
    },

    async uninstall(target: EnvTarget & Pick<Specs, 'packages'>, options?: Options) {
      const params = { ...wireTarget(target), packages: target.packages, skip_preview: true } as const;
      const { actions } = requireSuccess(await call('conda.remove', params, options));
      const unlinked = textsOf(actions?.UNLINK);
      // What was really unlinked can be more than was asked for. If the bridge does not tell, the
      // request is taken as the result.
      const removed = (unlinked.length > 0 ? unlinked : target.packages).map(packageNameOf);
      return { envName: envNameOf(target), removed };
    },

    async update(target: EnvTarget & Partial<Specs> & { updateAll?: boolean | undefined }, options?: Options) {
      const { packages, channels, updateAll = false } = target;
      const params = {
        ...wireTarget(target),
        ...(packages && { packages }),
        ...(channels && { channels }),
        update_all: updateAll,
        skip_preview: true,
      } as const;
      const { actions } = requireSuccess(await call('conda.update', params, options));
      // Taken from the answer, since an update of everything names no packages. Without LINK
      // entries the set is empty, and so is `updated`.
      const names = new Set(textsOf(actions?.LINK).map(packageNameOf));
      return { envName: envNameOf(target), updated: await listChanged(target, names, options) };
    },

    previewInstall: (target: EnvTarget & Specs, options?: Options) => preview('conda.install', target, options),
    previewUpdate: (target: EnvTarget & Specs, options?: Options) => preview('conda.update', target, options),

    listChannels,

    async addChannel({ channel, position }: { channel: string; position?: number | undefined }, options?: Options) {
      // Compared with undefined, because position 0 is a real one and must be sent.
      const params = { channel, location: 'user', ...(position !== undefined && { position }) } as const;
      await call('conda_tools.add_channel', params, options);
      return listChannels(options);
    },

    async removeChannel({ channel }: { channel: string }, options?: Options): Promise<string[]> {
      await call('conda_tools.remove_channel', { channel, location: 'user' }, options);
      return listChannels(options);
    },

    async resolveChannel({ channel }: { channel: string }, options?: Options): Promise<ResolvedChannel> {
      // `ifMissing` has to be present even though it is undefined: without the key, a bridge that
      // lacks the method would make this throw.
      const resolved = await call(
        'conda_tools.resolve_channel',
        { channel },
        { ...options, codes: { 'conda:validation': 'INVALID_CHANNEL' }, ifMissing: undefined },
      );
      if (!resolved) return resolveByName(channel, options);
      return {
        channel: resolved.channel,
        name: resolved.name,
        isMultichannel: resolved.is_multichannel ?? false,
        baseUrls: resolved.base_urls ?? [],
        configured: resolved.configured ?? false,
        configuredBy: resolved.configured_by ?? [],
        exact: true,
      };
    },

    /** At most `REPODATA_LIMIT` packages; with a query, the best ones first. */
    async findRepodata(
      { names = [], query = '', channels = [], subdirs = [] }: RepodataQuery,
      options?: Options,
    ): Promise<RepodataPackage[]> {
      // Empty filters are left out, so an empty list means the same as none.
      const params = {
        ...(names.length > 0 && { names }),
        ...(query !== '' && { query }),
        ...(channels.length > 0 && { channels }),
        ...(subdirs.length > 0 && { subdirs }),
        limit: REPODATA_LIMIT,
      };
      const answer = await call('repodata.find', params, options);
      const entries = Object.entries(answer).map(([name, entry]) => ({ name, entry }));
      // Ranked before the cut, or a good match late in the answer would be lost. Without a query
      // the bridge's entries keep their order.
      const fitting = query === '' ? entries : rankRepodata(entries, query);
      return fitting.slice(0, REPODATA_LIMIT).map(({ name, entry }) => repodataPackageOf(name, entry));
    },
  };

  /** For a bridge that cannot resolve: what is configured is known by its exact text alone. */
  async function resolveByName(channel: string, options?: Options): Promise<ResolvedChannel> {
    logger.info(`${LOG_PREFIX}conda_tools.resolve_channel is unavailable; matching configured channel names.`);
    // Compared before anything is masked, since the configured texts may hold a token themselves.
    const configured = (await listChannels(options)).includes(channel);
    const shown = channel.replace(/\/t\/[^/]+/g, '/t/<TOKEN>').replace(/:\/\/[^@]*@/, '://');
    // `exact` is false to mark an answer found by comparing texts; `baseUrls` stays empty because
    // nothing was resolved.
    return {
      channel: shown,
      name: shown,
      isMultichannel: false,
      baseUrls: [],
      configured,
      configuredBy: configured ? [shown] : [],
      exact: false,
    };
  }
}

/**
 * Derived from the factory, so an operation added there belongs to the type at once.
 */
export type CondaOperations = ReturnType<typeof createCondaOperations>;

export interface RepodataQuery {
  names?: readonly string[] | undefined;
  query?: string | undefined;
  channels?: readonly string[] | undefined;
  subdirs?: readonly string[] | undefined;
}

function repodataPackageOf(name: string, entry: RepodataEntry): RepodataPackage {
  // The defaults stand in for fields that are left out: an entry with just version "1" gets build
  // 0, empty texts and no versions.
  const { version = null, build = 0, channel = '', summary = '', home = '', versions = {} } = entry;
  // The versions are the keys of an object, and a missing size counts as 0.
  const sizes = Object.entries(versions).map(([text, { size = 0 }]) => ({ version: text, size }));
  // The comparison has its arguments swapped, so the highest version comes first. Plain text order
  // would put 1.9 above 1.10.
  return {
    name,
    version,
    build,
    channel,
    summary,
    home,
    versions: sizes.toSorted((a, b) => compareCondaVersions(b.version, a.version)),
  };
}
