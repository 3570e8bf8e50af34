/*
 * Shows a questionnaire with one required single choice and one multiple choice, and prints what
 * was submitted below it. The questionnaire parts handle moving between questions, while this
 * component deals with the submit event alone. On submit the answers are read from the form
 * itself, joined into one line and kept in state, which makes the status paragraph appear.
 */
import { useState } from 'react';
import { buttonStyles } from '../../button/Button';
import { Questionnaire } from '../../questionnaire/Questionnaire';
import {
  StyledQuestionnaire,
  StyledQuestionnaireChoice,
  StyledQuestionnaireChoiceDescription,
  StyledQuestionnaireChoices,
  StyledQuestionnaireError,
  StyledQuestionnaireInput,
  StyledQuestionnaireItem,
  StyledQuestionnaireNext,
  StyledQuestionnairePrevious,
  StyledQuestionnaireProgress,
  StyledQuestionnaireSubmit,
  StyledQuestionnaireTitle,
} from '../../questionnaire/StyledQuestionnaire';
import { Section } from '../Sheet';

export function Questions() {
  // Undefined means that nothing was submitted yet, so no paragraph is shown. An empty string
  // means a submit without any field and reads "No answers", which is why the check below compares
  // with undefined instead of testing for truth.
  const [answers, setAnswers] = useState<string>();
  return (
    <Section title="Questions">
      <StyledQuestionnaire
        shortcuts="letters"
        onSubmit={(event) => {
          // Without this the browser would send the form and load the page anew, losing the state.
          event.preventDefault();
          // Spreading keeps one pair per field, also when a name occurs twice; turning the data
          // into an object would drop all but the last.
          const fields = [...new FormData(event.currentTarget)];
          // Choosing "own" and both tests gives "queue: own, tests: unit, tests: window". The cast
          // holds because the form has no file input, the one source of values that are not
          // strings.
          setAnswers(fields.map(([name, value]) => `${name}: ${value as string}`).join(', '));
        }}
      >
        <StyledQuestionnaireProgress />
        <StyledQuestionnaireItem name="queue" required>
          <StyledQuestionnaireTitle>Which queue should the webhooks use?</StyledQuestionnaireTitle>
          <StyledQuestionnaireChoices>
            <StyledQuestionnaireChoice value="existing">
              The existing one
              <StyledQuestionnaireChoiceDescription>Shares its limits with mail.</StyledQuestionnaireChoiceDescription>
            </StyledQuestionnaireChoice>
            <StyledQuestionnaireChoice value="own">One of their own</StyledQuestionnaireChoice>
            <StyledQuestionnaireChoice value="none" disabled>
              None
            </StyledQuestionnaireChoice>
            <StyledQuestionnaireInput aria-label="Other" placeholder="Something else" />
          </StyledQuestionnaireChoices>
          <StyledQuestionnaireError />
        </StyledQuestionnaireItem>
        <StyledQuestionnaireItem name="tests" multiple>
          <StyledQuestionnaireTitle>Which tests should run first?</StyledQuestionnaireTitle>
          <StyledQuestionnaireChoices>
            <StyledQuestionnaireChoice value="unit" defaultChecked>
              Unit tests
            </StyledQuestionnaireChoice>
            <StyledQuestionnaireChoice value="window">Tests of the window</StyledQuestionnaireChoice>
          </StyledQuestionnaireChoices>
          <StyledQuestionnaireError />
        </StyledQuestionnaireItem>
        <div className="grid grid-cols-[1fr_auto_auto] gap-2">
          <StyledQuestionnairePrevious />
          <Questionnaire.Skip
            className={buttonStyles({ variant: 'ghost', className: 'col-start-2 [&[hidden]]:hidden' })}
          />
          <StyledQuestionnaireNext />
          <StyledQuestionnaireSubmit />
        </div>
      </StyledQuestionnaire>
      {answers !== undefined && <p role="status">{answers || 'No answers'}</p>}
    </Section>
  );
}
