// The packages of the providers, and what each leaves to whoever calls it.
import type { LanguageModelV3, LanguageModelV3CallOptions, LanguageModelV3Prompt } from '@ai-sdk/provider';
import { DEFAULT_LIMIT } from './listModels';

type Settings = { apiKey: string; baseURL: string; fetch: typeof fetch };
type Options = NonNullable<LanguageModelV3CallOptions['providerOptions']>;

export type ModelPackage = {
  /** Loads the package when it is first wanted. */
  load: (settings: Settings, modelID: string) => Promise<LanguageModelV3>;
  options?: (modelID: string, effort: string | undefined, prompt: LanguageModelV3Prompt) => Options;
  /** Takes what a tool returned beside its text with the result. Others get it as a message of the person. */
  takesMediaOfTools?: boolean;
  /** Marks up to where its cache should keep a conversation. */
  marksCache?: (modelID: string) => boolean;
  /** How long an answer may be, where that has to be said. */
  limitOf?: (modelID: string, limit: number) => number | undefined;
  /** The largest picture, in bytes; none for a model that sees nothing. */
  largestPicture?: (modelID: string) => number;
};

const MEGABYTE = 1024 * 1024;

/** From the least to the most. */
const EFFORTS = ['none', 'minimal', 'low', 'medium', 'high', 'xhigh', 'max'];

/** Agents and people name an effort for whatever model there is, and a package refuses what its provider does not know. */
function nearestEffort(wanted: string, known: readonly string[]): string {
  const distanceOf = (effort: string) => Math.abs(EFFORTS.indexOf(effort) - EFFORTS.indexOf(wanted));
  return known.reduce((nearest, effort) => (distanceOf(effort) < distanceOf(nearest) ? effort : nearest));
}

/** How many tokens a model may think for, where it has to be told. */
const THINKING_TOKENS: Readonly<Record<string, number>> = {
  low: 4000,
  medium: 10_000,
  high: 16_000,
  xhigh: 24_000,
  max: 31_999,
};

/** 4.06 for version 4.6 of a model of this family. */
function versionOf(modelID: string): number {
  const [, major = '0', minor = '0'] = /claude-(?:[a-z]+-)?(\d{1,2})(?:[-.](\d{1,2}))?(?!\d)/.exec(modelID) ?? [];
  return Number(major) + Number(minor) / 100;
}

/** A turn that began without thoughts has to go on so, where the model is told how much it may think. */
function beganWithThoughts(prompt: LanguageModelV3Prompt): boolean {
  const first = prompt[prompt.findLastIndex(({ role }) => role === 'user') + 1];
  const [part] = first?.role === 'assistant' ? first.content : [];
  return part === undefined || (part.type === 'reasoning' && part.providerOptions?.anthropic !== undefined);
}

function anthropicThinking(modelID: string, effort: string | undefined, prompt: LanguageModelV3Prompt) {
  const version = versionOf(modelID);
  // From here on they choose how much they think.
  if (version >= 4.06) {
    // The newest tie their thoughts to all that stood before, and the date in the instructions changes over night.
    const isTied = version > 5 && !modelID.includes('haiku');
    const thinking = {
      ...(effort && { type: 'adaptive', display: 'summarized' }),
      ...(isTied && { blockBinding: { prefixMismatchBehavior: 'drop_block' } }),
    };
    return {
      ...((effort || isTied) && { thinking }),
      ...(effort && { effort: nearestEffort(effort, EFFORTS.slice(2)) }),
    };
  }
  const budgetTokens = effort && beganWithThoughts(prompt) && THINKING_TOKENS[effort];
  return budgetTokens ? { thinking: { type: 'enabled', budgetTokens } } : {};
}

function googleOptions(modelID: string, effort: string | undefined): Options {
  if (!effort) return {};
  const isOld = /gemini-[12]/.test(modelID);
  const amount = isOld
    ? { thinkingBudget: THINKING_TOKENS[effort] }
    : { thinkingLevel: nearestEffort(effort, EFFORTS.slice(1, 5)) };
  return { google: { thinkingConfig: { includeThoughts: true, ...amount } } };
}

const withEffort =
  (name: string, known?: readonly string[]) =>
  (_modelID: string, effort: string | undefined): Options =>
    effort ? { [name]: { reasoningEffort: known ? nearestEffort(effort, known) : effort } } : {};

