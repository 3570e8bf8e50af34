import { z } from 'zod';

/** A text that stands by itself on conda's command line. */
function argument(subject: string, text: z.ZodString) {
  return text
    .refine((value) => !/[\r\n\t]/.test(value), `${subject} must be a single line without tabs.`)
    .refine((value) => value === value.trim(), `${subject} must not have leading or trailing whitespace.`)
    .refine((value) => !value.startsWith('-'), looksLikeFlag(subject));
}

const looksLikeFlag = (subject: string) =>
  `${subject} must not start with '-' — that would look like a conda CLI flag.`;

const text = (maximum: number) => z.string().min(1).max(maximum);

/** Whether a text names a file or an address where a package or a channel is expected. */
export function isLocalSource(source: string): boolean {
  return /:\/\/|^(?:file:|\/|~|\.\.?\/|[a-z]:[\\/])/i.test(source.trim());
}

export function isYamlFile(path: string): boolean {
  return /\.ya?ml$/i.test(path);
}

export const EnvironmentName = text(128).regex(/^[A-Za-z\d][\w.-]*$/);

// oxlint-disable-next-line no-control-regex -- control characters are what it looks for
const CONTROL_CHARACTER = /[\u0000-\u001F]/;

/** The folder of an environment. */
export const CondaPrefix = text(4096)
  .refine((prefix) => !prefix.startsWith('-'), looksLikeFlag('Prefix'))
  .refine(
    (prefix) => /^(?:\/|[a-z]:[\\/])/i.test(prefix),
    'Prefix must be an absolute path (starts with / or a drive letter).',
  )
  .refine((prefix) => !CONTROL_CHARACTER.test(prefix), 'Prefix must not contain control characters.');

/** A package, with the version and the channel that it must come in. */
export const MatchSpec = argument('MatchSpec', text(512)).refine(
  (spec) => !isLocalSource(spec),
  'A conda package cannot be a local file path or URL — installing from a local file has a high security risk and is not recommended. Install from a channel instead.',
);

export const CondaChannel = argument('Channel', text(1024));

export const AGENT_CHANNEL_MESSAGE =
  'A conda channel cannot be a URL or a local path — pointing conda at an untrusted or local source is high risk (its packages run link scripts in your real conda) and is not supported for agent-initiated installs. Use a named channel such as `defaults` or `conda-forge`.';

/** A channel that the agent may name; people may also give an address. */
export const AgentChannel = CondaChannel.refine((channel) => !isLocalSource(channel), AGENT_CHANNEL_MESSAGE);

export const EnvironmentFilePath = argument(
  'File path',
  text(4096).refine((path) => !path.includes('\0'), 'File path must not contain null bytes.'),
);

export const EnvironmentFile = EnvironmentFilePath.refine(
  isYamlFile,
  'File must be a YAML environment file (.yml or .yaml).',
);

/** Names the copy of an environment file that the user reviewed. */
export const StagedHandle = z
  .string()
  .regex(/^[\da-f]{8}(?:-[\da-f]{4}){3}-[\da-f]{12}$/i, 'Staged import handle must be a server-minted id.');

export const PackageName = argument('Package name', text(256));
export const RepodataQuery = argument('Query', text(256));
/** A platform's part of a channel, such as `linux-64`. */
export const Subdir = argument('Subdir', text(64));
