import type { AgentRecord } from '@vorn/agent-client';
import { Bot, Bug, CircleHelp, CodeXml, ListTodo, type LucideIcon } from 'lucide-react';
import type { ChatModelRef } from './modelCatalog';

/** An agent that prompts can be sent to. */
export interface AgentEntry {
  name: string;
  displayName: string;
  icon: LucideIcon;
  /** A CSS colour. */
  color?: string;
  /** The agent's own model and effort. */
  model?: ChatModelRef;
  variant?: string;
}

export const DEFAULT_AGENT = 'code';

/** The agents that every server should have, as they are shown until it has answered. */
export const chatAgentModes: readonly AgentEntry[] = [
  { name: DEFAULT_AGENT, displayName: 'Code', icon: CodeXml },
  { name: 'plan', displayName: 'Plan', color: '#f97316', icon: ListTodo },
  { name: 'ask', displayName: 'Ask', color: '#22c55e', icon: CircleHelp },
  { name: 'debug', displayName: 'Debug', color: '#ef4444', icon: Bug },
];

const CSS_COLOR =
  /^(#([0-9a-f]{3,4}|[0-9a-f]{6}|[0-9a-f]{8})|(rgb|hsl|oklab|oklch|lab|lch|color|hwb)a?\([^)]*\)|var\(--[^)]*\))$/i;

export const titleCase = (name: string) =>
  name
    .split(/[-_\s]+/)
    .filter((word) => word !== '')
    .map((word) => word.charAt(0).toUpperCase() + word.slice(1))
    .join(' ');

const ownModel = ({ model, variant }: AgentRecord) => ({
  ...(model && { model: { providerID: model.providerID, modelID: model.modelID } }),
  ...(variant !== undefined && { variant }),
});

const toEntry = (name: string, agent: AgentRecord): AgentEntry => ({
  name,
  displayName: agent.displayName || titleCase(name),
  icon: Bot,
  ...(agent.color !== undefined && CSS_COLOR.test(agent.color) && { color: agent.color }),
  ...ownModel(agent),
});

/** The agents that a person may choose: the known modes first, the others as the server lists them. */
export function buildAgentList(agents: readonly AgentRecord[]): AgentEntry[] {
  const offered = agents
    .filter(({ hidden, deprecated, mode }) => !hidden && !deprecated && mode !== 'subagent')
    .map((agent) => ({ name: agent.name === 'build' ? DEFAULT_AGENT : agent.name, agent }));
  const latest = new Map(offered.map(({ name, agent }) => [name, agent]));
  const entries = new Map<string, AgentEntry>();
  for (const mode of chatAgentModes) {
    const agent = latest.get(mode.name);
    if (agent) entries.set(mode.name, { ...mode, ...ownModel(agent) });
  }
  for (const { name, agent } of offered) if (!entries.has(name)) entries.set(name, toEntry(name, agent));
  return [...entries.values()];
}

/** The agent after the current one. One that is not listed counts as the first. */
export function cycleAgent(agents: readonly AgentEntry[], current: string): string {
  const index = Math.max(
    0,
    agents.findIndex(({ name }) => name === current),
  );
  return agents[(index + 1) % agents.length]?.name ?? current;
}

/** The remembered agent where it is still offered, else the default one, else the first. */
export function resolveAgentName(agents: readonly AgentEntry[] | undefined, stored: string): string | undefined {
  if (!agents) return stored;
  const isOffered = (wanted: string) => agents.some(({ name }) => name === wanted);
  return [stored, DEFAULT_AGENT].find(isOffered) ?? agents[0]?.name;
}
