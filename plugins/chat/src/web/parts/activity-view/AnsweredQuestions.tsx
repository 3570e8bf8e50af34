import type { Part } from '../activity/messageParts';
import { answeredQuestionsOf } from '../activity/toolArguments';

/** What the person was asked and has answered. The row above has room for a few words only. */
export const AnsweredQuestions = ({ calls }: { calls: readonly (Part | undefined)[] }) => (
  <dl className="py-1 text-[calc(var(--text-sm)-1px)] whitespace-pre-wrap wrap-anywhere">
    {calls.flatMap(answeredQuestionsOf).map(({ question, answer }, index) => (
      <div key={index} className="not-first:mt-2">
        <dt className="text-muted-foreground">{question}</dt>
        <dd>{answer}</dd>
      </div>
    ))}
  </dl>
);
