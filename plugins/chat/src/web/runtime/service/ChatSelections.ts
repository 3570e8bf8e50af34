import type { EffortOption } from '../../selection/efforts';
import type { ChatModelRef } from '../../selection/modelCatalog';

type Entries<Value> = Readonly<Record<string, Value>>;

export class SelectionStore<Value> {
  #entries: Entries<Value> = {};
  readonly #listeners = new Set<() => void>();

  readonly snapshot = (): Entries<Value> => this.#entries;

  readonly subscribe = (listener: () => void): (() => void) => {
    this.#listeners.add(listener);
    return () => void this.#listeners.delete(listener);
  };

  set(key: string, value: Value): void {
    if (this.#entries[key] === value) return;
    this.#entries = { ...this.#entries, [key]: value };
    for (const listener of this.#listeners) listener();
  }
}

export interface AgentChoice {
  agent: string;
  /** Chosen here, and not yet confirmed by the agent server. */
  dirty: boolean;
}

export interface ModelChoice {
  model?: ChatModelRef;
  name?: string;
  effort?: string;
  /** What the model offers. */
  efforts?: readonly EffortOption[];
  /** The effort last used with each model, by its key. */
  effortByModel: Readonly<Record<string, string>>;
  dirty: boolean;
}

/** What is chosen in a window's chats, for as long as the window is open. */
export class ChatSelections {
  /** By chat. */
  readonly agents = new SelectionStore<AgentChoice>();
  /** By `modelChoiceKey`. */
  readonly models = new SelectionStore<ModelChoice>();
  /** The chats of which the agent server has told what they use. */
  readonly loaded = new SelectionStore<true>();
}

/** Each agent of a chat has a model of its own. */
export const modelChoiceKey = (chatId: string, agent: string): string => `${chatId}:${agent}`;
