import { useDomainObject } from '@vorn/kernel/react';
import { draftsObject } from '@vorn/plugin-chat/contracts';
import { useCallback, useLayoutEffect } from 'react';
import type { AgentChoice, SelectionStore } from '../runtime/service/ChatSelections';

/** Keeps the agent chosen at a place, or none any more. */
export type KeepAgent = (place: string, agent?: string) => void;

/** The agent that was chosen for a draft is kept like its words, until the agent server has heard of it. */
export function useKeepAgent(place: string, choices: SelectionStore<AgentChoice>, key: string): KeepAgent {
  const drafts = useDomainObject(draftsObject);
  // Goes before what the agent server tells: that is the agent of the last prompt.
  useLayoutEffect(() => {
    const agent = drafts?.getState().agents?.[place];
    const known = choices.snapshot()[key];
    if (agent !== undefined && !known?.dirty && known?.agent !== agent) choices.set(key, { agent, dirty: true });
  }, [drafts, place, choices, key]);

  return useCallback(
    (changed, agent) => {
      if (!drafts || (agent === undefined && !drafts.getState().agents?.[changed])) return;
      drafts.methods
        .setAgent({ place: changed, ...(agent !== undefined && { agent }) })
        .catch((error: unknown) => console.warn('[vorn.chat] Could not keep the chosen agent', error));
    },
    [drafts],
  );
}
