import { useAuiState } from '@assistant-ui/react';
import { usePlanFollowup } from '../plans/usePlanApproval';
import { useSessionState } from '../../runtime/thread/sessionExtras';
import { useSubagentActivity } from '../subagents/SubagentActivityProvider';

/** Whether the turn of the message around the view still goes on. */
export function useIsTurnWorking(): boolean {
  // For the server the turn goes on while a plan waits for the person.
  const isPlanWaiting = usePlanFollowup() !== undefined;
  // While messages are taken back or brought back, the session is busy and none of its turns goes on.
  const isReverting = useSessionState(({ runState }) => runState.type === 'reverting');
  const { hasActiveSubagents } = useSubagentActivity();
  return useAuiState(
    ({ thread, message }) =>
      message.status?.type === 'running' ||
      (message.isLast && (hasActiveSubagents || (thread.isRunning && !isPlanWaiting && !isReverting))),
  );
}
