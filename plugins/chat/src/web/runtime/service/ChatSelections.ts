import { createValue } from '@vorn/kernel';
import type { EffortOption } from '../../selection/efforts';
import type { ChatModelRef } from '../../selection/modelCatalog';

type Entries<Value> = Readonly<Record<string, Value>>;

export class SelectionStore<Value> {
  readonly #entries = createValue<Entries<Value>>({});
  readonly snapshot = this.#entries.get;
  readonly subscribe = this.#entries.subscribe;

  set(key: string, value: Value): void {
    this.#entries.set((entries) => (entries[key] === value ? entries : { ...entries, [key]: value }));
  }
}

export interface AgentChoice {
  agent: string;
  /** Chosen here, and not yet confirmed by the agent server. */
  dirty: boolean;
  /** All windows know of the choice, until the agent server does. */
  isKept?: true;
  /** The person had chosen this one, which is gone, and has not sent anything since. */
  replaced?: string;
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
  /** All windows know of the choice, until the agent server does. */
  isKept?: boolean;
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
