import type { Question } from '@vorn/agent-client';
import type { QuestionRequest } from '../state/requests';

/** What the agent is told to carry out its plan. */
export const IMPLEMENT_PROMPT = 'Implement the plan above.';

const IMPLEMENT = 'Continue here';
const REFINE = 'Keep refining';

/** Whether the agent asks if its plan is to be carried out. The plan's card answers that, so it is no request card. */
function isPlanFollowupQuestion({ questionKey, question, header, options }: Question): boolean {
  if (questionKey === 'plan.followup.question') return true;
  const labels = options.map(({ label }) => label.trim());
  const offersBoth = labels.includes(IMPLEMENT) && labels.includes(REFINE);
  return question === 'Ready to implement?' && header === 'Implement' && offersBoth;
}

export const isPlanFollowupRequest = ({ questions }: Pick<QuestionRequest, 'questions'>): boolean =>
  questions.some(isPlanFollowupQuestion);

export const planContinueAnswers = (): string[][] => [[IMPLEMENT]];

export const isPlanningAgent = (name: string | undefined): boolean =>
  ['plan', 'architect'].includes(name?.toLowerCase() ?? '');
