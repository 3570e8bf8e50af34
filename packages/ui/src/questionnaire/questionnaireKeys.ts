/*
 * Turns key presses inside a questionnaire into moves, choices and submissions.
 * `handleQuestionnaireKey` drops events that are already handled or belong to an input method, and
 * `handleKey` decides by key and target. Its answer matters as much as its action: true stops the
 * browser's own response, false leaves the key to it.
 */
import type { KeyboardEvent } from 'react';
import { isRadio } from './QuestionnaireItemState';
import type { QuestionnaireState } from './QuestionnaireState';

const BUTTON_TYPES = ['button', 'checkbox', 'radio', 'reset', 'submit'];

const isTextEntry = (element: Element) =>
  element instanceof HTMLInputElement
    ? !BUTTON_TYPES.includes(element.type)
    : element instanceof HTMLTextAreaElement ||
      element instanceof HTMLSelectElement ||
      (element instanceof HTMLElement && element.isContentEditable);

/**
 * Some browsers report a key that an input method is handling only through the code 229.
 */
const isComposing = ({ nativeEvent }: KeyboardEvent) => nativeEvent.isComposing || nativeEvent.keyCode === 229;

/** Whether the key writes in the text, or leads from one of its lines to another. */
function isForLines({ key, shiftKey }: KeyboardEvent, target: Element): boolean {
  if (!(target instanceof HTMLTextAreaElement)) return false;
  const { value, selectionStart, selectionEnd } = target;
  if (key === 'Enter') return shiftKey;
  // With the caret after `c` in `ab\ncd`, ArrowUp stays in the text because a line break comes
  // before it, while ArrowDown may leave the field.
  return (
    (key === 'ArrowUp' && value.slice(0, selectionStart).includes('\n')) ||
    (key === 'ArrowDown' && value.slice(selectionEnd).includes('\n'))
  );
}

/** Answers whether the key is taken. */
function handleKey(event: KeyboardEvent, target: Element, questionnaire: QuestionnaireState): boolean {
  const { key, repeat, ctrlKey, metaKey, altKey, shiftKey } = event;
  const { activeItem } = questionnaire;
  if (!activeItem) return false;
  if (ctrlKey || metaKey || altKey) {
    // A held key is still taken but accepts only once, so it cannot run through several questions.
    if (key !== 'Enter' || altKey || shiftKey) return false;
    if (!repeat) questionnaire.accept();
    return true;
  }
  if (isForLines(event, target)) return false;
  switch (key) {
    case 'ArrowUp':
      return activeItem.moveFocus(target, -1);
    case 'ArrowDown':
      return activeItem.moveFocus(target, 1);
    case 'ArrowLeft':
    case 'ArrowRight':
      if (isTextEntry(target) || isRadio(target)) return false;
      if (repeat) return true;
      if (key === 'ArrowLeft') questionnaire.goBack();
      else if (activeItem.status !== 'unanswered') questionnaire.goOn();
      return true;
    case 'Enter': {
      // Enter on an unselected control is taken without effect. On anything else, such as a
      // button, it is left to the browser.
      const control = activeItem.controls.find(({ element }) => element === target);
      if (control && !repeat && activeItem.isSelected(control.id)) questionnaire.accept();
      return control !== undefined;
    }
    default: {
      const choice = isTextEntry(target) ? undefined : questionnaire.chooseByKey(key);
      if (choice && !repeat) {
        choice.focus();
        choice.click();
      }
      return choice !== undefined;
    }
  }
}

export function handleQuestionnaireKey(event: KeyboardEvent, questionnaire: QuestionnaireState): void {
  if (event.defaultPrevented || isComposing(event) || !(event.target instanceof Element)) return;
  if (handleKey(event, event.target, questionnaire)) event.preventDefault();
}
