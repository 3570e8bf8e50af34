/*
 * Turns what a caller calls a provider into the two things ProviderLogo needs: the id under which
 * a logo is looked up, and the initials shown when there is none.
 */
import { initialsOf } from '../display/initials';

/** Provider ids that share the logo of another name. */
const providerIconAliases: Readonly<Record<string, string>> = {
  vorn: 'vorncode',
  'vorn-desktop-model-server': 'local',
  '302ai': 'ai302',
  'amazon-bedrock': 'bedrock',
  'google-vertex': 'vertexai',
  'google-vertex-anthropic': 'vertexai',
  'cloudflare-workers-ai': 'workersai',
  'cloudflare-ai-gateway': 'cloudflare',
  'github-copilot': 'githubcopilot',
  'github-copilot-enterprise': 'githubcopilot',
  'github-models': 'github',
  'fireworks-ai': 'fireworks',
  'kimi-for-coding': 'kimi',
  moonshotai: 'moonshot',
  'moonshotai-cn': 'moonshot',
  'novita-ai': 'novita',
  'siliconflow-cn': 'siliconflow',
  'vercel-ai-gateway': 'vercel',
  'azure-cognitive-services': 'azure',
  'snowflake-cortex': 'snowflake',
  togetherai: 'together',
  'ollama-cloud': 'ollama',
  'zai-coding-plan': 'zai',
  zhipuai: 'zhipu',
  'zhipuai-coding-plan': 'zhipu',
};

/**
 * Trims and lowers the name before the alias lookup, so the alias keys must be in lower case. The
 * lookup is made once and not repeated, so an alias has to point straight at a final id. An
 * unknown name comes back normalised: "Big Data Works" gives "big data works". The own-property
 * check keeps a name like "constructor" from matching an inherited member.
 */
export function providerIconId(provider: string): string {
  const id = provider.trim().toLowerCase();
  return Object.hasOwn(providerIconAliases, id) ? (providerIconAliases[id] ?? id) : id;
}

/**
 * Uses the first two words: "Big Data Works" gives "BD". In "Works (works-2)" the separator takes
 * the space and the whole bracket, which leaves "Works" and an empty second part, and the result
 * is "WO". The group in the pattern must stay non-capturing, or `split` would put the bracket's
 * text among the words.
 */
export function providerInitials(label: string): string {
  // What follows in brackets only tells the provider from another of its name.
  const [first, second] = label.trim().split(/\s+(?:\(.*)?/);
  // A blank label splits into one empty string, so it ends as "?" and `initialsOf` is not called.
  return first ? initialsOf(first, second) : '?';
}
