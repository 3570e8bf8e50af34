/*
 * Gives the unstyled questionnaire parts their look and their `data-slot` names. Parts that need
 * only classes go through `styledPart`, the buttons that move between questions through
 * `styledButton`, and a choice is put together by hand from an input, a mark, a label and a
 * shortcut. No state is kept here: the classes read what the parts put on their elements, such as
 * `data-checked`, `data-type` or `hidden`, so a renamed attribute would silently lose its style.
 */
import { Check } from 'lucide-react';
import type { ReactElement } from 'react';
import { type ButtonVariants, buttonStyles } from '../button/Button';
import { choiceMarkClass } from '../forms/choiceClasses';
import { Input } from '../forms/Input';
import { mergeClasses } from '../styling/mergeClasses';
import { styledPart } from '../styling/styledPart';
import {
  Questionnaire,
  type QuestionnaireButtonProps,
  type QuestionnaireChoiceProps,
  type QuestionnaireInputProps,
} from './Questionnaire';

export const StyledQuestionnaire = styledPart(Questionnaire.Root, 'questionnaire', 'flex w-full flex-col gap-4');

export const StyledQuestionnaireProgress = styledPart(
  Questionnaire.Progress,
  'questionnaire-progress',
  'min-h-(--text-sm--line-height) min-w-[14ch] text-[calc(var(--text-sm)-1px)] text-muted-foreground tabular-nums',
);

/**
 * `flex` would override the browser's own rule for the `hidden` attribute, so an item that is
 * hidden needs the last class to disappear.
 */
export const StyledQuestionnaireItem = styledPart(
  Questionnaire.Item,
  'questionnaire-item',
  'm-0 flex min-w-0 flex-col gap-4 border-0 p-0 outline-hidden [&[hidden]]:hidden',
);

/**
 * The title makes its own gap below only when no description follows it directly. The selector
 * finds the description by its `data-slot`, so that name has to stay the same in both places.
 */
export const StyledQuestionnaireTitle = styledPart(
  Questionnaire.Title,
  'questionnaire-title',
  'p-0 text-[calc(var(--text-sm)+1px)] leading-[22px] font-medium not-has-[+[data-slot=questionnaire-description]]:mb-3',
);

export const StyledQuestionnaireChoices = styledPart(Questionnaire.Choices, 'questionnaire-choices', 'grid gap-2');

export const StyledQuestionnaireChoiceDescription = styledPart(
  'span',
  'questionnaire-choice-description',
  'text-[calc(var(--text-sm)-1px)] text-muted-foreground',
);

/**
 * `relative` holds the input that is stretched over the choice. The focus lands on that input and
 * not on the box, which is why the ring depends on `has-focus-visible`.
 */
const choiceClass = [
  'relative flex min-h-11 items-center gap-3 rounded-lg border border-border bg-pane px-3 py-2 transition-colors',
  'hover:bg-[color-mix(in_oklch,var(--state-tint)_3%,var(--pane-surface))]',
  'data-checked:border-[color-mix(in_oklab,var(--primary)_45%,transparent)] data-checked:bg-[color-mix(in_oklch,var(--state-tint)_4%,var(--pane-surface))]',
  'has-focus-visible:border-ring has-focus-visible:ring-3 has-focus-visible:ring-ring/34',
  'data-invalid:border-destructive data-disabled:pointer-events-none data-disabled:cursor-not-allowed data-disabled:opacity-50',
].join(' ');

