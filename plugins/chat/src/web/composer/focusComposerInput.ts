/**
 * What is written in: the message input, or the question that the agent asks in its place. The input has its name once it
 * keeps words; what is typed before that is gone a moment later.
 */
const FIELDS = ':is([contenteditable="true"][aria-label], textarea, [data-slot="questionnaire-item"]:not([hidden]))';

/** The message input inside the element, or what stands in its place, once it can be written in. */
export const findComposerInput = (root: HTMLElement | null): HTMLElement | null =>
  root?.querySelector<HTMLElement>(`[data-slot="aui_composer-shell"] ${FIELDS}`) ?? null;

/** Focuses the message input inside the element, without moving what is around it. */
export function focusComposerInput(root: HTMLElement | null): void {
  findComposerInput(root)?.focus({ preventScroll: true });
}
