/*
 * Gathers what an action of a composer needs to know. A provider hands down the place through a
 * React context, and useComposerContext joins it with the thread's running state and the selected
 * agent, model and effort.
 */
import { useAuiState } from '@assistant-ui/react';
import type { ComposerContext } from '@vorn/plugin-chat/contracts';
import { createContext, useContext, useMemo } from 'react';
import { useOptionalChatAgentSelection } from '../selection/agentSelection';
import { useOptionalChatModelSelection } from '../selection/modelSelection';

/** Where a composer stands. */
export type ComposerPlace = Omit<ComposerContext, 'selection' | 'running'>;

const PlaceContext = createContext<ComposerPlace | undefined>(undefined);

export const ComposerPlaceProvider = PlaceContext.Provider;

export const useOptionalComposerPlace = (): ComposerPlace | undefined => useContext(PlaceContext);

/**
 * For code that cannot work outside of a composer; the optional variant gives undefined there.
 */
export function useComposerPlace(): ComposerPlace {
  const place = useOptionalComposerPlace();
  if (!place) throw new Error("A composer action needs the composer's context.");
  return place;
}

/** What actions and commands learn of the composer that runs them. */
export function useComposerContext(): ComposerContext {
  const place = useComposerPlace();
  const running = useAuiState(({ thread }) => thread.isRunning);
  const agent = useOptionalChatAgentSelection()?.agent;
  const { model, effort } = useOptionalChatModelSelection() ?? {};
  // The object stays the same until one of these values changes, so a provider should not be given
  // a new place in each render. What is not selected is left out, not set to undefined.
  return useMemo(
    () => ({
      ...place,
      selection: {
        ...(agent && { agent }),
        ...(model && { model }),
        ...(effort !== undefined && { variant: effort }),
      },
      running,
    }),
    [place, running, agent, model, effort],
  );
}