/** A choice whose whole surface is the control. */
export function StyledQuestionnaireChoice({ className, children, ...props }: QuestionnaireChoiceProps): ReactElement {
  // The input is transparent instead of hidden, so it still takes clicks and focus over the whole
  // box. `group/choice` lets the mark inside read the state of the choice. `className` comes after
  // the spread because the caller's classes are merged in and must not replace the others.
  return (
    <Questionnaire.Choice
      data-slot="questionnaire-choice"
      {...props}
      className={mergeClasses('group/choice', choiceClass, className)}
    >
      <Questionnaire.ChoiceInput
        data-slot="questionnaire-choice-input"
        className="absolute inset-0 z-1 m-0 size-full cursor-[inherit] opacity-0"
      />
      <ChoiceIndicator />
      <Questionnaire.ChoiceLabel data-slot="questionnaire-choice-label" className="grid min-w-0 flex-1">
        {children}
      </Questionnaire.ChoiceLabel>
      <Questionnaire.ChoiceShortcut
        data-slot="questionnaire-choice-shortcut"
        className="hidden h-5 min-w-5 place-items-center rounded-xs border border-border px-1 font-mono text-2xs text-muted-foreground data-shortcut:grid"
      />
    </Questionnaire.Choice>
  );
}

/** Shows what the invisible field before it holds. */
const ChoiceIndicator = () => (
  <span
    aria-hidden
    data-slot="questionnaire-choice-indicator"
    className={mergeClasses(
      choiceMarkClass,
      'flex-none rounded-xs group-data-[type=radio]/choice:rounded-full',
      'group-data-checked/choice:border-primary-ink group-data-checked/choice:bg-primary-ink group-data-checked/choice:text-primary-ink-foreground',
    )}
  >
    <span
      data-slot="questionnaire-choice-indicator-dot"
      className="hidden size-1.5 rounded-full bg-current group-data-[type=radio]/choice:group-data-checked/choice:block"
    />
    <Check
      data-slot="questionnaire-choice-indicator-check"
      className="hidden size-3 group-data-[type=checkbox]/choice:group-data-checked/choice:block"
    />
  </span>
);

/**
 * `render` stands before the spread, so a caller can draw another element, while the classes after
 * it are kept in either case.
 */
export const StyledQuestionnaireInput = ({ className, ...props }: QuestionnaireInputProps) => (
  <div data-slot="questionnaire-input-wrapper">
    <Questionnaire.Input
      data-slot="questionnaire-input"
      render={<Input />}
      {...props}
      className={mergeClasses('min-h-10 rounded-lg bg-pane max-sm:min-h-11', className)}
    />
  </div>
);

export const StyledQuestionnaireError = styledPart(
  Questionnaire.Error,
  'questionnaire-error',
  'mt-1 text-xs text-destructive [&[hidden]]:hidden',
);

type NavigationProps = QuestionnaireButtonProps & ButtonVariants;

/**
 * Makes one button component around a part. The variant given here holds only while the caller
 * passes none: Previous is `outline` by itself, but `variant="ghost"` wins.
 */
const styledButton = (
  Part: (props: QuestionnaireButtonProps) => ReactElement,
  slot: string,
  defaultVariant: ButtonVariants['variant'],
  classes: string,
) =>
  function StyledNavigationButton({
    variant = defaultVariant,
    size = 'default',
    className,
    ...props
  }: NavigationProps) {
    // The caller's classes come last in the merge, after the shared ones and those for the place
    // in the grid. `[&[hidden]]:hidden` keeps a hidden button away even when another class sets
    // its `display`.
    const look = buttonStyles({
      variant,
      size,
      className: mergeClasses('max-sm:min-h-11 [&[hidden]]:hidden', classes, className),
    });
    return <Part data-slot={slot} data-variant={variant} data-size={size} {...props} className={look} />;
  };

export const StyledQuestionnairePrevious = styledButton(
  Questionnaire.Previous,
  'questionnaire-previous',
  'outline',
  'col-start-1 justify-self-start',
);
/**
 * Next and Submit ask for the same third column. The column classes work only in a parent that is
 * a grid, and the root is a flex column, so the caller has to put the buttons in a grid of its
 * own.
 */
export const StyledQuestionnaireNext = styledButton(
  Questionnaire.Next,
  'questionnaire-next',
  'default',
  'col-start-3 justify-self-end',
);
export const StyledQuestionnaireSubmit = styledButton(
  Questionnaire.Submit,
  'questionnaire-submit',
  'default',
  'col-start-3 justify-self-end',
);
