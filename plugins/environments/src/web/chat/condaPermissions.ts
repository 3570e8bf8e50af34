/*
 * Turns a permission request about conda into what the person deciding on it reads: a title, a
 * summary with warnings, and whether it must be confirmed each time. The permission string is
 * mapped back to an approval tool, whose entry in a table supplies the title, its own warning and
 * whether it draws on channels. Arguments arrive as unknown and pass through small readers that
 * drop whatever is not usable text. Shell commands take a separate path, where their words are
 * searched for conda phrases.
 */
import { isRecord } from '@vorn/kernel';
import type { RendererPermissionRequest } from '@vorn/plugin-chat/contracts';
import { CONDA_APPROVAL_TOOLS, isLocalSource } from '../../contracts';
import { condaCliCommands, condaToolPermission } from '../../shared/condaPermissions';

type ApprovalTool = (typeof CONDA_APPROVAL_TOOLS)[number];

interface ToolTraits {
  /** Follows "Allow". */
  title: string;
  /** Without channels it takes those that are configured. */
  usesChannels?: boolean;
  warning?: (args: Record<string, unknown>) => string | false;
}

/**
 * The Record type makes an approval tool without an entry here a type error, so the lookups below
 * need no fallback.
 */
const toolTraits: Readonly<Record<ApprovalTool, ToolTraits>> = {
  'conda.envs.create': { title: 'creating a conda environment', usesChannels: true },
  'conda.envs.delete': {
    title: 'deleting a conda environment',
    warning: () =>
      'Removes the entire environment and all of its packages. This is irreversible — review carefully before allowing.',
  },
  'conda.envs.clone': { title: 'cloning a conda environment' },
  'conda.packages.install': { title: 'installing conda packages', usesChannels: true },
  'conda.packages.remove': { title: 'removing conda packages' },
  'conda.packages.update': {
    title: 'updating conda packages',
    usesChannels: true,
    warning: ({ updateAll }) => updateAll === true && 'Updates all packages in the environment; this can break it.',
  },
  'conda.channels.add': {
    title: 'adding a conda channel',
    warning: ({ position }) => position === 1 && 'Takes highest priority over your existing channels.',
  },
  'conda.channels.remove': { title: 'removing a conda channel' },
};

/**
 * Compares with the permission built for each approval tool instead of parsing the string. A tool
 * that needs no approval, such as conda.envs.list, gives undefined.
 */
const toolOf = (permission: string): ApprovalTool | undefined =>
  CONDA_APPROVAL_TOOLS.find((tool) => condaToolPermission(tool) === permission);

export function condaPermissionTitle({
  permission,
}: Pick<RendererPermissionRequest, 'permission'>): string | undefined {
  const tool = toolOf(permission);
  return tool && toolTraits[tool].title;
}

/** What a call would do, for the person who allows it. */
export interface PermissionSummary {
  environment?: string | undefined;
  /** The name of the copy. */
  cloneDestination?: string | undefined;
  packages: string[];
  channels: string[];
  channelsUnspecified: boolean;
  warnings: string[];
}

/**
 * Blank text counts as absent, so a prefix of spaces lets the summary fall through to the name.
 */
const textOf = (value: unknown) => (typeof value === 'string' && value.trim() !== '' ? value.trim() : undefined);
const textsOf = (value: unknown) => (Array.isArray(value) ? value.flatMap((item) => textOf(item) ?? []) : []);

const KNOWN_CHANNELS = new Set(['main', 'defaults', 'conda-forge']);
const isKnownChannel = (channel: string) => KNOWN_CHANNELS.has(channel.trim().toLowerCase());

export function condaPermissionSummary(permission: string, args: unknown): PermissionSummary | undefined {
  const tool = toolOf(permission);
  if (!tool || !isRecord(args)) return undefined;
  const isClone = tool === 'conda.envs.clone';
  const singleChannel = tool.startsWith('conda.channels.') ? textOf(args.channel) : undefined;
  const channels = [...new Set(singleChannel === undefined ? textsOf(args.channels) : [singleChannel])];
  const packages = textsOf(args.packages);
  const { usesChannels, warning } = toolTraits[tool];
  const own = warning?.(args);
  // A channel in the list and a spec like acme::x can yield the same sentence; the Set below
  // reduces them to one.
  const warnings = [
    ...channels.filter((channel) => !isKnownChannel(channel)).map(unknownChannel),
    ...packages.flatMap(packageWarning),
    ...(own ? [own] : []),
  ];
  // For a clone the environment is the source and name is the copy; otherwise prefix wins over
  // name.
  return {
    environment: isClone
      ? (textOf(args.sourcePrefix) ?? textOf(args.sourceName))
      : (textOf(args.prefix) ?? textOf(args.name)),
    cloneDestination: isClone ? textOf(args.name) : undefined,
    packages,
    channels,
    channelsUnspecified: usesChannels === true && channels.length === 0,
    warnings: [...new Set(warnings)],
  };
}

const unknownChannel = (channel: string) => `Unknown channel: ${channel}`;

function packageWarning(spec: string): string[] {
  // 'mychan::scipy' gives 'mychan', and the spec is then judged by that channel alone. With
  // nothing before the ::, or no :: at all, it is checked for a local source instead.
  const channel = spec.includes('::') ? spec.slice(0, spec.indexOf('::')).trim() : '';
  if (channel !== '') return isKnownChannel(channel) ? [] : [unknownChannel(channel)];
  return isLocalSource(spec) ? [`Non-default package source: ${spec}`] : [];
}

/** The words of a shell command. */
export const commandOf = ({
  permission,
  patterns,
}: Pick<RendererPermissionRequest, 'permission' | 'patterns'>): string =>
  permission === 'bash' ? patterns.join('\n') : '';

/** Whether the person is asked every time, and never for good. */
export function needsCondaConfirmation(request: Pick<RendererPermissionRequest, 'permission' | 'patterns'>): boolean {
  const command = commandOf(request);
  return toolOf(request.permission) !== undefined || condaCliCommands().some((phrase) => command.includes(phrase));
}
