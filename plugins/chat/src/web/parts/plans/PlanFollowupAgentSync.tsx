/*
 * Watches for the moment a plan's question goes away and then moves the composer's agent selection
 * to the agent the session has changed to. It draws nothing.
 */
import { useEffect, useRef } from 'react';
import { useSessionRecord } from '../../runtime/thread/sessionExtras';
import { useOptionalChatAgentSelection } from '../../selection/agentSelection';
import { isPlanningAgent } from '../../runtime/plans/planFollowup';
import { usePlanFollowup } from './usePlanApproval';

/** Once a plan's question is answered, wherever that was, the composer follows the agent that goes on. */
export function PlanFollowupAgentSync() {
  const selection = useOptionalChatAgentSelection();
  const isPending = usePlanFollowup() !== undefined;
  const agent = useSessionRecord()?.agent ?? '';
  const seen = useRef<string>(undefined);
  // Lets the effect read the current selection without depending on it, so choosing an agent by
  // hand does not run the effect.
  const latest = useRef(selection);
  latest.current = selection;

  useEffect(() => {
    if (isPending) {
      seen.current = agent;
      return;
    }
    // The question may go before the session's agent changes; seen is kept until then.
    if (seen.current === undefined || agent === '' || agent === seen.current) return;
    seen.current = undefined;
    if (!isPlanningAgent(agent) && latest.current?.agent !== agent) latest.current?.setAgent(agent);
  }, [isPending, agent]);
  return null;
}
