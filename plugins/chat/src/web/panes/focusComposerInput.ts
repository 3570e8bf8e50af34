/** Focuses the message input inside the element, without moving what is around it. */
export function focusComposerInput(root: HTMLElement | null): void {
  root
    ?.querySelector<HTMLElement>('[data-slot="aui_composer-shell"] :is([contenteditable="true"], textarea)')
    ?.focus({ preventScroll: true });
}
