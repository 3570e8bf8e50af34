import { z } from 'zod';
import { sortedFlags } from './flagTexts';
import {
  isReservedLlamaFlag,
  LlamaFlagName,
  LlamaFlags,
  reservedFlagMessage,
  validateServerLlamaFlag,
} from './llamaFlags';

const between = (minimum: number, maximum: number) => z.number().min(minimum).max(maximum);
const MAX_TOKENS = 1_048_576;

export const SamplingSettings = z.object({
  temperature: between(0, 2).optional(),
  topP: between(0, 1).optional(),
  topK: z.int().min(0).max(100).optional(),
  minP: between(0, 1).optional(),
  repeatPenalty: between(0, 2).optional(),
  presencePenalty: between(0, 2).optional(),
});
export type SamplingSettings = z.infer<typeof SamplingSettings>;

/** What llama.cpp does where neither the user nor a recipe says otherwise. */
export const defaultSamplingValues: Required<SamplingSettings> = {
  temperature: 0.8,
  topP: 0.95,
  topK: 40,
  minP: 0.05,
  repeatPenalty: 1,
  presencePenalty: 0,
};

export const ContextLength = z.int().min(256).max(MAX_TOKENS);

export const ModelSettings = SamplingSettings.extend({
  contextLength: ContextLength.optional(),
  maxResponseTokens: z.int().min(1).max(MAX_TOKENS).optional(),
  /** Sends the agent's own system prompt and tools to the model. */
  includeVornContext: z.boolean().optional(),
  llamaFlags: LlamaFlags.optional(),
}).superRefine(({ llamaFlags = {} }, context) => {
  for (const name of Object.keys(llamaFlags).filter(isReservedLlamaFlag)) {
    context.addIssue({ code: 'custom', path: ['llamaFlags', name], message: reservedFlagMessage(name) });
  }
});
export type ModelSettings = z.infer<typeof ModelSettings>;

/** How many models stay loaded. */
export const ModelLoadMode = z.enum(['one', 'all']);
export type ModelLoadMode = z.infer<typeof ModelLoadMode>;

export const ServerSettings = z
  .strictObject({
    port: z.int().min(1).max(65_535).optional(),
    modelLoadMode: ModelLoadMode.optional(),
    serveOnLocalNetwork: z.boolean().optional(),
    llamaFlags: z.record(LlamaFlagName, z.string().trim().min(1).max(4096)).optional(),
  })
  .superRefine(({ llamaFlags = {} }, context) => {
    for (const [name, value] of Object.entries(llamaFlags)) {
      const check = validateServerLlamaFlag(name, value);
      if (!check.ok) context.addIssue({ code: 'custom', path: ['llamaFlags', name], message: check.error });
    }
  });
export type ServerSettings = z.infer<typeof ServerSettings>;

/** The flags that say the same as a setting of a model, and win over it. */
export const settingFlagAliases = {
  contextLength: ['c', 'ctx', 'ctx-size'],
  temperature: ['temp', 'temperature'],
  topP: ['top-p'],
  topK: ['top-k'],
  minP: ['min-p'],
  repeatPenalty: ['repeat-penalty'],
  presencePenalty: ['presence-penalty'],
  maxResponseTokens: ['n', 'n-predict', 'predict'],
} as const satisfies Partial<Record<keyof ModelSettings, readonly string[]>>;
export type FlagSetting = keyof typeof settingFlagAliases;

export function flagAliasesOf(setting: FlagSetting): readonly string[] {
  return settingFlagAliases[setting];
}

export function isSettingOverriddenByFlag(settings: ModelSettings | undefined, setting: FlagSetting): boolean {
  return flagAliasesOf(setting).some((flag) => settings?.llamaFlags?.[flag] !== undefined);
}

const isEmpty = (record: object) => Object.keys(record).length === 0;

const STORED_VALUES = [
  'temperature',
  'topP',
  'topK',
  'minP',
  'repeatPenalty',
  'presencePenalty',
  'contextLength',
  'maxResponseTokens',
] as const;

/** A model's settings without what says nothing, as they are stored; undefined when nothing is left. */
export function pickSamplingSettings(settings: ModelSettings): ModelSettings | undefined {
  const { includeVornContext, llamaFlags = {} } = settings;
  const picked: ModelSettings = {
    ...Object.fromEntries(
      STORED_VALUES.flatMap((name) => (settings[name] === undefined ? [] : [[name, settings[name]]])),
    ),
    ...(includeVornContext && { includeVornContext }),
    ...(!isEmpty(llamaFlags) && { llamaFlags: { ...llamaFlags } }),
  };
  return isEmpty(picked) ? undefined : picked;
}

/** The same for the settings of the server. */
export function compactServerSettings(settings: ServerSettings): ServerSettings | undefined {
  const { port, modelLoadMode, serveOnLocalNetwork, llamaFlags = {} } = settings;
  const compact: ServerSettings = {
    ...(port !== undefined && { port }),
    ...(modelLoadMode === 'all' && { modelLoadMode }),
    ...(serveOnLocalNetwork && { serveOnLocalNetwork }),
    ...(!isEmpty(llamaFlags) && { llamaFlags: Object.fromEntries(sortedFlags(llamaFlags)) }),
  };
  return isEmpty(compact) ? undefined : compact;
}
