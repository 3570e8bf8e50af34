import type { AgentPart } from '@vorn/agent-client';

/** What the model reads of a call that did nothing. */
export const NEVER_BEGUN = 'The turn ended before this call.';

/** Whether the tools of a message had begun to work. */
export const hasWorked = (parts: readonly AgentPart[]): boolean =>
  parts.some((part) => part.type === 'tool' && !(part.state.status === 'error' && part.state.error === NEVER_BEGUN));
