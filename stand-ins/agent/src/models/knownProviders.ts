import type { PackageName } from './packages';

export type ProviderSource = {
  id: string;
  name: string;
  /** What people know it by. */
  description?: string;
  npm: PackageName;
  baseUrl: string;
  /** The variables that may hold the key, in order. */
  env: string[];
  /** Answers only to a right key, where the list of models is open to everyone. */
  keyCheckUrl?: string;
  /** Runs on the person's own machine, mostly without a key. */
  isLocal?: boolean;
};

/** Who speaks the most common format with habits that a package of its own knows, by domain. */
const PACKAGES_WITH_HABITS: Readonly<Record<string, PackageName>> = {
  'deepseek.com': '@ai-sdk/deepseek',
  'groq.com': '@ai-sdk/groq',
  'mistral.ai': '@ai-sdk/mistral',
  'moonshot.ai': '@ai-sdk/moonshotai',
  'moonshot.cn': '@ai-sdk/moonshotai',
  'openrouter.ai': '@openrouter/ai-sdk-provider',
  'x.ai': '@ai-sdk/xai',
};

/** The package for an address: as the most common format is spoken there, where no other one is chosen. */
export function packageAt(address: string, chosen: PackageName = '@ai-sdk/openai-compatible'): PackageName {
  if (chosen !== '@ai-sdk/openai-compatible') return chosen;
  const [, host = ''] = /^https?:\/\/([^/:]+)/i.exec(address) ?? [];
  const domain = Object.keys(PACKAGES_WITH_HABITS).find((known) => `.${host.toLowerCase()}`.endsWith(`.${known}`));
  return (domain && PACKAGES_WITH_HABITS[domain]) || chosen;
}

/** A provider that speaks the most common format. */
const compatible = (id: string, name: string, baseUrl: string, env: string[], more: Partial<ProviderSource> = {}) => ({
  id,
  name,
  npm: packageAt(baseUrl),
  baseUrl,
  env,
  ...more,
});

/** Providers that need no more than a key. Their models are asked for once there is one. */
export const KNOWN_PROVIDERS: ProviderSource[] = [
  {
    id: 'anthropic',
    name: 'Anthropic',
    description: 'Claude',
    npm: '@ai-sdk/anthropic',
    baseUrl: 'https://api.anthropic.com/v1',
    env: ['ANTHROPIC_API_KEY'],
  },
  {
    id: 'openai',
    name: 'OpenAI',
    description: 'ChatGPT',
    npm: '@ai-sdk/openai',
    baseUrl: 'https://api.openai.com/v1',
    env: ['OPENAI_API_KEY'],
  },
  {
    id: 'google',
    name: 'Google',
    description: 'Gemini',
    npm: '@ai-sdk/google',
    baseUrl: 'https://generativelanguage.googleapis.com/v1beta',
    env: ['GEMINI_API_KEY', 'GOOGLE_GENERATIVE_AI_API_KEY'],
  },
  compatible('openrouter', 'OpenRouter', 'https://openrouter.ai/api/v1', ['OPENROUTER_API_KEY'], {
    keyCheckUrl: 'https://openrouter.ai/api/v1/key',
  }),
  compatible('vercel', 'Vercel AI Gateway', 'https://ai-gateway.vercel.sh/v1', ['AI_GATEWAY_API_KEY'], {
    keyCheckUrl: 'https://ai-gateway.vercel.sh/v1/credits',
  }),
  compatible('cerebras', 'Cerebras', 'https://api.cerebras.ai/v1', ['CEREBRAS_API_KEY']),
  compatible('deepseek', 'DeepSeek', 'https://api.deepseek.com/v1', ['DEEPSEEK_API_KEY']),
  compatible('fireworks-ai', 'Fireworks AI', 'https://api.fireworks.ai/inference/v1', ['FIREWORKS_API_KEY']),
  compatible('groq', 'Groq', 'https://api.groq.com/openai/v1', ['GROQ_API_KEY']),
  compatible('huggingface', 'Hugging Face', 'https://router.huggingface.co/v1', ['HF_TOKEN'], {
    keyCheckUrl: 'https://huggingface.co/api/whoami-v2',
  }),
  compatible('mistral', 'Mistral', 'https://api.mistral.ai/v1', ['MISTRAL_API_KEY']),
  compatible('moonshotai', 'Moonshot AI', 'https://api.moonshot.ai/v1', ['MOONSHOT_API_KEY'], {
    description: 'Kimi',
  }),
  compatible('togetherai', 'Together AI', 'https://api.together.xyz/v1', ['TOGETHER_API_KEY']),
  compatible('xai', 'xAI', 'https://api.x.ai/v1', ['XAI_API_KEY'], { description: 'Grok' }),
  compatible('lmstudio', 'LM Studio', 'http://127.0.0.1:1234/v1', [], { isLocal: true }),
  compatible('ollama', 'Ollama', 'http://127.0.0.1:11434/v1', [], { isLocal: true }),
];

/** Providers that people know and that have no package here. */
export const UNKNOWN_FORMATS: Readonly<Record<string, string>> = {
  'amazon-bedrock': 'Amazon Bedrock',
  azure: 'Azure OpenAI',
  'google-vertex': 'Google Vertex AI',
};
