import type { AgentSessionState } from './AgentSessionState';

/** An answer that is being written. */
export interface Growth {
  messageId: string;
}

const growths = new WeakMap<AgentSessionState, Growth>();

/** Two states of the same growth differ in nothing but the text of its message. */
export const growthOf = (state: AgentSessionState): Growth | undefined => growths.get(state);

/** What is read of a state's messages, except for their texts, can be kept by this: it stays the same while one is written. */
export const outlineOf = (state: AgentSessionState): object => growths.get(state) ?? state.messagesById;

/** Notes that a state differs from the one before it only in the text of this message. */
export function noteGrowth(before: AgentSessionState, state: AgentSessionState, messageId: string): void {
  const known = growths.get(before);
  growths.set(state, known?.messageId === messageId ? known : { messageId });
}
