/*
 * Builds the input and the textarea on one shared class string for frame, focus, invalid and
 * disabled looks, leaving height and browser extras to each.
 */
import { focusRing, invalidRing } from '../styling/sharedClasses';
import { styledPart } from '../styling/styledPart';

/**
 * A border, fill or ring added here also needs its counterpart in `bareControlClass` of the input
 * group.
 */
const fieldClass = [
  'w-full min-w-0 rounded-md border border-input bg-input-fill px-2.5 text-sm text-foreground transition-[border-color,box-shadow]',
  'disabled:cursor-not-allowed disabled:bg-muted disabled:opacity-50 dark:disabled:bg-input-fill',
  focusRing,
  invalidRing,
].join(' ');

export const Input = styledPart(
  'input',
  'input',
  [
    fieldClass,
    'h-control [&::-webkit-inner-spin-button]:appearance-none [&::-webkit-search-cancel-button]:appearance-none',
  ].join(' '),
);

/** Grows with its text. */
export const Textarea = styledPart('textarea', 'textarea', `${fieldClass} field-sizing-content min-h-16 py-1.75`);
