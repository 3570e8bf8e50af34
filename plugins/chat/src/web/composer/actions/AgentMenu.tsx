/*
 * Turns the agent selection into a menu description for the caller to draw, with one item for each
 * catalog entry and its name as the id that setAgent receives.
 */
import type { ComposerMenu } from '@vorn/plugin-chat/contracts';
import type { ReactNode } from 'react';
import { useChatAgentSelection } from '../../selection/agentSelection';
import { chatAgentModes } from '../../selection/agents';

export function AgentMenu({ children }: { children: (menu: ComposerMenu) => ReactNode }) {
  // While the catalog is undefined, chatAgentModes stands in, so there are entries to show.
  const { agent, setAgent, catalog = chatAgentModes, isCatalogPending, isCatalogError } = useChatAgentSelection();
  // An agent that the catalog does not hold leaves this undefined: the label becomes "Select
  // agent", without icon or value.
  const selected = catalog.find(({ name }) => name === agent);
  return children({
    label: selected?.displayName ?? 'Select agent',
    ...(selected && { icon: selected.icon, value: selected.name }),
    ...(selected?.color !== undefined && { color: selected.color }),
    ariaLabel: 'Select agent',
    busy: isCatalogPending,
    disabled: isCatalogError || catalog.length === 0,
    items: catalog.map(({ name, displayName, icon, color }) => ({
      id: name,
      label: displayName,
      icon,
      ...(color !== undefined && { color }),
    })),
    select: setAgent,
  });
}
