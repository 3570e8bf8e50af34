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

const SHARED_KEYS = ['enabled', 'timeout'];

const onlyKeys = (entry: Json, keys: readonly string[]) =>
  Object.fromEntries(Object.entries(entry).filter(([key]) => keys.includes(key)));

/**
 * Brings an MCP server's entry as other programs write it (`url`, or `command` with `args`, `env` and `cwd`) into the
 * agent's own form. An entry that says anything else besides stays as it is, so that nothing of it is lost from sight.
 */
export function toAgentMcpEntry(entry: Json): Json {
  if (entry.type === 'local' || entry.type === 'remote') return entry;
  const { url, headers, command, args, env } = entry;
  const saysOnly = (...keys: string[]) => Object.keys(entry).every((key) => [...keys, ...SHARED_KEYS].includes(key));
  if (typeof url === 'string' && saysOnly('url', 'headers', 'oauth')) {
    return { type: 'remote', url, ...(isJson(headers) && { headers }), ...onlyKeys(entry, ['oauth', ...SHARED_KEYS]) };
  }
  if (typeof command === 'string' && saysOnly('command', 'args', 'env', 'cwd')) {
    const texts = Array.isArray(args) ? args.filter((item) => typeof item === 'string') : [];
    const hasVariables = isJson(env) && Object.keys(env).length > 0;
    return {
      type: 'local',
      command: [command, ...texts],
      ...(hasVariables && { environment: env }),
      ...onlyKeys(entry, ['cwd', ...SHARED_KEYS]),
    };
  }
  return entry;
}
