/*
 * Turns a catalog recipe into launch settings for a local llama.cpp server. The recipe's command
 * is parsed into name and value pairs, and an analysis of these and the checkpoint addresses
 * yields the hub files to fetch and the context length. The launch step runs that same analysis
 * again, then sorts each flag into sampling, permitted server flags or nothing. File locations
 * come from the caller's local paths, not from the command.
 */
import {
  ContextLength,
  flagAliasesOf,
  isReservedLlamaFlag,
  isSingleLineValue,
  type LaunchRecipe,
  LlamaFlagName,
  SamplingSettings,
} from '@vorn/plugin-local-inference/contracts';
import { type HubFileRef, parseHubFileUrl } from '../hub/hubAddresses';
import type { Recipe } from '../recipes/recipeCatalog';
import { type CommandFlag, parseServeCommand } from './parseServeCommand';

/** What a recipe may decide. Everything else is the program's own affair. */
const ALLOWED = new Set([
  'backend-sampling',
  'no-backend-sampling',
  'batch-size',
  'ubatch-size',
  'cache-ram',
  'cache-reuse',
  'cache-type-k',
  'cache-type-v',
  'chat-template-kwargs',
  'cont-batching',
  'no-cont-batching',
  'context-shift',
  'no-context-shift',
  'cpu-moe',
  'n-cpu-moe',
  'defrag-thold',
  'fit',
  'flash-attn',
  'jinja',
  'kv-unified',
  'main-gpu',
  'mlock',
  'n-gpu-layers',
  'n-gpu-layers-draft',
  'n-predict',
  'no-mmap',
  'no-mmproj',
  'no-warmup',
  'override-tensor',
  'parallel',
  'reasoning-budget',
  'reasoning-format',
  'rope-freq-base',
  'rope-freq-scale',
  'rope-scaling',
  'seed',
  'split-mode',
  'swa-full',
  'tensor-split',
  'threads',
  'threads-batch',
]);

/** Paths that the program sets itself. */
const OWN_PATHS = ['spec-draft-model', 'mmproj', 'model-draft'];
/** A second model that runs ahead, in the order in which a recipe's own flags name its file. */
const DRAFT_FILE_FLAGS = ['spec-draft-model', 'hf-file-draft', 'model-draft'];
/**
 * One of these is enough to say that a second model is wanted, even if it gives no hub address:
 * `-md x.gguf` names no repository, so `files.draft` stays empty while `wantsDraft` is true.
 */
const DRAFT_FLAGS = [...DRAFT_FILE_FLAGS, 'hf-repo-draft'];

const SAMPLING = ['temperature', 'topP', 'topK', 'minP', 'repeatPenalty', 'presencePenalty'] as const;
const LONGEST_VALUE = 4096;

const isSpeculative = (name: string) => /^(no-)?spec-/.test(name);

/**
 * The refusals outrank the `spec-` rule: `spec-draft-model` looks speculative, yet it is turned
 * down here because its value must be a local path.
 */
const isAllowed = (name: string) =>
  LlamaFlagName.safeParse(name).success &&
  !isReservedLlamaFlag(name) &&
  !OWN_PATHS.includes(name) &&
  (ALLOWED.has(name) || isSpeculative(name));

/**
 * Trims first, then answers undefined for a missing, blank, multi-line or overlong text, so
 * callers need only one check.
 */
function usableValue(text: string | undefined): string | undefined {
  const value = text?.trim();
  return value && value.length <= LONGEST_VALUE && isSingleLineValue(value) ? value : undefined;
}

export interface RecipeAnalysis {
  flags: CommandFlag[];
  files: Partial<Record<'main' | 'draft' | 'mmproj', HubFileRef>>;
  wantsDraft: boolean;
  contextLength?: number;
}

/**
 * Needs both a repository and a file: `-hfrd o/d -hffd d.gguf` gives path `d.gguf` in `o/d` at
 * revision `main`. Where a flag is repeated, its first value counts.
 */
