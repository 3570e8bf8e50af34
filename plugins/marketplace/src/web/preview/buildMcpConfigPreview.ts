/*
 * Fills a configuration template with the person's parameters and describes the result as a local
 * command, a remote address or raw text. Secrets are masked before filling, so each of the three
 * forms holds the mask. A configuration is only summarised when its parts fit the summary;
 * otherwise it is shown as text.
 */
import { fillMcpTemplate, toAgentMcpEntry } from '@vorn/agent-client';
import { isRecord } from '@vorn/kernel';

export type NamedValue = readonly [name: string, value: string];

/** What an MCP server's configuration would do, in a form that people can read. */
export type McpConfigPreview =
  | { kind: 'local'; commandLine: string; environment: NamedValue[] }
  | { kind: 'remote'; url: string; headers: NamedValue[] }
  | { kind: 'raw'; text: string };

/**
 * Has a fixed length, so it does not tell how long the secret is.
 */
const SECRET_MASK = '••••••';

/**
 * Looks at the name, not the value, and matches anywhere in it in any case: API_KEY counts, MODE
 * does not.
 */
export const isSecretParameterKey = (key: string): boolean => /key|token|password|secret/i.test(key);

export function buildMcpConfigPreview(content: string, parameters: Readonly<Record<string, string>>): McpConfigPreview {
  // An empty value stays empty, so the preview does not suggest that a secret was entered.
  const masked = Object.entries(parameters).map(([key, value]) => [
    key,
    value !== '' && isSecretParameterKey(key) ? SECRET_MASK : value,
  ]);
  const text = fillMcpTemplate(content, Object.fromEntries(masked));
  const config = parseRecord(text);
  if (!config) return { kind: 'raw', text };
  const entry = toAgentMcpEntry(config);
  // The fallback prints the converted entry, not the text that came in.
  return previewOfEntry(entry) ?? { kind: 'raw', text: JSON.stringify(entry, null, 2) };
}

function parseRecord(text: string): Record<string, unknown> | undefined {
  try {
    const value: unknown = JSON.parse(text);
    return isRecord(value) ? value : undefined;
  } catch {
    return undefined;
  }
}

/** Only what can be told in full: a key without a place in the preview would be hidden. */
function previewOfEntry(entry: Record<string, unknown>): McpConfigPreview | undefined {
  // The defaults let an entry without environment or headers pass the checks below.
  const { type, command, environment = {}, url, headers = {} } = entry;
  // Type, enabled and timeout are accepted without being shown; another key, such as cwd, leads to
  // the raw form.
  const saysOnly = (...keys: string[]) =>
    Object.keys(entry).every((key) => [...keys, 'type', 'enabled', 'timeout'].includes(key));
  if (type === 'local' && saysOnly('command', 'environment') && isTextList(command) && isTextRecord(environment)) {
    return {
      kind: 'local',
      commandLine: command.map(shellQuote).join(' '),
      environment: Object.entries(environment),
    };
  }
  if (type === 'remote' && saysOnly('url', 'headers') && typeof url === 'string' && isTextRecord(headers)) {
    return { kind: 'remote', url, headers: Object.entries(headers) };
  }
  return undefined;
}

const isText = (value: unknown): value is string => typeof value === 'string';
/**
 * An empty list is refused because it names no program to run.
 */
const isTextList = (value: unknown): value is string[] =>
  Array.isArray(value) && value.length > 0 && value.every(isText);
const isTextRecord = (value: unknown): value is Record<string, string> =>
  isRecord(value) && Object.values(value).every(isText);

/** The argument as one would type it in a shell. */
const shellQuote = (argument: string): string =>
  /^[\w@%+=:,./-]+$/.test(argument) ? argument : `'${argument.replaceAll("'", String.raw`'\''`)}'`;
