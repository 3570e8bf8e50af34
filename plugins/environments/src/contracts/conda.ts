/*
 * Declares the contract of the conda object: what its methods take and answer, its state and its
 * event. Nothing here runs conda. Schemas for several methods are built first from shared pieces,
 * with rules that span two fields added as refinements, and the object at the end puts them
 * together. The exported input types are derived from the schemas, so a change to a schema changes
 * its type as well.
 */
import { defineDomainObject, defineMethod, emptyRecord, noValue } from '@vorn/kernel';
import { z } from 'zod';
import {
  CondaChannel,
  CondaPrefix,
  EnvironmentFile,
  EnvironmentName,
  MatchSpec,
  PackageName,
  RepodataQuery,
  StagedHandle,
  Subdir,
} from './inputs';
import { CondaJobProgress } from './jobs';
import {
  CondaDistribution,
  CondaEnvironment,
  CondaPackage,
  CondaStatus,
  PrefixCheck,
  RepodataFindResult,
  ResolvedChannel,
  TransactionPreview,
} from './records';

const Text = z.string().min(1);
/**
 * An empty list is refused instead of passing as absent. `packages: []` therefore cannot satisfy
 * `UpdatePackagesInput`, whose own check looks just for undefined.
 */
const MatchSpecs = z.array(MatchSpec).min(1);
const Channels = z.array(CondaChannel).min(1);

/** Names an existing environment, in one way or both. */
const environment = { name: EnvironmentName.optional(), prefix: CondaPrefix.optional() };
/**
 * Condition and message as one tuple, to be spread into `refine`; `as const` keeps the type of
 * each position. It tests for undefined and leaves the form of the values to the field schemas.
 */
const isNamed = [
  ({ name, prefix }: { name?: string; prefix?: string }) => name !== undefined || prefix !== undefined,
  'At least one of `name` or `prefix` must be provided.',
] as const;

export const EnvironmentTarget = z.object(environment).refine(...isNamed);
export type EnvironmentTarget = z.infer<typeof EnvironmentTarget>;

/**
 * Shared by `installPackages` and both previews. As `packages` is required here, `previewUpdate`
 * cannot be asked about `updateAll`.
 */
export const PackagesInput = z
  .object({ ...environment, packages: MatchSpecs, channels: Channels.optional() })
  .refine(...isNamed);
export type PackagesInput = z.infer<typeof PackagesInput>;

/**
 * `updateAll` counts as false when absent and must equal whether `packages` is missing. Packages
 * alone give false and false, which passes. Packages with `updateAll: true` give true and false,
 * and an input with neither gives false and true, so both fail.
 */
export const UpdatePackagesInput = z
  .object({
    ...environment,
    packages: MatchSpecs.optional(),
    updateAll: z.boolean().optional(),
    channels: Channels.optional(),
  })
  .refine(...isNamed)
  .refine(
    ({ packages, updateAll = false }) => updateAll === (packages === undefined),
    'Provide either `packages` (targeted) or `updateAll: true`, not both and not neither.',
  );
export type UpdatePackagesInput = z.infer<typeof UpdatePackagesInput>;

/**
 * Both filters may be absent; just the pair is refused. `limit` becomes 100 when it is left out,
 * and 0 or 501 fail.
 */
export const FindRepodataInput = z
  .object({
    /** Whole names. */
    names: z.array(PackageName).min(1).optional(),
    /** A part of a name, in any letter case. */
    query: RepodataQuery.optional(),
    channels: Channels.optional(),
    subdirs: z.array(Subdir).min(1).optional(),
    limit: z.int().min(1).max(500).default(100),
  })
  .refine(
    ({ names, query }) => names === undefined || query === undefined,
    'Provide either `names` (exact) or `query` (partial), not both.',
  );
/**
 * `z.input`, unlike `z.infer`, is the form before defaults: a caller may leave out `limit`, while
 * a parsed value has it.
 */
export type FindRepodataInput = z.input<typeof FindRepodataInput>;

