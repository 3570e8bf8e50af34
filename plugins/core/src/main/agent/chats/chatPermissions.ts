/*
 * Works out which tools a chat may use and which it must ask for. Plugin configuration and the
 * verdicts on tools are gathered separately, then merged with the workspace folders by a function
 * that calls nothing outside itself. The order of the result carries its meaning: a later rule
 * overrides an earlier one, so folder grants come first, then plugin rules, then asks, and denials
 * last.
 */
import type { ContributionOf, DecisionOutcome, PluginSdk } from '@vorn/kernel';
import { messageOf } from '@vorn/kernel';
import {
  type ChatConfig,
  chatConfigPoint,
  type ChatFolder,
  type ChatStamp,
  type PermissionRule,
  toolApprovalDecision,
  toolPermissionName,
  toolPoint,
} from '../../../contracts';

/** What all plugins want of a chat, in their order. */
export async function gatherChatConfig({ extensions, logger }: PluginSdk, stamp: ChatStamp): Promise<ChatConfig> {
  const instructions: string[] = [];
  const permissions: PermissionRule[] = [];
  const disableTools = new Set<string>();
  for (const { key, implementation } of extensions.list(chatConfigPoint)) {
    // Plugins are asked one after another, so their rules keep the order of the list. One that
    // throws costs the chat only its own part.
    try {
      const config = await implementation?.configure(stamp);
      instructions.push(...(config?.instructions ?? []));
      permissions.push(...(config?.permissions ?? []));
      for (const tool of config?.disableTools ?? []) disableTools.add(tool);
    } catch (error) {
      logger.warn(`Chat config from ${key} failed: ${messageOf(error)}`);
    }
  }
  return { instructions, disableTools: [...disableTools], permissions };
}

type Tool = ContributionOf<typeof toolPoint>;

/** What the plugins that watch over tools say of each, for a chat as a whole. */
export async function decideTools(
  { extensions }: PluginSdk,
  tools: readonly Tool[],
  workSessionId: string | null,
): Promise<ReadonlyMap<string, DecisionOutcome>> {
  // Without anybody to decide, the empty map spares a call per tool. Looking a tool up then gives
  // undefined, which counts neither as a rejection nor as an ask.
  if (extensions.list(toolApprovalDecision.id).length === 0) return new Map();
  const outcomes = tools.map(async ({ key }) => {
    const input = { tool: key, chatId: null, workSessionId, external: false };
    return [key, await extensions.decide(toolApprovalDecision, input)] as const;
  });
  return new Map(await Promise.all(outcomes));
}

interface PermissionInput {
  folders: readonly ChatFolder[];
  config: Pick<ChatConfig, 'permissions' | 'disableTools'>;
  tools: readonly Pick<Tool, 'key' | 'metadata'>[];
  decisions: ReadonlyMap<string, DecisionOutcome>;
}

/** The rules of a new chat. The last that matches counts. */
export function chatPermissionRules({ folders, config, tools, decisions }: PermissionInput): PermissionRule[] {
  const denied = new Set([
    ...config.disableTools,
    ...tools.filter(({ key }) => decisions.get(key)?.outcome === 'reject').map(({ key }) => toolPermissionName(key)),
  ]);
  // A tool whose metadata says 'ask' but whose decision is 'reject' stays in `denied` alone, so no
  // name gets both rules.
  const asking = tools
    .filter(({ key, metadata }) => metadata.approval === 'ask' || decisions.get(key)?.outcome === 'ask')
    .map(({ key }) => toolPermissionName(key))
    .filter((name) => !denied.has(name));
  const everything = (action: PermissionRule['action']) => (permission: string) => ({
    permission,
    pattern: '*',
    action,
  });
  return [
    ...folders
      .filter(({ isPrimary }) => !isPrimary)
      .flatMap(({ path }) =>
        [path, `${path}/*`].map((pattern) => ({ permission: 'external_directory', pattern, action: 'allow' as const })),
      ),
    ...config.permissions,
    ...asking.map(everything('ask')),
    ...[...denied].map(everything('deny')),
  ];
}
