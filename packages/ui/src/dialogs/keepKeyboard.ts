import { topModalLayer } from './modalLayers';

/**
 * What has the keyboard may go or be disabled: a page of settings leads to the next one. The dialog around it keeps it, and
 * gives it back to what was disabled only for a while, as a field is whose text turned out to be wrong.
 */
export function keepKeyboard(popup: HTMLElement): () => void {
  let waiting: HTMLElement | undefined;
  const giveBack = () => {
    if (waiting?.matches(':disabled')) return;
    changes.disconnect();
    if (waiting?.isConnected && document.activeElement === popup) waiting.focus({ preventScroll: true });
  };
  const changes = new MutationObserver(giveBack);
  const onFocusOut = ({ target: left, relatedTarget }: FocusEvent) => {
    if (relatedTarget !== null || !(left instanceof HTMLElement)) return;
    const wasDisabled = left.matches(':disabled');
    const takeBack = () => {
      const isGone = wasDisabled || !left.isConnected || left.matches(':disabled');
      if (!isGone || document.activeElement !== document.body || topModalLayer() !== popup) return;
      popup.focus({ preventScroll: true });
      waiting = left;
      changes.observe(popup, { subtree: true, attributeFilter: ['disabled'] });
      giveBack();
    };
    // What comes in its place may take the keyboard by itself.
    requestAnimationFrame(() => requestAnimationFrame(takeBack));
  };
  popup.addEventListener('focusout', onFocusOut);
  return () => {
    popup.removeEventListener('focusout', onFocusOut);
    changes.disconnect();
  };
}