/**
 * The base of what jobs answer and, unchanged, the input of `cancelJob`; an empty id fails in
 * both.
 */
const Job = z.object({ jobId: Text });
const EnvironmentJob = Job.extend({ environment: CondaEnvironment });
/**
 * Methods that change packages extend this with their own list: `installed`, `removed` or
 * `updated`.
 */
const PackagesJob = Job.extend({ envName: z.string() });

/**
 * What changes something runs as a job, one after the other, and answers when its job ends; the others do not wait.
 * Lists of channels are in the order of their priority, highest first.
 */
export const condaObject = defineDomainObject({
  id: 'vorn.environments/conda',
  home: 'main',
  description: "The person's conda environments, packages and channels, through the bundled conda bridge.",
  state: z.object({ status: CondaStatus }),
  methods: {
    listEnvironments: defineMethod(noValue, z.array(CondaEnvironment)),
    distributions: defineMethod(noValue, z.object({ distributions: z.array(CondaDistribution) })),
    createEnvironment: defineMethod(
      z.object({
        name: EnvironmentName,
        channels: Channels.optional(),
        packages: MatchSpecs.optional(),
        prefix: CondaPrefix.optional(),
      }),
      EnvironmentJob,
    ),
    cloneEnvironment: defineMethod(
      z.object({ sourceName: EnvironmentName, sourcePrefix: CondaPrefix.optional(), name: EnvironmentName }),
      EnvironmentJob,
    ),
    /** Creates from the copy that `readEnvironmentFile` kept, which is what the user reviewed. */
    createEnvironmentFromFile: defineMethod(
      z.object({ stagedHandle: StagedHandle, name: EnvironmentName.optional() }),
      EnvironmentJob,
    ),
    deleteEnvironment: defineMethod(
      EnvironmentTarget,
      Job.extend({ name: z.string(), prefix: CondaPrefix.optional() }),
    ),
    /** Null when no file was chosen. */
    pickEnvironmentFile: defineMethod(emptyRecord, z.object({ filePath: z.string().nullable() })),
    readEnvironmentFile: defineMethod(
      z.object({ filePath: EnvironmentFile }),
      z.object({ content: z.string(), stagedHandle: StagedHandle }),
    ),
    prefixOptions: defineMethod(noValue, z.object({ envsDirs: z.array(Text), channels: z.array(Text) })),
    checkPrefix: defineMethod(z.object({ prefix: CondaPrefix }), PrefixCheck),
    listPackages: defineMethod(EnvironmentTarget, z.object({ envName: z.string(), packages: z.array(CondaPackage) })),
    installPackages: defineMethod(PackagesInput, PackagesJob.extend({ installed: z.array(CondaPackage) })),
    removePackages: defineMethod(
      z.object({ ...environment, packages: MatchSpecs }).refine(...isNamed),
      PackagesJob.extend({ removed: z.array(Text) }),
    ),
    updatePackages: defineMethod(UpdatePackagesInput, PackagesJob.extend({ updated: z.array(CondaPackage) })),
    previewUpdate: defineMethod(PackagesInput, TransactionPreview),
    previewInstall: defineMethod(PackagesInput, TransactionPreview),
    listChannels: defineMethod(noValue, z.array(CondaChannel)),
    /** Position 1 is the highest priority; without one the channel comes last. */
    addChannel: defineMethod(
      z.object({ channel: CondaChannel, position: z.int().min(1).optional() }),
      z.array(CondaChannel),
    ),
    removeChannel: defineMethod(z.object({ channel: CondaChannel }), z.array(CondaChannel)),
    resolveChannel: defineMethod(z.object({ channel: CondaChannel }), ResolvedChannel),
    findRepodata: defineMethod(FindRepodataInput, RepodataFindResult),
    cancelJob: defineMethod(Job, z.object({ jobId: z.string(), cancelled: z.boolean() })),
  },
  events: { 'job-progress': CondaJobProgress },
});
