import { useAui } from '@assistant-ui/react';
import { useValue } from '@vorn/kernel/react';
import { useSendPrompt } from '../../common/useSendPrompt';
import type { QuestionRequest } from '../../runtime/state/requests';
import {
  usePendingQuestions,
  useSessionExtras,
  useSessionExtrasValue,
  useSessionRecord,
  useSessionState,
} from '../../runtime/thread/sessionExtras';
import { useOptionalChatAgentSelection } from '../../selection/agentSelection';
import { DEFAULT_AGENT } from '../../selection/agents';
import { answerPlan, approvals } from './approvalStore';
import type { PlanProjection } from '../../runtime/plans/derivePlanProjection';
import { IMPLEMENT_PROMPT, isPlanFollowupRequest, planContinueAnswers } from '../../runtime/plans/planFollowup';
import { isNewestProjection, type PlanProjectionIndex, planProjectionsOf } from '../../runtime/plans/planProjections';

export const usePlanProjections = (): PlanProjectionIndex => useSessionState(planProjectionsOf);

/** The agent's question whether its plan is to be carried out, while it waits for an answer. */
export const usePlanFollowup = (): QuestionRequest | undefined => usePendingQuestions().find(isPlanFollowupRequest);

const questionKey = ({ id }: QuestionRequest) => `question:${id}`;

/** What the person decides about a plan. */
export function usePlanApproval(plan: PlanProjection) {
  const sendPrompt = useSendPrompt();
  const session = useSessionRecord();
  const extras = useSessionExtras();
  // Nobody writes to a subagent: its plan can be approved as long as it asks, and the agent of its chat stays.
  const isSubagent = session?.parentID !== undefined;
  const selection = useOptionalChatAgentSelection();
  const agents = isSubagent ? undefined : selection;
  const pending = usePlanFollowup();
  const isNewest = isNewestProjection(usePlanProjections(), plan.anchorCallId);
  const followup = isNewest ? pending : undefined;
  // The question goes once it is answered; the plan stays.
  const keys = [`plan:${session?.id}:${plan.anchorCallId}`, ...(followup ? [questionKey(followup)] : [])];
  const byKey = useValue(approvals);
  const known = keys.flatMap((key) => byKey[key] ?? []);
  const isApproved = plan.isApproved === true || known.some((approval) => approval.isApproved);
  const isSubmitting = known.some((approval) => approval.isSubmitting);
  const canApprove = !isSubagent || followup !== undefined;

  const approve = async () => {
    if (!followup || !extras) return sendPrompt(IMPLEMENT_PROMPT, { agent: DEFAULT_AGENT });
    agents?.setAgent(DEFAULT_AGENT);
    try {
      await extras.replyToQuestion(followup.id, planContinueAnswers());
    } catch (error) {
      // The plan still waits, and what is written goes to the agent that made it.
      agents?.setAgent(agents.agent);
      throw error;
    }
  };
  return {
    /** Only the newest plan can be carried out, and only when it is finished. */
    isOffered: isNewest && plan.status === 'ready' && (canApprove || isSubmitting || isApproved),
    isApproved,
    isSubmitting,
    error: known.find(({ error }) => error !== undefined)?.error,
    approve: () => void answerPlan(keys, approve, { isApproval: true, failure: 'Could not approve the plan.' }),
  };
}

/** While a plan waits, the composer's words go back to the agent that made it. */
export function usePlanRefinement() {
  const aui = useAui();
  const rejectQuestion = useSessionExtrasValue((extras) => extras.rejectQuestion);
  const followup = usePlanFollowup();
  const key = followup ? questionKey(followup) : '';
  const isPending = useValue(approvals, (byKey) => byKey[key]?.isSubmitting === true);

  const refine = () => {
    const composer = aui.composer();
    const { text, isEmpty, queue } = composer.getState();
    if (!followup || !rejectQuestion || isEmpty) return;
    // The prompts that wait would go out as soon as the plan is turned down, and before the words about it.
    if (queue.length > 0) return composer.send({ steer: true });
    const send = async () => {
      await rejectQuestion(followup.id);
      const now = composer.getState();
      // Sent or taken back in the meantime.
      if (now.isEmpty || !now.text.startsWith(text)) return;
      composer.setText(text);
      composer.send();
      // What was typed since is the beginning of the next prompt.
      if (now.text !== text) composer.setText(now.text.slice(text.length));
    };
    void answerPlan([key], send, { isApproval: false, failure: 'Could not refine the plan.' });
  };
  return { canRefine: followup !== undefined, isPending, refine };
}
