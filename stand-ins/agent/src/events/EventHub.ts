import type { AgentEventProperties, AgentEventType, GlobalAgentEvent } from '@vorn/agent-client';

type EventListener = (event: GlobalAgentEvent) => void;

/** Tells everyone who listens what happened in which folder, in the order in which it happened. */
export class EventHub {
  readonly #listeners = new Set<EventListener>();

  publish<Type extends AgentEventType>(directory: string, type: Type, properties: AgentEventProperties[Type]): void {
    const event = { directory, payload: { type, properties } } as GlobalAgentEvent;
    for (const listener of this.#listeners) listener(event);
  }

  subscribe(listener: EventListener): () => void {
    this.#listeners.add(listener);
    return () => void this.#listeners.delete(listener);
  }
}
