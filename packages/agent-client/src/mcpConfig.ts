const PLACEHOLDER = /\{\{([^{}]+)\}\}|\$\{([^{}]+)\}/g;

type Json = Record<string, unknown>;

const isJson = (value: unknown): value is Json => typeof value === 'object' && value !== null && !Array.isArray(value);

/**
 * Puts values in the place of `{{key}}` and `${key}` in a configuration that is written as JSON. What has no value stays.
 * Values go in as they would stand in a JSON text, and are not searched for places themselves.
 */
export function fillMcpTemplate(text: string, values: Readonly<Record<string, string>>): string {
  return text.replace(PLACEHOLDER, (place, braced?: string, dollar?: string) => {
    const key = braced ?? dollar ?? '';
    return Object.hasOwn(values, key) ? JSON.stringify(values[key]).slice(1, -1) : place;
  });
}

const START_KEYS = { remote: ['url', 'headers', 'oauth'], local: ['command', 'args', 'env', 'cwd'] };
/** They mean the same in the agent's own form. */
const KEPT_KEYS = ['cwd', 'oauth', 'enabled', 'timeout'];
/** They say nothing of how a server starts. Which kind it is follows from the rest. */
const IDLE_KEYS =
  'type transport transportType disabled name description version gallery autoApprove alwaysAllow'.split(' ');
const KNOWN_KEYS = [...START_KEYS.remote, ...START_KEYS.local, ...KEPT_KEYS, ...IDLE_KEYS];

/** What an entry that is not in the agent's own form says beyond what can be heeded. */
export const unknownMcpKeys = (entry: Json): string[] => Object.keys(entry).filter((key) => !KNOWN_KEYS.includes(key));

/**
 * Brings an MCP server's entry as other programs write it (`url`, or `command` with `args`, `env` and `cwd`) into the
 * agent's own form. An entry that says anything else besides stays as it is, so that nothing of it is lost from sight.
 */
export function toAgentMcpEntry(given: Json): Json {
  const { disabled, ...rest } = given;
  const entry: Json = typeof disabled === 'boolean' ? { enabled: !disabled, ...rest } : given;
  const { type, url, headers, command, args, env } = entry;
  if (type === 'remote' || (type === 'local' && Array.isArray(command))) return entry;
  const speaksOf = (kind: keyof typeof START_KEYS) => START_KEYS[kind].some((key) => key in entry);
  if (unknownMcpKeys(entry).length > 0 || (speaksOf('remote') && speaksOf('local'))) return entry;
  const kept = Object.fromEntries(Object.entries(entry).filter(([key]) => KEPT_KEYS.includes(key)));
  if (typeof url === 'string') return { type: 'remote', url, ...(isJson(headers) && { headers }), ...kept };
  if (typeof command !== 'string') return entry;
  const texts = Array.isArray(args) ? args.filter((item) => typeof item === 'string') : [];
  const hasVariables = isJson(env) && Object.keys(env).length > 0;
  return { type: 'local', command: [command, ...texts], ...(hasVariables && { environment: env }), ...kept };
}