function draftFromFlags(flags: readonly CommandFlag[]): HubFileRef | undefined {
  const valueOf = (name: string) => flags.find(([flag]) => flag === name)?.[1];
  const repo = valueOf('hf-repo-draft');
  const path = DRAFT_FILE_FLAGS.map(valueOf).find((value) => value !== undefined);
  return repo && path ? { repo, revision: 'main', path } : undefined;
}

/** Which files a recipe needs, and what it says of the context. */
export function analyzeLaunchRecipe({ checkpoint, serve }: Recipe): RecipeAnalysis {
  const flags = parseServeCommand(serve.command);
  const main = parseHubFileUrl(checkpoint.target);
  // The checkpoint's own address wins; the flags are asked only if it is absent or cannot be read
  // as a hub file.
  const draft = (checkpoint.draft ? parseHubFileUrl(checkpoint.draft) : undefined) ?? draftFromFlags(flags);
  const mmproj = parseHubFileUrl(flags.find(([name]) => name === 'mmproj-url')?.[1] ?? '');
  // Of repeated context flags the last one with an acceptable value counts, so a bad later value
  // does not undo a good earlier one.
  const contextLength = flags
    .flatMap(([name, value]) => (flagAliasesOf('contextLength').includes(name) ? Number.parseInt(value, 10) : []))
    .findLast((value) => ContextLength.safeParse(value).success);
  return {
    flags,
    files: { ...(main && { main }), ...(draft && { draft }), ...(mmproj && { mmproj }) },
    wantsDraft: draft !== undefined || flags.some(([name]) => DRAFT_FLAGS.includes(name)),
    ...(contextLength !== undefined && { contextLength }),
  };
}

/** The part of the sampling that a flag sets; nothing where it is no such flag. */
function samplingOf([name, text]: CommandFlag): SamplingSettings | undefined {
  const setting = SAMPLING.find((one) => flagAliasesOf(one).includes(name));
  if (!setting) return undefined;
  const value = Number(text);
  const given = { [setting]: setting === 'topK' ? Math.round(value) : value };
  // A refused value gives an empty object rather than undefined, which still tells the caller that
  // this was a sampling flag.
  return SamplingSettings.safeParse(given).data ?? {};
}

interface LocalPaths {
  draft?: string | undefined;
  mmproj?: string | undefined;
}

/** A recipe as the Local Model Server takes it, with the files where they lie here. */
export function toLaunchRecipe(recipe: Recipe, title: string, paths: LocalPaths): LaunchRecipe {
  const { flags, wantsDraft, contextLength } = analyzeLaunchRecipe(recipe);
  // A draft path is ignored unless the recipe asks for a second model, whereas a projector path is
  // used whatever the recipe says.
  const draft = wantsDraft ? usableValue(paths.draft) : undefined;
  const mmproj = usableValue(paths.mmproj);
  const llamaFlags: Record<string, string> = {};
  const sampling: SamplingSettings = {};
  for (const flag of flags) {
    const [name, text] = flag;
    const ofSampling = samplingOf(flag);
    if (ofSampling) Object.assign(sampling, ofSampling);
    // An empty object is truthy, so a sampling flag with a refused value ends here too and does
    // not reach the server flags.
    if (ofSampling || !isAllowed(name)) continue;
    // Without its model, running ahead would keep the server from starting.
    if (isSpeculative(name) && wantsDraft && draft === undefined) continue;
    // This flag would contradict the `mmproj` path that is added below.
    if (name === 'no-mmproj' && mmproj !== undefined) continue;
    const value = usableValue(text);
    if (value !== undefined) llamaFlags[name] = value;
  }
  // `isAllowed` keeps the recipe's own values for these two path names out of `llamaFlags`, so
  // they can come only from `paths`.
  return {
    title,
    llamaFlags: {
      ...llamaFlags,
      ...(draft !== undefined && { 'spec-draft-model': draft }),
      ...(mmproj !== undefined && { mmproj }),
    },
    ...(contextLength !== undefined && { contextLength }),
    ...(Object.keys(sampling).length > 0 && { sampling }),
  };
}
