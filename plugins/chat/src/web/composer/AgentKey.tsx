/*
 * Lets Shift+Tab, pressed anywhere inside the wrapped input, move the chat on to the agent that
 * `cycleAgent` gives, and puts that agent's display name into a polite live region.
 */
import { type KeyboardEvent, type ReactNode, useState } from 'react';
import { useChatAgentSelection } from '../selection/agentSelection';
import { chatAgentModes, cycleAgent } from '../selection/agents';

const hasModifier = ({ altKey, ctrlKey, metaKey }: KeyboardEvent) => altKey || ctrlKey || metaKey;

/** Around a message input: Shift+Tab goes through the agents, and a screen reader says to which it came. */
export function AgentKey({ children }: { children: ReactNode }) {
  const { agent, setAgent, catalog = chatAgentModes, isCatalogError } = useChatAgentSelection();
  const [chosen, setChosen] = useState('');
  const onKeyDown = (event: KeyboardEvent) => {
    if (event.key !== 'Tab' || !event.shiftKey || hasModifier(event)) return;
    if (isCatalogError || event.nativeEvent.isComposing) return;
    event.preventDefault();
    const next = cycleAgent(catalog, agent);
    // When the cycle ends where it began, the key has still been taken from the browser, but no
    // agent is set and nothing is announced.
    if (next === agent) return;
    setAgent(next);
    setChosen(catalog.find(({ name }) => name === next)?.displayName ?? next);
  };
  return (
    <>
      <div onKeyDown={onKeyDown}>{children}</div>
      <span aria-live="polite" className="sr-only">
        {chosen}
      </span>
    </>
  );
}
