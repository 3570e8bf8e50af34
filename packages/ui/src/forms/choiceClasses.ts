import { focusRing } from '../styling/sharedClasses';

/** What check boxes, radio buttons and switches share: a hit area larger than the box, its focus and its off state. */
export const choiceControlClass = [
  'peer relative shrink-0 after:absolute after:-inset-x-3 after:-inset-y-2',
  'data-disabled:cursor-not-allowed data-disabled:opacity-50',
  focusRing,
].join(' ');

/** The 16 px mark of check boxes and radio buttons. */
export const choiceMarkClass = [
  'flex size-4 items-center justify-center border border-muted-foreground/70 bg-background transition-colors dark:bg-transparent',
  'data-checked:border-primary-ink data-checked:bg-primary-ink data-checked:text-primary-ink-foreground dark:data-checked:bg-primary-ink',
  'data-checked:focus-visible:border-ring',
].join(' ');
