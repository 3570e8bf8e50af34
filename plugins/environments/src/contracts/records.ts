import { z } from 'zod';

const Text = z.string().min(1);

/** `unavailable`: the program that speaks to conda was not packaged with the app. */
export const CondaStatus = z.enum(['disabled', 'unavailable', 'ready']);
export type CondaStatus = z.infer<typeof CondaStatus>;

/** The name of a base environment is empty. */
export const CondaEnvironment = z.object({ name: z.string(), prefix: Text });
export type CondaEnvironment = z.infer<typeof CondaEnvironment>;

export const CondaPackage = z.object({ name: Text, version: Text, build: Text, channel: Text });
export type CondaPackage = z.infer<typeof CondaPackage>;

/** An installation of conda, by its base environment. */
export const CondaDistribution = z.object({ prefix: Text, priority: z.int() });
export type CondaDistribution = z.infer<typeof CondaDistribution>;

/** Why a new environment cannot be made in a folder. */
export const PrefixCheckReason = z.enum([
  'exists-environment',
  'exists-file',
  'reserved-name',
  'invalid-path',
  'not-writable',
  'inaccessible',
]);
export type PrefixCheckReason = z.infer<typeof PrefixCheckReason>;

export const PrefixCheck = z.discriminatedUnion('available', [
  z.object({ available: z.literal(true) }),
  z.object({ available: z.literal(false), reason: PrefixCheckReason }),
]);
export type PrefixCheck = z.infer<typeof PrefixCheck>;

export const PackageChange = z.object({
  name: Text,
  fromVersion: z.string().nullable(),
  toVersion: z.string().nullable(),
  channel: z.string().default(''),
});
export type PackageChange = z.infer<typeof PackageChange>;

const Changes = z.array(PackageChange);

/** What installing or updating packages would do to an environment. */
export const TransactionPreview = z.object({
  upgraded: Changes,
  downgraded: Changes,
  added: Changes,
  removed: Changes,
  rebuilt: Changes,
  nothingToDo: z.boolean(),
});
export type TransactionPreview = z.infer<typeof TransactionPreview>;

/** What conda makes of the text of a channel. */
export const ResolvedChannel = z.object({
  channel: Text,
  name: z.string(),
  /** The name stands for several channels. */
  isMultichannel: z.boolean(),
  baseUrls: z.array(z.string()),
  configured: z.boolean(),
  configuredBy: z.array(z.string()),
  /** False: only compared with the names that are configured. */
  exact: z.boolean(),
});
export type ResolvedChannel = z.infer<typeof ResolvedChannel>;

export const RepodataVersion = z.object({ version: Text, size: z.int().min(0) });
export type RepodataVersion = z.infer<typeof RepodataVersion>;

export const RepodataPackage = z.object({
  name: Text,
  version: Text.nullable(),
  build: z.int(),
  channel: z.string(),
  summary: z.string(),
  /** The address of the project. */
  home: z.string(),
  versions: z.array(RepodataVersion),
});
export type RepodataPackage = z.infer<typeof RepodataPackage>;

export const RepodataFindResult = z.object({ packages: z.array(RepodataPackage), truncated: z.boolean() });
export type RepodataFindResult = z.infer<typeof RepodataFindResult>;
