import { isRecord, type Logger } from '@vorn/kernel';
import { ZUDOVUZ_MCP_SERVER } from '../../../contracts';
import { type ConfigWriteOutcome, refused } from './outcomes';
import type { VornConfigManager } from './VornConfigManager';

/** The source under which the agent host itself writes entries. */
export const AGENT_HOST_SOURCE = 'vorn.agent';

const LEGACY_ENTRY_NAME = 'fernhold-desktop-relay';
const LEGACY_RELAY_IDS = ['vorn-desktop', 'vorn-desktop-preview', 'vorn-desktop-dev', 'fernhold-agentic-desktop'];

/** Leads the agent to the program's own tools. It fills in address and token from its environment. */
export const zudovuzRelayEntry = {
  type: 'remote',
  url: '{env:VORN_ZUDOVUZ_WEBMCP_URL}',
  oauth: false,
  headers: { Authorization: 'Bearer {env:VORN_ZUDOVUZ_WEBMCP_TOKEN}' },
  enabled: true,
};

/** Whether this program, or an earlier version of it, wrote the entry. */
function isZudovuzRelayEntry(value: unknown): boolean {
  if (!isRecord(value)) return false;
  if (value.url === zudovuzRelayEntry.url) return true;
  const command: unknown[] = Array.isArray(value.command) ? value.command : [];
  const relayId = command[command.indexOf('--relay-id') + 1];
  return (
    command.includes('--relay-id') &&
    command.some((part) => typeof part === 'string' && part.includes('webmcp-local-relay')) &&
    LEGACY_RELAY_IDS.some((id) => id === relayId)
  );
}

/** Keeps the entry while the program's tools can be reached. */
export async function applyWebMcpRelayEntry(
  config: VornConfigManager,
  isEnabled: boolean,
  logger: Pick<Logger, 'info'>,
): Promise<ConfigWriteOutcome> {
  const entry = (name: string) =>
    ({ section: 'mcp', source: AGENT_HOST_SOURCE, name, adoptExisting: isZudovuzRelayEntry }) as const;
  await config.removeEntry(entry(LEGACY_ENTRY_NAME));
  if (!isEnabled) {
    const outcome = await config.removeEntry(entry(ZUDOVUZ_MCP_SERVER));
    if (outcome.kind === 'removed') return { kind: 'removed', reason: 'endpoint-unavailable' };
    return outcome.kind === 'written' ? refused('unexpected write while removing WebMCP relay') : outcome;
  }
  const outcome = await config.setEntry(entry(ZUDOVUZ_MCP_SERVER), zudovuzRelayEntry);
  if (outcome.kind === 'written') logger.info(`Initialized the Zudovuz WebMCP entry (${outcome.reason}).`);
  return outcome;
}
