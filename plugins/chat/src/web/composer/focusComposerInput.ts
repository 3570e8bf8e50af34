const ANSWER = '[data-slot="questionnaire-input"]';

/**
 * What is written in: the message input, or the question that the agent asks in its place. The input has its name once it
 * keeps words; what is typed before that is gone a moment later.
 */
const FIELDS = `:is([contenteditable="true"][aria-label], textarea:not(${ANSWER}), [data-slot="questionnaire-item"]:not([hidden]))`;

/** The message input inside the element, or what stands in its place, once it can be written in. */
export function findComposerInput(root: HTMLElement | null): HTMLElement | null {
  const field = root?.querySelector<HTMLElement>(`[data-slot="aui_composer-shell"] ${FIELDS}`) ?? null;
  // An answer that was begun in one's own words goes on there.
  const words = field?.querySelector<HTMLTextAreaElement>(ANSWER);
  return words?.value ? words : field;
}

/** A request that takes no words stands in the composer's place. */
const REQUEST = '[data-slot="aui_composer-shell"]:not(:has([contenteditable]))';

/**
 * Focuses the message input inside the element, without moving what is around it. Beside a request that takes no words nothing
 * has the keyboard: left where it was, Enter would send what is written there.
 */
export function focusComposerInput(root: HTMLElement | null): void {
  const input = findComposerInput(root);
  const { activeElement } = document;
  if (input) input.focus({ preventScroll: true });
  else if (root?.querySelector(REQUEST) && !root.contains(activeElement)) (activeElement as HTMLElement | null)?.blur();
}
