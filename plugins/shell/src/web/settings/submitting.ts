import type { SubmitEvent } from 'react';

/**
 * Handles a form's submission in the page, and leads the keyboard to what is wrong. The event goes no further: a dialog
 * over a form is a part of that form in React.
 */
export const submitting = (submit: () => void) => (event: SubmitEvent<HTMLFormElement>) => {
  event.preventDefault();
  event.stopPropagation();
  const form = event.currentTarget;
  submit();
  requestAnimationFrame(() => {
    form.querySelector<HTMLElement>('[aria-invalid=true]')?.focus();
    // In a low window the words about it may stand further down, in a part that is just unfolding.
    const showWords = () => form.querySelector('[data-slot=field-error]')?.scrollIntoView({ block: 'nearest' });
    showWords();
    requestAnimationFrame(() => {
      const movements = form.getAnimations({ subtree: true }).map(({ finished }) => finished);
      void Promise.allSettled(movements).then(showWords);
    });
  });
};
