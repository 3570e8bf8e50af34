import type { SubmitEvent } from 'react';

/** Handles a form's submission in the page. It goes no further: a dialog over a form is a part of that form in React. */
export const submitting = (submit: () => void) => (event: SubmitEvent) => {
  event.preventDefault();
  event.stopPropagation();
  submit();
};
