/** The message input inside the element, once it can be written in. */
export const findComposerInput = (root: HTMLElement | null): HTMLElement | null =>
  root?.querySelector<HTMLElement>('[data-slot="aui_composer-shell"] :is([contenteditable="true"], textarea)') ?? null;

/** Focuses the message input inside the element, without moving what is around it. */
export function focusComposerInput(root: HTMLElement | null): void {
  findComposerInput(root)?.focus({ preventScroll: true });
}
