/*
 * Puts one fixed question and compares the first answer with the labels shown, so both must stay
 * the same constants.
 */
import type { Question } from '@vorn/agent-client';
import type { Questions } from '../permissions/Questions';
import type { SessionRecord } from '../sessions/Sessions';
import type { Prompt } from './Turns';

const IMPLEMENT = 'Continue here';
const REFINE = 'Keep refining';

const QUESTION: Question = {
  questionKey: 'plan.followup.question',
  question: 'Ready to implement?',
  header: 'Implement',
  options: [
    { label: IMPLEMENT, description: 'Carry out the plan in this chat' },
    { label: REFINE, description: 'Go on planning' },
  ],
};

/** What comes after a finished plan: a prompt for the agent that carries it out, one for the planner, or nothing. */
export async function askToImplement(
  { id: sessionID, directory }: SessionRecord,
  questions: Questions,
  signal: AbortSignal,
): Promise<Prompt | undefined> {
  const answers = await questions.ask({ sessionID, questions: [QUESTION] }, directory, signal);
  const [answer] = answers?.[0] ?? [];
  // No answers at all, an empty first answer and the wish to go on planning all end here without a
  // prompt.
  if (answer === undefined || answer === REFINE) return undefined;
  // Words that match neither label become the prompt as they stand, with no agent named.
  if (answer !== IMPLEMENT) return { parts: [{ type: 'text', text: answer }] };
  return { agent: 'code', parts: [{ type: 'text', text: 'Implement the plan above.', synthetic: true }] };
}
