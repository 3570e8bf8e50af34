import { focusComposerInput } from './focusComposerInput';

/** A pressed button may go or be disabled, and the keyboard with it. Then the message input inside the element has it. */
export function writeOnAfterButtons(root: HTMLElement): () => void {
  const onFocusOut = ({ target: left, relatedTarget }: FocusEvent) => {
    if (relatedTarget !== null || !(left instanceof HTMLElement)) return;
    requestAnimationFrame(() => {
      const isGone = !left.isConnected || left.matches(':disabled');
      if (isGone && document.activeElement === document.body) focusComposerInput(root);
    });
  };
  root.addEventListener('focusout', onFocusOut);
  return () => root.removeEventListener('focusout', onFocusOut);
}
