import { topModalLayer } from './modalLayers';

/** What has the keyboard may go or be disabled: a page of settings leads to the next one. The dialog around it keeps it. */
export function keepKeyboard(popup: HTMLElement): () => void {
  const onFocusOut = ({ target: left, relatedTarget }: FocusEvent) => {
    if (relatedTarget !== null || !(left instanceof HTMLElement)) return;
    const takeBack = () => {
      const isGone = !left.isConnected || left.matches(':disabled');
      if (isGone && document.activeElement === document.body && topModalLayer() === popup) {
        popup.focus({ preventScroll: true });
      }
    };
    // What comes in its place may take the keyboard by itself.
    requestAnimationFrame(() => requestAnimationFrame(takeBack));
  };
  popup.addEventListener('focusout', onFocusOut);
  return () => popup.removeEventListener('focusout', onFocusOut);
}
