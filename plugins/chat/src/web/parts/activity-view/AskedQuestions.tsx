import type { Part } from '../activity/messageParts';
import { askedQuestionsOf } from '../activity/toolArguments';

/** What the person was asked and has answered. The row above has room for a few words only. */
export const AskedQuestions = ({ calls }: { calls: readonly (Part | undefined)[] }) => (
  <dl className="py-1 text-[calc(var(--text-sm)-1px)] whitespace-pre-wrap wrap-anywhere">
    {calls.flatMap(askedQuestionsOf).map(({ question, answer }, index) => (
      <div key={index} className="not-first:mt-2">
        <dt className="text-muted-foreground">{question}</dt>
        <dd>{answer || 'Not answered'}</dd>
      </div>
    ))}
  </dl>
);
