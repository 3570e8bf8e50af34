import { useDomainObject } from '@vorn/kernel/react';
import { closedPaneAgentKey, draftsObject } from '@vorn/plugin-chat/contracts';
import { useCallback, useLayoutEffect } from 'react';
import type { AgentChoice, SelectionStore } from '../runtime/service/ChatSelections';

/** Keeps the agent chosen at a place, or none any more. */
export type KeepAgent = (place: string, agent?: string) => void;

/** Where an agent is chosen. */
export interface ChoosingPane {
  paneId: string;
  /** Null on the New Session page. */
  workSessionId: string | null;
}

/** The agent that was chosen for a draft is kept like its words, until the agent server has heard of it. */
export function useKeepAgent(
  { paneId, workSessionId }: ChoosingPane,
  chatId: string | undefined,
  choices: SelectionStore<AgentChoice>,
  key: string,
): KeepAgent {
  const drafts = useDomainObject(draftsObject);
  const keep = useCallback<KeepAgent>(
    (place, agent) => {
      if (!drafts || (agent === undefined && !drafts.getState().agents?.[place])) return;
      const markKept = () => {
        const known = choices.snapshot()[place];
        if (known?.dirty && known.agent === agent) choices.set(place, { ...known, isKept: true });
      };
      drafts.methods
        .setAgent({ place, ...(agent !== undefined && { agent }) })
        .then(markKept)
        .catch((error: unknown) => console.warn('[vorn.chat] Could not keep the chosen agent', error));
    },
    [drafts, choices],
  );

  // Goes before what the agent server tells: that is the agent of the last prompt.
  useLayoutEffect(() => {
    const agents = drafts?.getState().agents;
    const own = agents?.[chatId ?? paneId];
    // The words of a closed pane come here, and with them who was to get them.
    const left = closedPaneAgentKey(workSessionId ?? '');
    const agent = own ?? (chatId === undefined ? agents?.[left] : undefined);
    const known = choices.snapshot()[key];
    // Another window may have chosen since, or sent a prompt: then the agent server knows better.
    const isOpen = !known?.dirty || known.isKept;
    if (agent !== undefined && isOpen && known?.agent !== agent) {
      choices.set(key, { agent, dirty: true, ...(own !== undefined && { isKept: true }) });
    } else if (drafts && agent === undefined && known?.isKept) {
      choices.set(key, { agent: known.agent, dirty: false });
    }
    if (agent === undefined || own !== undefined) return;
    keep(paneId, agent);
    keep(left);
  }, [drafts, keep, paneId, workSessionId, chatId, choices, key]);
  return keep;
}
