export type ApiFormat = '@ai-sdk/openai-compatible' | '@ai-sdk/openai' | '@ai-sdk/anthropic';

export type ProviderSource = {
  id: string;
  name: string;
  npm: ApiFormat;
  baseUrl: string;
  /** The variables that may hold the key, in order. */
  env: string[];
};

/** Providers that need no more than a key. Their models are asked for once there is one. */
export const KNOWN_PROVIDERS: ProviderSource[] = [
  {
    id: 'anthropic',
    name: 'Anthropic',
    npm: '@ai-sdk/anthropic',
    baseUrl: 'https://api.anthropic.com/v1',
    env: ['ANTHROPIC_API_KEY'],
  },
  {
    id: 'openai',
    name: 'OpenAI',
    npm: '@ai-sdk/openai',
    baseUrl: 'https://api.openai.com/v1',
    env: ['OPENAI_API_KEY'],
  },
  {
    id: 'google',
    name: 'Google',
    npm: '@ai-sdk/openai-compatible',
    baseUrl: 'https://generativelanguage.googleapis.com/v1beta/openai',
    env: ['GEMINI_API_KEY', 'GOOGLE_GENERATIVE_AI_API_KEY'],
  },
  {
    id: 'openrouter',
    name: 'OpenRouter',
    npm: '@ai-sdk/openai-compatible',
    baseUrl: 'https://openrouter.ai/api/v1',
    env: ['OPENROUTER_API_KEY'],
  },
  {
    id: 'vercel',
    name: 'Vercel',
    npm: '@ai-sdk/openai-compatible',
    baseUrl: 'https://ai-gateway.vercel.sh/v1',
    env: ['AI_GATEWAY_API_KEY'],
  },
];