/** By the names that the configuration has for them. */
export const PACKAGES = {
  '@ai-sdk/openai-compatible': {
    load: async (settings, modelID) => {
      const { createOpenAICompatible } = await import('@ai-sdk/openai-compatible');
      // Under this name alone it gives signatures back, which models of Google want also from other servers.
      return createOpenAICompatible({ name: 'google', includeUsage: true, ...settings })(modelID);
    },
    options: withEffort('google'),
  },
  '@ai-sdk/openai': {
    load: async (settings, modelID) => (await import('@ai-sdk/openai')).createOpenAI(settings).responses(modelID),
    options: (_modelID, effort) => ({
      openai: { store: false, ...(effort && { reasoningEffort: effort, reasoningSummary: 'auto' }) },
    }),
    takesMediaOfTools: true,
    largestPicture: () => 50 * MEGABYTE,
  },
  '@ai-sdk/anthropic': {
    load: async (settings, modelID) => (await import('@ai-sdk/anthropic')).createAnthropic(settings)(modelID),
    // Arguments count from the end of the answer on, so they need not stream in. They would be unchecked.
    options: (...asked) => ({ anthropic: { toolStreaming: false, ...anthropicThinking(...asked) } }),
    // It knows the models of the house, which nobody else tells the limit of.
    limitOf: (modelID, limit) => (modelID.includes('claude') && limit === DEFAULT_LIMIT.output ? undefined : limit),
    takesMediaOfTools: true,
    marksCache: () => true,
    // 5 MB as it is sent, where four letters stand for three bytes.
    largestPicture: () => 3.75 * MEGABYTE,
  },
  '@ai-sdk/google': {
    load: async (settings, modelID) => (await import('@ai-sdk/google')).createGoogleGenerativeAI(settings)(modelID),
    options: googleOptions,
    takesMediaOfTools: true,
    largestPicture: () => 14 * MEGABYTE,
  },
  '@ai-sdk/mistral': {
    load: async (settings, modelID) => (await import('@ai-sdk/mistral')).createMistral(settings)(modelID),
    options: withEffort('mistral', ['none', 'high']),
    largestPicture: () => 10 * MEGABYTE,
  },
  '@ai-sdk/deepseek': {
    load: async (settings, modelID) => (await import('@ai-sdk/deepseek')).createDeepSeek(settings)(modelID),
    options: withEffort('deepseek', ['low', 'medium', 'high', 'xhigh', 'max']),
    largestPicture: (modelID) => (modelID.includes('vision') ? 10 * MEGABYTE : 0),
  },
  '@ai-sdk/moonshotai': {
    load: async (settings, modelID) => (await import('@ai-sdk/moonshotai')).createMoonshotAI(settings)(modelID),
    options: withEffort('moonshotai', ['low', 'high', 'max']),
    largestPicture: () => 100 * MEGABYTE,
  },
  '@ai-sdk/xai': {
    load: async (settings, modelID) => (await import('@ai-sdk/xai')).createXai(settings).chat(modelID),
    options: withEffort('xai', ['none', 'low', 'medium', 'high', 'xhigh']),
    largestPicture: () => 20 * MEGABYTE,
  },
  '@ai-sdk/groq': {
    load: async (settings, modelID) => (await import('@ai-sdk/groq')).createGroq(settings)(modelID),
    options: withEffort('groq', ['none', 'low', 'medium', 'high']),
    largestPicture: () => 4 * MEGABYTE,
  },
  '@openrouter/ai-sdk-provider': {
    load: async (settings, modelID) => {
      // Else it fills the log with what it left out of each request.
      Object.assign(globalThis, { AI_SDK_LOG_WARNINGS: false });
      return (await import('@openrouter/ai-sdk-provider')).createOpenRouter(settings).chat(modelID);
    },
    options: (_modelID, effort) => ({
      openrouter: { usage: { include: true }, ...(effort && { reasoning: { effort } }) },
    }),
    // It passes the marks on.
    marksCache: (modelID) => modelID.startsWith('anthropic/'),
  },
} as const satisfies Record<string, ModelPackage>;

export type PackageName = keyof typeof PACKAGES;
