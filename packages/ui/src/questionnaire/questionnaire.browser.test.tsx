/*
 * Runs the questionnaire in a real browser and checks what a person would notice: focus, checked
 * marks, progress and the data that the form sends. Most tests draw a form with `ask`, act on it
 * with clicks or keys and then compare `sent`, which `submit` fills with one string per
 * submission. Tests about reset, order, disabling and hiding draw their own trees, because they
 * need default answers, an owner's state or a second render.
 */
import { Activity, type FormEvent, useState } from 'react';
import { beforeEach, expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import {
  Questionnaire,
  type QuestionnaireRootProps,
  StyledQuestionnaire,
  StyledQuestionnaireChoice,
  StyledQuestionnaireChoices,
  StyledQuestionnaireError,
  StyledQuestionnaireInput,
  StyledQuestionnaireItem,
  StyledQuestionnaireNext,
  StyledQuestionnairePrevious,
  StyledQuestionnaireProgress,
  StyledQuestionnaireSubmit,
  StyledQuestionnaireTitle,
} from '../index';
import '../styles.css';

/**
 * One question for `ask`. A question is required and takes a single answer unless it says
 * otherwise, and `hasText` adds a text field after its choices.
 */
interface Question {
  name: string;
  choices: string[];
  required?: boolean;
  multiple?: boolean;
  hasText?: boolean;
}

/**
 * Emptied before each test, so a test sees only its own submissions, in the order they came.
 */
let sent: string[];
beforeEach(() => {
  sent = [];
});

/**
 * Writes down the form's data as the browser collects it, in document order. Two checked boxes of
 * one question give `size=small&size=large`. `preventDefault` keeps the browser from leaving the
 * test page.
 */
const submit = (event: FormEvent<HTMLFormElement>) => {
  event.preventDefault();
  sent.push([...new FormData(event.currentTarget)].map(([name, value]) => `${name}=${value as string}`).join('&'));
};

/**
 * `onSubmit` comes after the spread, so `props` can change settings such as `shortcuts` but cannot
 * turn off the recording in `sent`.
 */
const ask = (questions: Question[], props: Partial<QuestionnaireRootProps> = {}) =>
  render(
    <StyledQuestionnaire {...props} onSubmit={submit}>
      <StyledQuestionnaireProgress />
      {questions.map(({ name, choices, required = true, multiple = false, hasText = false }) => (
        <StyledQuestionnaireItem key={name} name={name} required={required} multiple={multiple}>
          <StyledQuestionnaireTitle>{name}</StyledQuestionnaireTitle>
          <StyledQuestionnaireChoices>
            {choices.map((choice) => (
              <StyledQuestionnaireChoice key={choice} value={choice}>
                {choice}
              </StyledQuestionnaireChoice>
            ))}
            {hasText && <StyledQuestionnaireInput aria-label="Other" />}
          </StyledQuestionnaireChoices>
          <StyledQuestionnaireError />
        </StyledQuestionnaireItem>
      ))}
      <StyledQuestionnairePrevious />
      <Questionnaire.Skip />
      <StyledQuestionnaireNext />
      <StyledQuestionnaireSubmit />
    </StyledQuestionnaire>,
  );

const button = (name: string) => page.getByRole('button', { name });
const press = (keys: string) => userEvent.keyboard(keys);
/**
 * Its text field makes a typed answer compete with the choices. `size` has choices only.
 */
const color = { name: 'color', choices: ['red', 'blue'], hasText: true };
const size = { name: 'size', choices: ['small', 'large'] };

// Typing unchecks `red`, and choosing `blue` afterwards takes the typed answer out of the data.
// The form is sent twice to see both directions.
test('a typed answer takes the place of a chosen one, and the other way round', async () => {
  await ask([color]);
  const other = page.getByRole('textbox', { name: 'Other' });
  await page.getByRole('radio', { name: 'red' }).click();
  await other.fill('green');
  await expect.element(page.getByRole('radio', { name: 'red' })).not.toBeChecked();
  await button('Submit').click();
  await page.getByRole('radio', { name: 'blue' }).click();
  await button('Submit').click();
  expect(sent).toEqual(['color=green', 'color=blue']);
  // The words stay in the field although the second submission left them out: losing its place as
  // the answer does not empty it.
  await expect.element(other).toHaveValue('green');
});

// Goes through two questions, mostly by keys, so each step depends on where the step before left
// the focus.
test('a question without an answer stays, says why and takes the focus', async () => {
  await ask([size, color]);
  await expect.element(page.getByRole('progressbar')).toHaveTextContent('Question 1 of 2');
  await button('Next').click();
  await expect.element(page.getByRole('alert')).toHaveTextContent('Choose an answer to continue.');
  await expect.element(page.getByRole('radio', { name: 'small' })).toHaveFocus();
  // The space checks `small`, which has the focus. Enter then lands on a selected control and is
  // accepted, while on an unselected one it would not move on.
  await press(' {Enter}');
  await expect.element(page.getByRole('progressbar')).toHaveTextContent('Question 2 of 2');
  // After a move the focus is on the group and not on a radio. The next arrow key depends on this,
  // because left and right are left to the browser on a radio.
  await expect.element(page.getByRole('group', { name: 'color' })).toHaveFocus();
  await press('{ArrowLeft}');
  await expect.element(page.getByRole('group', { name: 'size' })).toHaveFocus();
  // ArrowRight goes on because `size` already has its answer. ArrowDown leads from the group to
  // `red`, and Control with Enter accepts the last question, which sends the form.
  await press('{ArrowRight}{ArrowDown}{Control>}{Enter}{/Control}');
  expect(sent).toEqual(['size=small&color=red']);
});

// An input method uses Enter to confirm the characters it offers, so that press must not count as
// an answer.
test('Enter while an input method composes sends nothing', async () => {
  await ask([color]);
  const other = page.getByRole('textbox', { name: 'Other' });
  await other.fill('みどり');
  // The event is made by hand because `isComposing` has to be set on it. It must bubble to reach
  // the questionnaire's handler, and `dispatchEvent` returns after the handlers have run, so
  // `sent` can be compared at once.
  const enter = (isComposing: boolean) =>
    other
      .element()
      .dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', isComposing, bubbles: true, cancelable: true }));
  enter(true);
  expect(sent).toEqual([]);
  enter(false);
  expect(sent).toEqual(['color=みどり']);
});

// `size` is required and therefore shows no Skip, while `color` can be skipped. `red` is chosen
// before the skip to show that skipping drops an answer already given.
test('a question that is skipped sends nothing, and skipping the last one sends the rest', async () => {
  await ask([
    { ...size, multiple: true },
    { ...color, required: false },
  ]);
  await expect.element(button('Skip')).not.toBeInTheDocument();
  await page.getByRole('checkbox', { name: 'large' }).click();
  await page.getByRole('checkbox', { name: 'small' }).click();
  await button('Next').click();
  await page.getByRole('radio', { name: 'red' }).click();
  await button('Skip').click();
  // `large` was clicked first, yet `small` comes first, since the data follows the document and
  // not the clicks. Skip sends the form without a press on Submit, so the check is repeated until
  // the data is there.
  await expect.poll(() => sent).toEqual(['size=small&size=large']);
});

// Skipping leaves the text in its field but takes away its effect. Emptying the field then turns
// the status from `skipped` to `unanswered`, so the skip does not outlast the edit.
test('a text that no longer counts can be emptied, and the question is then open again', async () => {
  await ask([{ ...color, required: false }, size]);
  const other = page.getByRole('textbox', { name: 'Other' });
  // Takes the first item in the document, which is `color`.
  const item = document.querySelector<HTMLElement>('[data-slot=questionnaire-item]')!;
  await other.fill('green');
  await button('Skip').click();
  await button('Previous').click();
  expect(item.dataset['status']).toBe('skipped');
  await expect.element(other).toHaveValue('green');
  await other.clear();
  // Waits for the attribute first, because the status below is read once and not tried again.
  await expect.element(other).toHaveAttribute('data-empty');
  expect(item.dataset['status']).toBe('unanswered');
});

// The letters follow the order of the choices: `a` is `red` and `b` is `blue`.
test('letters choose answers, but not while text is typed', async () => {
  await ask([color], { shortcuts: 'letters' });
  // The key has to start inside the questionnaire but outside its text field, and the group itself
  // fits both.
  (page.getByRole('group', { name: 'color' }).element() as HTMLElement).focus();
  await press('b');
  await expect.element(page.getByRole('radio', { name: 'blue' })).toBeChecked();
  await page.getByRole('textbox', { name: 'Other' }).click();
  // In the text field the same letter that would choose `red` must be written as text and leave
  // the choice alone.
  await press('a');
  await expect.element(page.getByRole('textbox', { name: 'Other' })).toHaveValue('a');
  await expect.element(page.getByRole('radio', { name: 'red' })).not.toBeChecked();
});

// Uses the unstyled parts, with `a` as the default answer of both questions.
test('a reset brings back the first question and its default answer', async () => {
  await render(
    <Questionnaire.Root>
      {['one', 'two'].map((name) => (
        <Questionnaire.Item key={name} name={name} aria-label={name}>
          <Questionnaire.Choice value="a" defaultChecked>
            <Questionnaire.ChoiceInput aria-label={`${name} a`} />
          </Questionnaire.Choice>
          <Questionnaire.Choice value="b">
            <Questionnaire.ChoiceInput aria-label={`${name} b`} />
          </Questionnaire.Choice>
          <Questionnaire.Input aria-label={`${name} text`} />
        </Questionnaire.Item>
      ))}
      <Questionnaire.Next />
      <button type="reset">Reset</button>
    </Questionnaire.Root>,
  );
  // The text replaces the default `a`, and `b` then replaces the text. The reset has to undo the
  // choice, the text and the move to the second question.
  await page.getByLabelText('one text').fill('c');
  await page.getByLabelText('one b').click();
  await button('Next').click();
  await expect.element(page.getByLabelText('two a')).toBeChecked();
  await button('Reset').click();
  await expect.element(page.getByLabelText('one a')).toBeChecked();
  await expect.element(page.getByLabelText('one b')).not.toBeChecked();
  await expect.element(page.getByLabelText('one text')).toHaveAttribute('data-empty');
});

/**
 * Keeps the checked state outside the questionnaire. A reset of the form does not call `setOn`, so
 * `isOn` stays true and the box has to keep following it.
 */
function Held() {
  const [isOn, setOn] = useState(false);
  return (
    <Questionnaire.Root>
      <Questionnaire.Item name="held" multiple>
        <Questionnaire.Choice value="a" checked={isOn} onChange={(event) => setOn(event.target.checked)}>
          <Questionnaire.ChoiceInput aria-label="Held by its owner" />
        </Questionnaire.Choice>
      </Questionnaire.Item>
      <button type="reset">Reset</button>
    </Questionnaire.Root>
  );
}

test('a reset leaves an answer that its owner holds', async () => {
  await render(<Held />);
  const choice = page.getByRole('checkbox', { name: 'Held by its owner' });
  await choice.click();
  await button('Reset').click();
  // The platform's own part of the reset comes last.
  await new Promise((done) => setTimeout(done));
  await expect.element(choice).toBeChecked();
  // The status has to agree with the box: a reset that cleared only the questionnaire's own record
  // would leave a checked box in an unanswered question.
  expect(document.querySelector<HTMLElement>('fieldset')!.dataset['status']).toBe('answered');
});

// The keys are the names, so React moves the existing items instead of making new ones. `one`
// stays the current question and its number changes from 1 to 2.
test('questions that change places change their order', async () => {
  const questionnaire = (names: string[]) => (
    <Questionnaire.Root>
      <Questionnaire.Progress />
      {names.map((name) => (
        <Questionnaire.Item key={name} name={name} />
      ))}
    </Questionnaire.Root>
  );
  const view = await render(questionnaire(['one', 'two']));
  await expect.element(page.getByRole('progressbar')).toHaveTextContent('Question 1 of 2');
  await view.rerender(questionnaire(['two', 'one']));
  await expect.element(page.getByRole('progressbar')).toHaveTextContent('Question 2 of 2');
});

// Browsers leave disabled fields out of the form's data. The field is turned off and on again in
// the same tree, so its words remain and must count once more for a required question.
test('an answer that was disabled for a while still counts', async () => {
  const form = (disabled: boolean) => (
    <StyledQuestionnaire onSubmit={submit}>
      <StyledQuestionnaireItem name="q" required>
        <StyledQuestionnaireInput aria-label="Other" disabled={disabled} />
      </StyledQuestionnaireItem>
      <StyledQuestionnaireSubmit>Submit</StyledQuestionnaireSubmit>
    </StyledQuestionnaire>
  );
  const { rerender } = await render(form(false));
  await page.getByRole('textbox', { name: 'Other' }).fill('words');
  await rerender(form(true));
  await rerender(form(false));
  await page.getByRole('button', { name: 'Submit' }).click();
  expect(sent).toEqual(['q=words']);
});

// A hidden `Activity` keeps state and elements but cleans up the effects, and runs them again when
// it is shown. Answers must survive that round.
test('answers that were hidden for a while still count', async () => {
  const form = (mode: 'visible' | 'hidden') => (
    <Activity mode={mode}>
      <StyledQuestionnaire onSubmit={submit}>
        <StyledQuestionnaireItem name="q" required multiple>
          {['red', 'blue'].map((choice) => (
            <StyledQuestionnaireChoice key={choice} value={choice} defaultChecked={choice === 'red'}>
              {choice}
            </StyledQuestionnaireChoice>
          ))}
          <StyledQuestionnaireInput aria-label="Other" />
        </StyledQuestionnaireItem>
        <StyledQuestionnaireSubmit>Submit</StyledQuestionnaireSubmit>
      </StyledQuestionnaire>
    </Activity>
  );
  const { rerender } = await render(form('visible'));
  // Turns the default off. If the defaults came back with the second showing, `q=red` would appear
  // in the data.
  await page.getByRole('checkbox', { name: 'red' }).click();
  await page.getByRole('checkbox', { name: 'blue' }).click();
  await page.getByRole('textbox', { name: 'Other' }).fill('words');
  await rerender(form('hidden'));
  await rerender(form('visible'));
  await page.getByRole('button', { name: 'Submit' }).click();
  expect(sent).toEqual(['q=blue&q=words']);
});
