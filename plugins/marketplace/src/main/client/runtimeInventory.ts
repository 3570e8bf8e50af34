/*
 * Asks the agent which agents and skills it has and sorts them by origin into included and
 * configured, and reads the state of its MCP servers in a separate call. Replies go through zod
 * schemas first, so an unexpected shape throws here instead of spreading. Skills from other
 * programs' folders enter neither list; only their names are passed on, so that buildListing can
 * drop them from what is installed.
 */
import type { AgentClient } from '@vorn/agent-client';
import { z } from 'zod';
import { type IncludedItem, McpStatus } from '../../contracts';
import { humanizeItemName } from './humanizeItemName';
import { isCompatibilitySkill, readSkillDescription } from './skillFiles';

/** What the agent has without the catalog. */
export interface RuntimeInventory {
  /** Comes with the agent. */
  included: IncludedItem[];
  /** Somebody wrote it into the configuration. */
  configured: IncludedItem[];
  /** The names of skills that belong to other programs. */
  compatibilitySkillIds: ReadonlySet<string>;
}

export const EMPTY_INVENTORY: RuntimeInventory = {
  included: [],
  configured: [],
  compatibilitySkillIds: new Set(),
};

const optionalText = z.string().nullish();
const AgentRecords = z.array(
  z.object({
    name: z.string().min(1),
    displayName: optionalText,
    description: optionalText,
    native: z.boolean().nullish(),
    hidden: z.boolean().nullish(),
    source: optionalText,
  }),
);
const SkillRecords = z.array(
  z.object({ name: z.string().min(1), location: z.string(), description: optionalText, content: optionalText }),
);
const McpStatuses = z.record(z.string(), McpStatus);

const BUILT_IN = { category: 'Built-in', installedIn: 'Vorn' };
export const CONFIGURED = { description: 'Configured in Vorn.', category: 'Custom', installedIn: 'Vorn' };

export async function listRuntimeInventory({ app }: AgentClient): Promise<RuntimeInventory> {
  // Both replies are needed. If either fails, the service falls back to EMPTY_INVENTORY and the
  // other is lost too.
  const [agentsReply, skillsReply] = await Promise.all([app.agents({}), app.skills({})]);
  const agents = AgentRecords.parse(agentsReply.data).filter(({ hidden }) => !hidden);
  const skills = SkillRecords.parse(skillsReply.data);

  // The description is spread after originOf so that the agent's own text replaces the stock one.
  // A null or empty one leaves the stock text in place.
  const agentItems = agents.map(({ name, displayName, description, native, source }) => ({
    isIncluded: native === true,
    item: {
      type: 'agent' as const,
      id: name,
      name: displayName || humanizeItemName(name),
      ...originOf(native === true, source === 'organization'),
      ...(description && { description }),
    },
  }));
  const skillItems = await Promise.all(
    skills
      .filter((skill) => !isCompatibilitySkill(skill))
      .map(async (skill) => {
        // This may read the skill's file, hence the Promise.all. A file that cannot be read gives
        // undefined, and the stock text stays.
        const description = await readSkillDescription(skill);
        const isIncluded = skill.location === 'builtin';
        const item = {
          type: 'skill' as const,
          id: skill.name,
          name: humanizeItemName(skill.name),
          ...originOf(isIncluded, false),
          ...(description !== undefined && { description }),
        };
        return { isIncluded, item };
      }),
  );
  const all = [...agentItems, ...skillItems];
  return {
    included: all.flatMap(({ isIncluded, item }) => (isIncluded ? item : [])),
    configured: all.flatMap(({ isIncluded, item }) => (isIncluded ? [] : item)),
    compatibilitySkillIds: new Set(skills.filter(isCompatibilitySkill).map(({ name }) => name)),
  };
}

function originOf(isIncluded: boolean, isFromOrganization: boolean) {
  // Being included is decided first, so a native agent with the source `organization` still counts
  // as Built-in.
  if (isIncluded) return { description: 'Included with Vorn.', ...BUILT_IN };
  return isFromOrganization ? { ...CONFIGURED, category: 'Organization', installedIn: 'Organization' } : CONFIGURED;
}

/** By the name of the server. One that is still starting has none. */
export async function readMcpStatuses({ mcp }: AgentClient): Promise<z.infer<typeof McpStatuses>> {
  const { data } = await mcp.status();
  return McpStatuses.parse(data);
}
